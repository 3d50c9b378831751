import { expect, it } from 'vitest';
import { type Box, overlap } from '../../kit/geometry.ts';
import { placeLabels } from './label-places.ts';

const label = (of: Box, x: number, y: number) => ({ of, wanted: { x, y }, width: 80, height: 24 });

it('leaves a label where it covers nothing, and moves those aside that would cover a box or a label', () => {
  const terminal: Box = [100, 100, 116, 116];
  const number: Box = [100, 150, 130, 190];
  const middleOfLine: Box = [96, 165, 104, 175];
  const labels = [label(number, 100, 122), label(terminal, 100, 120), label(middleOfLine, 96, 179)];
  const placed = placeLabels(labels, [terminal, number]).map(({ x, y }): Box => [x, y, x + 80, y + 24]);
  expect(placed[0]).toEqual([100, 122, 180, 146]);
  for (const box of placed)
    expect([terminal, number, ...placed].filter((other) => other !== box && overlap(box, other))).toEqual([]);
});
