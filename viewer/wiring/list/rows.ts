// The panel's rows and counts, and what the taps on their way mean for them.

import { numberOf, textOf } from '../../kit/json-values.ts';
import type { WireRow } from '../../wires/record.ts';
import type { PanelCounts, PanelEntry } from '../../workshop/record.ts';
import { nextSequence } from '../../workshop/sequence.ts';
import { C, type DoneState, F } from '../state.ts';

export const cur = (): WireRow | null => F.rows[F.i] ?? null;

export const rowOf = (k: string): WireRow | null => F.rows[F.index.get(k) ?? -1] ?? null;

/** Puts a row in the place of the one with its key. Lists asked before `at` will not overwrite it. */
export function replace(row: WireRow, at = nextSequence()): void {
  const i = F.index.get(row.k);
  if (i === undefined) return;
  F.rows[i] = row;
  F.changedAt.set(row.k, at);
}

/** Keeps a wire whose tap has gone into the app's queue when the list in use has it no more. */
export function keepUnlisted(row: WireRow): void {
  F.unlisted = [...F.unlisted.filter(({ k }) => k !== row.k), row];
  F.changedAt.set(row.k, nextSequence());
}

export const stateOf = ({ d, by, be, at, pend }: WireRow): DoneState => ({ d, by, be, at, pend });

/** This user marked it. */
export const isMine = (row: WireRow): boolean =>
  !!row.pend || (!!C.eid && Number(C.eid) === row.be) || (!!row.by && row.by === C.me);

/** Done here, and not yet on the server. */
export const inFlight = (row: WireRow): boolean => !!row.d && (!!row.pend || F.busy.has(row.k));

/** How many taps are on their way. */
export const fly = (): number => [...F.busy.values()].reduce((sum, taps) => sum + taps, 0);

/** The rows whose last tap waits in the app's offline queue. */
export const waitingRows = (): WireRow[] => F.rows.filter(({ k, pend }) => pend && !F.busy.has(k));

/** By how much the server's count of done wires is behind this screen. */
export const inflight = (): number => waitingRows().reduce((sum, { d }) => sum + (d ? 1 : -1), F.flyD);

export const panel = (loc: string): PanelEntry | null => F.panels.find((entry) => entry.loc === loc) ?? null;

export const pname = (loc: string): string => panel(loc)?.name || loc;

export function bumpPanel(loc: string, by: number): void {
  const entry = panel(loc);
  if (entry) entry.done = Math.max(0, Math.min(entry.total, entry.done + by));
}

/** Takes the server's counts of a panel. */
export function setPanel(counts: PanelCounts, loc = textOf(counts.loc) || F.loc): void {
  const entry = panel(loc);
  if (!entry) return;
  Object.assign(entry, { total: numberOf(counts.total), done: numberOf(counts.done) });
  bumpPanel(loc, loc === F.loc ? inflight() : 0);
}

export function countsOf(rows: readonly WireRow[]) {
  let done = 0;
  for (const row of rows) if (row.d) done++;
  return { total: rows.length, done, open: rows.length - done };
}

/**
 * How far the panel is. Where the list holds all that the server counts, its rows are counted: nothing tells whether a
 * count that crosses a tap includes it, so the server's would jump up and back.
 */
export function panelCounts() {
  const listed = countsOf(F.rows);
  const entry = panel(F.loc);
  return entry && entry.total !== listed.total ? { ...listed, total: entry.total, done: entry.done } : listed;
}
