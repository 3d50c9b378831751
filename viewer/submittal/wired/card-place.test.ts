/*
 * Checks the arithmetic that places the wire card, with plain numbers and no DOM. Opening is tried
 * first without a wire, then with wires that force the card below, above or beside them, or leave
 * only the tap clear. Dragging is then pushed past the window's edges to show where it stops.
 */
import { expect, test } from 'vitest';
import { type Box, overlap } from '../../kit/geometry.ts';
import { cardWidth, dragged, placed } from './card-place.ts';

const phone = { width: 390, height: 844 };

// At height 700 the top moves up to 844 - 700 - 8 = 136; at 900 it stops at 8 and the card scrolls
// within 828.
test('a card opens in the middle under what floats over the drawing, and inside the window', () => {
  expect(cardWidth(320)).toBe(304);
  expect(placed({ width: 360, height: 300 }, 190, phone)).toEqual({ left: 15, top: 190, maxHeight: 646 });
  expect(placed({ width: 360, height: 700 }, 190, phone)).toEqual({ left: 15, top: 136, maxHeight: 700 });
  expect(placed({ width: 360, height: 900 }, 190, phone)).toEqual({ left: 15, top: 8, maxHeight: 828 });
});

const small = { width: 360, height: 640 };
const turned = { width: 640, height: 360 };

test.each<[string, typeof phone, wire: Box, tapY: number, free: 'wire' | 'tap']>([
  ['high on a phone', phone, [100, 150, 140, 330], 200, 'wire'],
  ['low on a phone', phone, [100, 420, 140, 600], 500, 'wire'],
  ['as long as the screen', phone, [100, -50, 140, 900], 300, 'tap'],
  ['in the middle of a small phone', small, [100, 250, 140, 400], 320, 'tap'],
  ['on a turned phone', turned, [150, 50, 190, 300], 180, 'wire'],
])('the card leaves its wire in sight: %s', (_, window, wire, tapY, free) => {
  const about = { wire, tap: [wire[0], tapY - 20, wire[2], tapY + 20] as Box };
  const card = { width: cardWidth(window.width), height: 340 };
  const { left, top, maxHeight } = placed(card, 150, window, about);
  // A card taller than `maxHeight` scrolls, so its real bottom uses the smaller height.
  const bottom = top + Math.min(card.height, maxHeight);
  expect(overlap(about[free], [left, top, left + card.width, bottom])).toBe(false);
  expect([top >= 8, bottom <= window.height - 8, bottom - top >= 160]).toEqual([true, true, true]);
});

// Far right, left stops at 390 - 80 = 310; far left, at 8 - 360 + 80 = -272.
test.each([
  [
    { x: 300, y: 400 },
    { left: 200, top: 390 },
  ],
  [
    { x: 999, y: 999 },
    { left: 310, top: 764 },
  ],
  [
    { x: -999, y: -999 },
    { left: -272, top: 8 },
  ],
])('dragged to %j enough of it stays', (pointer, place) => {
  expect(dragged({ id: 1, x: 100, y: 10, width: 360, height: 300 }, pointer, phone)).toEqual(place);
});
