// The ways of wires through a panel, as the 3D export's last run traced them.
//
// In a page's address `routes=skipped`, `routes=refused` or `routes=none` opens a panel that has none.
import type { Layout3dActions } from '../../viewer/layout3d/actions.ts';
import type { RouteRequest } from '../../viewer/wiring/actions.ts';
import { routeDocument } from '../sample/index.ts';
import { inSample, projectOf } from './project.ts';
import { type Context, refuse, type Service } from './types.ts';

/** Why the address leaves the panel without routes; null when it has them. */
export function missingRoutes({ room, query }: Context) {
  const state = query.get('routes');
  const reason = (text: string) => inSample(room, { text }).text;
  switch (state) {
    case 'skipped':
      return { state, reason: reason('Meter panels are wired by hand.') };
    case 'refused':
      return { state, reason: reason('the layout space holds no wire ducts') };
    case 'none':
      return { state };
    default:
      return null;
  }
}

/** What Wire one by one last handed to the 3D page on a person's phone, and the last wire shown there. */
export const routeVisit = ({ room, person }: Context) =>
  room.part(`route visit of ${person.eid}`, (): { request?: RouteRequest; k?: string } => ({}));

export const actions: Service<Pick<Layout3dActions, 'l3d_routes' | 'route_k'>> = {
  l3d_routes({ loc }, ctx) {
    const panel = projectOf(ctx.room).panels.find((one) => one.loc === loc);
    if (!panel) return refuse('no_panel', 'There is no such panel.', 'لا توجد لوحة كهذه.', 404);
    return missingRoutes(ctx) ?? routeDocument(panel);
  },

  route_k({ k }, ctx) {
    routeVisit(ctx).k = k;
    return {};
  },
};
