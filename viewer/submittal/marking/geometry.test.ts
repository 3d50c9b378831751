import { expect, test } from 'vitest';
import { keptOn, newTextBox, resized } from './geometry.ts';

const page = { w1: 595, h1: 842 };

test('a new text box lies whole on the page', () => {
  expect(newTextBox({ x: 575, y: 100 }, page, 1)).toEqual([415, 100, 595, 136.5]);
  expect(newTextBox({ x: 20, y: 100 }, { w1: 150, h1: 842 }, 1)).toEqual([0, 100, 150, 136.5]);
  expect(newTextBox({ x: 20, y: 840 }, page, 1)).toEqual([20, 805.5, 200, 842]);
});

test('a moved mark stops at the edge of the page', () => {
  expect(keptOn(page, [10, 10, 110, 60], { x: -50, y: 900 })).toEqual({ x: -10, y: 782 });
});

const box = { width: 8, height: () => 8 };
/** A text that needs more height the narrower its box is. */
const text = { width: 40, height: (width: number) => 4000 / width };

test.each([
  ['e', box, [300, 99], [100, 100, 500, 200]],
  ['e', box, [900, 0], [100, 100, 595, 200]],
  ['s', box, [50, -300], [100, 100, 200, 108]],
  ['ne', box, [20, -40], [100, 60, 220, 200]],
  ['ne', box, [0, 300], [100, 192, 200, 200]],
  ['se', box, [-300, 20], [100, 100, 108, 220]],
  ['sw', box, [-200, 0], [0, 100, 200, 200]],
  ['e', text, [-90, 0], [100, 100, 140, 200]],
  ['se', text, [-50, -99], [100, 100, 150, 180]],
  ['ne', text, [-90, 80], [100, 100, 140, 200]],
] as const)('handle %s pulled (%#)', (handle, least, [x, y], expected) => {
  expect(resized(handle, [100, 100, 200, 200], { x, y }, page, least)).toEqual(expected);
});
