// The GENERIC profile, for panel types without rules of their own: every device at its size, in reading order.
import type { LayoutResult, NotDrawnEntry, Placement } from '../base/layout.ts';
import type { PanelModel } from '../base/model.ts';
import type { Size } from '../base/primitive.ts';
import type { Rules } from '../base/rules.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import { bySeq, note } from '../layout/placement.ts';
import { deviceBox } from '../model/sizes.ts';
import { symbolFor } from '../rules/library.ts';
import type { ProfileDefinition } from '../rules/registry.ts';
import { flatBars } from './bars/n-pe.ts';
import { doorDefaults } from './door/defaults.ts';
import { wallFront } from './door/wall-front.ts';
import { enclosureBox, enclosurePl, inset, overallDims, platePl, viewOf } from './frame.ts';
import { constantsOf, nd, partPl } from './parts.ts';

/**
 * Rows end 130 above the box's bottom, which keeps them clear of the upper bar at 96 above it.
 */
const GENERIC_DEFAULTS = {
  /** Left and right of the rows. */
  margin: 60,
  gap: 20,
  row_gap: 40,
  top: 100,
  bottom: 130,
  /** The box of a panel without an enclosure line. */
  est_w: 600,
  est_h: 800,
  ddoor_from_w: 1000,
  door: doorDefaults(),
};

type GenericConstants = typeof GENERIC_DEFAULTS;

export const GENERIC_PROFILE: ProfileDefinition = {
  order: 90,
  when: ({ type }) => ['APFC', 'ATS', 'PLC', 'OTHER', 'ZANTOR'].includes(type),
  layout: layoutGENERIC,
  defaults: GENERIC_DEFAULTS,
};

const genericNote = () =>
  note(
    'generic',
    'This panel type is not laid out by rules — its devices are placed in reading order.',
    'هذا النوع من اللوحات لا تُرتّبه القواعد — وُضعت أجهزته بترتيب القراءة.',
  );

/**
 * Being a function declaration, it is hoisted, so the profile object above can already refer to
 * it.
 */
export function layoutGENERIC(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  const generic = constantsOf<GenericConstants>(rules, 'GENERIC');
  const box = enclosureBox(model, generic);
  const { w, h, d } = box;
  const { devices, notDrawn } = inReadingOrder(model, rules, lib, box, generic);
  // The bars keep 60 free at each side whatever the stored margin is, so a box narrower than 120
  // asks for a negative width here.
  const items = [
    enclosurePl('in:encl', 'ENCL_INSIDE', box),
    platePl('in:plate', inset(box, 25)),
    ...devices,
    ...flatBars({ x: 60, w: w - 120, h: 16 }, h - 96, h - 56),
  ];
  const front = wallFront(model, rules, lib, w, h, generic);
  return {
    views: { inside: viewOf('inside', box, items, overallDims(box)), front: front.view },
    notDrawn: [...notDrawn, ...front.notDrawn],
    notes: [genericNote(), ...front.notes],
    size: { w, h, d },
    mode: 'generic',
    palette: 'mono',
  };
}

/** Incomers first. A part that is refused keeps the new row that it opened. */
function inReadingOrder(
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary,
  box: Size,
  generic: GenericConstants,
) {
  // Subtracting the two flags puts incomers in front; a difference of 0 falls through to the order
  // of `bySeq`. The copy keeps the model's own list unsorted.
  const parts = [...model.parts].sort(
    (a, b) => Number(b.role === 'incomer') - Number(a.role === 'incomer') || bySeq(a, b),
  );
  // The limits for a part's right and lower edges: 540 and 670 in the estimated box of 600 by 800.
  const [right, bottom] = [box.w - generic.margin, box.h - generic.bottom];
  const devices: Placement[] = [];
  const notDrawn: NotDrawnEntry[] = [];
  let [x, y, rowH] = [generic.margin, generic.top, 0];
  for (const part of parts) {
    const { w, h } = deviceBox(part, rules);
    // A part at the left margin does not wrap, since a new row would give it no more width. The
    // row's height starts again from 0, so the next row is spaced by its own tallest part.
    if (x + w > right && x > generic.margin) [x, y, rowH] = [generic.margin, y + rowH + generic.row_gap, 0];
    // The 0.01 lets a part that fits exactly pass in spite of rounding in the sums.
    if (y + h > bottom + 0.01 || x + w > right + 0.01) {
      // The reason is 'height' for a part that is too wide as well, and the tests expect that.
      notDrawn.push(nd(part, 'height'));
      continue;
    }
    devices.push(partPl(part, symbolFor(part, 'inside', rules, lib, model), x, y, w, h));
    // Reached by placed parts alone: a refused one moves neither the position nor the row's
    // height, so the next part is tried at the same spot.
    x += w + generic.gap;
    rowH = Math.max(rowH, h);
  }
  return { devices, notDrawn };
}
