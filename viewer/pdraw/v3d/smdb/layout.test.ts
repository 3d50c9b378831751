/*
 * Draws SMDB panels from short lists of priced lines and checks where the parts land. The lines
 * are sized from one small table, DATA, and drawn by `draw`; results are then looked up by item id
 * and compared as x, y, width and height. No pattern is passed in, so the family in `auto.v3d`
 * shows which one was picked. Positions build on each other, so one changed gap or clearance moves
 * many of the expected numbers. The cable table at the end tests the text reader by itself, with
 * no drawing.
 */
import { describe, expect, test } from 'vitest';
import { feeder, feeding, incomer, metering, wallBox } from '../../../../devapp/sample/offer/lines.ts';
import { boxOf, type DrawOptions, placed } from '../../../../devapp/testing/drawing.ts';
import { boxesLike, dataFile, drawV3d, noteCodes, rowKey, sizedRow } from '../../../../devapp/testing/v3d.ts';
import type { PricedLine } from '../../base/record.ts';
import { cableMm2PerPhase } from './cable.ts';

/**
 * The key comes from the same `feeder` builder as the lines under test, so a size row is found by
 * kind, current and poles. An incomer of the same breaker finds it too.
 */
const keyOf = (...breaker: Parameters<typeof feeder>) => rowKey(feeder(...breaker));

/**
 * The four numbers after a width and height are clearances: left, right, top and bottom. The 100 A
 * breaker thus takes 2 + 76 + 3 = 81 along a row and hangs 4 lower than a neighbour without
 * clearance.
 */
const DATA = dataFile({
  enclosures: [[1000, 1200, 300, 900, 1100]],
  smdb: {
    c: { copper: [[null, 20]] },
    rows: {
      [keyOf('MCCB', 400)]: {
        d: [...sizedRow(140, 255, [5, 5, 0, 0]).d!, ['', 1, 'peN', '', 200, 6, 0, 0, 0, 0, 0]],
      },
      [keyOf('MCCB', 250)]: sizedRow(105, 165),
      [keyOf('MCCB', 250, 4)]: sizedRow(140, 165),
      [keyOf('MCCB', 100)]: sizedRow(76, 130, [2, 3, 4, 6]),
      [keyOf('MCCB', 63)]: sizedRow(75, 130),
      [keyOf('MCCB', 63, 1)]: sizedRow(25, 130),
      [keyOf('MCB', 32)]: sizedRow(54, 90),
      [keyOf('RCBO', 20, 2)]: sizedRow(36, 85),
      [keyOf('RCCB', 40, 4)]: sizedRow(72, 80),
    },
  },
});

const draw = (lines: PricedLine[], options?: DrawOptions) =>
  drawV3d({ type: 'SMDB' }, lines, DATA, options).auto;

/** Its plate is 745 × 1175 at 27.5, 12.5. */
const BOX = wallBox(800, 1200, 300);

describe('pattern A', () => {
  const box = wallBox(1000, 1200, 300);

  test('hangs the breakers under the busbar, the incomer first and then the widest', () => {
    const auto = draw([
      box,
      incomer('MCCB', 400),
      feeder('MCCB', 100),
      feeder('MCCB', 250),
      metering('digital'),
    ]);
    // The row is 150 + 20 + 105 + 20 + 81 = 376 wide and centred on x = 500, so it starts at 312
    // and the incomer, with 5 clearance, at 317. Its top is 50 + 20 + 30 + 20 + 126 = 246, where
    // 30 is the busbar for 400 A and 126 the room for the transformers. The busbar runs from 317 -
    // 10 to 685 + 10, which gives 388.
    const expected = {
      'in:plate': [50, 50, 900, 1100],
      'in:incomer:2:1': [317, 246, 140, 255],
      'in:feeder:4:1': [482, 246, 105, 165],
      'in:feeder:3:1': [609, 250, 76, 130],
      'in:busbar': [307, 70, 388, 30],
      'in:link:incomer:2:1:y': [377, 100, 20, 146],
      'in:link:feeder:4:1:r': [493.25, 100, 12.5, 146],
      'in:link:feeder:3:1:y': [643, 100, 8, 150],
      'in:ct1': [318.33, 110, 44, 63],
      'in:ct2': [365, 130, 44, 63],
      'in:pebar': [290, 1075, 200, 8],
      'in:nbar': [510, 1075, 200, 8],
    };
    expect(boxesLike(auto, expected)).toEqual(expected);
    // The width is the row's 376 plus 40; the height is 196 down to the row, 255 for the incomer
    // and 150 for the bottom zone.
    expect(auto.v3d).toMatchObject({ family: 'smdbA', pattern: 'A', need_w: 416, need_h: 601, brand: 'ABB' });
    expect(noteCodes(auto)).toEqual(['v3d_approx']);
  });

  test('keeps the place of a missing incomer free, and starts the busbar at the first breaker', () => {
    const auto = draw([box, feeder('MCCB', 250, 3, { qty: 2 }), metering('digital')]);
    // The empty slot is 105 wide, so the row of 355 starts at 322.5 and the first feeder at 322.5
    // + 105 + 20 = 447.5.
    expect(boxOf(auto, 'in:feeder:2:1')).toEqual([447.5, 236, 105, 165]);
    expect(boxOf(auto, 'in:busbar')).toEqual([437.5, 70, 250, 20]);
    // Metering still reserves the 126 above the row, but with no incomer to carry them no
    // transformers are drawn.
    expect(auto.views.inside.items.filter(({ role }) => role === 'ct')).toEqual([]);
  });
});

