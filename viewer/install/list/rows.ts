// The panels and the current panel's rows in memory: looking them up, counting them, putting one in its place.
import type { PanelCounts, PanelEntry } from '../../workshop/record.ts';
import { todayStr } from '../base/names.ts';
import type { InstallRow, InstallSurface } from '../record.ts';
import { C, F } from '../state.ts';

/** The current item. */
export const cur = (): InstallRow | null => F.rows[F.i] ?? null;

export const panelOf = (loc: string): PanelEntry | null =>
  F.panels.find((panel) => panel.loc === loc) ?? null;
export const pname = (loc: string): string => panelOf(loc)?.name || loc;
export const surfOf = (row: InstallRow): InstallSurface | null => F.surfs.get(row.sf ?? '') ?? null;

/** Whether the user is the one that a row or a note names. */
export const isUser = ({ be, by }: { be?: number; by?: string }): boolean =>
  be ? be === C.eid : !!by && by === C.me;

/** Installed by the user. */
export const isMine = (row: InstallRow): boolean => !!row.d && (!!row.pend || isUser(row));

/** Whether a row is as the user's Installed (`on`) or Undo leaves it. An open row names nobody. */
export const isAsTapped = (row: InstallRow, on: boolean): boolean => (on ? isMine(row) : !row.d);

/** A tap of it is on its way, or waits in the app. */
export const saving = (row: InstallRow): boolean => F.pend.has(row.k) || !!row.pend;

/** The filter shows it. */
export const vis = (row: InstallRow): boolean => F.flt === 'all' || !!row.d === (F.flt === 'done');

/** Previous and Next stop on it. */
export const stopOn = (row: InstallRow): boolean => vis(row) && (F.flt !== 'all' || !row.d || F.inc);

/** How many of this panel's items the user installed today. */
export function mineToday(): number {
  const today = todayStr();
  return F.rows.filter((row) => isMine(row) && (row.pend || row.at?.startsWith(today))).length;
}

const ordOf = (row: InstallRow) => row.i ?? row.ord ?? 0;
const inOrder = (a: InstallRow, b: InstallRow) => ordOf(a) - ordOf(b);

/** Takes these rows as the current panel's. No item is current afterwards. */
export function setRows(rows: InstallRow[]): void {
  F.rows = rows.sort(inOrder);
  F.byK = new Map(rows.map((row) => [row.k, row]));
  F.i = -1;
}

/** Replaces the row of that key, or sorts a new one in; the current item stays. */
export function setRow(row: InstallRow): void {
  const known = F.byK.get(row.k);
  F.byK.set(row.k, row);
  if (known) {
    F.rows[F.rows.indexOf(known)] = row;
    return;
  }
  const current = cur();
  F.rows.push(row);
  F.rows.sort(inOrder);
  if (current) F.i = F.rows.indexOf(current);
}

const percent = (done: number, total: number) => (total > 0 ? Math.floor((done * 100) / total) : 0);

/** The current panel's progress: from its rows, or as the server told it while there are none. */
export function counts(): { done: number; total: number; pct: number; open: number } {
  let { done, total } = F.panel ?? { done: 0, total: 0 };
  if (F.rows.length > 0) {
    total = F.rows.length;
    done = 0;
    for (const row of F.rows) done += row.d ?? 0;
  }
  return { done, total, pct: percent(done, total), open: Math.max(0, total - done) };
}

function setCounts(panel: PanelEntry | null, done: number, total: number) {
  if (!panel) return;
  Object.assign(panel, { done: Math.max(0, done), total, pct: percent(done, total) });
  panel.complete = total > 0 && done >= total;
}

/** Moves the current panel's counts to what its rows say. */
export function recount(): void {
  if (!F.loaded) return;
  const { done, total } = counts();
  for (const panel of [F.panel, panelOf(F.loc)]) setCounts(panel, done, total);
}

/** Counts one item more or less as installed on a panel. */
export function moveCount(loc: string, by: 1 | -1): void {
  const panel = panelOf(loc);
  if (panel) setCounts(panel, panel.done + by, panel.total);
}

/** Takes the server's counts of a panel, and adds the taps that it has not seen yet. */
export function takeCounts(loc: string, given: PanelCounts | null): void {
  if (!given) return;
  const unseen = F.Q.filter((tap) => tap.loc === loc || tap.tw.some(({ l }) => l === loc));
  const done = unseen.reduce((sum, tap) => sum + (tap.on ? 1 : -1), given.done);
  setCounts(panelOf(loc), Math.min(done, given.total), given.total);
}
