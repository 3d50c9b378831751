/*
 * Draws small panels of type ATS through the whole drawing path and checks the positions that the
 * GENERIC profile gives their devices and bars. Boxes are compared as x, y, width and height, so a
 * change to a margin or gap constant shows up here as shifted numbers.
 */
import { expect, it } from 'vitest';
import { feeder, incomer, panelRecord, wallBox } from '../../../devapp/sample/offer/lines.ts';
import { boxOf, drawPanel } from '../../../devapp/testing/drawing.ts';
import type { PricedLine } from '../base/record.ts';

const draw = (lines: PricedLine[]) => drawPanel(panelRecord('ATS', lines)).auto;

// Three feeders fit beside the 105 wide incomer, the third ending at 450. The fourth would end at
// 545, beyond the limit of 540, so it wraps to y = 100 + 165 + 40 = 305.
it('fills rows in reading order, the incomer first', () => {
  const auto = draw([feeder('MCCB', 100, 3, { qty: 5 }), incomer('MCCB', 250)]);
  const pids = ['in:incomer:2:1', 'in:feeder:1:3', 'in:feeder:1:4', 'in:nbar', 'in:pebar'];
  expect(pids.map((pid) => boxOf(auto, pid))).toEqual([
    [60, 100, 105, 165],
    [375, 100, 75, 130],
    [60, 305, 75, 130],
    [60, 704, 480, 16],
    [60, 744, 480, 16],
  ]);
  expect(auto.notes.map(({ code }) => code)).toEqual(['no_enclosure', 'generic']);
});

it.each([
  ['wide', { w: 500, h: 100 }],
  ['tall', { w: 400, h: 400 }],
])('lists a device that is too %s, and goes on in the row that it opened', (_, size) => {
  // Both sizes open the row at 305 and fail there: 60 + 500 passes 540, and 305 + 400 passes 670.
  const auto = draw([
    incomer('MCCB', 250),
    feeder('MCCB', 100, 3, { size: { ...size, d: 80, source: 'dim' } }),
    feeder('MCB', 10, 1),
  ]);
  expect(auto.notDrawn).toMatchObject([{ pid: 'in:feeder:2:1', why: 'height' }]);
  expect(boxOf(auto, 'in:feeder:3:1')).toEqual([60, 305, 18, 90]);
});

it('gives nothing a negative size in a box that was priced in centimetres', () => {
  expect(boxOf(draw([wallBox(60, 80, 25)]), 'in:nbar').slice(2)).toEqual([0, 16]);
});
