/*
 * Checks the label placement with hand-picked boxes: results come back in input order, and earlier
 * labels block later ones.
 */
import { expect, it } from 'vitest';
import { type Box, overlap } from '../../kit/geometry.ts';
import { placeLabels } from './label-places.ts';

const pane: Box = [0, 0, 360, 400];
const label = (of: Box, x: number, y: number) => ({ of, wanted: { x, y }, width: 80, height: 24 });

// The first label keeps its place; the second would cover it and goes right to (122, 96); the
// third, blocked by `number`, goes left to (10, 158).
it('leaves a label where it covers nothing, and moves those aside that would cover a box or a label', () => {
  const terminal: Box = [100, 100, 116, 116];
  const number: Box = [100, 150, 130, 190];
  const middleOfLine: Box = [96, 165, 104, 175];
  const labels = [label(number, 100, 122), label(terminal, 100, 120), label(middleOfLine, 96, 179)];
  const placed = placeLabels(labels, [terminal, number], pane).map(({ x, y }): Box => [x, y, x + 80, y + 24]);
  expect(placed[0]).toEqual([100, 122, 180, 146]);
  for (const box of placed)
    expect([terminal, number, ...placed].filter((other) => other !== box && overlap(box, other))).toEqual([]);
});

it('keeps a label in the pane while its box is in sight', () => {
  const boxes: Box[] = [
    [320, 100, 340, 120],
    [370, 200, 390, 220],
  ];
  // The first label would end at x = 400, past 360, so it goes left: 320 - 6 - 80 = 234.
  const labels = boxes.map((box) => label(box, box[0], box[3] + 4));
  expect(placeLabels(labels, boxes, pane)).toEqual([{ x: 234, y: 98 }, labels[1].wanted]);
});
