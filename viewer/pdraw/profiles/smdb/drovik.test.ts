/*
 * Checks the Drovik layout from priced lines to the finished drawing, so plan, view and notes are
 * tested together. `draw` turns lines and a cable entry into the automatic drawing, and the cases
 * read its placements by `pid`. Expected figures count from the top left corner of the box, with y
 * growing downwards, so the plan's entry heights appear here already lifted and, for bottom entry,
 * turned over.
 */
import { describe, expect, it } from 'vitest';
import { feeder, incomer, metering, panelRecord, wallBox } from '../../../../devapp/sample/offer/lines.ts';
import { boxOf, drawPanel, placed } from '../../../../devapp/testing/drawing.ts';
import type { PricedLine } from '../../base/record.ts';

const draw = (lines: PricedLine[], cable_entry = 'Bottom') =>
  drawPanel(panelRecord({ type: 'SMDB', cable_entry }, lines, { layout_mode: 'drovik' })).auto;

const main = incomer('MCCB', 250);
const lines = [
  wallBox(600, 1000, 250),
  main,
  feeder('MCCB', 100, 3, { qty: 3 }),
  feeder('MCCB', 200, 3, { qty: 2 }),
];

describe('five feeders above the incomer', () => {
  const auto = draw(lines);

  it('places everything, in drawing order', () => {
    // The 200 A pair comes first although its line is last, and the three 100 A feeders get a
    // SPACE to complete their second pair. The field is 105 + 75 + 75 = 255 high, and the lift
    // puts the incomer 425 from the bottom edge: 1000 - 425 - 165 = 410.
    expect(auto.views.inside.items.map(({ pid, x, y, w, h, rot }) => [pid, x, y, w, h, rot])).toEqual([
      ['in:encl', 0, 0, 600, 1000, 0],
      ['in:plate', 25, 25, 550, 950, 0],
      ['in:incomer:2:1', 247.5, 410, 105, 165, 0],
      ['in:feeder:4:1', 62.5, 185, 165, 105, 270],
      ['in:feeder:4:2', 372.5, 185, 165, 105, 90],
      ['in:feeder:3:1', 97.5, 110, 130, 75, 270],
      ['in:feeder:3:2', 372.5, 110, 130, 75, 90],
      ['in:feeder:3:3', 97.5, 35, 130, 75, 270],
      ['in:space:160', 372.5, 35, 130, 75, 90],
      ['in:shroud', 231.5, 25, 137, 385, 0],
      ['in:bar1', 263.25, 35, 10, 365, 0],
      ['in:bar2', 295, 35, 10, 365, 0],
      ['in:bar3', 326.75, 35, 10, 365, 0],
      ['in:nbar', 377.5, 410, 16, 535, 90],
      ['in:pebar', 206.5, 410, 16, 535, 90],
    ]);
    expect(placed(auto, 'in:space:160')).toMatchObject({ sym: 'SPACE', skey: 'in:space:0:SPACE:1' });
  });

  it('names the bars and links every feeder and the incomer to them', () => {
    const { extra } = auto.views.inside;
    const links = extra.filter(({ g }) => g === 'in:links');
    expect(extra[0]).toMatchObject({ v: 'L1', x: 268.25, y: 31 });
    expect([links[0], links[1], ...links.slice(6)]).toMatchObject([
      { x1: 227.5, x2: 263.25, y1: 237.5 },
      { x1: 336.75, x2: 372.5, y1: 237.5 },
      { x1: 300, y1: 410, y2: 400, lw: 'heavy' },
    ]);
  });
});

// Metering widens the gap by 100 and the lift shrinks by as much, so the field stays at 185 while
// the incomer moves from 410 to 510.
it.each([
  ['Bottom', [510, 185, 445, 35, 510]],
  ['Top', [325, 710, 502.5, 540, 55]],
])('makes room for the CTs with %s entry', (entry, tops) => {
  const auto = draw([...lines, metering('digital')], entry);
  const pids = ['in:incomer:2:1', 'in:feeder:4:1', 'in:ct1', 'in:bar1', 'in:nbar'];
  expect(pids.map((pid) => placed(auto, pid).y)).toEqual(tops);
});

it('stands big breakers beside the incomer, warns of those outside, and lays the N and PE bars flat', () => {
  // Q3 goes beyond Q1, at 55 - 20 - 255 = -220, and is still drawn. Upright N and PE bars would
  // meet Q1 and Q2.
  const auto = draw([wallBox(800, 800, 300), incomer('MCCB', 630), feeder('MCCB', 400, 3, { qty: 3 })]);
  const pids = ['in:feeder:3:1', 'in:feeder:3:2', 'in:feeder:3:3', 'in:nbar', 'in:pebar'];
  expect(pids.map((pid) => boxOf(auto, pid))).toEqual([
    [55, 270, 255, 140],
    [490, 270, 255, 140],
    [-220, 270, 255, 140],
    [60, 704, 680, 16],
    [60, 746, 680, 16],
  ]);
  expect(auto.notes[0].en).toBe('Q3 does not fit beside the incomer — check the enclosure width.');
});

it('gives the side of a feeder that does not fit to the next', () => {
  // Neither 200 A feeder fits, so the left side is still free when the low MCB comes.
  const auto = draw([wallBox(600, 420, 250), main, feeder('MCCB', 200, 3, { qty: 2 }), feeder('MCB', 32)]);
  expect(auto.notDrawn.map(({ tag, why }) => [tag, why])).toEqual([
    ['Q1', 'height'],
    ['Q2', 'height'],
  ]);
  expect(placed(auto, 'in:feeder:4:1').side).toBe('L');
});

it('measures the field from the entry edge when there is no incomer', () => {
  const auto = draw([wallBox(600, 500, 250), feeder('MCCB', 100, 3, { qty: 2 })], 'Top');
  expect([placed(auto, 'in:feeder:2:1').y, placed(auto, 'in:nbar').y]).toEqual([285, 80]);
});

it('warns of the last pair of a full field, which lies above the box', () => {
  // Six pairs of 75 start 435 from the entry, so the fifth ends at 810 and the sixth at 885, in a
  // box 800 high.
  const auto = draw([wallBox(600, 800, 250), main, feeder('MCCB', 100, 3, { qty: 12 })]);
  expect(boxOf(auto, 'in:feeder:3:12')).toEqual([372.5, -85, 130, 75]);
  expect(auto.notDrawn).toEqual([]);
  expect(auto.notes).toEqual([
    {
      code: 'parts_clash',
      sev: 'warn',
      en: 'Some parts overlap or lie outside the enclosure — check them: Q9, Q10, Q11, Q12',
      ar: 'بعض القطع متداخلة أو خارج الخزانة — راجعها: Q9، Q10، Q11، Q12',
    },
  ]);
});
