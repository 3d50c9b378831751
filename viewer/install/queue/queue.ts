// Installed and Undo: a tap is shown at once, and reaches the server through one ordered queue that never gives up.

import { numberOf } from '../../kit/json-values.ts';
import { changedUnderFinger } from '../../kit/second-taps.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import { haptic } from '../../workshop/feedback.ts';
import type { TwinAnswer } from '../../workshop/record.ts';
import { setUnsent } from '../base/app.ts';
import { nowStr, shortName, tagOf } from '../base/names.ts';
import { reportRefusal, toast } from '../base/notices.ts';
import { errOf, t, texts } from '../base/texts.ts';
import { emit } from '../events.ts';
import { readCounts } from '../list/answers.ts';
import { keepTaps, noteWaiting, setPending } from '../list/offline-taps.ts';
import { queuedKeys, withStateOf, writeRow } from '../list/row-versions.ts';
import { counts, cur, isMine, moveCount, pname, recount, takeCounts } from '../list/rows.ts';
import { go, goK, repaintState, show } from '../list/stepping.ts';
import type { InstallRow } from '../record.ts';
import { C, F, type QueuedTap } from '../state.ts';
import { deliver, type Verdict } from './delivery.ts';
import { knownTwin, loadTwins } from './identical-panels.ts';

const MOST_REMEMBERED = 30;
let retryTimer: ReturnType<typeof setTimeout> | undefined;
/** The first tap, while it is for several panels and waits for its next try. */
let delayed: QueuedTap | null = null;

/** The row as a tap at that time leaves it. */
function asDone(row: InstallRow, on: boolean, at: string): InstallRow {
  return on
    ? { ...row, d: 1, by: C.me, bn: F.meBn || shortName(C.me), be: C.eid, at, chg: 0, pend: 0 }
    : { ...row, d: 0, by: '', bn: '', be: 0, at: '', chg: 0, pend: 0 };
}

/** Installed (`on`) or Undo for the target, else the current item. `all` takes an Installed to the panels together. */
export function mark(on: boolean, all: boolean, target?: InstallRow): void {
  const row = target ?? cur();
  if (!row || !C.tech || F.gone) return;
  if (!!row.d === on) {
    if (on) go(1, true);
    return;
  }
  enqueue(row, on, F.grp.length > 0 && (all || !on));
  haptic(on ? 'click' : 'long');
  emit('tapped', row, on);

  F.myLast = F.myLast.filter((k) => k !== row.k);
  if (on) {
    F.myLast = [...F.myLast, row.k].slice(-MOST_REMEMBERED);
    if (counts().open === 0) toast(t('All items of this panel are installed.'), 'ok');
    go(1, true);
  } else {
    toast(t('Open again: %t', { t: ltr(tagOf(row)) }));
    if (cur()?.k === row.k) show();
    else goK(row.k);
  }
  repaintState();
  if (!nextTap()) delayed = null;
  void qPump();
}

function enqueue(row: InstallRow, on: boolean, many: boolean) {
  const { k } = row;
  const at = nowStr();
  const twins = new Map((many ? F.grp : []).map((l) => [l, knownTwin(l, row)]));
  const tw = [...twins].flatMap(([l, prev]) => (prev && !!prev.d !== on ? [{ l, sg: row.sg!, prev }] : []));
  const body = { k, done: on ? 1 : 0, expect: on ? 0 : 1, ...(many && { locs: [...F.grp] }) } as const;
  F.Q.push({ k, tag: tagOf(row), on, many, body, prev: row, twins, tw, loc: F.loc, at, overtakes: 0 });
  F.pend.set(k, on ? 1 : -1);
  writeRow(F.loc, asDone(row, on, at));
  for (const { l, prev } of tw) {
    writeRow(l, asDone(prev, on, at));
    moveCount(l, on ? 1 : -1);
  }
  recount();
}

/**
 * A tap for several panels as one for each, by the rows' own keys: without network the app keeps only those. Null while
 * the rows of a panel are not known.
 */
