// How a panel's enclosure was sized. Orvel explains most panels itself; for the others the page gets the inputs.
import type { ServerReads } from '../../../viewer/pdraw/actions.ts';
import type { ExplainedBox, OrvelExplanation, SizingInputs } from '../../../viewer/pdraw/base/explanation.ts';
import { int, str } from '../../../viewer/pdraw/base/values.ts';
import { brandOf, vk } from '../../../viewer/pdraw/model/variants.ts';
import { sizeText, usableArea } from '../../../viewer/pdraw/sizing/model/boxes.ts';
import { takesRoom } from '../../../viewer/pdraw/sizing/model/items.ts';
import { compute } from '../../../viewer/pdraw/sizing/model/recomputation.ts';
import type { Box, SizingView, SmdbBlock } from '../../../viewer/pdraw/sizing/model/view-model.ts';
import { sumOf } from '../../../viewer/pdraw/v3d/pieces/lists.ts';
import { enclosureName, sizingInputsOf } from '../../sample/offer/sizing-inputs.ts';
import type { Service } from '../types.ts';
import { noSuchPanel, panelOf, recordOf } from './store.ts';

/** What the website recomputes, as long as the box on the panel is the one that the formulas give. */
const WEBSITE_PANELS = ['SMDB-4', 'MDB-4', 'DB-GF'];
const WEBSITE_BRANDS = ['hager', 'eaton'];
/** The one panel whose recomputation disagrees with its box: the formulas do not know a metered board. */
const MISMATCH_PANEL = 'MDB-3';

type PricedBox = Box & { qty: number };

/** The panel's enclosure lines, or the box that a transformation puts in their place. */
function boxesOn({ lines, variant }: Required<SizingInputs>): PricedBox[] {
  // Only lines marked `auto` count as boxes, and their measures take the short names that an
  // explained box has.
  const priced = lines
    .filter((line) => line.auto)
    .map(({ def_id, width: w, height: h, depth: d, qty }) => ({ def_id, w, h, d, qty }));
  // A variant's enclosure stands in for all the priced lines, even if there are several.
  const boxes: ExplainedBox[] = variant?.enclosure ? [variant.enclosure] : priced;
  return boxes.map(({ def_id, w, h, d, qty }) => ({
    def_id: int(def_id),
    name: enclosureName(h),
    w: int(w),
    h: int(h),
    d: int(d),
    qty: int(qty, 1),
  }));
}

/**
 * `wseg` and `hseg` are taken out only to keep them from the answer, and `between`, `W` and `H`
 * because they go out under longer names. The boxes before and after appear only if the view has a
 * `varo3d`.
 */
function smdbTerms({ between, W, H, wseg, hseg, ...terms }: SmdbBlock, { varo3d, candidates }: SizingView) {
  return {
    ...terms,
    incomer: { ...terms.incomer, dcurrent: terms.incomer.a },
    min_add_in_between_feeders: between,
    SMDB_Width: W,
    SMDB_Height: H,
    ...(varo3d && { box_before_varo3d: candidates.find((row) => row.chosen), box_after_varo3d: varo3d.box }),
  };
}

function compactTerms({ compact, items }: SizingView) {
  const incomer = items.find(({ role }) => role === 'incomer');
  const feeder_used = items.find((item) => item.used_as_feeder);
  // Without an incomer this still gives an object, with `dcurrent` undefined, because spreading
  // undefined adds nothing.
  return { ...compact, incomer: { ...incomer, dcurrent: incomer?.a }, feeder_used };
}

/** The one-box sizer takes what stands in one box; the others are split by the old rule. */
function mccTerms({ mcc, items }: SizingView, boxes: PricedBox[]) {
  const terms = {
    ...mcc,
    boxes: boxes.map((box) => ({ ...box, area: box.w * box.h, usable: usableArea(box) })),
  };
  // No box at all also ends here, so the line below can rely on a first one.
  if (boxes.length !== 1) return { ...terms, sizer: 'OLD' };
  const [{ w, h, d }] = boxes;
  const railsFor = (name: string) => {
    const devices = items.filter((item) => item.name === name);
    // The total width is divided by the box's width less 250 and rounded up. In a box 850 wide,
    // devices of 1300 in all need 3 rails, and no devices need 0.
    return Math.ceil(sumOf(devices, (item) => item.w * item.qty) / (w - 250));
  };
  // Starters count twice, for their breaker and for their contactor. Feeders and starters are
  // rounded apart, so they never share a breaker rail.
  const rails = {
    breaker: railsFor('Feeder') + railsFor('Starter'),
    contactor: railsFor('Starter'),
    terminal: 1,
  };
  // With 3, 1 and 1 rails the height needed is 400 + 220 × 5 = 1500, and a box 1800 high has a
  // face of 1694. Both are only reported, not compared. Items of width 0 add nothing to the rails,
  // so the flags name them.
  return {
    ...terms,
    sizer: 'NEW',
    new_rule_box: `${w}x${h}x${d}`,
    new_rule_height_needed: 400 + 220 * sumOf(Object.values(rails), (count) => count),
    new_rule_face_height: h - 106,
    new_rule_rails: rails,
    new_rule_flags: items.filter((item) => !item.w).map(({ def_id }) => `no_footprint:${def_id}`),
  };
}

