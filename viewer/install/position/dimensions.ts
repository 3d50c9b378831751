// The upper layer of the Position drawing: the current item, its dimension lines and their pills. `k` is millimetres
// per screen pixel: whatever keeps its size at every zoom is a number of pixels times `k`.
import { clamp, type Point } from '../../kit/geometry.ts';
import { nothing, svg, type TemplateResult } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { t } from '../base/texts.ts';
import {
  around,
  type Dimension,
  type Geometry,
  grown,
  itemRect,
  type Line,
  middle,
  overlaps,
  pillAt,
  type Rect,
} from './geometry.ts';
import { isRound, shape } from './outlines.ts';
import { distanceText, type Scene } from './scene.ts';
import type { ViewBox } from './view.ts';

const PILL_PX = 23;
const pillPx = (text: string) => 8.4 * text.length + 16;

const path = ({ x1, y1, x2, y2 }: Line) => `M${x1} ${y1}L${x2} ${y2}`;
const level = (x1: number, x2: number, y: number): Line => ({ x1, y1: y, x2, y2: y });
const upright = (x: number, y1: number, y2: number): Line => ({ x1: x, y1, x2: x, y2 });
const lines = (look: string, ...all: Line[]) => svg`<path class=${look} d=${all.map(path).join('')}></path>`;

/** A line, with an arrow head at each end where both have room. */
function measureLine(line: Line, look: string, k: number) {
  const { x1, y1, x2, y2 } = line;
  const length = Math.hypot(x2 - x1, y2 - y1);
  const [dx, dy] = [((x2 - x1) / length) * 7 * k, ((y2 - y1) / length) * 7 * k];
  const head = (x: number, y: number, way: number) =>
    `M${x} ${y}l${way * dx - dy / 2} ${way * dy + dx / 2}l${dy} ${-dx}z`;
  const heads = length > 14 * k ? head(x1, y1, 1) + head(x2, y2, -1) : '';
  return svg`<g class=${look}>${lines('dim', line)}<path class="heads" d=${heads}></path></g>`;
}

function pill(name: string, look: string, text: string, box: Rect, k: number) {
  const { x, y } = middle(box);
  const w = box.w / k;
  return svg`<g class="value ${look}" data-dim=${name} transform="translate(${x} ${y}) scale(${k})">
    <rect x=${-w / 2} y=${-PILL_PX / 2} width=${w} height=${PILL_PX} rx=${PILL_PX / 2}></rect>
    <text y="5.2">${text}</text></g>`;
}

/** A hole's centre cross, or a rail's centre line. */
function centreLines({ pu, cl }: Geometry, k: number) {
  if (pu) {
    const { cx, cy } = pu;
    const reach = Math.max(pu.w, pu.h) / 2 + 6 * k;
    return lines('cross', level(cx - reach, cx + reach, cy), upright(cx, cy - reach, cy + reach));
  }
  if (!cl) return nothing;
  const { x1, y1, x2, y2 } = cl;
  const past = 10 * k;
  return lines('axis', y1 === y2 ? level(x1 - past, x2 + past, y1) : upright(x1, y1 - past, y2 + past));
}

/** The offset along the carrier runs above the item, between two extension lines. */
function lifted(dim: Dimension, { I, C = I }: Geometry, k: number) {
  const y = Math.min(C.y, I.y) - 18 * k;
  const extensions = [upright(dim.x1, dim.y1, y - 4 * k), upright(dim.x2, I.y, y - 4 * k)];
  return { dim: { ...dim, y1: y, y2: y }, extensions };
}

/** The part of a dimension's line within a rectangle; the whole line when it lies outside. */
function partWithin(dim: Dimension, { x, y, w, h }: Rect): Dimension {
  const inside = (px: number, py: number): Point => ({ x: clamp(px, x, x + w), y: clamp(py, y, y + h) });
  const [a, b] = [inside(dim.x1, dim.y1), inside(dim.x2, dim.y2)];
  const onLine = dim.y1 === dim.y2 ? a.y === dim.y1 && a.x !== b.x : a.x === dim.x1 && a.y !== b.y;
  return onLine ? { ...dim, x1: a.x, y1: a.y, x2: b.x, y2: b.y } : dim;
}

/** A pill stays readable: in sight as long as its line is, and clear of those placed before it. */
function placePill(dim: Dimension, text: string, I: Rect, view: ViewBox, placed: readonly Rect[]): Rect {
  const [w, h] = [pillPx(text) * view.k, PILL_PX * view.k];
  let box = pillAt(partWithin(dim, view), I, w, h);
  for (const _ of placed) {
    const under = placed.find((other) => overlaps(other, box));
    if (under) box = { ...box, y: under.y + (dim.k === 'b' ? 1 : -1) * (h + view.k) };
  }
  return box;
}

/** The centre-to-centre lines to a hole's neighbours. A label without room is left out: the numbers line has it. */
function nbPaint({ G: { I }, neighbours, mir }: Scene, k: number, placed: Rect[]) {
  return (['l', 'r'] as const).map((side) => {
    const neighbour = neighbours[side];
    if (!neighbour?.row.box) return nothing;
    const hole = itemRect(neighbour.row, mir);
    const [a, b] = [middle(I), middle(hole)];
    const y = Math.max(I.y + I.h, hole.y + hole.h) + 12 * k;
    const n = distanceText(neighbour.v, true);
    const w = pillPx(t('c–c %n', { n })) * k;
    const box = around({ x: (a.x + b.x) / 2, y: y + (3 + PILL_PX / 2) * k }, w, PILL_PX * k);
    const hasRoom = w <= Math.abs(b.x - a.x) - 4 * k && !placed.some((other) => overlaps(other, box));
    if (hasRoom) placed.push(box);
    return svg`${lines('extension between', upright(a.x, a.y, y + 4 * k), upright(b.x, b.y, y + 4 * k))}
      ${measureLine(level(a.x, b.x, y), 'between', k)}
      ${hasRoom ? pill(`c${side}`, 'between', t('c–c %n', { n: ltr(n) }), box, k) : nothing}`;
  });
}

/** The layer's content, and what the item and its numbers take of the drawing. */
export function dimensions(scene: Scene, view: ViewBox): { content: TemplateResult; taken: Rect[] } {
  const { row, G } = scene;
  const { k } = view;
  const placed: Rect[] = [];
  const parts = G.dims.map((given) => {
    const { dim, extensions } = given.k === 'a' ? lifted(given, G, k) : { dim: given, extensions: [] };
    const look = dim.k === 'a' ? 'along' : 'edge';
    const text = distanceText(dim.v, dim.c);
    const box = placePill(dim, text, G.I, view, placed);
    placed.push(box);
    return {
      line: svg`${extensions.length > 0 ? lines('extension along', ...extensions) : nothing}${measureLine(dim, look, k)}`,
      pill: pill(dim.k, look, text, box, k),
    };
  });
  // The item lies over the lines: their arrow heads would hide a small hole.
  const content = svg`${parts.map(({ line }) => line)}${shape(G.I, 'here', isRound(row), row.k)}${centreLines(G, k)}
    ${shape(grown(G.I, 4 * k), 'halo', isRound(row))}
    ${nbPaint(scene, k, placed)}${parts.map(({ pill }) => pill)}`;
  return { content, taken: [G.I, ...placed] };
}