function splitTap(tap: QueuedTap): QueuedTap[] | null {
  const { on, at, prev: row, body } = tap;
  const twins = body.locs!.map((loc) => {
    const now = knownTwin(loc, row);
    // The user may have gone on to a panel with other twins.
    const known = now === undefined ? tap.twins.get(loc) : now;
    return { loc, prev: tap.tw.find(({ l }) => l === loc)?.prev ?? known };
  });
  if (twins.some(({ prev }) => prev === undefined)) return null;

  const parts = [{ loc: tap.loc, prev: row }];
  for (const { loc, prev } of twins) {
    if (!prev || !!prev.d === on) continue;
    parts.push({ loc, prev });
    if (tap.tw.some(({ l }) => l === loc)) continue;
    writeRow(loc, asDone(prev, on, at));
    moveCount(loc, on ? 1 : -1);
  }
  const missing = twins.filter(({ prev }) => !prev).map(({ loc }) => ({ loc, ok: false, code: 'no_twin' }));
  tellNotMarked(tap, missing);
  return parts.map(({ loc, prev }) => {
    const { k } = prev;
    F.pend.set(k, on ? 1 : -1);
    const { done, expect } = body;
    const tag = loc === tap.loc ? tap.tag : `${pname(loc)} · ${tagOf(prev)}`;
    return { ...tap, k, tag, many: false, body: { k, done, expect }, prev, twins: new Map(), tw: [], loc };
  });
}

/** The item that the Undo button takes back. */
export function undoTarget(): InstallRow | null {
  const row = cur();
  if (!row || !C.tech) return null;
  if (row.d) return isMine(row) || C.view ? row : null;
  const mine = F.myLast.flatMap((k) => F.byK.get(k) ?? []).filter(isMine);
  return mine.at(-1) ?? null;
}

/** Undo for the item of that key, when it is still installed. */
export function undo(k: string): void {
  const row = F.byK.get(k);
  if (row?.d) mark(false, true, row);
}

function queueChanged() {
  keepTaps();
  setUnsent('taps', F.Q.length > 0);
  emit('queueChanged');
}

/** Whether both are about one item, or about the same item on panels that go together. */
function sharesItem(earlier: QueuedTap, tap: QueuedTap): boolean {
  const isTwin = !!tap.prev.sg && tap.prev.sg === earlier.prev.sg && earlier.body.locs?.includes(tap.loc);
  return earlier.k === tap.k || !!isTwin;
}

/** The first tap. While that one waits, the first for one panel whose item has no earlier tap goes past it. */
function nextTap(): QueuedTap | undefined {
  if (F.Q[0] !== delayed) return F.Q[0];
  return F.Q.find((tap, i) => !tap.many && !F.Q.slice(0, i).some((earlier) => sharesItem(earlier, tap)));
}

/** Sends the next tap, unless a call is on its way. */
async function qPump(): Promise<void> {
  queueChanged();
  const tap = nextTap();
  if (!tap || F.qBusy) return;
  const isFirst = tap === F.Q[0];
  if (isFirst) clearTimeout(retryTimer);
  F.qBusy = true;
  const verdict = await deliver(tap).catch(() => null);
  F.qBusy = false;
  const place = F.Q.indexOf(tap);
  if (place < 0) return qPump();

  const parts = verdict === 'offline' && splitTap(tap);
  if (parts) {
    F.Q.splice(place, 1, ...parts);
    return qPump();
  }
  if (!verdict || verdict === 'offline') {
    if (isFirst) {
      retryTimer = setTimeout(retry, 1000 * Math.min(2 ** F.qTry, 30));
      F.qTry++;
      if (tap.many) delayed = tap;
    }
    // The others need not wait with a tap for several panels, nor that one with them once its time has come.
    return tap.many || (!isFirst && !delayed) ? qPump() : queueChanged();
  }
  if (isFirst) F.qTry = 0;
  // There is network again.
  else if (!verdict.queued) delayed = null;
  F.Q.splice(place, 1);
  try {
    if (verdict.ok) qDone(tap, verdict);
    else qFail(tap, verdict);
    recount();
    repaintState();
  } finally {
    void qPump();
  }
}

function retry() {
  delayed = null;
  void qPump();
}

/** Tries now, and starts the delays again from the shortest. */
export function retryNow(): void {
  F.qTry = 0;
  retry();
}

