// Which parts of the model are on the stage.
import type { ModelPart } from '../../scene/record.ts';
import type { Layout3dState } from '../state.ts';
import { S } from '../state.ts';
import { partById } from './parts.ts';

type Switches = Pick<Layout3dState, 'cur' | 'hid' | 'rem' | 'doors' | 'doorDevs' | 'groups'>;

/** The part was removed from this export for everyone. */
export const isRemoved = (id: string, { cur, rem }: Pick<Switches, 'cur' | 'rem'> = S): boolean =>
  cur !== null && rem[cur.exportId]?.ids[id] === true;

/** The part was hidden on this page, or removed from this export for everyone. */
export const isHid = (id: string, state: Switches = S): boolean =>
  isRemoved(id, state) || (state.cur !== null && state.hid[state.cur.exportId]?.[id] === true);

/** Of the parts with these ids those that can be shown, each once: they are in the model, and nobody removed them. */
export const partsToShow = (ids: readonly string[]): ModelPart[] =>
  [...new Set(ids)].flatMap((id) => {
    const part = partById(id);
    return part && part.meshes.length > 0 && !isRemoved(id) ? part : [];
  });

/** The part is drawn, tapped, fitted and labelled. Doors go with the enclosure, and devices on doors with the doors. */
export function isShown(part: ModelPart, state: Switches = S): boolean {
  const { doors, doorDevs, groups } = state;
  if (isHid(part.id, state)) return false;
  if (part.group === 'door') return doors && groups.enclosure !== false;
  if (part.onDoor && !(doors && doorDevs)) return false;
  return groups[part.group as keyof typeof groups] !== false;
}
