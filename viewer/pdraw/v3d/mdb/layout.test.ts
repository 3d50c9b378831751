/*
 * Draws whole main distribution boards through `drawPanel` and checks the boxes, symbols and notes
 * that come out, so line-up, plan and layout are tested together. The boards are built from sample
 * lines and go through `draw`, with or without a data block for stock and sizes. A box is x, y,
 * width and height, with y counted downwards. The `V3` switches are one object that the tests
 * share, so they are set back after each test.
 */
import { afterEach, describe, expect, test } from 'vitest';
import {
  busCoupler,
  cubicle,
  feeder,
  incomer,
  item,
  metering,
  panelRecord,
  starter,
} from '../../../../devapp/sample/offer/lines.ts';
import { boxOf, type DrawOptions, drawPanel, placed } from '../../../../devapp/testing/drawing.ts';
import type { PricedLine } from '../../base/record.ts';
import { SCHEMA, V3 } from '../data/file.ts';

afterEach(() => Object.assign(V3, { PH_INC: true, BC_U: true }));

/** `mdb` is that block of the data file; without it there is no file. */
function draw(lines: PricedLine[], mdb?: object, symbols?: DrawOptions['symbols']) {
  const record = panelRecord({ type: 'MDB', manufacturer: 'ABB' }, lines);
  const { auto } = drawPanel(record, {
    engine: 'new',
    v3dData: mdb ? { schema: SCHEMA, mdb } : null,
    symbols,
  });
  // These two codes are taken out, so the exact lists of codes in the tests say nothing about
  // them.
  const notes = auto.notes.filter(({ code }) => code !== 'no_enclosure' && code !== 'v3d_approx');
  const pids = [...auto.views.inside.items, ...auto.views.front.items].map(({ pid }) => pid);
  return { ...auto, notes, pids, codes: notes.map(({ code }) => code) };
}

const BOARD = [
  incomer('ACB', 2500, 4),
  feeder('ACB', 800, 3, { qty: 2 }),
  feeder('MCCB', 100, 3, { qty: 12 }),
  metering('digital'),
];

describe('without a data file the breakers stand in bays of the usual widths, around the incomer', () => {
  // Four bays of 600 make 2400. The 800 A breakers are dealt to the right and then the left of the
  // incomer, and the column to the right again: unit 1 is centred on 1500, unit 2 on 300, and the
  // column has 1800 to 2400. The busbar ends at 76 + 80 = 156, where the links start; `link0_1`
  // reaches 156 + 408.9 = 564.9, the top of its breaker.
  test.each<[string, number[]]>([
    ['in:feeder:2:2', [160, 564.9, 280, 330]],
    ['in:incomer:1:1', [720, 564.9, 360, 330]],
    ['in:feeder:2:1', [1360, 564.9, 280, 330]],
    ['in:feeder:3:1', [1940, 206, 130, 75]],
    ['in:srail2', [605, 893.4, 590, 18.5]],
    ['in:link0_1', [224, 156, 12, 408.9]],
    ['in:chassis4', [1940, 206, 130, 900]],
    ['in:colriser4', [1830, 156, 80, 950]],
    ['in:busbar', [42.5, 76, 2312.5, 80]],
    ['in:nbar', [42.5, 1665.7, 2312.5, 80]],
    ['in:pebar', [42.5, 1792.5, 2312.5, 40]],
    ['in:link:incomer:1:1:r', [745, 156, 40, 408.9]],
    ['in:link:incomer:1:1:n', [1015, 894.9, 40, 770.8]],
    ['in:ct1', [722.25, 284.9, 85.5, 95]],
    ['in:ct2', [812.25, 444.9, 85.5, 95]],
    ['fr:danger2', [863.9, 1610.1, 68.2, 67.9]],
    ['fr:lamp2', [885.9, 189.1, 28.2, 28.5]],
    ['fr:meter', [844.95, 277.6, 110.1, 107.2]],
    // Two ACBs of one line have a face each.
    ['fr:acbface2', [155, 559.9, 290, 340]],
    ['fr:acbface2:1', [1355, 559.9, 290, 340]],
  ])('%s', (pid, box) => expect(boxOf(draw(BOARD), pid)).toEqual(box));

  test('and so they do with an empty stock', () => {
    expect(draw(BOARD, { c: { stock: [] } })).toMatchObject({
      notDrawn: [],
      codes: ['v3d_est'],
      size: { w: 2400, h: 2000, d: 600 },
    });
  });
});