function branchOf(
  vm: SizingView,
  boxes: PricedBox[],
): Pick<OrvelExplanation, 'branch' | 'branch_path' | 'terms'> {
  // The first match decides: Form 4 goes before the block and type tests, and has no terms.
  if (vm.panel.form === 'Form 4') return { branch: 'FORM4' };
  if (vm.smdb) return { branch: 'SMDB', terms: { SMDB: smdbTerms(vm.smdb, vm) } };
  if (vm.mcc) return { branch: 'MCC', terms: { MCC: mccTerms(vm, boxes) } };
  if (vm.panel.type !== 'MDB') return { branch: vm.branch };
  // Quantities are summed, not lines: a single line with a quantity of 2 is already a full MDB.
  if (!vm.full && sumOf(boxes, ({ qty }) => qty) === 1)
    return { branch: 'MDB_COMPACT', terms: { MDB_COMPACT: compactTerms(vm) } };
  // Both widths count quantities, so two boxes of 800 give a `PanelWidth` of 1600.
  const MDB_FULL = {
    width_for_sections: sumOf(vm.items.filter(takesRoom), ({ w, qty }) => w * qty),
    PanelWidth: sumOf(boxes, ({ w, qty }) => w * qty),
  };
  return { branch: 'MDB_FULL', branch_path: ['MDB_COMPACT', 'MDB_FULL'], terms: { MDB_FULL } };
}

/** The terms come from the same formulas that the page has. The boxes chosen are always those on the panel. */
function orvelsExplanation(inputs: Required<SizingInputs>): OrvelExplanation {
  const vm = compute(inputs);
  const boxes = boxesOn(inputs);
  const taken = branchOf(vm, boxes);
  // This is the size as text, or something falsy when the branch is another one or nothing was
  // chosen; then no note is written.
  const byFormula = ['SMDB', 'MDB_COMPACT'].includes(str(taken.branch)) && vm.chosen && sizeText(vm.chosen);
  // Sizes are compared as text, and only with the first box. A panel without boxes counts as
  // unchanged.
  const wasChanged = byFormula && boxes[0] && byFormula !== sizeText(boxes[0]);
  // `candidates` are the formula's, under the branch's name, while `chosen` and `enclosure` are
  // what the panel has, so the two can differ.
  return {
    ...taken,
    panel: inputs.panel,
    candidates: { [str(taken.branch)]: vm.candidates },
    items: vm.items.map(
      ({ line_id, def_id, name, fn, qty, a, poles, btype, w, h, d, base, src, section }) => ({
        ...{ line_id, def_id, name, qty, btype, base, section },
        ...{ function_name: fn, dcurrent: a, dpoles: poles, used: { w, h, d }, source: src },
      }),
    ),
    chosen: boxes,
    brand_step: Boolean(inputs.variant?.key),
    status: '1',
    notes: wasChanged ? [`The box was changed after the automatic mode, which picks ${byFormula}.`] : [],
    enclosure: inputs.variant?.enclosure ?? boxes[0],
  };
}

function isByWebsite(inputs: Required<SizingInputs>, brand: string): boolean {
  const name = str(inputs.panel.name);
  // This comes before the self-check, which would otherwise hand a disagreeing panel to Orvel's
  // explanation.
  if (name === MISMATCH_PANEL) return true;
  const isListed = WEBSITE_PANELS.includes(name) || WEBSITE_BRANDS.includes(brand);
  // A listed name or brand is enough. Only an explicit `false` sends the panel to Orvel; a missing
  // self-check counts as agreement. Panels that are not listed skip the computation.
  return isListed && compute(inputs).selfcheck?.ok !== false;
}

export const reads: Service<Pick<ServerReads, '/paneldraw/explain'>> = {
  '/paneldraw/explain'({ orvel_id, material, transformation }, { room }) {
    const panel = panelOf(room, orvel_id);
    if (!panel) return noSuchPanel();
    // Material and transformation select the variant's record, so the inputs are those of the
    // variant asked for. Both answers start from them: the website gets them as they are, Orvel's
    // explanation is worked out here.
    const inputs = sizingInputsOf(recordOf(panel, vk(material, transformation)));
    return isByWebsite(inputs, brandOf(material))
      ? { source: 'website', inputs }
      : { source: 'orvel', explain: orvelsExplanation(inputs) };
  },
};
