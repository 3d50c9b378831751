// Where a mark comes to lie when it is placed, moved or resized. All in page units on a page W wide and H high.
import { type Box, clamp, type Point } from '../../kit/geometry.ts';
import type { Handle } from '../../marks/handles.ts';
import { LINE_PITCH, textNeedH } from '../../marks/text.ts';

export interface Sheet {
  w1: number;
  h1: number;
}

/** The square around a comment's tip. */
export const pinBox = ({ x, y }: Point, u: number): Box => [x - 6 * u, y - 6 * u, x + 6 * u, y + 6 * u];

/** A new text box at a tap: room for two lines, moved as far as needed to lie on the page. */
export function newTextBox({ x, y }: Point, { w1, h1 }: Sheet, u: number): Box {
  const width = Math.min(180 * u, w1);
  const height = textNeedH({ text: '', wrap: 1 }, width, u) + LINE_PITCH * u;
  const left = clamp(x, 0, w1 - width);
  const top = Math.max(0, Math.min(y, h1 - height));
  return [left, top, left + width, Math.min(h1, top + height)];
}

/** How far a mark really moves: it stays on the page. */
export function keptOn({ w1, h1 }: Sheet, [left, top, right, bottom]: Box, { x, y }: Point): Point {
  return { x: clamp(x, -left, w1 - right), y: clamp(y, -top, h1 - bottom) };
}

/** The least size of a resized mark. The height may follow from the width, as a text's does. */
interface Least {
  width: number;
  height: (width: number) => number;
}

/** The box after one of its handles was pulled by an offset. */
export function resized(
  handle: Handle,
  [left, top, right, bottom]: Box,
  by: Point,
  { w1, h1 }: Sheet,
  least: Least,
): Box {
  if (handle === 'sw') left = Math.min(right - least.width, Math.max(0, left + by.x));
  else if (handle !== 's') right = Math.max(left + least.width, Math.min(w1, right + by.x));
  const height = least.height(right - left);
  if (handle === 'ne') top = Math.min(bottom - height, Math.max(0, top + by.y));
  else if (handle !== 'e') bottom = Math.max(top + height, Math.min(h1, bottom + by.y));
  if (bottom - top < height) bottom = Math.min(h1, top + height);
  return [left, top, right, bottom];
}
