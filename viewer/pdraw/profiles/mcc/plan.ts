// The plan of a motor control centre's mounting plate: the incomer at the bottom left, the terminals at the bottom right,
// and racks from the top down as far as these two leave room.
import type { NotDrawnEntry } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Rect } from '../../base/primitive.ts';
import type { Dimensions } from '../../base/record.ts';
import type { Rules } from '../../base/rules.ts';
import { clamp, r2 } from '../../base/values.ts';
import { bySeq, sortFeeders } from '../../layout/placement.ts';
import { deviceBox, plateFace } from '../../model/sizes.ts';
import { enclosureBox } from '../frame.ts';
import { nd } from '../parts.ts';
import type { MccConstants } from './defaults.ts';
import { planRacks, type Rack } from './racks.ts';

export const RAIL_H = 35;

/** The most terminals that stored rules can give one part. Each is a placement, so a slip would freeze the page. */
const MOST_TERMINALS = 60;

/** The room under an incomer and the length of its power connection, as multiples of its height. */
const INCOMER_ROOM = [
  { upTo: 160, under: 1 / 2, above: 1 / 3 },
  { upTo: 250, under: 1, above: 1 / 2 },
  { upTo: 630, under: 1.25, above: 0.4 },
];

export interface IncomerPlan extends Rect {
  part: PanelPart;
  /** The length of the power connection above it. */
  connection: number;
  /** What it takes of the plate's height. */
  zone: number;
}

export interface TerminalPlan {
  /** The span of the rails. */
  x: number;
  w: number;
  count: number;
  perRail: number;
  rails: number;
  zone: number;
}

export interface MccPlan {
  box: Rect & Dimensions;
  plinth: number;
  plate: Rect;
  /** Null also for one that is too large for these rules. */
  incomer: IncomerPlan | null;
  terminals: TerminalPlan;
  racks: Rack[];
  notDrawn: NotDrawnEntry[];
}

function planIncomer(part: PanelPart, plate: Rect, rules: Rules): IncomerPlan | null {
  const room = INCOMER_ROOM.find(({ upTo }) => part.current <= upTo);
  if (!room) return null;
  const { w, h } = deviceBox(part, rules);
  const [under, connection] = [h * room.under, h * room.above];
  const y = plate.y + plate.h - under - h;
  return { part, x: plate.x + w / 2, y, w, h, connection, zone: h + under + connection };
}

function terminalsOf({ role, device, poles }: PanelPart, P: MccConstants): number {
  if (role === 'starter') return poles === 1 ? P.term_1p_starter : P.term_3p_starter;
  if (role === 'feeder' && device === 'mcb') return poles === 1 ? P.term_1p_mcb : P.term_3p_mcb;
  return 0;
}

function planTerminals(model: PanelModel, plate: Rect, P: MccConstants): TerminalPlan {
  const count = model.parts.reduce((sum, part) => sum + clamp(terminalsOf(part, P), 0, MOST_TERMINALS), 0);
  const third = Math.floor(plate.w / 3);
  const w = 2 * third - 30;
  const perRail = P.term_w > 0 ? Math.max(1, Math.floor(w / P.term_w) - 2) : 1;
  const rails = Math.ceil(count / perRail);
  const zone = rails ? P.term_y0 + rails * (RAIL_H + P.term_gap) : 0;
  return { x: plate.x + third + 5, w, count, perRail, rails, zone };
}

function rackOrder({ parts, incomer }: PanelModel): PanelPart[] {
  const starters = parts.filter((part) => part.role === 'starter').sort(bySeq);
  const others = parts.filter((part) => part.role !== 'starter' && part.key !== incomer?.key);
  return [...starters, ...sortFeeders(others)];
}

export function planMcc(model: PanelModel, rules: Rules, P: MccConstants): MccPlan {
  const box = enclosureBox(model, P);
  const onFloor = box.h >= P.floor_from_h;
  const { w, h } = onFloor ? { w: box.w - 50, h: box.h - 50 } : plateFace(box.w, box.h, box.d, rules);
  const plate = { x: r2((box.w - w) / 2), y: r2((box.h - h) / 2), w, h };

  const incomer = model.incomer && planIncomer(model.incomer, plate, rules);
  const terminals = planTerminals(model, plate, P);
  const bottom = plate.y + h - Math.max(incomer?.zone ?? 0, terminals.zone) - 10;
  const { racks, notDrawn } = planRacks(rackOrder(model), { top: plate.y, bottom, w }, rules, P);
  if (model.incomer && !incomer) notDrawn.unshift(nd(model.incomer, 'size'));
  return { box, plinth: onFloor ? P.plinth : 0, plate, incomer, terminals, racks, notDrawn };
}
