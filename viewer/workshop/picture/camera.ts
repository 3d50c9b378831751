// Where a picture stands in its pane: the fit, the bounds, zooming, framing and the way of a flight. All pure.
import { type Box, clamp, type Point } from '../../kit/geometry.ts';

/** Screen px per picture px, and where the picture's top-left corner is in the pane. */
export interface Camera {
  readonly s: number;
  readonly x: number;
  readonly y: number;
}

/** The pane's size in screen px and the picture's in its own. */
export interface Sizes {
  readonly width: number;
  readonly height: number;
  readonly W: number;
  readonly H: number;
}

/** The room around something: a share of its size, but at least so many picture px. */
export interface Padding {
  readonly least: number;
  readonly share: number;
}

/** The scale at which the whole picture fits. */
export const fitScale = ({ width, height, W, H }: Sizes): number => Math.min(width / W, height / H);

export const maxScale = (sizes: Sizes): number => Math.max(14 * fitScale(sizes), 4);

/** On each axis a picture smaller than the pane is centred; a larger one leaves no gap at either edge. */
export function bounded({ s, x, y }: Camera, { width, height, W, H }: Sizes): Camera {
  const within = (at: number, slack: number) => (slack >= 0 ? slack / 2 : clamp(at, slack, 0));
  return { s, x: within(x, width - W * s), y: within(y, height - H * s) };
}

/** The whole picture, centred. */
export const fitted = (sizes: Sizes): Camera => bounded({ s: fitScale(sizes), x: 0, y: 0 }, sizes);

/** The picture point under a point of the pane. */
export const toPicture = ({ s, x, y }: Camera, point: Point): Point => ({
  x: (point.x - x) / s,
  y: (point.y - y) / s,
});

/** The camera of scale `s` that shows the picture point `held` at the pane's point `at`. */
export const holding = (held: Point, at: Point, s: number): Camera => ({
  s,
  x: at.x - held.x * s,
  y: at.y - held.y * s,
});

export const middleOf = ({ width, height }: Sizes): Point => ({ x: width / 2, y: height / 2 });

/** Zoomed by a factor about a point of the pane, within the bounds. It may end below the fit. */
export function zoomed(camera: Camera, at: Point, factor: number, sizes: Sizes): Camera {
  const s = clamp(camera.s * factor, 0.6 * fitScale(sizes), maxScale(sizes));
  return bounded(holding(toPicture(camera, at), at, s), sizes);
}

/** Where the picture comes to rest after the fingers have left it. */
export function settled(camera: Camera, sizes: Sizes): Camera {
  const middle = middleOf(sizes);
  const s = clamp(camera.s, fitScale(sizes), maxScale(sizes));
  return bounded(holding(toPicture(camera, middle), middle, s), sizes);
}

/** How many px of the pane's top and bottom are covered by bars that float over it. */
export type Inset = readonly [top: number, bottom: number];

const freeHeight = ({ height }: Sizes, [top, bottom]: Inset) =>
  top + bottom > 0 ? Math.max(80, height - top - bottom) : height;

/** The scale at which an area of the picture, with its padding, fills the free part of the pane. */
export function frameScale([x1, y1, x2, y2]: Box, padding: Padding, sizes: Sizes, inset: Inset): number {
  const pad = Math.max(padding.least, padding.share * Math.max(x2 - x1, y2 - y1));
  return Math.min(sizes.width / (x2 - x1 + 2 * pad), freeHeight(sizes, inset) / (y2 - y1 + 2 * pad));
}

/** Screen px between a framed area and the tools or the pane's side. */
const SIDE_GAP = 16;

/** The widest strip of the pane beside a column of tools. */
function besideTools({ width }: Sizes, tools: Box | null): [left: number, right: number] {
  const [left, right] = !tools ? [0, width] : tools[0] > width - tools[2] ? [0, tools[0]] : [tools[2], width];
  return [left + SIDE_GAP, right - SIDE_GAP];
}

/**
 * The camera that shows an area in the middle of the free part, no nearer than is useful. An area that would reach
 * under the tools is moved aside, and made smaller if need be.
 */
export function framed(
  area: Box,
  padding: Padding,
  sizes: Sizes,
  inset: Inset,
  tools: Box | null = null,
): Camera {
  const fit = fitScale(sizes);
  const [left, right] = besideTools(sizes, tools);
  const across = Math.max(1, area[2] - area[0]);
  const s = clamp(Math.min(frameScale(area, padding, sizes, inset), (right - left) / across), fit, 3.5 * fit);
  const half = Math.min(across * s, right - left) / 2;
  const centre = { x: (area[0] + area[2]) / 2, y: (area[1] + area[3]) / 2 };
  const at = {
    x: clamp(sizes.width / 2, left + half, right - half),
    y: inset[0] + freeHeight(sizes, inset) / 2,
  };
  return bounded(holding(centre, at, s), sizes);
}

/** Px between a framed area and what floats above or below it. */
const EDGE_GAP = 8;

const isUnder = ([x1, y1, x2, y2]: Box, { s, x, y }: Camera, cover: Box): boolean =>
  x + x1 * s < cover[2] && x + x2 * s > cover[0] && y + y1 * s < cover[3] && y + y2 * s > cover[1];

/** How many of these boxes of the picture lie under something that floats over the pane. */
export const hiddenOf = (boxes: readonly Box[], camera: Camera, covers: readonly Box[]): number =>
  boxes.filter((box) => covers.some((cover) => isUnder(box, camera, cover))).length;

/** As `framed`, and clear of further `covers`, such as pills: it keeps away from as few of them as it needs to. */
export function framedClear(
  area: Box,
  boxes: readonly Box[],
  padding: Padding,
  sizes: Sizes,
  inset: Inset,
  tools: Box | null,
  covers: readonly Box[],
): Camera {
  const { width, height } = sizes;
  const all = tools ? [tools, ...covers] : covers;
  let best = framed(area, padding, sizes, inset, tools);
  let hidden = hiddenOf(boxes, best, all);
  for (let choice = 1; choice < 2 ** covers.length && hidden > 0; choice++) {
    let [top, bottom] = inset;
    let side = tools;
    for (const cover of covers.filter((_, i) => choice & (2 ** i))) {
      const [x1, y1, x2, y2] = cover;
      if (y2 < height / 2) top = Math.max(top, y2 + EDGE_GAP);
      else if (y1 > height / 2) bottom = Math.max(bottom, height - y1 + EDGE_GAP);
      else side = x1 + x2 > width ? [Math.min(x1, side?.[0] ?? width), y1, width, y2] : [0, y1, x2, y2];
    }
    const next = framed(area, padding, sizes, [top, bottom], side);
    const left = hiddenOf(boxes, next, all);
    if (left < hidden) [best, hidden] = [next, left];
  }
  return best;
}

export const alike = (a: Camera, b: Camera): boolean =>
  Math.abs(a.s - b.s) < 0.0001 && Math.abs(a.x - b.x) < 0.5 && Math.abs(a.y - b.y) < 0.5;

/** The camera after the share `k` of a flight's time. The scale grows by equal factors, so that zooming feels even. */
export function inFlight(from: Camera, to: Camera, k: number): Camera {
  const eased = 1 - (1 - k) ** 3;
  const s = from.s * (to.s / from.s) ** eased;
  // Scales that differ by rounding only would divide noise by noise.
  const way = Math.abs(to.s - from.s) < 1e-6 ? eased : (s - from.s) / (to.s - from.s);
  return { s, x: from.x + way * (to.x - from.x), y: from.y + way * (to.y - from.y) };
}
