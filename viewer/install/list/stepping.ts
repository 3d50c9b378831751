// Which item is the current one: showing it, Previous and Next, the filter.
import { haptic } from '../../workshop/feedback.ts';
import { surfName } from '../base/names.ts';
import { toast } from '../base/notices.ts';
import { setPreference } from '../base/preferences.ts';
import { t } from '../base/texts.ts';
import { emit } from '../events.ts';
import type { InstallRow } from '../record.ts';
import { F } from '../state.ts';
import { loadDet } from './details.ts';
import { counts, cur, stopOn, surfOf, vis } from './rows.ts';

/** Stepping faster than this asks for no details of the items passed. */
const DETAIL_MS = 250;
let detailTimer: ReturnType<typeof setTimeout> | undefined;

/** Shows the current item everywhere. */
export function show(): void {
  const row = cur();
  if (row) F.failure = null;
  F.ndelAsk = '';
  emit('itemShown');
  clearTimeout(detailTimer);
  if (!row) return;
  const surface = surfOf(row);
  if (F.lastSf && F.lastSf !== row.sf && surface)
    emit('surfaceChanged', t('Now: %s', { s: surfName(surface) }));
  F.lastSf = row.sf ?? '';
  detailTimer = setTimeout(() => cur()?.k === row.k && loadDet(row.k), DETAIL_MS);
}

/** Repaints whatever shows the installed state. The current item stays. */
export const repaintState = (): void => emit('stateChanged');

/** Shows the nearest row in that direction that passes, going round; the current one comes last. */
function stepTo(direction: number, passes: (row: InstallRow) => boolean): boolean {
  const { length } = F.rows;
  for (let steps = 1; steps <= length; steps++) {
    const index = (F.i + (direction < 0 ? -steps : steps) + 2 * length) % length;
    if (!passes(F.rows[index])) continue;
    F.i = index;
    show();
    return true;
  }
  return false;
}

/** Steps backwards (below 0) or forwards: to the next open item, or to the next that the filter stops on. */
export function go(direction: number, openOnly: boolean): void {
  if (F.rows.length === 0 || stepTo(direction, openOnly ? (row) => !row.d : stopOn)) return;
  if (counts().open === 0) emit('finished');
  else toast(t('No item in this filter.'), 'warn');
}

/** Makes that item the current one and closes any sheet. */
export function goK(k: string): void {
  const index = F.rows.findIndex((row) => row.k === k);
  if (index < 0) return;
  F.i = index;
  emit('jumping');
  show();
}

export function fltSet(value: string): void {
  setPreference('flt', value === 'open' || value === 'done' ? value : 'all');
  haptic();
  const row = cur();
  if (row && !vis(row) && !stepTo(1, vis)) toast(t('No item in this filter.'), 'warn');
  repaintState();
}
