// The roads to the 3D page: the devices of an end, and the wire's route.

import { textOf } from '../../kit/json-values.ts';
import { endText } from '../../wires/names.ts';
import type { WireRow } from '../../wires/record.ts';
import type { RouteRequest } from '../actions.ts';
import { call, haptic } from '../base/app.ts';
import { toast } from '../base/page.ts';
import { errOf, t } from '../base/texts.ts';
import { pass } from '../list/filter.ts';
import { cur } from '../list/rows.ts';
import { select } from '../list/stepping.ts';
import { type End, F } from '../state.ts';

/** The 3D nodes of an end, then those of its device. */
const nodes3d = (row: WireRow, end: End): string[] =>
  [...new Set([...(row[`${end}n`] ?? []), ...(row[`${end}d`] ?? [])])].filter(Boolean);

/** Why an end cannot be shown in 3D; '' when it can. */
export function why3d(row: WireRow, end: End): string {
  if (!F.exp) return t('No 3D layout for this panel yet.');
  return row[`${end}n`]?.some(Boolean) ? '' : t('This end is not in the 3D layout.');
}

export async function show3d(end: End): Promise<void> {
  const row = cur();
  if (!row) return;
  const why = why3d(row, end);
  if (why) return toast(why, 'warn');
  haptic();
  const answer = await call('show3d', { exportId: F.exp, nodes: nodes3d(row, end).join(',') });
  if (!answer.ok) toast(errOf(answer, 'Could not load.'), 'err');
}

/** Why the wire's route cannot be shown; '' when it can. */
export function routeWhy(row: WireRow): string {
  const r = textOf(F.routes?.reason);
  if (!F.exp) return t('No 3D layout for this panel yet.');
  if (F.routes?.state === 'skipped') return t('No route for this panel type: %r', { r });
  if (F.routes?.state === 'refused') return t('Varo 3D could not give the routes of this panel: %r', { r });
  if (row.rt) return '';
  return row.rx === 'no_points'
    ? t('No route for this wire: its length comes from the rule, so there are no points to draw.')
    : t('No certain match between this wire and the routes, so no route is shown.');
}

/** The filter's wires in the order in force, with the current one. */
function routeRequest(current: WireRow): RouteRequest {
  const rows = F.ord
    .map((i) => F.rows[i])
    .filter((row) => row === current || pass(row))
    .map((row) => {
      const { k, n = '', cm, rt, rx } = row;
      return { k, n, f: endText(row, 'f'), t: endText(row, 't'), cm, rt, rx };
    });
  return { exportId: F.exp, loc: F.loc, k: current.k, rows };
}

/** Opens the route in 3D, and comes back on the last wire that was shown there. */
export async function showRoute(): Promise<void> {
  const row = cur();
  if (!row || F.routing) return;
  const why = routeWhy(row);
  if (why) return toast(why, 'warn');
  F.routing = true;
  haptic();
  const answer = await call('route3d', routeRequest(row));
  F.routing = false;
  if (!answer.ok) return toast(errOf(answer, 'Could not load.'), 'err');
  const last = F.index.get(textOf(answer.k));
  if (last !== undefined && last !== F.i) select(last);
}
