// What opens and shuts a line-up's doors: hinges, locks and the rotary handles of breakers.
import type { Placement } from '../../base/layout.ts';
import type { Rect } from '../../base/primitive.ts';
import { mkPl } from '../../layout/placement.ts';
import { leafPl } from '../door/furniture.ts';
import type { F4Constants } from './constants.ts';
import { bodyOf, enclosureFields } from './frame.ts';
import { bottomMarkY, cableMarkSize } from './incomer-lines.ts';
import { type Compartment, centreOf, type F4RunSection } from './sections.ts';

/** The heights that a door covers. */
type Span = Pick<Rect, 'y' | 'h'>;

const TWO_HINGES_FROM_H = 300;
const LOCK_FROM_H = 1000;
const HANDLE = { w: 88, h: 80 };
/** On an incomer's door this high the handle goes down, to leave room for the metering. */
const TALL_DOOR_H = 400;

/** Doors hinge on the side of the cable compartment. */
export const hingesLeft = (section: F4RunSection) => section.side !== 'R';

/** A plain door or cover across a section. */
export function plainDoor(pid: string, section: F4RunSection, { y, h }: Span): Placement {
  return leafPl(pid, { x: section.x, y, w: section.w, h }, { sec: section.i });
}

/** The hinges of a door and, if it is tall, its lock. `name` tells the door in their pids. */
export function hingesAndLock(name: string, section: F4RunSection, { y, h }: Span): Placement[] {
  const right = section.x + section.w;
  const [hingeX, lockX] = hingesLeft(section) ? [section.x, right - 40] : [right - 8, section.x + 20];
  const hingeH = Math.min(40, h / 4);
  const hinges = (h >= TWO_HINGES_FROM_H ? [0.2, 0.8] : [0.5]).map((share, index) => {
    const box = [hingeX, y + share * h - hingeH / 2, 8, hingeH] as const;
    return mkPl(`fr:hinge${name}_${index + 1}`, 'HINGE', ...box, enclosureFields('hinge', section));
  });
  if (h < LOCK_FROM_H) return hinges;
  const fields = { movable: false, role: 'lock', sec: section.i };
  return [...hinges, mkPl(`fr:lock${name}`, 'LOCK', lockX, y + h / 2 - 10, 20, 20, fields)];
}

/** The one door of a dead-front section, with its hinges and lock. */
export function f4DeadDoor(section: F4RunSection): Placement[] {
  const name = `${section.i + 1}_df`;
  const body = bodyOf(section);
  return [plainDoor(`fr:door${name}`, section, body), ...hingesAndLock(name, section, body)];
}

/** Where a door's rotary handle stands. `overCable`: the incoming cable is to be drawn under it. */
export function handleBox(
  section: F4RunSection,
  compartment: Compartment,
  overCable: boolean,
  P: F4Constants,
): Rect {
  const w = Math.min(HANDLE.w, (compartment.h * 0.6 * HANDLE.w) / HANDLE.h);
  const h = (w * HANDLE.h) / HANDLE.w;
  const at = (y: number) => ({ x: centreOf(section) - w / 2, y, w, h });
  if (compartment.part.fn !== 'Incomer' || compartment.h < TALL_DOOR_H)
    return at(compartment.y + (compartment.h - h) / 2);

  const raisedY = bottomMarkY(compartment, cableMarkSize(P).h) - 30 - h;
  const leavesRoomAbove = raisedY - (compartment.y + 10) >= 200;
  return at(overCable && leavesRoomAbove ? raisedY : compartment.y + compartment.h - 40 - h);
}
