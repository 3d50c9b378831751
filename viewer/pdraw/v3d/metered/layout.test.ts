/*
 * Runs sample offers through drawPanel and pins where the parts of a metered panel land, which
 * boxes it gets and which notes it raises. The tests share one board and one stock table, then
 * vary the stock, the priced cubicles or the incomer, so that the choice falls on a stock pair, a
 * tall pair or the priced boxes. Expected boxes read left, top, width, height in millimetres, with
 * y counting down from the top of the line-up, whereas inside.ts computes heights upwards.
 */
import { describe, expect, test } from 'vitest';
import {
  cubicle,
  feeder,
  incomer,
  item,
  kwhProvision,
  metering,
  panelRecord,
} from '../../../../devapp/sample/offer/lines.ts';
import { boxOf, drawPanel, placed } from '../../../../devapp/testing/drawing.ts';
import type { PricedLine } from '../../base/record.ts';
import { SCHEMA } from '../data/file.ts';

/**
 * Width, height, depth, then the plate's face. The 600 box is tried before the 800 one although it
 * comes last, because mpBuy sorts by width; BOARD needs 683 mm for its feeders, so it gets the
 * 800.
 */
const STOCK = [
  [400, 2000, 600, 300, 1900],
  [800, 2000, 600, 700, 1900],
  [600, 2000, 600, 500, 1900],
];

function draw(lines: PricedLine[], c: object = { stock: STOCK }, manufacturer = 'ABB') {
  const v3dData = { schema: SCHEMA, mpanel: { c }, meas: { T1: [80, 140, 70, 5, 5, 0, 0] } };
  const record = panelRecord({ type: 'MDB', name: 'MDB-1', manufacturer }, [...lines, kwhProvision()]);
  const { auto } = drawPanel(record, { engine: 'new', v3dData });
  const notes = auto.notes.filter(({ code }) => code !== 'no_enclosure' && code !== 'v3d_approx');
  return { ...auto, notes, codes: notes.map(({ code }) => code) };
}

/**
 * The 100 A feeders lie in the columns, the 250 A one stands below them, and the MCB goes on the
 * DIN rail with the surge arrester.
 */
const BOARD = [
  incomer('MCCB', 400),
  feeder('MCCB', 100, 3, { qty: 3 }),
  feeder('MCCB', 250),
  feeder('MCB', 16, 1),
  metering('digital'),
  item('SURGE ARRESTER TYPE 2'),
];

describe('a panel in its pair from stock', () => {
  // The values hang together: the rail is 18 + 52.5 + 10 = 80.5 long and starts at the plate's
  // top, 50, so the rows begin at 130.5. Two rows of 75 end at 280.5, and the upright feeder
  // starts 70 below, at 350.5, where the risers end.
  test.each<[string, number[]]>([
    ['in:encl2', [400, 0, 800, 2000]],
    ['in:plate2', [450, 50, 700, 1900]],
    ['in:base', [0, 2000, 1200, 300]],
    ['in:incomer:1:1', [130, 1326.49, 140, 255]],
    ['in:feeder:2:1', [601.5, 130.5, 130, 75]],
    ['in:feeder:2:2', [868.5, 130.5, 130, 75]],
    ['in:feeder:2:3', [601.5, 205.5, 130, 75]],
    ['in:feeder:3:1', [747.5, 350.5, 105, 165]],
    ['in:riser1', [751.5, 91.5, 20, 259]],
    ['in:drop1', [143.33, 71.5, 20, 1254.99]],
    ['in:run', [143.33, 71.5, 705.17, 20]],
    ['in:kwhcover', [25, 976.49, 350, 350]],
    ['in:kwhbox', [125, 1076.49, 150, 150]],
    ['in:duct_l', [478, 130.5, 60, 1632.45]],
    ['in:duct_r', [1062, 130.5, 60, 1632.45]],
    ['in:nbar', [274, 1812.95, 733.2, 20]],
    ['in:pebar', [274, 1889.89, 733.2, 20]],
    ['in:ct2', [628, 46.5, 63, 70]],
    ['in:dinrail', [916, 50, 35, 80.5]],
    ['in:feeder:4:1', [888.5, 107.5, 90, 18]],
    ['in:dinx1', [889.5, 55, 88, 52.5]],
    ['fr:door2', [402, 0.5, 792, 1977.5]],
    ['fr:danger2', [763.9, 1710.1, 68.2, 67.9]],
    ['fr:logo', [22, 20.5, 80, 30]],
    ['fr:name', [1094, 20.5, 80, 30]],
    ['fr:lamp3', [837.1, 58.9, 28.2, 28.5]],
    ['fr:meter', [742.95, 147.4, 110.1, 107.2]],
  ])('%s', (pid, box) => expect(boxOf(draw(BOARD), pid)).toEqual(box));

  test('turns the columns towards the risers, names itself, and reports its terms', () => {
    const result = draw(BOARD);
    // The size keeps the upright 75 × 130, while the placement above is 130 wide and 75 high.
    expect(placed(result, 'in:feeder:2:1')).toMatchObject({ rot: 270, side: 'L', size: { w: 75, h: 130 } });
    expect(placed(result, 'in:feeder:2:2')).toMatchObject({ rot: 90, side: 'R' });
    expect(placed(result, 'in:dinx1')).toMatchObject({ sym: 'SPD', layer: 'dev', rot: 90 });
    expect(result.v3d).toMatchObject({
      floor: true,
      terms: { incomerStack: 1023.51, feederWidthNeeded: 683 },
    });
    expect(placed(result, 'fr:name').attrs).toEqual({ NAME: 'MDB-1' });
    expect(result.size).toEqual({ w: 1200, h: 2000, d: 600 });
    expect(result.codes).toEqual(['v3d_est']);
  });
});

