import { expect, test } from 'vitest';
import { cardWidth, dragged, placed } from './card-place.ts';

const phone = { width: 390, height: 844 };

test('a card opens in the middle under what floats over the drawing, and inside the window', () => {
  expect(cardWidth(320)).toBe(304);
  expect(placed({ width: 360, height: 300 }, 190, phone)).toEqual({ left: 15, top: 190, maxHeight: 646 });
  expect(placed({ width: 360, height: 700 }, 190, phone)).toEqual({ left: 15, top: 136, maxHeight: 700 });
  expect(placed({ width: 360, height: 900 }, 190, phone)).toEqual({ left: 15, top: 8, maxHeight: 828 });
});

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
