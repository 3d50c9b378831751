import { expect, it } from 'vitest';
import type { TeamMark } from '../../marks/record.ts';
import { mkHit, rectOf, toPdf, toPx } from './geometry.ts';

const page = { w: 1200, h: 1600, ox: 10, oy: 20, pw: 600, ph: 800 };

it('converts through the crop box, with y up in the PDF', () => {
  expect(toPdf(page, { x: 600, y: 0 })).toEqual([310, 820]);
  expect(toPx(page, [10, 20])).toEqual({ x: 0, y: 1600 });
  expect(rectOf(page, [0, 0, 600, 800])).toEqual([10, 420, 310, 820]);
});

const rect = rectOf(page, [100, 100, 120, 110]);
const line = [100, 300].map((x) => toPdf(page, { x, y: 100 }));
const renumber = { tool: 'pin', kind: 'renumber', rn: { what: 'wire', from: '12', to: '31', tag: '' } };

it.each([
  ['a line, beside its middle', { tool: 'ink', points: line }, 200, 104, false, true],
  ['a line, beyond the tolerance', { tool: 'ink', points: line }, 200, 106, false, false],
  ["a pin's head", { tool: 'pin' }, 110, 67, false, true],
  ["a box's badge", { tool: 'box' }, 86, 100, false, true],
  ["a renumber's label", renumber, 180, 85, true, true],
  ['where that label would be on a screen that shows none', renumber, 180, 85, false, false],
])('a tap on %s', (_, fields, x, y, labelled, hit) => {
  const marks = [1, 2].map((number) => ({
    number,
    mark: { rect, points: [], ...fields } as unknown as TeamMark,
  }));
  expect(mkHit(page, marks, { x, y }, 5, labelled)?.number).toBe(hit ? 1 : undefined);
});
