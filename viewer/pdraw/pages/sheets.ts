// The drawing set of a panel: general arrangement, single line diagram and tables, each on a sheet with its title
// block. Sheets are always in English.
import { boundsAround } from '../base/frames.ts';
import type { LayoutResult, LayoutView } from '../base/layout.ts';
import type { PanelModel } from '../base/model.ts';
import type { Point, Primitive, Rect } from '../base/primitive.ts';
import type { Rules } from '../base/rules.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import { widthOf } from '../base/text-width.ts';
import { penOf } from '../layout/pen.ts';
import { f4CovView } from '../primitives/covers.ts';
import { fitView, type SheetPage } from './page.ts';
import { partsList } from './parts-list.ts';
import { type DrawingArea, drawingArea, type TitleInfo, titleBlock } from './title-block.ts';

/** A sheet before it has its size, border and title block. */
type Content = Pick<SheetPage, 'name' | 'title' | 'prims' | 'fits'>;

/** Between the two views of the first sheet. */
const GAP = 10;
const CAPTION_HEIGHT = 8;

/** `layout` is the one as drawn, with the user's moves. */
export function sheets(
  model: PanelModel,
  layout: LayoutResult,
  sld: LayoutView,
  rules: Rules,
  lib: SymbolLibrary,
  info?: TitleInfo | null,
): SheetPage[] {
  const { w, h, parts_rows_per_page } = rules.sheet;
  const area = drawingArea(rules.sheet);
  const covers = f4CovView(layout);
  const contents: Content[] = [
    arrangement(layout, covers, lib, area),
    ...(covers ? [coversOff(layout, lib, area)] : []),
    singleLine(sld, lib, area),
    ...partsList(model, layout, area, parts_rows_per_page).map((prims) => ({
      name: 'tables',
      title: 'ENCLOSURE AND PARTS',
      prims,
    })),
  ];
  return contents.map((content, i) => {
    const numbered = { ...info, title: content.title, sheet: i + 1, sheets: contents.length };
    const [border, ...block] = titleBlock(rules, numbered).prims;
    return { ...content, w, h, lwScale: 1, prims: [border, ...content.prims, ...block] };
  });
}

/** Where a view goes under its caption. `across` is 0 for the area's left half, 1 for its right, 0.5 for the middle. */
export function viewRect(area: Rect, across: number): Rect {
  const w = (area.w - GAP) / 2;
  return { x: area.x + across * (w + GAP), y: area.y + CAPTION_HEIGHT, w, h: area.h - CAPTION_HEIGHT };
}

function caption({ x, y, w }: Rect, text: string) {
  return penOf('title').text(x + w / 2, y - CAPTION_HEIGHT / 2, 4, text, { anchor: 'middle', b: 1 });
}

function arrangement(
  { views }: LayoutResult,
  covers: LayoutView | null,
  lib: SymbolLibrary,
  area: Rect,
): Content {
  const [left, right] = [viewRect(area, 0), viewRect(area, 1)];
  const front = fitView(views.front, lib, left);
  const inside = fitView(covers ?? views.inside, lib, right);
  return {
    name: 'layout',
    title: 'GENERAL ARRANGEMENT — FRONT AND INSIDE',
    prims: [
      ...front.prims,
      ...inside.prims,
      caption(left, covers ? 'FRONT VIEW (DEAD FRONT DOOR)' : 'FRONT VIEW (DOOR)'),
      caption(right, covers ? 'INSIDE VIEW (DOOR OPEN, COVERS ON)' : 'INSIDE VIEW (MOUNTING LAYOUT)'),
    ],
    fits: { front, inside },
  };
}

function coversOff({ views }: LayoutResult, lib: SymbolLibrary, area: Rect): Content {
  const middle = viewRect(area, 0.5);
  const inside = fitView(views.inside, lib, middle);
  return {
    name: 'layout2',
    title: 'GENERAL ARRANGEMENT — INSIDE (COVERS OFF)',
    prims: [...inside.prims, caption(middle, 'INSIDE VIEW (MOUNTING LAYOUT, COVERS OFF)')],
    fits: { inside },
  };
}

function singleLine(view: LayoutView, lib: SymbolLibrary, area: DrawingArea): Content {
  const rect = { ...area, y: area.y + 2, h: area.h - 2 };
  let sld = fitView(view, lib, rect);
  // Long labels hang out of the view's bounds. Only where the title block would cover one is the diagram drawn smaller.
  if (labelEnds(sld.prims).some(([x, y]) => x > area.tbx && y > area.tby)) {
    const y1 = Math.max(view.bounds.y1, boundsAround(labelEnds(view.extra)).y1);
    sld = fitView({ ...view, bounds: { ...view.bounds, y1 } }, lib, rect);
  }
  return { name: 'sld', title: 'SINGLE LINE DIAGRAM', prims: sld.prims, fits: { sld } };
}

/** The lowest point of each hanging label. */
function labelEnds(prims: readonly Primitive[]): Point[] {
  return prims.flatMap((p): Point[] => (p.t === 'text' && p.rot ? [[p.x, p.y + p.s * widthOf(p.v)]] : []));
}
