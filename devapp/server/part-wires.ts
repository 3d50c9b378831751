// The workshop's wires on the 3D page's part card: the same wires as everywhere, by the parts they end on.
import type { Layout3dActions, PartWireRow } from '../../viewer/layout3d/actions.ts';
import type { WireRow } from '../../viewer/wires/record.ts';
import { applyTap, rowsOf } from './done-list.ts';
import { exportedPanel } from './exports.ts';
import type { Person, Service } from './types.ts';
import { wiresOf } from './wires.ts';

/** What only this card tells: the wire's type from the CAD export, and whose mark it is. */
const forCard = (row: WireRow, person: Person): PartWireRow => ({
  ...row,
  ty: Number(row.s) > 1 ? 'H07V-K' : 'H05V-K',
  mine: row.d === 1 && row.be === person.eid ? 1 : 0,
});

export const actions: Service<Pick<Layout3dActions, 'wiring_device' | 'wiring_done' | 'wiring_pdf'>> = {
  wiring_device({ export_id, node }, ctx) {
    const panel = exportedPanel(ctx, export_id);
    const rows = rowsOf(wiresOf(ctx), panel?.loc ?? '').filter(({ fn = [], tn = [] }) =>
      [...fn, ...tn].includes(node),
    );
    return { rows: rows.map((row) => forCard(row, ctx.person)) };
  },

  wiring_done({ k, done, expect }, ctx) {
    const { row, ...answer } = applyTap(wiresOf(ctx), { k, done, expect }, ctx);
    return { ...answer, row: row && forCard(row, ctx.person), me: ctx.person.name };
  },

  async wiring_pdf({ page, find }, { device }) {
    await device.openScreen({ screen: 'submittal', query: { startPage: page, find } });
    return {};
  },
};
