// The ladder of a one-box MCC: ducts and DIN rails in turn from the plate's top down, between two side ducts.
import type { Placement } from '../../base/layout.ts';
import type { StarterFrame } from '../../base/model.ts';
import { own } from '../../base/values.ts';
import { symbolOrBox } from '../../rules/library.ts';
import { largestOf } from '../pieces/lists.ts';
import { devSym, duct, infra, type LayoutInputs, pl, RAIL_H } from '../pieces/placements.ts';
import type { Plate } from '../pieces/plate.ts';
import { type MccPlan, PDB_H, PDB_W, type Rail } from './plan.ts';
import type { RailItem } from './units.ts';

const CLASS_SYM: Record<string, string> = {
  contactor: 'CONTACTOR',
  softstarter: 'SOFT_STARTER',
  vfd: 'VFD_DRIVE',
  relay: 'DIN_RELAY',
};

const STARTER_BREAKER_SYM: Partial<Record<StarterFrame, string>> = { mccb: 'MCCB_3P', mcb: 'MCB_3P' };

/** An overload relay is drawn no higher, whatever room it takes. */
const OVERLOAD_DRAWN_H = 60;

/** A piece's sub-key: its name, and from the part's second piece of that name on its index. */
export const subKey = (name: string, k: number) => `${name}${k || ''}`;

function lookOf({ part, cls }: RailItem, { model, rules, lib }: LayoutInputs) {
  if (cls !== 'breaker') return { name: cls, role: cls, sym: own(CLASS_SYM, cls) ?? 'GENERIC_BOX' };
  if (part.role === 'starter')
    return { name: 'brk', role: part.role, sym: STARTER_BREAKER_SYM[part.sframe ?? ''] ?? 'MPCB' };
  return { name: '', role: part.role, sym: devSym(part, rules, lib, model) };
}

/** A device centred on the rail, and its overload relay under it. */
function railDevice(item: RailItem, x: number, cy: number, inputs: LayoutInputs): Placement[] {
  const { part, w, h, k, overload } = item;
  const { name, role, sym } = lookOf(item, inputs);
  const device = pl(part, symbolOrBox(inputs.lib, sym), x, cy - h / 2, w, h, {
    sub: subKey(name, k),
    role,
    dw: w,
    dh: h,
  });
  if (overload <= 0) return [device];
  const relay = { sub: subKey('ol', k), role: 'overload' };
  const relayH = Math.min(overload, OVERLOAD_DRAWN_H);
  return [device, pl(part, symbolOrBox(inputs.lib, 'OVERLOAD'), x, cy + h / 2, w, relayH, relay)];
}

/** Rail `number`, whose band starts at `top`, with all that it carries. */
function railRow(
  rail: Rail,
  number: number,
  span: { x: number; w: number },
  top: number,
  inputs: LayoutInputs,
): Placement[] {
  const gapAbove = largestOf(rail.items, (item) => item.gapAbove);
  const cy = top + Math.max(10, gapAbove) + largestOf(rail.items, ({ h }) => h) / 2;
  const items = [infra(`in:rail${number}`, 'DIN_RAIL', span.x, cy - RAIL_H / 2, span.w, RAIL_H, 'rail')];
  let x = span.x + 5;
  if (rail.pdb) {
    const sym = symbolOrBox(inputs.lib, 'DIN_RELAY');
    items.push(
      infra(`in:pdb${number}`, sym, x, cy - PDB_H / 2, PDB_W, PDB_H, 'pdb', {
        layer: 'dev',
        attrs: { TAG: 'PDB' },
      }),
    );
    x += PDB_W;
  }
  for (const item of rail.items) {
    items.push(...railDevice(item, x, cy, inputs));
    x += item.w;
  }
  return items;
}

export function placeLadder(plan: MccPlan, plate: Plate, inputs: LayoutInputs): Placement[] {
  const { w, h } = plan.duct;
  const span = { x: plate.left + w, w: plate.right - plate.left - 2 * w };
  const rung = (number: number, y: number) => duct(`in:hduct${number}`, span.x, y, span.w, h);
  const items = [
    duct('in:duct_l', plate.left, plate.top, w, plan.ladder),
    duct('in:duct_r', plate.right - w, plate.top, w, plan.ladder),
    rung(0, plate.top),
  ];
  let y = plate.top + h;
  plan.rails.forEach((rail, i) => {
    items.push(...railRow(rail, i + 1, span, y, inputs), rung(i + 1, y + plan.bands[i]));
    y += plan.bands[i] + h;
  });
  return items;
}
