// The 3D layout page's start. An address may ask for more: `capture=4` opens it to take pictures for a price request
// that has 4 already, `show=52081&nodes=Q1,K3` opens a panel with these parts highlighted, and `route=12` with the
// route of that wire.
import type { Layout3dConfig } from '../../viewer/layout3d/state.ts';
import { hostile, project, routeDocument } from '../sample/index.ts';
import { exportedPanel } from './exports.ts';
import type { Context } from './types.ts';

export function config(ctx: Context): Layout3dConfig {
  const { person, query, room } = ctx;
  const { title, titleAr } = room.sample === 'hostile' ? hostile(project) : project;
  const exportId = Number(query.get('show'));
  return {
    mode: person.staff ? 'staff' : 'guest',
    staff: person.staff,
    title: query.get('lang') === 'ar' ? titleAr : title,
    canRequest: person.can('manage-3d'),
    // Who got a link from a customer may only look.
    gshare: !person.staff && !query.has('link'),
    capture: query.has('capture') ? { kind: 'rfq', rfqId: 771, count: Number(query.get('capture')) } : null,
    focus: exportId ? { exportId, nodes: query.get('nodes')?.split(',') ?? [] } : null,
    route: exportId && query.has('route') ? routeOf(ctx, exportId, query.get('route')!) : null,
    wires: { view: person.staff, mark: person.can('mark-done'), undoAll: person.can('undo-anybody') },
  };
}

/** The wires of a panel in the order of the workshop's list, as the wire screen hands them over. */
function routeOf(ctx: Context, exportId: number, k: string): Layout3dConfig['route'] {
  const panel = exportedPanel(ctx, exportId);
  if (!panel) return null;
  const routes = new Map(routeDocument(panel).wires?.map((wire) => [wire.k, wire]));
  const rows = panel.sheets
    .flatMap((sheet) => sheet.wires)
    .map((wire) => ({
      k: wire.k,
      n: wire.n,
      f: wire.from,
      t: wire.to,
      cm: (routes.get(wire.k)?.cutMm ?? 0) / 1000,
    }));
  return { exportId, loc: panel.loc, k, rows };
}
