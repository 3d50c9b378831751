// Varo 3D's check of an SMDB's wall box: does the mounting stack fit the plate, and is the box deep enough? A box that
// fails is raised to the next bigger one that passes. These constants are the check's own: the layouts have others.
import type { Size } from '../../base/primitive.ts';
import type { Dimensions } from '../../base/record.ts';
import type { Rules } from '../../base/rules.ts';
import { int, num, up } from '../../base/values.ts';
import { KWH_DEF } from '../../model/metering-patterns.ts';
import { MOST_UNITS } from '../../model/normalize.ts';
import { plateFace } from '../../model/sizes.ts';
import { DEFAULT_RULES } from '../../rules/defaults.ts';
import { groupBy, largestOf, sumOf } from '../../v3d/pieces/lists.ts';
import type { WallBox } from './boxes.ts';
import { dimensionsOf, recordOf } from './fields.ts';
import type { Box, PlateCheck, PlateItem, RaiseWalk } from './view-model.ts';

const STACK = {
  /** Above the riser holder, and again below it. */
  top_clear: 10,
  /** One CT. A CT band has two lanes of them. */
  ct_seated: 63,
  ct_above: 0,
  ct_lane_gap: 0,
  /** Under the feeder columns. */
  feeder_gap: 10,
  /** Between the incomer and each column. */
  riser_to_breaker: 10,
  /** The duct at each side. */
  side_gap: 60,
  /** The cable entry under the incomer. */
  bottom_floor: 119,
};

/**
 * Rows must rise and end at Infinity: the lookup takes the first row whose limit reaches the amps,
 * the limit itself included, and asserts that there is one.
 */
type ByAmps = readonly (readonly [upTo: number, length: number])[];

const RISER_HEIGHTS: ByAmps = [
  [160, 15],
  [630, 30.23],
  [Infinity, 54.75],
];
const LEAST_DEPTHS: ByAmps = [
  [250, 200],
  [400, 300],
  [630, 400],
  [Infinity, 500],
];

const BIG_FROM_AMPS = 250;
const RAIL_DEVICES = ['MCB', 'RCCB', 'RCBO'];

const SKIP_REASONS = {
  kwhr: 'KWHR provision: Varo 3D draws it as MPANEL',
  din: 'MCB/RCCB feeders: Varo 3D puts them on the DIN rail',
  big: "two or more breakers of 250 A or more: Varo 3D's pattern A",
};

/**
 * 250 A still gets a depth of 200 mm, 251 A gets 300, and 631 A falls through to the last row's
 * 500.
 */
const lengthFor = (table: ByAmps, amps: number) => table.find(([upTo]) => amps <= upTo)![1];
const minDepth = (amps: number) => lengthFor(LEAST_DEPTHS, amps);

/** The 600 × 760 box is built from a shallower one. */
const orvelDepth = ({ w, h, d }: Dimensions) => (w === 600 && h === 760 ? Math.min(d, 210) : d);

/**
 * Null stands for a face that was not measured; reasonsAgainst then reports that alone and
 * compares nothing.
 */
function plateOf({ w, h, d }: Dimensions, rules?: Rules | null): Size | null {
  const { measured, ...face } = plateFace(w, h, d, rules ?? DEFAULT_RULES);
  return measured ? face : null;
}

const isFeeder = ({ name }: PlateItem) => name === 'Feeder';
const isIncomer = ({ name }: PlateItem) => name === 'Incomer';

/**
 * The first match wins, and an empty code lets the stack be measured. The incomer counts among the
 * big units: a 400 A incomer with one 250 A feeder already gives "big".
 */
function skipCodeOf(items: readonly PlateItem[]): PlateCheck['skip_code'] {
  if (items.some(({ def_id }) => int(def_id) === KWH_DEF)) return 'kwhr';
  if (items.some((item) => isFeeder(item) && RAIL_DEVICES.includes(up(item.btype)))) return 'din';
  const big = items.filter((item) => (isIncomer(item) || isFeeder(item)) && num(item.a) >= BIG_FROM_AMPS);
  return sumOf(big, ({ qty }) => int(qty)) >= 2 ? 'big' : '';
}

/** Units of equal pole count face each other, the narrowest first. */
function pairedRows(feeders: readonly PlateItem[]): PlateCheck['rows'] {
  // No plate holds that many: the limit keeps a mistyped quantity from stopping the page.
  const units = feeders.flatMap((item) => Array<PlateItem>(Math.min(int(item.qty), MOST_UNITS)).fill(item));
  // Widths 75, 105 and 105 of one pole count make the rows [75, 105] and [105, null]: an odd unit
  // stays alone on the left.
  const rows: PlateCheck['rows'] = [];
  for (const group of groupBy(units, ({ poles }) => int(poles)).values()) {
    group.sort((a, b) => num(a.w) - num(b.w));
    for (let i = 0; i < group.length; i += 2) rows.push([group[i], group[i + 1] ?? null]);
  }
  return rows;
}

/**
 * With CTs, a 250 A incomer 165 high and five equal feeders 75 wide need 10 + 30.23 + 10 + 225 +
 * 136 + 165 + 119 = 695.23 mm of height. The 225 are three rows of 75, the 136 are the feeder gap
 * and two lanes of CTs.
 */
