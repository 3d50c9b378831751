// The tools of the marking bar: what each makes of a finger's stroke over the page picture.
import { boxAround, boxOf, summed } from '../../kit/geometry.ts';
import type { Drawn } from '../../kit/markup.ts';
import { isolated } from '../../kit/texts.ts';
import { r2 } from '../../marks/geometry.ts';
import { newMarkId, utcSecond } from '../../marks/new-mark.ts';
import type { TeamMark } from '../../marks/record.ts';
import { haptic } from '../feedback.ts';
import type { DrawHook } from '../picture/gestures.ts';
import { type MarkingTool, mkAsk, mkAskRemove } from './controls.ts';
import { mkHit, rectOf, toPdf } from './geometry.ts';
import { boxSvg, lineSvg } from './shapes.ts';
import {
  aidOf,
  type Layer,
  type MarkedPage,
  type MarkingHost,
  markable,
  px,
  type Stroke,
  shownOn,
} from './state.ts';

interface Tool {
  /** False leaves the finger to the picture. */
  start?(layer: Layer, stroke: Stroke): boolean;
  /** The finger has moved to `stroke.b`. */
  step?(layer: Layer, stroke: Stroke): void;
  /** What shows of the stroke until the finger lifts. */
  draft?(stroke: Stroke, color: string): Drawn;
  end(layer: Layer, stroke: Stroke): void;
}

const TOOLS: Record<MarkingTool, Tool> = {
  ink: { step: lengthen, draft: ({ points }, color) => lineSvg(points, color), end: addLine },
  box: { draft: (stroke, color) => boxSvg(boxOfStroke(stroke), color, 'mk-box drawing'), end: addBox },
  pin: { end: addPin },
  renum: { start: findWord, end: renumber },
  erase: { end: remove },
};

/** The sheet of a renumber waits for the click that may follow the tap. */
const RENUMBER_MS = 350;
/** Screen px: between a line's points, the least side of a box, and the most that a tap moves. */
const LINE_STEP = 2;
const LEAST_BOX = 6;
const TAP_SLOP = 14;

const KINDS = { ink: 'ink', box: 'highlight', pin: 'comment' } as const;
export type MadeKind = keyof typeof KINDS;

/** Makes a mark on the page and has it saved. */
export function mkNew(
  { store, color }: Layer,
  page: MarkedPage,
  made: MadeKind,
  rect: TeamMark['rect'],
  extra: Partial<TeamMark> = {},
): void {
  haptic();
  const mark: TeamMark = {
    id: newMarkId(),
    page: page.pp,
    page_label: String(page.pp),
    tool: made,
    kind: KINDS[made],
    color,
    width: 2,
    text: '',
    rect,
    points: [],
    created: utcSecond(),
    author: '',
    ...extra,
  };
  store.mkCommit(mark, aidOf(page));
}

function lengthen(layer: Layer, { points, b }: Stroke): void {
  if (summed(points.at(-1)!, b) > px(layer, LINE_STEP)) points.push(b);
}

function addLine(layer: Layer, { page, points }: Stroke): void {
  if (points.length < 2) return;
  const rect = rectOf(page.picture, boxAround(points.map(({ x, y }) => [x, y, x, y]))!);
  mkNew(layer, page, 'ink', rect, { points: points.map((point) => toPdf(page.picture, point)) });
}

const boxOfStroke = ({ a, b }: Stroke) => boxOf(a.x, a.y, b.x, b.y);

function addBox(layer: Layer, stroke: Stroke): void {
  const { page, a, b } = stroke;
  if (Math.min(Math.abs(b.x - a.x), Math.abs(b.y - a.y)) > px(layer, LEAST_BOX))
    mkNew(layer, page, 'box', rectOf(page.picture, boxOfStroke(stroke)));
}

async function addPin(layer: Layer, { page, a }: Stroke): Promise<void> {
  const [X, Y] = toPdf(page.picture, a);
  const text = await mkAsk(layer.host);
  if (text !== null) mkNew(layer, page, 'pin', [r2(X - 4), r2(Y - 4), r2(X + 4), r2(Y + 4)], { text });
}

const isTap = (layer: Layer, { a, b }: Stroke) => summed(a, b) <= px(layer, TAP_SLOP);

function findWord({ host }: Layer, stroke: Stroke): boolean {
  stroke.word = host.renumber?.wordAt(stroke.a) ?? null;
  return stroke.word !== null;
}

function renumber(layer: Layer, stroke: Stroke): void {
  const { host } = layer;
  const { page, word } = stroke;
  if (!isTap(layer, stroke)) return;
  setTimeout(() => {
    if (layer.on && layer.tool === 'renum' && host.page()?.picture === page.picture)
      host.renumber?.ask(word!);
  }, RENUMBER_MS);
}

export function refuseRemoval({ t, toast }: MarkingHost, mark: TeamMark | undefined): void {
  const author = mark?.author ? isolated(mark.author) : t('its author');
  toast(t('Only %a or the group leader can remove this mark.', { a: author }), 'warn');
}

async function remove(layer: Layer, stroke: Stroke): Promise<void> {
  const { host, store } = layer;
  const { page, a } = stroke;
  if (!isTap(layer, stroke)) return;
  const hit = mkHit(page.picture, shownOn(layer, page), a, px(layer, 1), layer.labelled);
  if (!hit) return host.toast(host.t('No mark here — tap on a mark’s line, box or pin.'), 'warn');
  if (!store.mkCanRemove(hit.mark)) {
    haptic('long');
    return refuseRemoval(host, hit.mark);
  }
  haptic();
  if (!(await mkAskRemove(host, hit, layer.labelled))) return;
  haptic('long');
  host.toast(host.t('Mark removed.'), 'ok');
  store.mkRemove(hit.mark.id, aidOf(page));
}

function paintStroke(layer: Layer): void {
  const { stroke, color, live } = layer;
  cancelAnimationFrame(layer.frame);
  layer.frame = 0;
  live.innerHTML = String((stroke && TOOLS[stroke.tool].draft?.(stroke, color)) ?? '');
}

export function cancelStroke(layer: Layer): void {
  layer.stroke = null;
  paintStroke(layer);
}

/** Feeds the finger on the picture to the chosen tool. */
export const strokesOf = (layer: Layer): DrawHook => ({
  down(at) {
    const { tool } = layer;
    const page = markable(layer);
    const stroke = page && { tool, page, a: at, b: at, points: [at], word: null };
    if (!stroke || TOOLS[tool].start?.(layer, stroke) === false) return false;
    layer.stroke = stroke;
    return true;
  },
  move(at) {
    const { stroke } = layer;
    if (!stroke) return;
    stroke.b = at;
    TOOLS[stroke.tool].step?.(layer, stroke);
    layer.frame ||= requestAnimationFrame(() => paintStroke(layer));
  },
  up() {
    const { stroke } = layer;
    cancelStroke(layer);
    if (stroke) TOOLS[stroke.tool].end(layer, stroke);
  },
  cancel: () => cancelStroke(layer),
});