/** Gives up the taps that have no verdict. */
export function dropQueue(): void {
  F.Q = [];
  F.pend.clear();
  queueChanged();
}

/** Puts an item's installed state in place. The rest of its row may have been read again since the tap. */
function writeState(loc: string, state: InstallRow) {
  writeRow(loc, withStateOf(F.byK.get(state.k) ?? state, state));
}

function qDone(tap: QueuedTap, answer: Verdict) {
  const tapped = asDone(tap.prev, tap.on, tap.at);
  const row = answer.queued ? { ...tapped, pend: 1 as const } : (answer.row ?? tapped);
  noteWaiting(tap.loc, row, tap.tag);
  // Later taps of an item own its row.
  if (!F.Q.some(({ k }) => k === tap.k)) F.pend.delete(tap.k);
  const later = queuedKeys();
  if (!later.has(tap.k)) {
    if (row === answer.row) writeRow(tap.loc, row);
    else writeState(tap.loc, row);
  }
  if (answer.queued) {
    setPending(numberOf(answer.n) > 0 ? answer.n : F.pending + 1);
    toast(t('Saved on the phone — it is sent when the network is back.'), 'warn');
  }
  takeCounts(tap.loc, readCounts(answer.panel));
  takeTwinAnswers(tap, answer.items ?? [], later);
}

const REASONS = new Map([
  ['no_twin', 'the item is not on it'],
  ['not_yours', 'marked by someone else'],
  ['changed_meanwhile', 'changed meanwhile'],
]);

function takeTwinAnswers(tap: QueuedTap, items: TwinAnswer<InstallRow>[], later: Set<string>) {
  const refused = items.filter(({ ok }) => !ok);
  putTwinsBack(tap, later, (loc) => refused.some((item) => item.loc === loc));
  // A read that was asked while the tap travelled must not count for its twins either.
  for (const { l, prev } of tap.tw) {
    const accepted = !later.has(prev.k) && !refused.some(({ loc }) => loc === l);
    if (accepted) writeState(l, asDone(prev, tap.on, tap.at));
  }
  for (const { loc, row, panel } of items) {
    if (row && !later.has(row.k) && !F.waiting.has(row.k)) writeRow(loc, row);
    takeCounts(loc, readCounts(panel));
  }
  tellNotMarked(tap, refused);
}

function tellNotMarked(tap: QueuedTap, refused: TwinAnswer<InstallRow>[]) {
  if (refused.length === 0) return;
  const panels = refused.map(({ loc, code = '' }) => `${ltr(pname(loc))} (${t(REASONS.get(code) ?? code)})`);
  reportRefusal(`${ltr(tap.tag)} — ${t('Not marked on:')} ${texts.listed(panels)}`, 'warn');
}

function putTwinsBack(tap: QueuedTap, later: Set<string>, onPanel = (_loc: string) => true) {
  for (const { l, prev } of tap.tw.filter(({ l }) => onPanel(l))) {
    if (!later.has(prev.k)) writeState(l, prev);
    moveCount(l, tap.on ? -1 : 1);
  }
}

function qFail(tap: QueuedTap, answer: Verdict) {
  const dropped = [tap, ...F.Q.filter(({ k }) => k === tap.k)];
  F.Q = F.Q.filter(({ k }) => k !== tap.k);
  F.pend.delete(tap.k);
  const later = queuedKeys();
  for (const undone of dropped.reverse()) {
    putTwinsBack(undone, later);
    moveCount(undone.loc, undone.on ? -1 : 1);
  }
  if (answer.row) writeRow(tap.loc, answer.row);
  else writeState(tap.loc, tap.prev);
  takeCounts(tap.loc, readCounts(answer.panel));
  if (tap.on) F.myLast = F.myLast.filter((k) => k !== tap.k);
  // An earlier try may have got through to some of them.
  if (tap.many) loadTwins();

  reportRefusal(t('Item %t was not saved: %e', { t: ltr(tap.tag), e: isolated(errOf(answer)) }));
  haptic('long');
  emit('refused', tap.k);
  if (cur()?.k !== tap.k) return;
  emit('itemChanged');
  changedUnderFinger();
}
