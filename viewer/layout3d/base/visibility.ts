// Which parts of the model are on the stage.
import type { ModelPart } from '../../scene/record.ts';
import type { Layout3dState } from '../state.ts';
import { S } from '../state.ts';

type Switches = Pick<Layout3dState, 'cur' | 'hid' | 'rem' | 'doors' | 'doorDevs' | 'groups'>;

/** The part was hidden on this page, or removed from this export for everyone. */
export function isHid(id: string, { cur, hid, rem }: Switches = S): boolean {
  const exportId = cur?.exportId;
  return exportId !== undefined && !!(hid[exportId]?.[id] || rem[exportId]?.ids[id]);
}

/** The part is drawn, tapped, fitted and labelled. Doors go with the enclosure, and devices on doors with the doors. */
export function isShown(part: ModelPart, state: Switches = S): boolean {
  const { doors, doorDevs, groups } = state;
  if (isHid(part.id, state)) return false;
  if (part.group === 'door') return doors && groups.enclosure !== false;
  if (part.onDoor && !(doors && doorDevs)) return false;
  return groups[part.group as keyof typeof groups] !== false;
}
