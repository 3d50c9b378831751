// Finds doors and the devices that are mounted on them.
import { isShell } from './parts.ts';
import type { ModelPart } from './record.ts';
import { around, type Extent, isEmpty, middle, sides } from './vectors.ts';

/** Which devices are mounted on doors, told from boxes. `boxOf` gives the box of a part's node with all below it. */
type BoxOf = (part: ModelPart) => Extent;

/** A device touches its door when it is this near. */
const TOUCH = 0.004;
/** A device of a door reaches no further behind the door's inner face. */
const BEHIND = 0.045;
/** An enclosure part with a tag and a part number this small is a device too: a name plate, a plug. */
const SMALL = 0.08;

/** An assembly is a door when it is at most this thick and at least this high and wide. */
const DOOR_THICK = 0.12;
const DOOR_WIDE = 0.3;

/**
 * Marks the parts that are mounted on a door and answers how many there are. A model without any part of kind "door"
 * may hold its doors as assemblies of kind "other"; their parts then join the door group.
 */
export function markDoorDevices(parts: readonly ModelPart[], boxOf: BoxOf): number {
  for (const part of parts) part.onDoor = false;
  const doors = parts.filter((part) => part.kind === 'door');
  if (doors.length === 0) return doorAsmOf(parts, boxOf);
  const panel = middle(around(parts.filter(isShell).map(boxOf)));
  const leaves = doors
    .map(boxOf)
    .filter((box) => !isEmpty(box))
    .map((box) => {
      const [w, h, d] = sides(box);
      const thin = w <= h && w <= d ? 0 : h <= d ? 1 : 2;
      return { box, thin, inwards: panel[thin] < middle(box)[thin] ? -1 : 1 };
    });
  for (const part of parts) {
    if (part.meshes.length === 0 || !couldBeOnDoor(part)) continue;
    const box = boxOf(part);
    if (isEmpty(box) || (part.kind === 'enclosure' && sides(box).some((side) => side > SMALL))) continue;
    part.onDoor = leaves.some(
      ({ box: door, thin, inwards }) =>
        touches(box, door) &&
        (inwards < 0 ? box.min[thin] >= door.min[thin] - BEHIND : box.max[thin] <= door.max[thin] + BEHIND),
    );
  }
  return parts.filter((part) => part.onDoor).length;
}

const couldBeOnDoor = ({ kind, dt, pns }: ModelPart) =>
  kind === 'device' || kind === 'other' || (kind === 'enclosure' && dt !== '' && pns.length > 0);

const touches = (a: Extent, b: Extent) =>
  a.min.every((low, i) => low <= b.max[i] + TOUCH && a.max[i] >= b.min[i] - TOUCH);

/** Finds doors that the export left untyped: flat and large, in the panel's front half, with devices on them. */
function doorAsmOf(parts: readonly ModelPart[], boxOf: BoxOf): number {
  const panel = around(parts.map(boxOf));
  if (isEmpty(panel)) return 0;
  const front = middle(panel)[2];
  let found = 0;
  for (const door of parts) {
    if (door.kind !== 'other' || door.tag || door.pns.length > 0 || door.group === 'door') continue;
    const box = boxOf(door);
    if (isEmpty(box) || box.min[2] < front) continue;
    const [thin, medium] = [...sides(box)].sort((a, b) => a - b);
    if (thin > DOOR_THICK || medium < DOOR_WIDE) continue;
    const inside = parts.filter((part) => part !== door && isBelow(part, door));
    if (!inside.some(isDevice)) continue;
    door.group = 'door';
    for (const part of inside) {
      if (!isDevice(part)) part.group = 'door';
      else if (!part.onDoor) {
        part.onDoor = true;
        found++;
      }
    }
  }
  return found;
}

const isDevice = ({ kind, tag, pns }: ModelPart) =>
  kind === 'device' || ((kind === 'other' || kind === 'enclosure') && (tag !== '' || pns.length > 0));

function isBelow(part: ModelPart, assembly: ModelPart): boolean {
  for (let node = part.node.parent; node; node = node.parent) if (node === assembly.node) return true;
  return false;
}
