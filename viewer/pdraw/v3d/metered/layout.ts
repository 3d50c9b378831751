// The layout of a metered panel: an incomer box with the utility's meter beside a feeder box, on one base.
import type { LayoutResult, Placement } from '../../base/layout.ts';
import type { V3dMeteredDetails } from '../../base/layout-details.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2, str } from '../../base/values.ts';
import { doorDevicesNotDrawn } from '../../profiles/door/items.ts';
import { fitInside, leafOf } from '../pieces/line-up.ts';
import { doorMarks, doorMeter, frontShell, lineupView } from '../pieces/line-up-front.ts';
import { devSym } from '../pieces/placements.ts';
import type { BoxChoice } from './boxes.ts';
import { meteredInside } from './inside.ts';
import { type MeteredPlan, planMetered } from './plan.ts';

/**
 * The plan settles the boxes and levels first, and both views are drawn from it, so they share one
 * line-up. The reported depth falls back to the terms' depth when the incomer box has none.
 */
export function layMpanel(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  const plan = planMetered(model, rules);
  const { W, H, notes } = plan;
  const items = meteredInside(plan, model, lib, (part) => devSym(part, rules, lib, model));
  const inside = lineupView('inside', plan, items);
  // Works on the view in place and adds its note to the plan's own list, which is returned below,
  // so it comes after the notes on the boxes.
  fitInside(inside, W, H, notes);
  return {
    views: { inside, front: lineupView('front', plan, front(plan, model)) },
    notDrawn: doorDevicesNotDrawn(model, rules, lib),
    notes,
    size: { w: W, h: H, d: plan.U1.D || plan.T.depth },
    palette: 'mono',
    v3d: details(plan),
  };
}

/** The name plate, the lamps and the meter are on the feeder box's door. */
function front(plan: MeteredPlan, model: PanelModel): Placement[] {
  const { H, U2, single } = plan;
  const items = frontShell(plan);
  const leaves = plan.boxes.map(({ x0, W }) => leafOf(x0, W, H, plan.floor));
  // The feeder box is second in a line-up even when three boxes are priced; a halved box has one
  // leaf only.
  const feederLeaf = single ? 0 : 1;
  doorMarks(items, leaves, H, 200, true, feederLeaf);
  for (const item of items) if (item.role === 'name') item.attrs.NAME = str(model.panel.name);
  const leaf = leaves[feederLeaf];
  // A halved box has one door across both parts, so the middle of the right part is used: 700 in a
  // 1000 mm box split at 400, not 500.
  const cx = single ? U2.x0 + U2.W / 2 : leaf.x + leaf.w / 2;
  // The level counts up from the bottom. On a 2000 mm line-up whose leaf ends at 1999.5 it is
  // 1941.1, or 58.9 below the top.
  doorMeter(items, model, H, cx, leaf.y + leaf.h - 58.4, null, 53.2);
  return items;
}

function details(plan: MeteredPlan): V3dMeteredDetails {
  const { T, stockPair, single, floor } = plan;
  // Reads the drawn boxes, not U1 and U2, so a halved box is reported once, at its full width.
  const sizes = ({ boxes }: BoxChoice) => boxes.map(({ W, H, D }) => ({ w: W, h: H, d: D }));
  return {
    boxes: sizes(plan),
    single,
    v3d_boxes: stockPair && sizes(stockPair),
    floor,
    terms: {
      zoneU1: r2(T.zoneU1),
      incomerStack: r2(T.incomerStack),
      feederStack: r2(T.feederStack),
      feederTopBand: r2(T.feederTopBand),
      columnPitch: r2(T.columnPitch),
      riserGap: r2(T.riserGap),
      requiredHeight: r2(T.requiredHeight),
      feederWidthNeeded: r2(T.feederWidthNeeded),
    },
  };
}
