/*
 * Lays out small offers in one 600 × 1000 wall box and compares the placed boxes, the plan's
 * figures and the note codes with worked numbers. The tests reach the layout through `draw`, which
 * puts the box first, so the other lines are numbered from 2 in the piece ids. The first group
 * draws without a data file, where starters and feeders take estimated sizes. The second gives the
 * one motor a row of its own and thereby steers the packing of rails, the duct width, the
 * terminals and what is left undrawn.
 */
import { describe, expect, test } from 'vitest';
import { feeder, incomer, metering, starter, wallBox } from '../../../../devapp/sample/offer/lines.ts';
import { boxOf, placed } from '../../../../devapp/testing/drawing.ts';
import { boxesLike, dataFile, drawV3d, noteCodes, rowKey } from '../../../../devapp/testing/v3d.ts';
import type { Layout } from '../../base/layout.ts';
import type { V3dMccDetails } from '../../base/layout-details.ts';
import type { PricedLine } from '../../base/record.ts';
import type { ClassTuple, MccRow, Pair } from '../data/file.ts';

/** Its plate is 545 × 975 at 27.5, 12.5. */
const BOX = wallBox(600, 1000, 250);
const MOTOR = starter('DOL', 4);

/**
 * The row is filed under the key of `MOTOR`, so it takes effect only when `lines` holds that
 * starter. Without a row no data file is passed at all.
 */
function draw(lines: PricedLine[], row?: MccRow, cable_entry = 'Bottom'): Layout {
  const data = row ? dataFile({ mcc: { rows: { [rowKey(MOTOR)]: row } } }) : null;
  return drawV3d({ type: 'MCC', cable_entry }, [BOX, ...lines], data).auto;
}

const terminalsOf = (auto: Layout) => auto.views.inside.extra.filter(({ g }) => g === 'in:terms');

describe('without a data file', () => {
  const lines = [incomer('MCCB', 100), { ...MOTOR, qty: 6 }, feeder('MCCB', 100)];

  test('breakers and contactors get a rail each, above the incomer, the plate feeder and the terminals', () => {
    const auto = draw(lines);
    // Each y follows from the plate's top at 12.5: a 40 duct and a gap of 10 put the breakers at
    // 62.5, and their band of 110 with the next duct puts the contactors at 212.5.
    const expected = {
      'in:duct_r': [532.5, 12.5, 40, 424],
      'in:hduct0': [67.5, 12.5, 465, 40],
      'in:rail1': [67.5, 90, 465, 35],
      'in:pdb1': [72.5, 62.5, 36, 90],
      'in:starter:3:1:brk': [108.5, 62.5, 45, 90],
      'in:starter:3:2:contactor': [117.5, 212.5, 45, 86],
      'in:starter:3:2:ol': [117.5, 298.5, 45, 60],
      'in:hduct2': [67.5, 396.5, 465, 40],
      'in:incomer:2:1': [47.5, 707.5, 75, 130],
      'in:feeder:4:1:p': [142.5, 707.5, 75, 130],
      'in:trail0': [232.5, 453, 295, 35],
      'in:pebar': [174, 957.5, 121, 10],
      'in:nbar': [305, 957.5, 121, 10],
    };
    expect(boxesLike(auto, expected)).toEqual(expected);
    expect(terminalsOf(auto)).toHaveLength(30);
    // Five estimated terminals share 40.75, a pitch of 8.15, so the second stands at 237.5 + 8.15.
    expect(terminalsOf(auto)[1]).toMatchObject({ x: 245.65, y: 446.5, w: 7.55, h: 48 });
    // The ladder is 110 + 194 for the bands and 3 × 40 for the ducts. The entry zone is the
    // incomer's 150 clearance, its height of 130 and 10. The width is 40 + 75 + 95 + 244.5 + 50,
    // where 95 is the feeder with its gap and 244.5 the terminals of six starters.
    expect(auto.v3d).toMatchObject({
      family: 'mcc1box',
      duct: 40,
      ladder: 424,
      entry: 290,
      need_h: 714,
      need_w: 504.5,
    });
    expect(noteCodes(auto)).toEqual(['v3d_approx', 'v3d_nodata', 'v3d_est']);
    expect(auto.palette).toBe('drovik');
  });

  test('a meter puts CTs above the incomer, and the plate feeder above the terminals', () => {
    const auto = draw([...lines, metering('digital')]);
    const expected = {
      'in:ct1': [48.5, 591.5, 23, 63],
      'in:ct2': [73.5, 611.5, 23, 63],
      'in:feeder:4:1:p': [142.5, 446.5, 75, 130],
      'in:trail0': [137.5, 603, 390, 35],
    };
    expect(boxesLike(auto, expected)).toEqual(expected);
    // The transformers add 116 to the entry height of 290. The feeder no longer stands beside the
    // incomer, which takes 95 off the width.
    expect(auto.v3d).toMatchObject({ entry: 406, need_w: 409.5 });
  });

  test('top entry turns the plate over', () => {
    const auto = draw(lines, undefined, 'Top');
    // The plate keeps its place because it is symmetric about the axis at 500. Everything else
    // moves to 1000 - y - h, as the duct does: 1000 - 12.5 - 40 = 947.5.
    expect(['in:plate', 'in:hduct0', 'in:incomer:2:1'].map((pid) => placed(auto, pid).y)).toEqual([
      12.5, 947.5, 162.5,
    ]);
    expect(terminalsOf(auto)[0]).toMatchObject({ y: 505.5 });
    const zones = auto.views.inside.extra.filter(
      (prim) => prim.ds === 'zones' && prim.t === 'line' && prim.x1 === prim.x2,
    );
    expect(zones).toMatchObject([
      { y1: 563.5, y2: 987.5 },
      { y1: 12.5, y2: 563.5 },
    ]);
  });

  test('an MCB incomer leads the first rail in place of its distribution block, unless the panel is metered', () => {
    const withMcb = [incomer('MCB', 63), { ...MOTOR, qty: 12 }];
    const auto = draw(withMcb);
    expect(boxOf(auto, 'in:incomer:2:1').slice(0, 2)).toEqual([72.5, 82.5]);
    // Twelve breakers of 45 need 540, more than a 465 rail, so a second breaker rail opens. Only
    // that one needs a block.
    expect(auto.views.inside.items.filter(({ role }) => role === 'pdb').map(({ pid }) => pid)).toEqual([
      'in:pdb2',
    ]);
    const { x, y, h } = placed(draw([...withMcb, metering('digital')]), 'in:incomer:2:1');
    // Checks the bottom edge: 987.5 less the clearance of 150, as for an incomer standing in the
    // entry zone.
    expect([x, y + h]).toEqual([47.5, 837.5]);
  });

  test('the door has a column for each starter, with a higher name plate than the profile gives it', () => {
    const plates = draw(lines).views.front.items.filter(({ pid, h }) => pid.startsWith('fr:st:') && h === 20);
    // Six columns of 50 centred in 600 start at 150, and a plate 46 wide leaves 2 on either side.
    expect(plates.map(({ x }) => x)).toEqual([152, 202, 252, 302, 352, 402]);
  });
});

