// The racks of a motor control centre, as numbers: which part stands in which lane, and which finds no room.
import type { NotDrawnEntry } from '../../base/layout.ts';
import type { PanelPart } from '../../base/model.ts';
import type { Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import { deviceBox } from '../../model/sizes.ts';
import { nd } from '../parts.ts';
import type { MccConstants } from './defaults.ts';

/** A part in a lane, at the size that it is drawn. */
export interface Slot extends Size {
  part: PanelPart;
  lane: 1 | 2;
  /** Its offset along the lane. */
  x: number;
  /** Its top below the rack's. */
  dy: number;
  rot: 0 | 270;
}

/** What taking a part changes of a rack. */
interface RackState {
  h: number;
  /** The width used in each lane. */
  w1: number;
  w2: number;
  /** The next small part should go to lane 2. */
  half: boolean;
  /** Both lanes are combined into one, as high as its parts need. */
  comb: boolean;
}

export interface Rack extends RackState {
  top: number;
  l1: Slot[];
  l2: Slot[];
}

/** Where racks may stand. */
export interface RackArea {
  top: number;
  bottom: number;
  /** The plate's width. */
  w: number;
}

/** Parts up to this height share a rack in two lanes. */
const SMALL_H = 130;

const CONTACTOR_STARTERS = ['dol', 'yd', '2spd'];

const isMccbFeeder = ({ role, device, current }: PanelPart) =>
  role === 'feeder' && (device === 'mccb' || (device === 'isolator' && current > 125));

/** The slot that a rack would give a part and what the rack would be then, or null when it refuses the part. */
function offer(
  rack: RackState,
  part: PanelPart,
  box: Size,
  plateW: number,
  P: MccConstants,
): { slot: Slot; changes: Partial<RackState> } | null {
  const frame = P.channel + P.trim;
  const takes = (width: number) => width + 2 * frame <= plateW + 1e-6;
  const upright: Slot = { part, lane: 1, x: rack.w1, w: box.w, h: box.h, dy: frame + P.part_off_y, rot: 0 };

  if (part.role === 'starter' && CONTACTOR_STARTERS.includes(part.device)) {
    const w1 = rack.w1 + box.w;
    if (rack.comb || !takes(w1)) return null;
    // It may reach down into lane 2, which is kept free under it.
    return { slot: upright, changes: { w1, w2: Math.max(rack.w2, w1) } };
  }

  if (part.role === 'feeder' || box.h <= SMALL_H) {
    if (rack.comb) return null;
    const slot: Slot = isMccbFeeder(part)
      ? { ...upright, w: box.h, h: box.w, dy: frame + P.part_off_y_mccb, rot: 270 }
      : upright;
    const [w1, w2] = [rack.w1 + slot.w, rack.w2 + slot.w];
    if (!rack.half && takes(w1)) return { slot, changes: { w1, half: true } };
    if (takes(w2)) {
      const lower: Slot = { ...slot, lane: 2, x: rack.w2, dy: slot.dy + P.rack_h / 2 };
      return { slot: lower, changes: { w2, half: false } };
    }
    return takes(w1) ? { slot, changes: { w1 } } : null;
  }

  const w1 = rack.w1 + box.w;
  if ((rack.w2 > 0 && !rack.comb) || !takes(w1)) return null;
  const h = Math.max(rack.comb ? rack.h : 0, upright.dy + box.h);
  return { slot: upright, changes: { w1, h, comb: true } };
}

/** Fills racks from the top down with the parts in their order. Only the last rack is ever offered a part. */
export function planRacks(
  parts: readonly PanelPart[],
  area: RackArea,
  rules: Rules,
  P: MccConstants,
): { racks: Rack[]; notDrawn: NotDrawnEntry[] } {
  const racks: Rack[] = [];
  const notDrawn: NotDrawnEntry[] = [];
  for (const part of parts) {
    const box = deviceBox(part, rules);
    const last = racks.at(-1);
    const inLast = last && offer(last, part, box, area.w, P);
    const rack = inLast ? last : emptyRack(last ? last.top + last.h : area.top, P);
    const taken = inLast || offer(rack, part, box, area.w, P);
    if (!taken) {
      notDrawn.push(nd(part, 'width'));
      continue;
    }
    const { slot, changes } = taken;
    const after = { ...rack, ...changes };
    if (!after.comb) after.h = Math.max(after.h, slot.dy + slot.h + P.trim, P.rack_h);
    if (after.top + after.h > area.bottom + 0.01) {
      notDrawn.push(nd(part, 'height'));
      continue;
    }
    Object.assign(rack, after);
    (slot.lane === 1 ? rack.l1 : rack.l2).push(slot);
    if (rack !== last) racks.push(rack);
  }
  return { racks, notDrawn };
}

function emptyRack(top: number, P: MccConstants): Rack {
  return { top, h: P.rack_h, l1: [], l2: [], w1: 0, w2: 0, half: false, comb: false };
}
