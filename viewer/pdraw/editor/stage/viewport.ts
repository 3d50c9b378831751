// The open tab's camera: coordinates, fitting, zooming, and showing the drawing through it. Any change inside the
// drawing repaints all of it, so a pan or a pinch only transforms its layer, and the view box is written at rest.
import type { LayoutView } from '../../base/layout.ts';
import type { Point } from '../../base/primitive.ts';
import { r4 } from '../../base/values.ts';
import { viewRect } from '../../pages/sheets.ts';
import { drawingArea } from '../../pages/title-block.ts';
import { curView, K } from '../selection.ts';
import type { Editor, StageCamera, StagePage } from '../state.ts';
import { type Camera, fit as fitted, toPage, toScreen, zoomAt as zoomed } from './camera.ts';

const SMALLEST_STAGE = 50;
const PIXELS_PER_MM = 96 / 25.4;

/** A camera that has not moved for so long is at rest. */
const REST_MS = 200;

const NO_CAMERA: Camera = { x: 0, y: 0, k: 1 };

export function cam({ S, x }: Editor, tab = S.tab): StageCamera | null {
  return x.cams[tab] ?? null;
}

/** Whether there is something on the stage to point at. */
export const hasPage = (editor: Editor) => !!editor.x.page && !!cam(editor);

/** A length on the screen in model millimetres. */
export const pixelsToMm = (editor: Editor, pixels: number) => pixels / (cam(editor) ?? NO_CAMERA).k;

/** From model millimetres to stage pixels. */
export function m2s(editor: Editor, [x, y]: Readonly<Point>, camera: Camera | null = cam(editor)): Point {
  const { tx = 0, ty = 0 } = editor.x.page ?? {};
  return toScreen(camera ?? NO_CAMERA, x + tx, y + ty);
}

export function s2m(editor: Editor, q: Readonly<Point>): Point {
  const { tx = 0, ty = 0 } = editor.x.page ?? {};
  const [x, y] = toPage(cam(editor) ?? NO_CAMERA, q[0], q[1]);
  return [x - tx, y - ty];
}

/** Where an event happened, in stage pixels. */
export function local({ els }: Editor, event: { clientX: number; clientY: number }): Point {
  const { left = 0, top = 0 } = els?.stage.getBoundingClientRect() ?? {};
  return [event.clientX - left, event.clientY - top];
}

/** Measures the stage. True when its size is another than before. */
export function sizeStage({ els, x }: Editor): boolean {
  if (!els) return false;
  const [cw, ch] = [els.stage.clientWidth, els.stage.clientHeight].map((side) =>
    Math.max(SMALLEST_STAGE, side),
  );
  const resized = cw !== x.cw || ch !== x.ch;
  Object.assign(x, { cw, ch });
  return resized;
}

export function fitNow({ S, x }: Editor, page: StagePage): StageCamera {
  const { cw, ch } = x;
  return (x.cams[S.tab] = { ...fitted(page, cw, ch), auto: true, pw: page.w, ph: page.h, cw, ch });
}

export function fitCam(editor: Editor): void {
  if (!editor.x.page) return;
  sizeStage(editor);
  fitNow(editor, editor.x.page);
  applyCam(editor);
}

/**
 * An automatic fit follows the stage's size. A manual camera keeps its top-left corner. A press sends the keyboard
 * down, and the drawing must stay under the pointer: call it again when that lifts.
 */
export function followStageSize(editor: Editor): void {
  if (editor.x.drag || editor.x.press || !sizeStage(editor)) return;
  if (cam(editor)?.auto) fitCam(editor);
  else applyCam(editor);
}

/** Shows a page's SVG through the applied camera. It stands in the middle of a layer, and overflows into it. */
export function frameSvg({ x }: Editor, svg: SVGSVGElement): void {
  const { x: left, y: top, k } = x.appliedCam ?? NO_CAMERA;
  const viewBox = [left, top, x.cw / k, x.ch / k].map(r4).join(' ');
  const wanted = { viewBox, width: x.cw, height: x.ch, preserveAspectRatio: 'xMinYMin meet' };
  for (const [name, value] of Object.entries(wanted))
    if (svg.getAttribute(name) !== String(value)) svg.setAttribute(name, String(value));
}

function transformLayers({ els }: Editor, transform: string): void {
  if (els) els.svgw.style.transform = els.ov.style.transform = transform;
}

export function applyCam(editor: Editor): void {
  const { x, events } = editor;
  clearTimeout(x.restTimer);
  x.appliedCam = cam(editor);
  transformLayers(editor, '');
  if (x.svg) frameSvg(editor, x.svg);
  events.emit('cameraApplied');
  events.emit('camera');
}

/** One step of a pan, a pinch or a turn of the wheel, shown with the next frame. The camera is manual from now on. */
export function slideCam(editor: Editor, { x, y, k }: Camera): void {
  editor.x.cams[editor.S.tab] = { x, y, k };
  editor.events.emit('dragged');
}

const isSliding = (editor: Editor) => cam(editor) !== editor.x.appliedCam;

/** Transforms the layers from the applied camera to the tab's, and applies that one when it rests. */
export function paintSlide(editor: Editor): void {
  const { x } = editor;
  const [from, to] = [x.appliedCam, cam(editor)];
  if (!from || !to || from === to) return;
  const [left, top] = toScreen(to, from.x, from.y);
  transformLayers(editor, `translate(${left}px, ${top}px) scale(${to.k / from.k})`);
  // On a busy device the timer may overtake moves that are waiting. They come before the next frame.
  const applyUnlessMoved = () => requestAnimationFrame(() => cam(editor) === to && settleCam(editor));
  clearTimeout(x.restTimer);
  x.restTimer = window.setTimeout(applyUnlessMoved, REST_MS);
  editor.events.emit('camera');
}

/** Applies a camera that is still sliding. */
export function settleCam(editor: Editor): void {
  if (isSliding(editor)) applyCam(editor);
}

function zoomAt(editor: Editor, px: number, py: number, factor: number): void {
  const camera = cam(editor);
  if (!camera || !(factor > 0)) return;
  editor.x.cams[editor.S.tab] = zoomed(camera, px, py, factor);
  applyCam(editor);
}

/** About the stage's centre. */
export const zoomBy = (editor: Editor, factor: number) =>
  zoomAt(editor, editor.x.cw / 2, editor.x.ch / 2, factor);

export const zoom100 = (editor: Editor) => zoomBy(editor, k100(editor) * pixelsToMm(editor, 1));

/** The view that the tab shows: Front, Inside or the single line diagram. */
export function tabView(editor: Editor): LayoutView | null {
  return editor.S.tab === 'sld' ? (editor.S.sld ?? null) : curView(editor);
}

/** The scale at which the first printed sheet draws the tab's view. */
export function sheetScale(editor: Editor): number {
  const view = tabView(editor);
  const sheet = editor.S.rules?.sheet;
  if (!view || view.paper) return 1;
  const { x0, y0, x1, y1 } = view.bounds;
  const room = sheet && viewRect(drawingArea(sheet), 0);
  const scale = room ? Math.min(room.w / (x1 - x0), room.h / (y1 - y0)) : 0;
  return scale > 0 && Number.isFinite(scale) ? scale : 1 / K(editor);
}

/** The zoom at which the view has its printed size. */
export const k100 = (editor: Editor) => sheetScale(editor) * PIXELS_PER_MM;

/** Null without a camera. */
export function zoomPercent(editor: Editor): number | null {
  const camera = cam(editor);
  return camera && Math.round((camera.k / k100(editor)) * 100);
}