describe('with demand rows', () => {
  // Only the sizes are given: a zero band is worked out from the height and gaps, and null gaps
  // become 10.
  const pairs = (...items: Pair[]): ClassTuple => [0, null, null, 0, 0, items, 0];
  const wide = (...widths: number[]) => pairs(...widths.map((w): Pair => [w, 90]));

  // The rails are 505 long between ducts of 20, 465 between those of 40 and 425 between those of 60.
  test.each<[string, MccRow['c'], string, number]>([
    [
      'one rail holds all classes',
      { relay: wide(20), contactor: wide(400), breaker: wide(49) },
      'breaker 505',
      20,
    ],
    ['one rail without a breaker has no distribution block', { vfd: wide(505) }, 'breaker 505', 20],
    [
      'classes come in their order',
      { fan: wide(300), vfd: wide(300), breaker: wide(45) },
      'breaker 81, vfd 300, fan 300',
      40,
    ],
    [
      'relays fill the ends of breaker and contactor rails first',
      { relay: wide(30, 20, 40), breaker: wide(370), contactor: wide(430), vfd: wide(100) },
      'breaker 426, contactor 460, vfd 100, relay 40',
      40,
    ],
    [
      'tallest first when that saves a rail',
      { vfd: pairs([200, 80], [200, 80], [260, 90], [260, 90]) },
      'vfd 460, vfd 460',
      40,
    ],
    [
      'a third pass packs for the widest duct',
      { vfd: wide(...Array(6).fill(240)) },
      Array(6).fill('vfd 240').join(', '),
      60,
    ],
  ])('%s', (_, c, rails, duct) => {
    // The packing can take three passes. Six devices of 240 go two to a 505 rail, which asks for
    // ducts of 40. At 465 each needs its own rail, and six rails ask for ducts of 60, which the
    // last pass confirms at 425.
    const details = draw([MOTOR], { c }).v3d as V3dMccDetails;
    expect(details.rails.map(({ cls, used }) => `${cls} ${used}`).join(', ')).toBe(rails);
    expect(details.duct).toBe(duct);
  });

  test('a class without sizes is one device of 45 × 90, and its band counts the whole overload relay', () => {
    const auto = draw([MOTOR], { c: { contactor: [0, null, 15, 0, 88, [], 0] } });
    expect(boxOf(auto, 'in:starter:2:1:contactor')).toEqual([52.5, 47.5, 45, 90]);
    // 15 above, 90 for the device, 88 for the overload relay and the default 10 below make 203.
    expect(auto.v3d).toMatchObject({ rails: [{ band: 203 }] });
  });

  test('terminals that pass the end of their rail start another', () => {
    const auto = draw([MOTOR], { c: { breaker: wide(45) }, t: [25, 500, 40] });
    // Each terminal is 500 / 25 = 20 wide, so the 23rd starts at 47.5 + 22 × 20. The next row lies
    // lower by the terminal height of 40 and the row gap of 50.
    expect(terminalsOf(auto).slice(22, 24)).toMatchObject([
      { x: 487.5, y: 172.5 },
      { x: 47.5, y: 262.5 },
    ]);
    expect(boxOf(auto, 'in:trail1')).toEqual([42.5, 265, 485, 35]);
  });

  test('two breakers of one starter can be moved apart', () => {
    const pieces = draw([MOTOR], { c: { breaker: wide(45, 45) } }).views.inside.items.filter(({ pk }) => pk);
    // The second device of a class gets its index in the id, which keeps the two pieces distinct.
    expect(pieces.map(({ pid }) => pid)).toEqual(['in:starter:2:1:brk', 'in:starter:2:1:brk1']);
  });

  test('a part whose row has only terminals is listed as not drawn, ready to be placed', () => {
    const { notDrawn } = draw([MOTOR], { c: { terminal: wide(30) } });
    expect(notDrawn).toMatchObject([{ pid: 'in:starter:2:1', why: 'section' }]);
    expect(notDrawn[0].pl?.pk).toBe('starter:2:1');
  });
});
