// Parts that were taken out of an export's 3D for everyone.
import type { Layout3dActions, RemovedEntry } from '../../viewer/layout3d/actions.ts';
import { partsOf } from '../sample/index.ts';
import { siteTime } from './done-list.ts';
import { exportedPanel } from './exports.ts';
import { type Context, refuse, type Service } from './types.ts';

/**
 * The removals of one export, kept in the room. Handlers change this object in place, so the next
 * call for the same export finds what the last one left.
 */
interface Removals {
  /** The entry with the part it is about, the newest first. */
  list: { node: string; entry: RemovedEntry }[];
  /**
   * The number for the next entry. It only grows, so a restored entry's number is not given out
   * again: after removals 1 and 2 and a restore of 2, the next entry is 3.
   */
  next: number;
}

const removals = ({ room }: Context, exportId: number): Removals =>
  room.part(`removed parts ${exportId}`, () => ({ list: [], next: 1 }));

const idsOf = ({ list }: Removals) => list.map(({ node }) => node);

const forbidden = () =>
  refuse('forbidden', 'You may not change the 3D for everyone.', 'لا يحق لك تعديل النموذج عند الجميع.', 403);

export const actions: Service<Pick<Layout3dActions, 'l3d_removed' | 'l3d_remove' | 'l3d_restore'>> = {
  l3d_removed({ export_id }, ctx) {
    const known = removals(ctx, export_id);
    // Customers learn which parts are gone, not who took them out.
    const items = ctx.person.staff ? known.list.map(({ entry }) => entry) : [];
    return { ids: idsOf(known), items, can_remove: ctx.person.can('manage-3d') };
  },

  l3d_remove({ export_id, node, tag, desc }, ctx) {
    if (!ctx.person.can('manage-3d')) return forbidden();
    const known = removals(ctx, export_id);
    const panel = exportedPanel(ctx, export_id);
    const part = panel && partsOf(panel).find(({ id }) => id === node);
    // A part that is already out is answered like an unknown one, so a node has at most one entry
    // and one restore brings it back.
    if (!part || idsOf(known).includes(node))
      return refuse('not_found', 'This part is not in the 3D.', 'هذه القطعة ليست في النموذج.');
    const at = siteTime(ctx.now());
    const entry = { rid: known.next++, kind: part.kind, tag, desc, by: ctx.person.name, at };
    known.list.unshift({ node, entry });
    return { entry, ids: idsOf(known) };
  },

  l3d_restore({ export_id, rid }, ctx) {
    if (!ctx.person.can('manage-3d')) return forbidden();
    const known = removals(ctx, export_id);
    // Both sides are compared as text, so 2 and "2" name the same entry. A number that is not in
    // the list changes nothing and still gets the current ids.
    known.list = known.list.filter(({ entry }) => String(entry.rid) !== String(rid));
    return { ids: idsOf(known) };
  },
};