test("the incomer's bars are coloured when the library can, and grey links when switched off", () => {
  const pid = 'in:link:incomer:1:1:n';
  expect(placed(draw(BOARD), pid)).toMatchObject({ sym: 'F4_BUS_LINE', role: 'busline', ph: 'N' });
  expect(placed(draw(BOARD, {}, []), pid)).toMatchObject({ sym: 'BUSBAR_V', role: 'busbar' });
  V3.PH_INC = false;
  // The incomer's bay has index 1, so the pattern finds its grey links and would also find a
  // coloured `in:link:` bar.
  expect(draw(BOARD).pids.filter((id) => /^in:link[1:]/.test(id))).toEqual([
    'in:link1_1',
    'in:link1_2',
    'in:link1_3',
  ]);
});

test('bays that share a priced cubicle shrink together, and their links still reach the busbar', () => {
  // Four bays of 600 go into three boxes of 800. The bay middles 300, 900, 1500 and 2100 are
  // nearest to the box middles 400, 1200, 1200 and 2000, so the incomer and unit 2:1 share the
  // middle box at 400 / 600 of their size: 360 becomes 240.
  const result = draw([...BOARD, cubicle(800, 2000, 800, { qty: 3 })]);
  expect(boxOf(result, 'in:feeder:2:2')).toEqual([260, 564.9, 280, 330]);
  expect(boxOf(result, 'in:incomer:1:1')).toEqual([880, 554.58, 240, 220]);
  expect(boxOf(result, 'in:link2_1')).toEqual([1349.33, 156, 8, 398.58]);
  // The meter is centred on the shared cubicle, at 1200, and not on the incomer, whose middle is
  // 1000.
  expect(boxOf(result, 'fr:meter')[0]).toBe(1144.95);
  expect(result.codes).toEqual(['v3d_nodata', 'v3d_would_build', 'v3d_mdb_packed', 'v3d_est']);
});

describe('a bus coupler', () => {
  const lines = [
    incomer('ACB', 2000, 4, { qty: 2 }),
    busCoupler('ACB', 2000, 4),
    cubicle(800, 2000, 600, { qty: 3 }),
  ];

  // The first section ends at 42.5 + 877.5 = 920 and the second starts at 1600. The coupler's bars
  // overlap both: `l` covers 840 to 920, and `t` runs from 1045 to 1640.
  test.each<[string, number[]]>([
    ['in:buscoupler:2:1', [1020, 564.9, 360, 330]],
    ['in:busbar', [42.5, 76, 877.5, 80]],
    ['in:bc1:l', [840, 76, 80, 958.9]],
    ['in:bc1:x', [840, 954.9, 425, 80]],
    ['in:bc1:t', [1045, 76, 595, 80]],
    ['in:bc1:pn', [1315, 894.9, 40, 770.8]],
    ['in:busbar:2', [1600, 76, 755, 80]],
  ])('moves between the incomers and splits the busbar: %s', (pid, box) => {
    expect(boxOf(draw(lines), pid)).toEqual(box);
  });

  test('in the last bay has no busbar to lead to, and no links', () => {
    const { pids } = draw([incomer('ACB', 2000), busCoupler('ACB', 2000)]);
    // The coupler's bay has index 1 here. With a single incomer it is not moved, and the pattern
    // passes over the breaker's own `in:buscoupler` box.
    expect(pids.filter((pid) => /^in:(bus(bar)|bc|link1)/.test(pid))).toEqual(['in:busbar']);
  });

  test('is an ordinary ACB when the route is switched off', () => {
    V3.BC_U = false;
    const result = draw(lines);
    // Without the route the bay stays where it was dealt, left of the incomer, so its middle is
    // 400 and not 1200.
    expect(boxOf(result, 'in:buscoupler:2:1')[0]).toBe(220);
    expect(result.pids).toContain('in:link0_1');
  });
});

