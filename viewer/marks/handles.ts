// The handles by which the selected box or text box is resized: how they look, and when a finger holds one. Boxes are in
// page units, the handles keep their size on the screen.
import { type Box, type Point, straight } from '../kit/geometry.ts';
import { type Drawn, drawn } from '../kit/markup.ts';
import { r2 } from './geometry.ts';
import { disc, type HitArea, hitAreaOf } from './hit-test.ts';
import type { TeamMark } from './record.ts';

/** The handles by the part of the box they stand at, as fractions of its width and height. */
const HANDLES = { e: [1, 0.5], s: [0.5, 1], ne: [1, 0], se: [1, 1], sw: [0, 1] } as const;
export type Handle = keyof typeof HANDLES;

/** Screen px: the side of a handle's square, and how far from its middle a finger still holds it. */
const SIDE = 12;
const HELD = 18;
/** Screen px each way from which a box has room for its handles, and how deep they reach into a smaller one. */
const ROOMY = 48;
const EDGE = 2;

/** The top-left corner has none: the number stands there. */
const places = ([left, top, right, bottom]: Box) =>
  (Object.entries(HANDLES) as [Handle, readonly [number, number]][]).map(([handle, [across, down]]) => ({
    handle,
    x: left + across * (right - left),
    y: top + down * (bottom - top),
  }));

export const hasHandles = ({ tool, kind }: TeamMark): boolean =>
  (tool === 'box' || tool === 'text') && kind !== 'renumber';

export function handlesSvg(box: Box, scale: number, colour: string): Drawn {
  const px = (value: number) => r2(value / scale);
  const look = drawn`width="${px(SIDE)}" height="${px(SIDE)}" rx="${px(2.5)}" fill="#fff" stroke="${colour}" stroke-width="${px(1.8)}"`;
  return drawn`${places(box).map(
    ({ handle, x, y }) =>
      drawn`<rect x="${r2(x - SIDE / 2 / scale)}" y="${r2(y - SIDE / 2 / scale)}" data-hdl="${handle}" ${look}/>`,
  )}`;
}

/** The handle that is visibly under a finger. Inside a small box there is none: a finger there moves the box. */
export function handleAt(box: Box, at: Point, scale: number): Handle | null {
  const [left, top, right, bottom] = box;
  const roomy = Math.min(right - left, bottom - top) * scale >= ROOMY;
  const depth = Math.min(at.x - left, right - at.x, at.y - top, bottom - at.y) * scale;
  if (!roomy && depth > EDGE) return null;
  const under = places(box).filter(
    ({ x, y }) => Math.max(Math.abs(at.x - x), Math.abs(at.y - y)) * scale <= SIDE / 2,
  );
  // Those of a small box lie over each other.
  return under.sort((a, b) => straight(a, at) - straight(b, at))[0]?.handle ?? null;
}

/** Where a finger that misses a handle of this mark still means it. */
export const handleAreas = (id: string, box: Box, scale: number): HitArea[] =>
  places(box).map(({ handle, x, y }) =>
    hitAreaOf({ id, handle, painted: [], around: [disc(x, y, HELD / scale)] }),
  );