// The incomer's stack of about 1024 mm rules out 1000, and 1200 has no box 400 wide, so 1400 is
// the first height that serves.
test('a height without a box for the incomer is passed over, and so is one too low for it', () => {
  const stock = [
    [400, 1000, 600],
    [800, 1000, 600],
    [800, 1200, 600],
    [400, 1400, 600],
    [800, 1400, 600],
    ...STOCK,
  ];
  const result = draw(BOARD, { stock });
  expect(result.size.h).toBe(1400);
  // These rows give no face, so the plate takes the full height and loses 27.5 mm at either side:
  // 800 - 55 = 745.
  expect(boxOf(result, 'in:plate2')).toEqual([427.5, 0, 745, 1400]);
  expect(boxOf(result, 'fr:door1')).toEqual([3.2, 2.5, 395, 1395]);
});

// The plate follows from tallPair: 800 - 101 = 699 wide and 1896 high, centred in its box.
test('without stock and without a priced box it is drawn on a tall pair, and says so', () => {
  const result = draw(BOARD, {}, '');
  expect(boxOf(result, 'in:plate2')).toEqual([450.5, 52, 699, 1896]);
  expect(result.codes).toEqual(['v3d_brand', 'v3d_mp_nobox', 'v3d_est']);
  expect(result.notes[1].en).toContain('needs 1024 mm high');
});

test('of the priced boxes the one of the right width takes the incomer and the widest the feeders', () => {
  const result = draw([...BOARD, ...[600, 1000, 400].map((w) => cubicle(w, 2000, 600))]);
  // The 600 box, neither incomer nor feeder box, goes to the right end.
  expect([1, 2, 3].map((n) => boxOf(result, `in:encl${n}`)[2])).toEqual([400, 1000, 600]);
  expect(result.notes[0].en).toBe(
    'Varo 3D would build 400×2000×600 + 800×2000×600 — drawn in the box Orvel prices.',
  );
});

// The halves meet at 400, so the right part is 600 wide with its middle at 700, where the
// voltmeter is centred. The neutral starts 45.5 mm inside the 4-pole incomer's right edge, at 270.
test('one priced box is halved, with the meters over its right part', () => {
  const result = draw([incomer('MCCB', 250, 4), metering('analog'), cubicle(1000, 2000, 600)]);
  expect(boxOf(result, 'in:incomer:1:1')[0]).toBe(130);
  expect(boxOf(result, 'in:duct_l')[0]).toBe(428);
  expect(boxOf(result, 'in:nbar')[0]).toBe(224.5);
  expect(boxOf(result, 'fr:amm1')).toEqual([536.75, 147.4, 95.5, 95.5]);
  expect(boxOf(result, 'fr:volt')).toEqual([652.25, 279.1, 95.5, 95.5]);
  expect(() => placed(result, 'in:encl2')).toThrow();
});

// The two 161 A feeders flank the 400 A one, the first on its right and the second on its left.
test('the largest upright stands in the middle; 160 A still lies in a column, at its measured size', () => {
  const measured = feeder('MCCB', 160, 3, { mto: { rows: [{ code: 'T1' }] } });
  const result = draw([feeder('MCCB', 400), feeder('MCCB', 161, 3, { qty: 2 }), measured]);
  expect(['2:2', '1:1', '2:1'].map((key) => boxOf(result, `in:feeder:${key}`)[0])).toEqual([625, 730, 870]);
  expect(placed(result, 'in:feeder:3:1')).toMatchObject({ w: 140, h: 80, rot: 270 });
  // Without an incomer the cover stays, and the neutral starts at the left duct.
  expect(() => placed(result, 'in:drop1')).toThrow();
  // The room kept for an incomer is 205 mm high against the 255 of BOARD's, so the cover sits 50
  // mm lower than 976.49.
  expect(boxOf(result, 'in:kwhcover')[1]).toBe(1026.49);
  expect(boxOf(result, 'in:nbar')[0]).toBe(478);
});

// The ACB's top is at 756.6 + 330 = 1086.6, and the cover starts 40 mm above it.
test('an ACB stands at its own height, with a gap under the cover', () => {
  const result = draw([incomer('ACB', 1000)]);
  expect(boxOf(result, 'in:incomer:1:1')).toEqual([160, 913.4, 280, 330]);
  expect(boxOf(result, 'in:kwhcover')).toEqual([100, 473.4, 400, 400]);
});

// Two to a row 75 mm high, forty feeders need 1500 mm in a box of 1000.
test('what overruns the priced box is shrunk into it, with both notes', () => {
  const result = draw(
    [incomer('MCCB', 250), feeder('MCCB', 100, 3, { qty: 40 }), cubicle(1200, 1000, 600)],
    {},
  );
  expect(result.codes).toEqual(['v3d_mp_small', 'v3d_est', 'v3d_fitted']);
  const parts = result.views.inside.items.filter(({ pk }) => pk);
  expect(Math.max(...parts.map(({ y, h }) => y + h))).toBeCloseTo(1000, 1);
});

test('door devices, which have no place on this front, are listed unit by unit', () => {
  const { notDrawn } = draw([...BOARD, item('PUSH BUTTON GREEN', { def_id: 77, qty: 2 })]);
  expect(notDrawn.map(({ pid, why }) => `${pid} ${why}`)).toEqual(['fr:dd:77:7:1 door', 'fr:dd:77:7:2 door']);
});
