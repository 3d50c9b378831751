// The 3D layout page's start. An address may ask for more: `capture=4` opens it to take pictures for a price request
// that has 4 already, `show=52081&nodes=Q1,K3` opens a panel with these parts highlighted, and `route=12` with the
// route of that wire.
import type { Layout3dConfig } from '../../viewer/layout3d/state.ts';
import { routeDocument } from '../sample/index.ts';
import { exportedPanel } from './exports.ts';
import { projectOf } from './project.ts';
import { routeVisit } from './routes.ts';
import type { Context } from './types.ts';

export function config(ctx: Context): Layout3dConfig {
  const { person, query, room } = ctx;
  const { title, titleAr } = projectOf(room);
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

/** The wires that the wire screen has handed over; for a page opened by its address, all of the panel. */
function routeOf(ctx: Context, exportId: number, k: string): Layout3dConfig['route'] {
  const { request } = routeVisit(ctx);
  if (request && ctx.query.get('from') === 'wiring')
    return { ...request, rows: request.rows.map((row) => ({ ...row, cm: row.cm ?? undefined })) };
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
