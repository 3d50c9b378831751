// What is told of one routed wire.
import type { RouteWire } from '../../scene/route-record.ts';

/** The wire ends on a door, or runs over its hinge. */
export function isDoor(w: RouteWire | null | undefined): boolean {
  if (!w) return false;
  const { class: kind = '', source = '', swingMm = 0 } = w;
  return /door|leaf/i.test(kind) || ['DOOR_DIRECT', 'MOVED_TO_HINGE'].includes(source) || Number(swingMm) > 0;
}

/** The short name of a duct: what follows its last hyphen. A name that only begins with one is short already. */
export function nameShort(name: string): string {
  const hyphen = name.lastIndexOf('-');
  return hyphen > 0 ? name.slice(hyphen + 1) : name;
}