test('upright breakers fill bays in order, the largest first', () => {
  const stock = [
    [800, 500, 1],
    [600, 400, 0],
    [650, 300, 1],
  ];
  // The incomer takes 140 and each feeder 105. The incomer and three feeders need 455, and a
  // fourth would make 560, over the widest usable 500. The other two need 210; the 600 bay has no
  // rail, so they go to the 650 one.
  const result = draw([feeder('MCCB', 250, 3, { qty: 5 }), incomer('MCCB', 630), metering('digital')], {
    c: { stock },
  });
  expect(result.v3d).toMatchObject({
    v3d_bays: [
      { kind: 'vertical', w: 800, n: 4 },
      { w: 650, n: 2 },
    ],
  });
  expect(boxOf(result, 'in:incomer:2:1')).toEqual([172.5, 394.36, 140, 255]);
  expect(boxOf(result, 'in:link1_0_2')).toEqual([1066.5, 156, 12, 328.36]);
  expect(boxOf(result, 'in:ct1')).toEqual([173.67, 166, 44.33, 95]);
});

test('columns fill from the end, and the overflow with the one-pole breakers stands farthest out', () => {
  const columns = [feeder('MCCB', 63, 3, { qty: 44 }), feeder('MCCB', 20, 1), metering('digital')];
  const fed = draw([...columns, incomer('ACB', 1000)]);
  // Twenty breakers of 75 fill a column with 1500. The 45 are cut from the end into 20, 20 and 5,
  // and the 5 hold the one-pole breaker.
  expect(fed.v3d).toMatchObject({ v3d_bays: [{ n: 1 }, { n: 20 }, { n: 20 }, { n: 5 }] });
  expect(boxOf(fed, 'in:feeder:2:1')).toEqual([1940, 206, 130, 75]);

  // Without a larger breaker the last column is the incomer's bay: it has the meter, but no CTs.
  const alone = draw(columns);
  expect(alone.v3d).toMatchObject({ terms: { incomerGroup: 'column', stackMm: 3375, feederColumns: 3 } });
  expect(boxOf(alone, 'in:colriser1')).toEqual([470, 156, 80, 1550]);
  expect(boxOf(alone, 'fr:meter')[0]).toBe(244.95);
  expect(alone.pids).not.toContain('in:ct1');
});

test('a size comes from the item code, else from the rating in the brand, else from the rules', () => {
  // Lying in a column, a breaker is drawn as high as its `w`, so a distinct `w` shows which row
  // was used.
  const row = (w: number, A = 100) => ['c', A, w, 140, 5, 0, 10, 10];
  const parts = { 'SC-3P': row(81), 'ABB-1P': row(26), 'ABB-3P': row(77), OWN: row(90, 0) };
  const own = feeder('MCCB', 100, 3, { mto: { rows: [{ code: 'NA' }, { code: 'OWN' }] } });
  const result = draw([own, feeder('MCCB', 100), feeder('MCCB', 100, 1), feeder('MCCB', 63)], { parts });
  expect([1, 2, 3, 4].map((line) => placed(result, `in:feeder:${line}:1`).h)).toEqual([90, 77, 26, 75]);
  expect(boxOf(result, 'in:feeder:3:1')).toEqual([310, 206, 140, 26]);
  expect(result.notes.map(({ en }) => en.match(/Q\d/g))).toEqual([['Q4'], ['Q2', 'Q3']]);
});

test('whatever is not drawn is listed with its reason', () => {
  const button = item('EMERGENCY STOP', { def_id: 77 });
  const lines = [
    incomer('ACB', 2000, 4),
    feeder('MCCB', 250),
    starter('DOL', 4),
    feeder('MCB', 16, 1),
    button,
  ];
  const result = draw(lines, { c: { stock: [[600, 300, 1]] } });
  expect(result.notDrawn.map(({ pid, why }) => `${pid} ${why}`)).toEqual([
    'in:incomer:1:1 width',
    'in:starter:3:1 section',
    'in:feeder:4:1 section',
    'fr:dd:77:5:1 door',
  ]);
  // This note comes first because no cubicle is priced, so there is nothing to compare the bays
  // with.
  expect(result.notes[0].en).toBe('No stock bay holds part of this MDB (acb) — those devices are not drawn.');
});

test('a board with nothing for a bay is not told what Varo 3D would build', () => {
  expect(draw([feeder('MCB', 16, 1), cubicle(800, 2000, 600)], {}).codes).toEqual([]);
});
