// The workshop's wires on the 3D page's part card: the same wires as everywhere, by the parts they end on.
import type { Layout3dActions, PartWireRow } from '../../viewer/layout3d/actions.ts';
import type { WireRow } from '../../viewer/wires/record.ts';
import { exportedPanel } from './exports.ts';
import { type Person, refuse, type Service } from './types.ts';
import { markWire, siteTime, wiresOf } from './wires.ts';

/** What only this card tells: the wire's type from the CAD export, and whose mark it is. */
const forCard = (row: WireRow, person: Person): PartWireRow => ({
  ...row,
  ty: Number(row.s) > 1 ? 'H07V-K' : 'H05V-K',
  mine: row.d === 1 && row.be === person.eid ? 1 : 0,
});

export const actions: Service<Pick<Layout3dActions, 'wiring_device' | 'wiring_done' | 'wiring_pdf'>> = {
  wiring_device({ export_id, node }, ctx) {
    const panel = exportedPanel(ctx, export_id);
    const rows = [...wiresOf(ctx.room).rows.values()].filter(
      ({ loc, fn = [], tn = [] }) => loc === panel?.loc && [...fn, ...tn].includes(node),
    );
    return { rows: rows.map((row) => forCard(row, ctx.person)) };
  },

  wiring_done({ k, done, expect }, { room, person, now }) {
    if (!person.can('mark-done'))
      return refuse('forbidden', 'You may not mark wires.', 'لا يحق لك تسجيل إنجاز الأسلاك.', 403);
    const wires = wiresOf(room);
    const row = wires.rows.get(k);
    if (!row)
      return refuse('not_found', 'This wire is no longer in the list.', 'لم يعد هذا السلك في القائمة.');
    const { d = 0, be } = row;
    if (d !== expect) {
      const why = refuse(
        'changed_meanwhile',
        'Somebody else has just changed this wire.',
        'غيّر شخص آخر هذا السلك للتو.',
        409,
      );
      return { ...why, row: forCard(row, person) };
    }
    if (!done && be !== person.eid && !person.can('undo-anybody'))
      return refuse('not_yours', 'Somebody else marked this wire.', 'سجّل شخص آخر إنجاز هذا السلك.', 403);
    const by = { by: person.name, be: person.eid, at: siteTime(now()) };
    markWire(wires, row, done ? { d: 1, ...by } : { d: 0, by: '', be: 0, at: '' });
    return { row: forCard(row, person), me: person.name };
  },

  async wiring_pdf({ page, find }, { device }) {
    await device.openScreen({ screen: 'submittal', query: { startPage: page, find } });
    return {};
  },
};
