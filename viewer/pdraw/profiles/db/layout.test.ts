/*
 * Draws sample distribution boards and checks the layout that comes out, in millimetres: boxes,
 * attributes, keys, notes and the size of the board. Priced lines become a panel record, the whole
 * drawing runs, and the tests read `auto` from its result, so row planning and placing are tested
 * together. The order of the lines matters, because ids carry a line's place in the list:
 * `in:feeder:2:4` is the fourth unit of the second line.
 */
import { describe, expect, it } from 'vitest';
import { dbBox, feeder, incomer, metering, panelRecord } from '../../../../devapp/sample/offer/lines.ts';
import { boxOf, drawPanel, placed } from '../../../../devapp/testing/drawing.ts';
import type { PricedLine } from '../../base/record.ts';

const draw = (lines: PricedLine[], cable_entry = 'Bottom') =>
  drawPanel(panelRecord({ type: 'DB', cable_entry }, lines)).auto;

/** An enclosure line that tells no size. */
const worded = (text: string) => dbBox(0, 0, 0, { function: text });

const mainSwitch = incomer('ISOLATOR', 100, 4);

describe('a board of one row', () => {
  const lines = [
    dbBox(600, 800, 150),
    feeder('MCB', 40, 1, { qty: 4 }),
    feeder('RCBO', 20, 2),
    feeder('MCB', 32, 3),
    mainSwitch,
  ];
  const auto = draw(lines);

  // 600 mm less 70 at each side has room for 25 modules, which `per_row_max` cuts to 24, so the
  // first column starts at (600 - 24 * 18) / 2 = 84. The rail is centred at 90 + 150 / 2 = 165,
  // which puts a device 90 high at 120. The 13 modules in use make the comb 234 wide.
  it.each([
    ['in:incomer:5:1', [84, 120, 72, 90]],
    ['in:feeder:4:1', [156, 120, 54, 90]],
    ['in:feeder:3:1', [210, 120, 36, 90]],
    ['in:feeder:2:4', [300, 120, 18, 90]],
    ['in:lbl:feeder:2:4', [300, 214, 18, 10]],
    ['in:rail1', [74, 147.5, 452, 35]],
    ['in:comb1', [84, 111, 234, 6]],
    ['in:nbar', [70, 700, 460, 16]],
    ['in:pebar', [70, 740, 460, 16]],
    ['fr:door1', [20, 20, 560, 760]],
    ['fr:window', [59, 60, 482, 190]],
    ['fr:feeder:2:4', [300, 120, 18, 90]],
    ['fr:lock', [546, 390, 20, 20]],
    ['fr:name', [190, 28, 220, 36]],
    ['fr:logo', [470, 730, 90, 30]],
  ])('places %s', (pid, box) => expect(boxOf(auto, pid)).toEqual(box));

  it('writes short ratings, and the phases in turn', () => {
    expect(placed(auto, 'in:feeder:4:1').attrs).toEqual({
      TAG: 'Q5',
      RATING: '32A 3P C',
      NAME: 'MCB 3P 32A 10KA',
    });
    expect(placed(auto, 'in:feeder:2:1').attrs.RATING).toBe('40A');
    const labels = [1, 2, 3, 4].map((unit) => placed(auto, `in:lbl:feeder:2:${unit}`).attrs.TAG);
    expect(labels).toEqual(['Q1 L1', 'Q2 L2', 'Q3 L3', 'Q4 L1']);
    // A two-pole incomer means a single-phase board, so its one-pole feeder gets no phase.
    expect(
      placed(draw([incomer('MCB', 63, 2), feeder('MCB', 10, 1)]), 'in:feeder:2:1').attrs.PHASE,
    ).toBeUndefined();
  });

  it('keys labels and ghosts by their device', () => {
    expect(
      ['in:feeder:4:1', 'in:lbl:feeder:4:1', 'fr:feeder:4:1'].map((pid) => placed(auto, pid).skey),
    ).toEqual(['in:feeder:300323:Q5:1', 'in:feeder:300323:Q5:1:label', 'fr:ghost:feeder:300323:Q5:1']);
  });

  // The window ends at 90 + 150 + 10 = 250, and the lamps follow 24 below it.
  it('moves only the bars for top entry, and hangs the metering under the window', () => {
    const top = draw([...lines, metering('digital')], 'Top');
    const tops = ['in:nbar', 'in:pebar', 'in:feeder:4:1', 'fr:lamps'].map((pid) => placed(top, pid).y);
    expect(tops).toEqual([30, 60, 120, 274]);
  });
});

