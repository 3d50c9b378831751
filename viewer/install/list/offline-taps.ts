// The taps that the app keeps while there is no network: how many there are, and what became of each. Those that had not
// reached the app when it was ended are found out about in the same way, at the next opening.

import { CHECK_FIRST } from '../../kit/failure.ts';
import { numberOf } from '../../kit/json-values.ts';
import { latest } from '../../kit/latest.ts';
import { recallJson, rememberJson } from '../../kit/storage.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import { haptic } from '../../workshop/feedback.ts';
import { call } from '../base/app.ts';
import { tagOf } from '../base/names.ts';
import { reportRefusal } from '../base/notices.ts';
import { t, texts } from '../base/texts.ts';
import { emit } from '../events.ts';
import type { InstallRow } from '../record.ts';
import { C, F, type WaitingTap } from '../state.ts';
import { isAsTapped, pname } from './rows.ts';

const countReads = latest();

/** Takes the number of taps that wait in the app. */
export function setPending(given: unknown): void {
  countReads.drop();
  const before = F.pending;
  F.pending = Math.max(0, numberOf(given));
  if (F.pending !== before) emit('pendingChanged');
  if (F.pending < before && F.waiting.size > 0) emit('waitingSent');
}

export async function refreshPending(): Promise<void> {
  const current = countReads.begin();
  const answer = await call('pending', {});
  if (current() && answer.ok) setPending(answer.n);
}

/** Notes whether the item's last tap waits in the app, as its row says. `tag` names it in a notice. */
export function noteWaiting(
  loc: string,
  row: InstallRow,
  tag = F.waiting.get(row.k)?.tag ?? tagOf(row),
): void {
  if (row.pend) F.waiting.set(row.k, { loc, tag, on: !!row.d });
  else F.waiting.delete(row.k);
}

/** The app does not keep this item's last tap, and the server does not have it either. */
export function wasNotAccepted(row: InstallRow): boolean {
  const tap = F.waiting.get(row.k);
  // What waits there may be an earlier tap than the one with which the page was ended.
  return !!tap && (!row.pend || !!tap.ended) && !isAsTapped(row, tap.on);
}

/** The request that was on its way when the page was ended may reach the server so long after the next opening. */
export const LATE_MS = 10_000;
let lateUntil = 0;

const keptKey = () => `inst_taps_${C.projectId ?? ''}_${C.eid}`;
type KeptTap = WaitingTap & { k: string };

/** Keeps on the device, in their order, the taps that would be lost with the page. */
export function keepTaps(): void {
  const earlier = [...F.waiting].flatMap(([k, tap]): KeptTap[] => (tap.ended ? [{ ...tap, k }] : []));
  const queued = F.Q.flatMap(({ loc, prev, on, tw }): KeptTap[] =>
    [{ l: loc, prev }, ...tw].map((one) => ({ k: one.prev.k, loc: one.l, tag: tagOf(one.prev), on })),
  );
  rememberJson(keptKey(), [...earlier, ...queued]);
}

/**
 * Takes up the taps with which the page was ended; of several for one item the last counts. They are not sent again: an
 * Undo that has got through meanwhile would be undone.
 */
export function recallTaps(): void {
  lateUntil = performance.now() + LATE_MS;
  const kept = recallJson(keptKey());
  for (const { k, ...tap } of Array.isArray(kept) ? (kept as KeptTap[]) : [])
    F.waiting.set(k, { ...tap, ended: true });
}

/** More names than this would not fit into one notice. */
const NAMES_AT_ONCE = 6;

/**
 * Compares the waiting taps of a panel with all its rows, and names those that were not accepted. `outdated` tells the
 * items for which this read came too late; they are left for the next one.
 */
export function settleWaiting(loc: string, rows: InstallRow[], outdated: (k: string) => unknown): void {
  const byKey = new Map(rows.map((row) => [row.k, row]));
  const refused: string[] = [];
  const ended: string[] = [];
  const isLate = performance.now() < lateUntil;
  for (const [k, tap] of F.waiting) {
    if (tap.loc !== loc || outdated(k) || (tap.ended && isLate)) continue;
    const row = byKey.get(k);
    if (!row || wasNotAccepted(row)) {
      if (!tap.ended) refused.push(ltr(tap.tag));
      // Another panel may have an item of the same name.
      else ended.push(ltr(loc === F.loc ? tap.tag : `${pname(loc)} · ${tap.tag}`));
    }
    if (!row?.pend || tap.ended) F.waiting.delete(k);
  }
  for (const row of rows)
    if (row.pend && !outdated(row.k) && !F.waiting.get(row.k)?.ended) noteWaiting(loc, row);
  keepTaps();

  tellNotSaved(refused, 'It waited on the phone and was refused when it was sent.');
  tellNotSaved(ended, CHECK_FIRST);
}

function tellNotSaved(tags: string[], why: string) {
  if (tags.length > 0) haptic('long');
  const e = isolated(t(why));
  while (tags.length > 0) {
    reportRefusal(t('Item %t was not saved: %e', { t: texts.listed(tags.splice(0, NAMES_AT_ONCE)), e }));
  }
}
