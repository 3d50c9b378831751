// The overlay: all that shows over the drawing without being part of it, in stage pixels. The grid lies in the drawing's
// layer, since it changes only with the camera; the pointer tip is an element of its own.
import { type Drawn, drawn } from '../../../kit/markup.ts';
import { frameCorners, plCorners, rectAround } from '../../base/frames.ts';
import type { Point, Primitive, Rect } from '../../base/primitive.ts';
import { userDimPrims } from '../../moves/dimensions.ts';
import type { DrawnView } from '../../moves/document.ts';
import { DIM_STYLE, paperK } from '../../moves/shape-style.ts';
import { lineEnds, shapeFrame, shapePrims } from '../../moves/shapes.ts';
import { snapsToGrid } from '../preferences.ts';
import { curView, editable, indexOf, select } from '../selection.ts';
import type { Editor, StagePage } from '../state.ts';
import { type Camera, toScreen } from './camera.ts';
import { dimDraftSpec, makeShape, PREVIEW_COLOUR } from './drafts.ts';
import { liftOf } from './drag-preview.ts';
import { handlesOf } from './handles.ts';
import * as marks from './overlay-marks.ts';
import { gridStep } from './snapping.ts';
import { m2s } from './viewport.ts';

type Mark = Drawn | null | false;

/** In pixels: from the pointer to the tip's top-left corner, and the room that it keeps at the right. */
const TIP = { right: 14, up: 30, room: 150 };

interface Outline {
  points: Point[];
  closed: boolean;
  fixed: boolean;
}

function outlineIn(view: DrawnView, id: string): Outline | null {
  const { items, shapes } = indexOf(view);
  const [pl, shape] = [items.get(id), shapes.get(id)];
  if (pl) return { points: plCorners(pl), closed: true, fixed: pl.movable === false };
  if (!shape) return null;
  const open = (points: Point[]) => ({ points, closed: false, fixed: false });
  if (shape.t === 'line' || shape.t === 'arrow') return open(lineEnds(shape));
  if (shape.t === 'dim') return open([shape._g.P1, shape._g.A, shape._g.B, shape._g.P2]);
  const frame = shapeFrame(shape, paperK(view));
  return frame && { points: frameCorners(frame), closed: true, fixed: false };
}

/** An element's outline in pixels, where it is now: a running drag may have taken it along. */
function outlineOf(editor: Editor, view: DrawnView, id: string, { point }: marks.Projection): Outline | null {
  const lift = liftOf(editor);
  const shifted = lift && outlineIn(lift.rigid, id);
  const outline = shifted ?? (lift && outlineIn(lift.redrawn, id)) ?? outlineIn(view, id);
  const [dx, dy] = shifted ? lift.offset : [0, 0];
  return outline && { ...outline, points: outline.points.map(([x, y]) => point([x + dx, y + dy])) };
}

function elementMarks(editor: Editor, view: DrawnView, projection: marks.Projection): Mark[] {
  const { S, x } = editor;
  const outlines = (ids: string[]) => ids.flatMap((id) => outlineOf(editor, view, id, projection) ?? []);
  const boxes = (ids: string[]) => outlines(ids).map(({ points }) => rectAround(points));
  const locked = [
    ...view.items.filter(({ lock }) => lock).map(({ pid }) => pid),
    ...view.shapes.filter(({ lock }) => lock).map(({ id }) => id),
  ];
  return [
    ...outlines(S.sel).map(({ points, closed, fixed }) => marks.outlineMark(points, closed, fixed)),
    ...(x.drag ? [] : handlesOf(editor, x.appliedCam)).map(marks.handleMark),
    ...boxes(locked).map(marks.lockGlyph),
    ...boxes(x.flash && x.flash.until > Date.now() ? x.flash.ids : []).map(marks.flashMark),
  ];
}