// Twelve ways plus the four modules of the incomer give 16 columns; ten are taken, so six outlines
// remain. The huge count is held to 24 columns and 100 rows, hence 2400 - 10 = 2390 outlines.
it.each([
  ['its width', dbBox(500, 800, 150), 20, 1, [500, 800], 0],
  ['its modules and rows', worded('DB 36 MODULES 2 ROWS'), 18, 2, [464, 520], 26],
  ['its ways and the incomer', worded('DB 12 WAY'), 16, 1, [428, 370], 6],
  ['nothing', worded('DB'), 18, 1, [464, 370], 0],
  ['a part number read as a count', worded('DB 900100200 MODULES'), 24, 100, [572, 15220], 2390],
])('plans the rows of a board from %s', (_, enclosure, per_row, rows, size, spares) => {
  const auto = draw([enclosure, mainSwitch, feeder('MCB', 10, 1, { qty: 6 })]);
  expect(auto.db).toEqual({ per_row, rows, modules: 10 });
  expect([auto.size.w, auto.size.h]).toEqual(size);
  expect(auto.views.inside.extra.filter(({ g }) => g === 'in:spare')).toHaveLength(spares);
});

it('stands MCCBs in a row above the rails', () => {
  const auto = draw([dbBox(600, 800, 150), incomer('MCCB', 250), feeder('MCCB', 63), feeder('MCB', 10, 1)]);
  // The top row is 165 + 60 = 225 high and centred at 202.5. It pushes the first rail down to 90 +
  // 225 + 75 = 390.
  expect(
    ['in:incomer:2:1', 'in:feeder:3:1', 'in:feeder:4:1', 'fr:window'].map((pid) => boxOf(auto, pid)),
  ).toEqual([
    [247.5, 120, 105, 165],
    [84, 137.5, 75, 130],
    [84, 345, 18, 90],
    [59, 80, 482, 395],
  ]);
});

describe('a board that is too low', () => {
  const twelve = [mainSwitch, feeder('MCB', 32, 3, { qty: 12 })];

  // The twelve feeders and the main switch take 40 modules. At 20 in a row that is two rows by
  // count, but three-module devices fill them only to 19 and 18, so the last one opens a third
  // row: 90 + 3 * 150 + 130 = 670.
  it.each([
    ['the modules need two rows', [dbBox(600, 400, 150), ...twelve], 520, 520, 400],
    ['whole devices need a further row', [dbBox(500, 520, 150), ...twelve], 520, 670, 520],
    ['both', [dbBox(500, 400, 150), ...twelve], 520, 670, 400],
    ['it has no enclosure line', [mainSwitch, feeder('MCB', 32, 4, { qty: 8 })], 520, 670, 520],
  ])('says what the drawn rows need when %s', (_, lines, drawnH, needed, has) => {
    const auto = draw(lines);
    expect(auto.size.h).toBe(drawnH);
    expect(auto.notes.filter(({ code }) => code === 'tight')).toEqual([
      {
        code: 'tight',
        en: `The devices need ${needed} mm of height; the enclosure is ${has} mm.`,
        ar: `تحتاج القواطع إلى ارتفاع ${needed} مم؛ وارتفاع الخزانة ${has} مم.`,
      },
    ]);
  });

  it('draws the further row at the same pitch', () => {
    const auto = draw([dbBox(500, 520, 150), ...twelve]);
    expect(boxOf(auto, 'in:feeder:3:12')).toEqual([70, 420, 54, 90]);
    expect(auto.views.inside.items.slice(2, 5).map(({ pid }) => pid)).toEqual([
      'in:rail3',
      'in:rail2',
      'in:rail1',
    ]);
  });

  it('lets one millimetre pass', () => {
    // Two rows need 520, and both the choice of the drawn height and the note allow 1 mm over the
    // enclosure.
    expect(draw([dbBox(600, 519, 150), ...twelve])).toMatchObject({ notes: [], size: { h: 519 } });
  });
});

// The stored limit of 1e9 columns is overruled by the fixed cap of 200, and the rows stop at 100.
it('keeps its rows and spare outlines few when stored sizes make a device millions of modules wide', () => {
  const record = panelRecord('DB', [worded('DB 999999 WAYS'), feeder('RCCB', 40, 2)]);
  const rules = { sizes: { pole_w: 1e-7 }, profiles: { DB: { per_row: 1e9, per_row_max: 1e9 } } };
  expect(drawPanel(record, { rules }).auto.db).toMatchObject({ per_row: 200, rows: 100 });
});
