// The ways of wires through a panel, as the 3D export's last run traced them.
//
// In a page's address `routes=skipped`, `routes=refused` or `routes=none` opens a panel that has none.
import type { Layout3dActions } from '../../viewer/layout3d/actions.ts';
import { hostile, project, routeDocument } from '../sample/index.ts';
import { refuse, type Service } from './types.ts';

export const actions: Service<Pick<Layout3dActions, 'l3d_routes' | 'route_k'>> = {
  l3d_routes({ loc }, { room, query }) {
    const { panels } = room.sample === 'hostile' ? hostile(project) : project;
    const panel = panels.find((one) => one.loc === loc);
    if (!panel) return refuse('no_panel', 'There is no such panel.', 'لا توجد لوحة كهذه.', 404);
    switch (query.get('routes')) {
      case 'skipped':
        return { state: 'skipped', reason: 'Meter panels are wired by hand.' };
      case 'refused':
        return { state: 'refused', reason: 'the layout space holds no wire ducts' };
      case 'none':
        return { state: 'none' };
      default:
        return routeDocument(panel);
    }
  },

  /** Only screens that open routes need to know which wire was shown last. */
  route_k: () => ({}),
};