describe('pattern B', () => {
  const lines = [
    BOX,
    incomer('MCCB', 250),
    metering('digital'),
    feeder('MCCB', 100, 3, { qty: 2 }),
    feeder('MCCB', 63, 3, { qty: 3 }),
  ];

  test('deals the feeders in pairs from the narrowest, and the odd one to the shorter column', () => {
    const auto = draw(lines);
    // The 63 A breakers go left, right, left and the first 100 A one right. The left column is
    // then 150 long and the right 75 + 81 = 156, so the last breaker goes left, at 82.7 + 150 + 2
    // = 234.7. Widths and heights are swapped because the feeders lie on their sides.
    const expected = {
      'in:incomer:2:1': [347.5, 459.7, 105, 165],
      'in:feeder:5:1': [197.5, 82.7, 130, 75],
      'in:feeder:5:2': [472.5, 82.7, 130, 75],
      'in:feeder:4:1': [478.5, 159.7, 130, 76],
      'in:feeder:4:2': [191.5, 234.7, 130, 76],
      'in:link:feeder:5:1:r': [327.5, 91.2, 47.5, 8],
      'in:link:feeder:5:2:b': [425, 141.2, 47.5, 8],
      'in:bar1': [355, 32.47, 20, 452.23],
      'in:stub3': [425, 599.7, 20, 90.23],
      'in:stubholder': [350, 629.7, 100, 30.23],
      'in:ct2': [383.38, 348.7, 33.25, 63],
      'in:duct_r': [712.5, 82.7, 60, 1067.3],
      'in:pebar': [207.5, 656.85, 20, 200],
      'in:nbar': [572.5, 656.85, 20, 200],
    };
    expect(boxesLike(auto, expected)).toEqual(expected);
    expect(boxOf(auto, 'in:holder2').slice(1)).toEqual([32.47, 30.23, 30.23]);
    expect(placed(auto, 'in:feeder:4:2')).toMatchObject({
      rot: 270,
      side: 'L',
      size: { w: 76, h: 130, d: 0, source: 'catalogue' },
    });
    expect(placed(auto, 'in:bar2')).toMatchObject({
      sym: 'F4_BUS_LINE',
      ph: 'Y',
      movable: false,
      attrs: { NAME: 'L2' },
    });
    expect(auto.v3d).toMatchObject({
      family: 'smdbB',
      need_w: 545,
      need_h: 762.2,
      stubs: true,
      bottom_zone: 150,
    });
  });

  test('draws plain copper when the library has no phase bar', () => {
    // Without F4_BUS_LINE, `phaseBar` picks the symbol by shape: the tall riser becomes BUSBAR_V
    // and the 47.5 × 8 link BUSBAR_H. The `link` field must survive the change.
    const auto = draw(lines, { symbols: [] });
    expect(placed(auto, 'in:bar1')).toMatchObject({ sym: 'BUSBAR_V', role: 'busbar', link: 'riser' });
    expect(placed(auto, 'in:link:feeder:5:1:r').sym).toBe('BUSBAR_H');
  });

  test('a four-pole incomer has the risers over its first three poles and N on the left', () => {
    const auto = draw([BOX, incomer('MCCB', 250, 4), feeder('MCCB', 63)]);
    // Four poles on 140 are 35 apart, so the first is centred at 330 + 17.5 = 347.5 and its 20
    // wide riser starts at 337.5. N and PE swap sides compared with the three-pole incomer.
    expect(['in:bar1', 'in:bar3', 'in:nbar', 'in:pebar'].map((pid) => placed(auto, pid).x)).toEqual([
      337.5, 407.5, 198.75, 581.25,
    ]);
  });

  test('single poles take the phases in turn, down the left column and then down the right', () => {
    const auto = draw([BOX, incomer('MCCB', 250), feeder('MCCB', 63, 1, { qty: 4 })]);
    const links = auto.views.inside.items.filter(({ link }) => link === 'side');
    // The last three characters of an id are the copy's number and its phase. Copies 1 and 3 stand
    // left, 2 and 4 right, and one phase counter runs through both columns, so the fourth starts
    // again at R.
    expect(links.map(({ pid }) => pid.slice(-3))).toEqual(['1:r', '3:y', '2:b', '4:r']);
  });

  test('without an incomer a line stands for the links', () => {
    const { items, extra } = draw([BOX, feeder('MCCB', 63)]).views.inside;
    expect(items.filter(({ link }) => link)).toEqual([]);
    // The line runs at the middle of the turned feeder: 82.7 + 75 / 2 = 120.2.
    expect(extra.filter(({ g }) => g === 'in:links')).toMatchObject([
      { x1: 327.5, x2: 365, y1: 120.2, y2: 120.2 },
    ]);
  });

  // At 63 A the cable decides, with 50 mm² giving no stubs and 70 mm² giving them. With no cable
  // text the current does, between 100 and 250 A. Stubs also bring the deeper bottom zone.
  test.each([
    [63, '4 x 70 mm2', true, 150],
    [63, '4 x 50 mm2', false, 84.77],
    [100, '', false, 84.77],
    [250, '', true, 150],
  ])('an incomer of %d A on "%s": stubs %s', (amperes, cable, stubs, bottom_zone) => {
    const auto = draw([BOX, incomer('MCCB', amperes, 3, feeding(cable, 'Supply'))]);
    expect(auto.v3d).toMatchObject({ stubs, bottom_zone });
    expect(auto.views.inside.items.some(({ link }) => link === 'stub')).toBe(stubs);
  });

  test('a plate that is too small is drawn as planned, with warnings and a red dimension', () => {
    // `slice(1)` leaves out BOX, so the small box takes its place.
    const auto = draw([wallBox(400, 500, 200), ...lines.slice(1)]);
    expect(auto.notes.slice(1, 3).map(({ en }) => en)).toEqual([
      'Varo 3D style needs a plate about 762 mm high; this box has 470 mm.',
      'Varo 3D style needs a plate about 545 mm wide; this box has 350 mm.',
    ]);
    expect(auto.views.inside.extra).toContainEqual(
      expect.objectContaining({ v: 'needs 762 mm', c: '#d00000', ds: 'zones' }),
    );
    expect(placed(auto, 'in:incomer:2:1').y).toBe(170);
  });

  test('has the door of Varo 3D: plates in the corners and a danger mark', () => {
    const auto = draw(lines);
    expect(boxOf(auto, 'fr:logo').slice(0, 2)).toEqual([26, 26]);
    expect(auto.views.front.items.map(({ role }) => role)).toContain('danger');
  });
});

