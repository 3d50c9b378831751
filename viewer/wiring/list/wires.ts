// Reads the panel's wires, whole or what has changed. Answers cross taps and each other, so three rules hold:
//
// 1. An answer never overwrites a row that has a tap on its way, or that changed after the answer was asked for.
// 2. A row whose tap waits on the phone stays until the server agrees, or until the tap is known to have left the phone.
// 3. An answer of which a row was left out does not move the revision, so the next refresh brings that row again.

import { numberOf, textOf } from '../../kit/json-values.ts';
import type { WireRow } from '../../wires/record.ts';
import { nextSequence } from '../../workshop/sequence.ts';
import type { WiresAnswer } from '../actions.ts';
import { call } from '../base/app.ts';
import { toast } from '../base/page.ts';
import { lsGet, lsSet, tapsKey } from '../base/storage.ts';
import { errOf, t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { C, F } from '../state.ts';
import { readRows, textsOf } from './answers.ts';
import { fltTrim, noFilter, pass } from './filter.ts';
import { buildOrd, natural } from './order.ts';
import { refusalShown, tellNotSaved } from './refusals.ts';
import { cur, isMine, panel, replace, rowOf, stateOf, waitingRows } from './rows.ts';
import { firstWire, rowsChanged, select, selectNone } from './stepping.ts';

/** When the last whole list that was taken had been asked for, and when the last answer of either kind. */
let lastWhole = 0;
let lastTaken = 0;

/** Voids every read that is on its way. */
export function dropReads(): void {
  lastWhole = lastTaken = nextSequence();
}

const changedAt = ({ k }: WireRow) => F.changedAt.get(k) ?? 0;

/** The rows whose taps have left the phone by this count. The app sends the oldest first, so the last `n` may not have. */
export function leftThePhone({ n, at } = F.counted): WireRow[] {
  const counted = [...waitingRows(), ...F.unlisted].filter((row) => changedAt(row) < at);
  return counted.sort((a, b) => changedAt(b) - changedAt(a)).slice(n);
}

/** Keeps on the device the wires whose taps wait: the app may send one, and be refused, after the page has gone. */
export const keepWaiting = (): void => lsSet(tapsKey(), [...waitingRows(), ...F.unlisted]);

/** The wires whose taps waited when the page was last open. */
const recalled = new Set<string>();

/** Takes them up again. The first lists tell what became of them, as after a change of the list in use. */
export function recallWaiting(): void {
  if (C.view) return;
  F.unlisted = readRows(lsGet(tapsKey()));
  for (const { k } of F.unlisted) recalled.add(k);
}

/** One from before the opening may have been saved, and its wire opened again since. */
function tellRefused(rows: readonly WireRow[]): void {
  const isEarlier = (row: WireRow) => recalled.has(row.k) && changedAt(row) === 0;
  tellNotSaved(rows.filter(isEarlier), null);
  tellNotSaved(
    rows.filter((row) => !isEarlier(row)),
    t('It could not be saved.'),
  );
}

/** What this screen last knew of a wire: another list may have brought it back. */
const heldOf = (k: string) => rowOf(k) ?? F.unlisted.find((row) => row.k === k);

/** Sorts an answer's rows into those that are taken and those that are not, and finds the refused taps. */
function sift(rows: readonly WireRow[], asked: number, sent: readonly WireRow[] = []) {
  const kept = new Set<string>();
  const refused: WireRow[] = [];
  const forestalled: WireRow[] = [];
  for (const row of rows) {
    const held = heldOf(row.k);
    if (!held) continue;
    const waited = held.pend && !row.pend;
    // With a Done and an Undo in the queue, the server agrees before it has heard of either.
    const settled = (row.d === held.d && !F.queuedTwice.has(row.k)) || sent.includes(held);
    if (F.busy.has(row.k) || changedAt(held) > asked || (waited && !settled)) kept.add(row.k);
    else if (waited) {
      F.queuedTwice.delete(row.k);
      if (row.d !== held.d) refused.push(held);
      else if (row.d && (row.be || row.by) && !isMine(row)) forestalled.push(held);
    }
  }
  tellNotSaved(forestalled, t('marked by someone else'));
  tellRefused(refused);
  return kept;
}

/** Reads the whole list. The wire that is shown when the answer comes stays, where the list still has it. */
export async function loadRows(): Promise<void> {
  const asked = nextSequence();
  const { wrev, rev } = F;
  const sent = leftThePhone();
  const answer = await call('wires', { loc: F.loc, since: 0, bg: 0 });
  // Only a list that has come voids older ones: on a slow line a newer one may always be on its way.
  if (asked < lastWhole) return;
  if (!answer.ok) {
    // A list in hand stays in use, and the next refresh tries again.
    if (F.loaded && F.stale !== 'source') F.stale = 'list';
    else Object.assign(F, { notice: 'failed', failure: errOf(answer, 'Could not load.') });
    return emit('statusChanged');
  }
  lastWhole = asked;
  lastTaken = Math.max(lastTaken, asked);
  const rows = readRows(answer.rows).sort(natural);
  const kept = sift(rows, asked, sent);
  const listed = new Set(rows.map(({ k }) => k));
  tellRefused(sent.filter(({ k }) => !listed.has(k)));
  const answered = numberOf(answer.rev) || rev;
  F.wrev = kept.size > 0 ? Math.min(F.wrev, wrev, answered) : answered;
  const taken = rows.map((row) => (kept.has(row.k) ? { ...row, ...stateOf(heldOf(row.k)!) } : row));
  F.unlisted = [...waitingRows(), ...F.unlisted].filter((row) => !listed.has(row.k) && !sent.includes(row));
  takeList(taken, answer);
  keepWaiting();
}

/** All that the drawing shows of a wire. */
const drawn = (row: WireRow | null) =>
  row && JSON.stringify([row.k, row.n, row.c, row.s, row.pp, row.f, row.t, row.fe, row.te, row.cm]);

function takeList(rows: WireRow[], answer: WiresAnswer): void {
  const shown = cur();
  const before = F.gone ?? shown;
  const first = !F.loaded;
  const anew = F.stale === 'source' || F.notice === 'failed';
  F.rows = rows;
  F.index = new Map(rows.map(({ k }, i) => [k, i]));
  F.routes = answer.routes || null;
  F.hid = answer.panel?.hidden || null;
  F.path = Array.isArray(answer.path_order) ? textsOf(answer.path_order) : null;
  F.exp = numberOf(answer.export_id) || panel(F.loc)?.export_id || 0;
  F.loaded = true;
  F.stale = '';
  if (anew) F.notice = '';
  buildOrd();
  fltTrim();
  F.i = before ? (F.index.get(before.k) ?? -1) : -1;
  F.gone = F.i < 0 && !C.view ? before : null;
  if (F.i < 0) chooseWire(first);
  // Showing the same wire again would move the drawing under the user's eyes.
  else if (!anew && drawn(shown) === drawn(cur())) rowsChanged();
  else select(F.i);
  emit('listRead', first);
}

/** Shows the wire to begin with. A view-only screen shows the one it was opened for, or none. */
function chooseWire(first: boolean): void {
  const wanted = F.index.get(textOf(C.k)) ?? -1;
  if (C.view && wanted < 0) Object.assign(F, { rows: [], index: new Map(), ord: [], pos: [] });
  if (F.rows.length === 0) selectNone(C.view ? 'gone' : 'empty');
  else if (C.view || (first && pass(F.rows[wanted]))) select(wanted);
  else if (firstWire() >= 0) select(firstWire());
  else {
    F.flt = noFilter();
    const open = F.rows.findIndex(({ d }) => !d);
    select(open >= 0 ? open : F.rows.length - 1);
  }
}

/** Reads the rows that have changed, and takes those that the list has. */
export async function mergeRows(): Promise<void> {
  const asked = nextSequence();
  const { wrev: since, rev } = F;
  // Nothing was ever done in this project.
  if (!since && !rev) return;
  const answer = await call('wires', { loc: F.loc, since, bg: 1 });
  if (!answer.ok || asked < lastTaken) return;
  lastTaken = asked;
  const rows = readRows(answer.rows).filter(({ k }) => F.index.has(k));
  const kept = sift(rows, asked);
  const answered = numberOf(answer.rev) || rev;
  F.wrev = kept.size > 0 || F.wrev < since ? Math.min(F.wrev, since, answered) : answered;
  if (answer.routes) F.routes = answer.routes;
  if (numberOf(answer.export_id) && numberOf(answer.export_id) !== F.exp) F.stale ||= 'list';

  const taken = rows.filter(({ k }) => !kept.has(k));
  tellOthers(taken.filter((row) => row.d && !rowOf(row.k)!.d && !row.pend && row.be !== Number(C.eid || -1)));
  for (const row of taken) replace(row, asked);
  if (taken.length === 0) return;
  keepWaiting();
  rowsChanged();
}

function tellOthers({ length }: readonly WireRow[]): void {
  F.others += length;
  if (length === 0 || refusalShown()) return;
  const text =
    F.others === 1 ? '1 wire done by others since you opened' : '%n wires done by others since you opened';
  toast(t(text, { n: F.others }), 'ok');
}