function previewPrims(editor: Editor, K: number): Primitive[] {
  const { draft, dim } = editor.x;
  if (draft) return shapePrims(makeShape(editor, draft), K);
  if (!dim) return [];
  if (dim.st === 2) return userDimPrims(dimDraftSpec(editor, dim), K);
  const [[x1, y1], [x2, y2]] = [dim.a.p, dim.cur];
  return [{ t: 'line', x1, y1, x2, y2, lw: DIM_STYLE.lw, c: PREVIEW_COLOUR, dash: 1 }];
}

function gestureMarks(editor: Editor, view: DrawnView, projection: marks.Projection): Mark[] {
  const { drag, measure, mark } = editor.x;
  const { point } = projection;
  return [
    drag?.kind === 'band' && marks.bandMark(drag.q0, drag.q1),
    ...previewPrims(editor, paperK(view)).map((prim) => marks.ovPrim(prim, projection)),
    measure && marks.measureMark(point(measure.p1), point(measure.p2)),
    mark && marks.snapMark(point(mark.p), 'kind' in mark),
  ];
}

/** The page on the screen, as far as the drawing's layer reaches. */
function pageArea({ x }: Editor, page: StagePage, camera: Camera): Rect {
  const [[left, top], [right, bottom]] = [toScreen(camera, 0, 0), toScreen(camera, page.w, page.h)];
  const [x0, y0] = [Math.max(left, -x.cw), Math.max(top, -x.ch)];
  return { x: x0, y: y0, w: Math.min(right, 2 * x.cw) - x0, h: Math.min(bottom, 2 * x.ch) - y0 };
}

const written = new WeakMap<Element, string>();

/** Markup that is there already stays, with the grips that the phone layer has put into it. */
function write(surface: Element, pieces: Mark[]): void {
  const markup = String(drawn`${pieces}`);
  if (written.get(surface) !== markup) surface.innerHTML = markup;
  written.set(surface, markup);
}

function paintTip({ x }: Editor, tip: HTMLElement): void {
  if (tip.hidden === !!x.tipTxt) tip.hidden = !x.tipTxt;
  if (!x.tipTxt) return;
  // The text node is kept: a new one would wake the phone layer's observer in every frame.
  if (tip.firstChild) tip.firstChild.nodeValue = x.tipTxt;
  else tip.append(x.tipTxt);
  const left = Math.round(Math.min(x.tipAt[0] + TIP.right, x.cw - TIP.room));
  tip.style.left = `${left}px`;
  tip.style.top = `${Math.round(Math.max(0, x.tipAt[1] - TIP.up))}px`;
  // A measurement's tip is wider than that room.
  tip.style.transform = `translateX(min(0px, ${x.cw - left}px - 100%))`;
}

export function drawOverlay(editor: Editor): void {
  const { x, els } = editor;
  if (!els) return;
  const { page, appliedCam: camera } = x;
  const view = editable(editor) ? curView(editor) : null;
  els.stage.classList.toggle('pde-panning', x.drag?.kind === 'pan');
  paintTip(editor, els.tip);
  if (!view || !page || !camera) {
    for (const surface of [els.grid, els.ov]) write(surface, []);
    return;
  }
  const projection = {
    point: (p: Readonly<Point>) => m2s(editor, p, camera),
    k: camera.k,
    lwScale: page.lwScale,
  };
  const area = pageArea(editor, page, camera);
  write(els.grid, [
    snapsToGrid(x.prefs) && marks.gridMark(`${editor.id}g`, gridStep(editor), area, projection),
  ]);
  write(els.ov, [...elementMarks(editor, view, projection), ...gestureMarks(editor, view, projection)]);
}

/** Selects the parts, and flashes them for so many milliseconds. */
export function reveal(editor: Editor, pids: string[], ms: number): void {
  const flash = { ids: [...pids], until: Date.now() + ms };
  editor.x.flash = flash;
  select(editor, pids);
  setTimeout(() => {
    if (editor.x.flash !== flash) return;
    editor.x.flash = null;
    drawOverlay(editor);
  }, ms);
}
