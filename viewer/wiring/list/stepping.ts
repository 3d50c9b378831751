// Which wire is the current one: the steps along the order, the filter's choice, and the end of the work.
import { haptic } from '../base/app.ts';
import { fltKey, lsSet, seqKey } from '../base/storage.ts';
import { emit } from '../events.ts';
import { type End, F, type Notice, type WireFilter } from '../state.ts';
import { pass } from './filter.ts';
import { buildOrd, firstOrd } from './order.ts';
import { cur } from './rows.ts';

/** Shows the current wire on its own page, framed on one end when that is given. */
export function show(focusEnd?: End): void {
  Object.assign(F, { alt: '', altPg: null, missing: [], loose: [], pg: null });
  if (cur() && F.notice !== 'failed') F.notice = '';
  emit('wireShown', focusEnd);
}

/** Makes the row with this index the current wire. */
export function select(i: number): void {
  F.i = i;
  show();
}

/** No wire is shown, for this reason. */
export function selectNone(notice: Notice): void {
  F.notice = notice;
  select(-1);
}

/** Leaves the page of an end for the wire's own. */
export const altBack = show;

export function finished(): void {
  F.notice = 'finished';
  emit('statusChanged');
}

/** One step back (−1) or on (1) among the filter's wires, past the end to the start. */
export function go(d: number, openOnly = false): void {
  const n = F.ord.length;
  const from = F.pos[F.i] ?? 0;
  for (let step = 1; step <= n; step++) {
    const i = F.ord[(from + d * step + n) % n];
    if (!pass(F.rows[i]) || (openOnly && F.rows[i].d)) continue;
    select(i);
    return;
  }
  if (n > 0 && openOnly) finished();
}

/** Tells the screen that rows were replaced. A wire that is open again ends the finished state. */
export function rowsChanged(): void {
  emit('rowsChanged');
  if (F.notice === 'finished' && firstOrd(true) >= 0) go(1, true);
}

/** The filter's first open wire, else its first; −1 when no wire passes. */
export function firstWire(): number {
  const open = firstOrd(true);
  return open >= 0 ? open : firstOrd(false);
}

/** Takes a filter, stores it and shows a wire that passes it. */
export function fltApply(filter: WireFilter): void {
  F.flt = filter;
  lsSet(fltKey(), filter);
  const i = pass(cur()) ? F.i : firstWire();
  if (i >= 0) select(i);
  else if (F.rows.length > 0) selectNone('unmatched');
  else emit('statusChanged');
}

export function toggleSeq(): void {
  F.seq = !F.seq;
  lsSet(seqKey(), F.seq ? '1' : '0');
  buildOrd();
  haptic();
  emit('orderChanged');
}
