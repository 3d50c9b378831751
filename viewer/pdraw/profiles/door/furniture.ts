// The door of a hinged box before anything is mounted on it: leaves, handle and hinges.
import type { Placement } from '../../base/layout.ts';
import type { Rect } from '../../base/primitive.ts';
import { num } from '../../base/values.ts';
import { mkPl } from '../../layout/placement.ts';
import { boxPl, enclosurePl, inset } from '../frame.ts';
import type { DoorProfile, SomeDoorConstants } from './defaults.ts';

/** Between a leaf and the edge of its box. */
export const LEAF_INSET = 6;

/** The one or two leaves of a box at the origin, left to right. */
export function doorLeaves(
  width: number,
  height: number,
  door?: SomeDoorConstants | null,
  profile?: DoorProfile | null,
): Rect[] {
  const whole = inset({ x: 0, y: 0, w: width, h: height }, LEAF_INSET);
  if (width < num(door?.two_leaf_from_w, num(profile?.ddoor_from_w, 1000))) return [whole];
  return [LEAF_INSET, width / 2 + 2].map((x) => ({ ...whole, x, w: width / 2 - 8 }));
}

export function leafPl(pid: string, leaf: Rect, fields?: Partial<Placement>): Placement {
  return boxPl(pid, 'DOOR', leaf, { layer: 'encl', movable: false, role: 'door', ...fields });
}

/** The handle of a box: near its right edge, or beside the middle when it has two leaves. */
export function handlePl(pid: string, box: Rect, leafCount: number, fields?: Partial<Placement>): Placement {
  const x = box.x + (leafCount > 1 ? box.w / 2 + 14 : box.w - 46);
  return mkPl(pid, 'HANDLE', x, box.y + box.h / 2 - 60, 24, 120, { role: 'handle', ...fields });
}

/** Three hinges on the left edge of a box; their pids end in 0, 1 and 2. */
export function hingePls(pidStart: string, box: Rect, fields?: Partial<Placement>): Placement[] {
  return [0.15, 0.5, 0.85].map((share, i) =>
    mkPl(pidStart + i, 'HINGE', box.x, box.y + box.h * share - 20, 8, 40, {
      layer: 'encl',
      movable: false,
      role: 'hinge',
      ...fields,
    }),
  );
}

/** The front of a panel that is one box: outline, leaves, handle and hinges. */
export function bareFront(width: number, height: number, leaves: readonly Rect[]): Placement[] {
  const box = { x: 0, y: 0, w: width, h: height };
  return [
    enclosurePl('fr:encl', 'ENCL_FRONT', box),
    ...leaves.map((leaf, i) => leafPl(`fr:door${i + 1}`, leaf)),
    handlePl('fr:handle', box, leaves.length),
    ...hingePls('fr:hinge', box),
  ];
}