function measureStack(incomer: PlateItem, feeders: readonly PlateItem[], hasCT: boolean) {
  const rows = pairedRows(feeders);
  const col_a = sumOf(rows, ([left]) => num(left.w));
  // A unit without a partner counts in both columns. For the rows [75, 105] and [105, null], col_a
  // is 180 and col_b 210, and the longer one sets the height.
  const col_b = sumOf(rows, ([left, right]) => num((right ?? left).w));
  const column = Math.max(col_a, col_b);
  const riser = lengthFor(RISER_HEIGHTS, int(num(incomer.a)));
  const ct_band = STACK.feeder_gap + (hasCT ? STACK.ct_above + 2 * STACK.ct_seated + STACK.ct_lane_gap : 0);
  const [incomer_w, incomer_h] = [num(incomer.w), num(incomer.h)];
  // Feeders lie on their sides, so their heights run across the plate. The longest one is reserved
  // on both sides of the incomer.
  const len = largestOf(feeders, ({ h }) => num(h));
  const { top_clear, bottom_floor: bottom, side_gap: side, riser_to_breaker: gap } = STACK;
  const columns = { column, col_a, col_b };
  return {
    rows,
    stack: { top_clear, riser, top_clear2: top_clear, ...columns, ct_band, incomer_h, bottom, has_ct: hasCT },
    width: { side, len, gap, incomer_w },
    need_h: top_clear + riser + top_clear + column + ct_band + incomer_h + bottom,
    need_w: 2 * len + incomer_w + 2 * gap + 2 * side,
  };
}

const depthReason = (check: PlateCheck) =>
  `depth ${check.box_depth} < ${check.need_depth} mm for ${check.amps} A`;

function reasonsAgainst({ w, h, d }: Dimensions, check: PlateCheck): string[] {
  if (!check.part) return [`Varo 3D has no ${w}x${h}x${d} enclosure`];
  const short = (what: string, have: number, need: number) =>
    have < need ? [`plate ${what} ${Math.round(have)} < ${Math.round(need)} mm`] : [];
  return [
    ...(check.depth_ok ? [] : [depthReason(check)]),
    ...short('height', check.part.h, check.need_h),
    ...short('width', check.part.w, check.need_w),
  ];
}

/**
 * depth_ok starts as true so that a panel without an incomer passes in varo3dRaise and keeps its
 * box.
 */
const unchecked = (): PlateCheck => ({
  checked: false,
  fits: false,
  reason: '',
  reason_code: '',
  skip_code: '',
  part: null,
  need_w: 0,
  need_h: 0,
  need_depth: 0,
  box_depth: 0,
  depth_ok: true,
  amps: 0,
  stack: null,
  width: null,
  rows: [],
});

/**
 * Ends in one of three ways: at once without an incomer, after the depth test when a skip code
 * applies, or with the stack measured and compared with the plate.
 */
export function v3dCheck(
  box: Dimensions,
  items: readonly PlateItem[],
  hasCT: boolean,
  rules?: Rules | null,
): PlateCheck {
  const present = items.filter(({ qty }) => int(qty) >= 1);
  // The highest rating decides among several incomers. The filters have made a new array, so the
  // sort leaves the caller's order alone.
  const [incomer] = present.filter(isIncomer).sort((a, b) => num(b.a) - num(a.a));
  if (!incomer) return { ...unchecked(), reason: 'no incomer', reason_code: 'no_incomer' };

  const size = dimensionsOf(recordOf(box));
  const amps = int(num(incomer.a));
  const [need_depth, box_depth] = [minDepth(amps), orvelDepth(size)];
  const depth = { amps, need_depth, box_depth, depth_ok: box_depth >= need_depth };
  const begun = { ...unchecked(), ...depth, part: plateOf(size, rules), skip_code: skipCodeOf(present) };
  // checked and fits both stay false here, so a caller has to read depth_ok.
  if (begun.skip_code) {
    const skipped = SKIP_REASONS[begun.skip_code];
    return { ...begun, reason: begun.depth_ok ? skipped : `${depthReason(begun)} (${skipped})` };
  }

  const check = { ...begun, checked: true, ...measureStack(incomer, present.filter(isFeeder), hasCT) };
  const reasons = reasonsAgainst(size, check);
  return { ...check, fits: !reasons.length, reason: reasons.join('; ') || 'fits' };
}

/** When the first check was skipped, only the depth decides. */
export function varo3dRaise(
  chosen: Box,
  boxes: readonly WallBox[],
  items: readonly PlateItem[],
  hasCT: boolean,
  rules?: Rules | null,
): RaiseWalk {
  const first = v3dCheck(chosen, items, hasCT, rules);
  // Skip codes depend on the items, which stay the same from box to box, so the first check
  // settles the test for the whole walk. After a skip, fits is false for every box and could not
  // decide.
  const passes = (check: PlateCheck) => (first.checked ? check.fits : check.depth_ok);
  const kept: RaiseWalk = { first, box: chosen, raised: false, kept_failing: false, walk: [], note: '' };
  if (passes(first)) return kept;

  // Neither side may shrink, but a box with the same face and another def_id qualifies, so depth
  // alone can be gained. Equal areas go by depth, then by order.
  const bigger = boxes
    .filter(({ w, h, def_id }) => w >= chosen.w && h >= chosen.h && def_id !== chosen.def_id)
    .sort((a, b) => a.area - b.area || orvelDepth(a) - orvelDepth(b) || a.order - b.order);
  for (const box of bigger) {
    const result = v3dCheck(box, items, hasCT, rules);
    kept.walk.push({ box, result, ok: passes(result) });
    if (passes(result)) return { ...kept, box, raised: true, note: 'raised' };
  }
  return { ...kept, kept_failing: true, note: 'kept' };
}