test('pattern C stands MCBs, RCCBs and RCBOs, in that order, on two rails above the columns', () => {
  const auto = draw([
    BOX,
    incomer('MCCB', 250),
    feeder('MCCB', 63),
    feeder('RCBO', 20, 2),
    feeder('MCB', 32, 3, { qty: 2 }),
    feeder('RCCB', 40, 4),
  ]);
  // The rail devices span 54 + 54 + 72 + 36 = 216, so both MCBs fall in the left half and each
  // rail is 108 long. The columns start at 12.5 + 20 + 108 + 20 = 160.5. Devices stack upward from
  // 140.5, which puts the first MCB at 86.5 and the second at 32.5.
  const expected = {
    'in:feeder:3:1': [197.5, 160.5, 130, 75],
    'in:bar1': [355, 160.5, 20, 120],
    'in:cduct': [370, 32.5, 60, 108],
    'in:crail1': [287.5, 32.5, 35, 108],
    'in:comb1': [236, 32.5, 20, 108],
    'in:comb2': [539, 32.5, 20, 108],
    'in:sduct1': [190, 32.5, 40, 108],
    'in:sduct2': [565, 32.5, 40, 108],
    'in:feeder:5:1': [260, 86.5, 90, 54],
    'in:feeder:5:2': [260, 32.5, 90, 54],
    'in:feeder:6:1': [452.5, 68.5, 80, 72],
    'in:feeder:4:1': [450, 32.5, 85, 36],
  };
  expect(boxesLike(auto, expected)).toEqual(expected);
  expect(auto.views.inside.items.map(({ pid }) => pid)).not.toContain('in:holder1');
  expect(auto.v3d).toMatchObject({ family: 'smdbC', need_w: 415, need_h: 558 });
});

test('rails that outgrow the plate give no riser of negative length', () => {
  // Twenty MCBs of 54 make two rails of 540, more than the whole plate of 470.
  const auto = draw([wallBox(400, 500, 200), incomer('MCCB', 250), feeder('MCB', 32, 3, { qty: 20 })]);
  expect(placed(auto, 'in:bar1').h).toBe(0);
  expect(noteCodes(auto)).toContain('v3d_too_low');
});

// Parallel runs add up, and single cores are shared among three phases: six of 240 give two per
// phase, 480. A smaller core after the plus is left out, a decimal comma is read, and text in
// another form gives 0.
test.each([
  ['4 x 70 sqmm', 70],
  ['4×2,5', 2.5],
  ['2 x (4 x 240) mm2', 480],
  ['6 x (1 x 240)', 480],
  ['2x(1x95)', 95],
  ['3x(1x185)+1x95', 185],
  ['4C x 70mm2', 0],
  ['N/A', 0],
  ['35', 0],
  [null, 0],
])('the cable "%s" has %d mm² per phase', (text, mm2) => {
  expect(cableMm2PerPhase(text)).toBe(mm2);
});
