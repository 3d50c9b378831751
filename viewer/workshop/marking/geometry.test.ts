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
const marksOf = (...all: object[]) =>
  all.map((fields, i) => ({
    number: i + 1,
    mark: { id: `m${i}`, rect, points: [], ...fields } as unknown as TeamMark,
  }));

it.each([
  ['a line, beside its middle', { tool: 'ink', points: line }, 200, 104, false, true],
  ['a line, beyond the reach of a finger', { tool: 'ink', points: line }, 200, 106, false, false],
  ["a pin's head", { tool: 'pin' }, 110, 67, false, true],
  ["a box's badge", { tool: 'box' }, 86, 100, false, true],
  ["a renumber's label", renumber, 180, 85, true, true],
  ['where that label would be on a screen that shows none', renumber, 180, 85, false, false],
])('a tap on %s', (_, fields, x, y, labelled, hit) => {
  // The picture is shown at five times its size.
  expect(mkHit(page, marksOf(fields), { x, y }, 1 / 5, labelled)?.number).toBe(hit ? 1 : undefined);
});

const around = { tool: 'box', rect: rectOf(page, [50, 50, 400, 300]) };
const pinAt = (x: number) => ({ tool: 'pin', rect: rectOf(page, [x - 4, 196, x + 4, 204]) });

it.each([
  ['the line inside a box', [around, { tool: 'ink', points: line }], 200, 101, 2],
  ['the inside of the box', [around, { tool: 'ink', points: line }], 200, 250, 1],
  ["one pin's head beside another's", [pinAt(200), pinAt(228)], 212, 171, 1],
  ['two pins at one place, of which the upper is seen', [pinAt(200), pinAt(200)], 200, 171, 2],
])('of several marks, a tap on %s', (_, fields, x, y, number) => {
  expect(mkHit(page, marksOf(...fields), { x, y }, 1, false)?.number).toBe(number);
});
