/*
 * Pins the plate check of one wall box and the walk that raises a box until the check passes.
 * Short lines of incomers and feeders are turned into items by `panelItems`, as priced lines are,
 * and boxes are written as width, height and depth. The first group looks at the measured stack
 * and the reasons for failing, the second at which boxes are tried, in what order, and which one
 * is kept.
 */
import { describe, expect, it } from 'vitest';
import { feederLine, incomerLine, wallStock } from '../../../../devapp/testing/sizing.ts';
import type { SizingLine } from '../../base/explanation.ts';
import { wallBoxes } from './boxes.ts';
import { panelItems } from './items.ts';
import { v3dCheck, varo3dRaise } from './plate-check.ts';

const itemsOf = (lines: SizingLine[]) => panelItems(lines.map((line) => ({ ...line })));
const check = (box: string, lines: SizingLine[], hasCT = false) =>
  v3dCheck(wallStock(box)[0], itemsOf(lines), hasCT);

const main = incomerLine(250, 105, 165);
/**
 * The type `rcbo` is what makes the check report itself as not done in the cases below.
 */
const rcbo = feederLine(20, 36, 90, { btype: 'rcbo' });

describe('the plate check', () => {
  it('adds up the stack', () => {
    // Five feeders 75 wide need three rows, so 225. The height needed is 695.23 of 775 and the
    // width 505 of 545, so the part fits. `closeTo` allows for rounding in the sum.
    expect(check('600x800x250', [main, feederLine(100, 75, 130, { qty: 5 })], true)).toMatchObject({
      checked: true,
      fits: true,
      reason: 'fits',
      part: { w: 545, h: 775 },
      need_depth: 200,
      stack: { riser: 30.23, column: 225, ct_band: 136 },
      need_h: expect.closeTo(10 + 30.23 + 10 + 225 + 136 + 165 + 119),
      need_w: 2 * 130 + 105 + 20 + 120,
    });
  });

  // Sorted by width, 18 pairs with 27 and 36 is left over; the 9 has other poles and stands alone.
  // The columns are 18 + 36 + 9 = 63 and 27 + 36 + 9 = 72, and the larger one counts.
  it('pairs feeders of equal poles by width; a single one fills both columns', () => {
    const feeders = [
      feederLine(63, 36),
      feederLine(16, 9, 90, { dpoles: 1 }),
      feederLine(63, 18),
      feederLine(63, 27),
    ];
    const { rows, stack } = check('600x800x250', [main, ...feeders]);
    expect(rows.map((row) => row.map((unit) => unit?.w))).toEqual([
      [18, 27],
      [36, undefined],
      [9, undefined],
    ]);
    expect(stack).toMatchObject({ col_a: 63, col_b: 72, column: 72, ct_band: 10 });
  });

  // `checked` tells a failed check from one that could not be made, though a skipped check may
  // still report a lack of depth. In the last case 37844 is 344 plus 500 rows of 75, so the huge
  // quantity is cut down before the rows are added up.
  it.each<[string, SizingLine[], boolean, string]>([
    ['600x800x250', [feederLine(63)], false, 'no incomer'],
    ['601x800x100', [main], true, 'Varo 3D has no 601x800x100 enclosure'],
    ['600x760x300', [incomerLine(300)], true, 'depth 210 < 300 mm for 300 A'],
    ['300x400x200', [main, feederLine(63)], true, 'plate height 370 < 419 mm; plate width 250 < 505 mm'],
    [
      '600x800x150',
      [main, rcbo],
      false,
      'depth 150 < 200 mm for 250 A (MCB/RCCB feeders: Varo 3D puts them on the DIN rail)',
    ],
    ['600x800x250', [main, rcbo, { def_id: 2180 }], false, 'KWHR provision: Varo 3D draws it as MPANEL'],
    [
      '600x800x300',
      [incomerLine(400), incomerLine(630)],
      false,
      "depth 300 < 400 mm for 630 A (two or more breakers of 250 A or more: Varo 3D's pattern A)",
    ],
    ['600x800x250', [main, feederLine(63, 75, 130, { qty: 1e12 })], true, 'plate height 775 < 37844 mm'],
  ])('does not pass %s, case %#', (box, lines, checked, reason) => {
    expect(check(box, lines)).toMatchObject({ checked, fits: false, reason });
  });
});

describe('the raise walk', () => {
  // Definitions follow this order from 1. `wallBoxes` sorts by area and keeps 3 before 4, so
  // trying 4 first is the work of the walk.
  const boxes = wallBoxes(
    wallStock('500x600x150', '400x900x300', '500x700x250', '500x700x200', '600x800x250', '600x1000x250'),
  );
  const feeders = (qty: number) => feederLine(63, 75, 130, { qty });

  // With two feeders the plate must be 505 wide, which rules out both boxes of 500 and leaves 5.
  // Box 2 is narrower than the starting box and is not tried. Forty feeders need 20 rows, or 1500
  // mm, more than any box here is high.
  it.each<[string, SizingLine[], number[], number, string]>([
    ['keeps the box of a panel without an incomer', [feeders(1)], [], 1, ''],
    [
      'tries no narrower box, and of equal ones the shallower first',
      [main, feeders(2)],
      [4, 3, 5],
      5,
      'raised',
    ],
    ['asks only for depth when the check is skipped', [main, feeders(40), rcbo], [4], 4, 'raised'],
    ['keeps the box when none passes', [main, feeders(40)], [4, 3, 5, 6], 1, 'kept'],
  ])('%s', (_, lines, tried, definition, note) => {
    // The walk starts from the smallest box, definition 1, which is also the one returned when
    // nothing is raised.
    const result = varo3dRaise(boxes[0], boxes, itemsOf(lines), false);
    expect([result.walk.map(({ box }) => box.def_id), result.box.def_id, result.note]).toEqual([
      tried,
      definition,
      note,
    ]);
  });
});
