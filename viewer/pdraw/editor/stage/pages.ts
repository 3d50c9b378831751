// The page that each tab shows.
import type { Primitive } from '../../base/primitive.ts';
import { str } from '../../base/values.ts';
import { PD } from '../../namespace.ts';
import { type SheetPage, viewPage } from '../../pages/page.ts';
import { sheets } from '../../pages/sheets.ts';
import type { TitleInfo } from '../../pages/title-block.ts';
import { mapPrims } from '../../primitives/view.ts';
import type { Editor } from '../state.ts';
import { tabView } from './viewport.ts';

/** Between two stacked pages, in millimetres. */
const GAP = 12;

/** The pages one below the other, each on a white sheet. */
function stackPages(pages: readonly SheetPage[]): SheetPage {
  let y = 0;
  const prims = pages.flatMap(({ w, h, prims: content }) => {
    const sheet: Primitive = { t: 'rect', x: 0, y, w, h, f: '#ffffff', lw: 'thin', c: '#bdc1c6', g: 'page' };
    const moved = mapPrims(content, 1, 0, y);
    y += h + GAP;
    return [sheet, ...moved];
  });
  const w = Math.max(1, ...pages.map((page) => page.w));
  return { w, h: Math.max(1, y - GAP), lwScale: 1, prims, stacked: true };
}

/** The title block's fields, where the window gives none. */
function minimalInfo({ S }: Editor): TitleInfo {
  const { panel, me } = S.data;
  return {
    project: str(panel?.project_name),
    project_no: str(panel?.project_no),
    client: str(panel?.client),
    panel: str(panel?.name),
    drawing_no: `PD-${str(panel?.orvel_id)}`,
    rev: str(panel?.revision) || '0',
    date: '',
    drawn_by: str(me?.name),
    logo: S.logo ?? null,
    logo_ar: PD.logoAr,
    title: '',
  };
}

function buildPage(editor: Editor): SheetPage | null {
  const { S, opts } = editor;
  const view = tabView(editor);
  if (view) return viewPage(view, S.lib);
  if (S.tab === 'sheets' && S.model && S.view)
    return stackPages(sheets(S.model, S.view, S.sld, S.rules, S.lib, opts.info?.() ?? minimalInfo(editor)));
  const page = opts.pageOf?.(S.tab);
  return Array.isArray(page) ? stackPages(page) : page || null;
}

/** The open tab's page. One that cannot be built is logged, and the stage stays empty. */
export function pageFor(editor: Editor): SheetPage | null {
  try {
    return buildPage(editor);
  } catch (error) {
    console.error(error);
    return null;
  }
}
