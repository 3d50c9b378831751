/*
 * Checks `placeMenu` on three screen sizes, giving it an anchor and a menu's size and comparing
 * the resulting left, top and height.
 */
import { expect, it } from 'vitest';
import { placeMenu } from './menu-position.ts';

const PHONE = { width: 360, height: 640 };
const SIDEWAYS = { width: 640, height: 360 };
const ABOVE_KEYBOARD = { width: 360, height: 300 };

// A row holds the anchor's left, top and side, the menu's height, the room and the expected place.
// At the right edge, 360 - 6 - 200 = 154.
it.each([
  ['below its button', [20, 60, 44], 300, PHONE, [20, 104, 300]],
  ['inside the right edge', [320, 60, 44], 300, PHONE, [154, 104, 300]],
  ['above a tab', [20, 540, 44], 300, PHONE, [20, 240, 300]],
  ['cut short below its button', [20, 60, 44], 700, PHONE, [20, 104, 530]],
  ['over its button where neither side has room', [20, 100, 44], 700, SIDEWAYS, [20, 6, 348]],
  ['whole, over a point in the middle', [20, 320, 0], 400, PHONE, [20, 234, 400]],
  ['clear of the keyboard that covers its button', [20, 540, 44], 100, ABOVE_KEYBOARD, [20, 194, 100]],
])('a menu lies %s', (_, [left, top, side], height, room, expected) => {
  const place = placeMenu({ left, top, width: side, height: side }, { width: 200, height }, room);
  expect([place.left, place.top, place.height]).toEqual(expected);
});
