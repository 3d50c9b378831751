// Done and Undo. A tap shows at once and is sent behind the earlier taps of its wire; a refusal puts the wire back.
import type { BridgeResult } from '../../bridge/contract.ts';
import { noVerdict } from '../../kit/failure.ts';
import { numberOf, recordsOf, textOf } from '../../kit/json-values.ts';
import { changedUnderFinger } from '../../kit/second-taps.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import type { WireRow } from '../../wires/record.ts';
import type { DoneAnswer, DoneTap, TwinAnswer } from '../../workshop/record.ts';
import { call, haptic } from '../base/app.ts';
import { fx, toast } from '../base/page.ts';
import { errOf, t, texts } from '../base/texts.ts';
import { emit } from '../events.ts';
import { readRows } from '../list/answers.ts';
import { wireName } from '../list/ends.ts';
import { loadTwins, setTwin } from '../list/panels.ts';
import { tapQueued, tellUnsent } from '../list/queue.ts';
import { refusalShown, tellNotSaved } from '../list/refusals.ts';
import {
  bumpPanel,
  cur,
  isMine,
  keepUnlisted,
  panelCounts,
  pname,
  replace,
  rowOf,
  setPanel,
  stateOf,
} from '../list/rows.ts';
import { go, rowsChanged } from '../list/stepping.ts';
import { keepWaiting, loadRows } from '../list/wires.ts';
import { C, type DoneState, F } from '../state.ts';

type Answer = BridgeResult<DoneAnswer<WireRow>>;

export const mayUndo = (row: WireRow): boolean => !!C.mark && (!!C.undoAll || isMine(row));

function setState(k: string, state: DoneState): void {
  const row = rowOf(k);
  if (row) replace({ ...row, ...state });
}

/** Marks the current wire done (`on`) or open; with `all`, and for every Undo, on the panels wired together too. */
export function mark(on: boolean, all: boolean): void {
  const row = cur();
  if (!row || !C.mark || C.view || F.gone || !!row.d === on) return;
  const { k } = row;
  const state: DoneState = on
    ? { d: 1, by: textOf(C.me), be: numberOf(C.eid), at: '', pend: 0 }
    : { d: 0, by: '', be: 0, at: '', pend: 0 };
  const tap: DoneTap = { k, done: on ? 1 : 0, expect: on ? 0 : 1 };
  if ((all || !on) && F.grp.length > 0) tap.locs = [...F.grp];

  F.busy.set(k, (F.busy.get(k) ?? 0) + 1);
  F.flyD += on ? 1 : -1;
  bumpPanel(F.loc, on ? 1 : -1);
  setState(k, state);
  tellUnsent();
  haptic(on ? 'click' : 'long');
  if (on) {
    fx();
    requestAnimationFrame(() => {
      if (cur()?.k === k && cur()?.d) go(1, true);
    });
  }
  rowsChanged();
  const earlier = F.chain.get(k) ?? Promise.resolve(stateOf(row));
  F.chain.set(
    k,
    earlier.then((before) => deliver(row, tap, before, state)),
  );
}

/** Sends a tap at its turn. `before` is the state that the wire's earlier taps left; it answers the one that it leaves. */
async function deliver(row: WireRow, tap: DoneTap, before: DoneState, wanted: DoneState): Promise<DoneState> {
  const { k } = tap;
  const answer = F.dead.has(k) ? null : await call(tap.locs ? 'done_many' : 'done', tap);
  const [given] = readRows([answer?.row]).map(stateOf);
  const changedMeanwhile = answer?.ok === false && answer.code === 'changed_meanwhile';
  // Perhaps only by an earlier try, whose answer was lost.
  const isAsTapped = given?.d === tap.done && (!tap.done || isMine({ ...row, ...given }));
  const saved = !!answer?.ok || (changedMeanwhile && isAsTapped);
  let after = given ?? before;
  if (answer?.ok) after = answer.queued ? { ...wanted, pend: 1 } : (given ?? wanted);
  else if (!saved) F.dead.add(k);
  if (!after.pend) F.queuedTwice.delete(k);
  else if (answer?.ok && before.pend) F.queuedTwice.add(k);

  const later = F.busy.get(k)! - 1;
  F.flyD -= tap.done ? 1 : -1;
  if (later > 0) F.busy.set(k, later);
  else {
    for (const ofWire of [F.busy, F.chain, F.dead]) ofWire.delete(k);
    if (!rowOf(k) && after.pend) keepUnlisted({ ...row, ...after });
    setState(k, after);
    keepWaiting();
    if (after.d !== wanted.d && cur()?.k === k) changedUnderFinger();
  }

  if (answer && saved) accepted(row, tap, answer, later === 0);
  else bumpPanel(F.loc, tap.done ? -1 : 1);
  const unsure = !!answer && noVerdict(answer);
  if (answer && !saved) tellNotSaved([row], unsure ? null : errOf(answer, 'It could not be saved.'));
  if (unsure || changedMeanwhile) {
    // The lists tell what the server has.
    void loadRows();
    if (tap.locs) void loadTwins();
  }
  tellUnsent();
  if (later > 0) emit('statusChanged');
  else rowsChanged();
  return after;
}

function accepted(row: WireRow, tap: DoneTap, answer: Answer, last: boolean): void {
  const items = recordsOf(answer.items) as unknown as TwinAnswer<WireRow>[];
  if (answer.queued) tapQueued(answer.n);
  if (answer.panel) setPanel(answer.panel);
  if (answer.rev) F.myRev.add(numberOf(answer.rev));
  for (const item of items) {
    for (const twin of readRows([item.row])) setTwin(item.loc, twin);
    if (item.panel) setPanel(item.panel, item.loc);
  }

  const missed = items.filter(({ ok }) => !ok);
  if (missed.length > 0) toast(`${t('Not marked on:')} ${texts.listed(missed.map(whyMissed))}`, 'warn');
  else if (last && !answer.queued && !refusalShown()) {
    const { done, total } = panelCounts();
    if (!tap.done) toast(t('Open again: wire %w', { w: ltr(wireName(row)) }));
    else if (total > 0 && done === total && F.busy.size === 0 && F.pending === 0)
      toast(t('Panel 100% wired.'), 'ok');
  }
}

function whyMissed({ loc, code }: TwinAnswer<WireRow>): string {
  const name = isolated(pname(textOf(loc)));
  if (code === 'no_twin') return `${name} (${t('the wire is not on it')})`;
  if (code === 'not_yours') return `${name} (${t('marked by someone else')})`;
  return code ? `${name} (${code})` : name;
}
