// An item's details: its pages and notes, read when it stays on the screen.
import { nextSequence } from '../../workshop/sequence.ts';
import { call } from '../base/app.ts';
import { emit } from '../events.ts';
import type { ItemDetail, WorkshopNote } from '../record.ts';
import { F } from '../state.ts';
import { readDetail } from './answers.ts';
import { newerThan, withStateOf, writeRow } from './row-versions.ts';
import { cur, recount } from './rows.ts';

/** Details asked before this moment belong to rows that have been replaced since. */
let voidBefore = 0;
/** By item key: how new the kept details are. */
const keptAsOf = new Map<string, number>();

/** Drops the answers that are on their way. */
export function voidDetailReads(): void {
  voidBefore = nextSequence();
  F.detRead.clear();
}

/** Reads an item's details into `F.det` and its row into the list. Null when that failed or came too late. */
export async function loadDet(k: string): Promise<ItemDetail | null> {
  const asked = nextSequence();
  F.detRead.set(k, 'loading');
  const answer = await call('item', { k });
  if (asked < voidBefore) return null;
  if (!answer.ok) {
    F.detRead.set(k, 'failed');
    emit('notesChanged');
    return null;
  }
  F.detRead.delete(k);
  if (asked < (keptAsOf.get(k) ?? 0)) return F.det.get(k) ?? null;

  const detail = readDetail(answer);
  F.det.set(k, detail);
  keptAsOf.set(k, asked);
  const known = F.byK.get(k);
  if (known && detail.row?.k === k && !newerThan(asked)(k)) {
    // What became of a tap that waits in the app is for the list's reads to tell.
    const row = known.pend ? withStateOf(detail.row, known) : detail.row;
    if (JSON.stringify(row) !== JSON.stringify(known)) {
      writeRow(F.loc, row);
      recount();
      emit('stateChanged');
      if (cur()?.k === k) emit('itemChanged');
    }
  }
  emit('detailLoaded', k);
  return detail;
}

/** Keeps the notes as the user has just changed them; details asked before that no longer count. */
export function keepNotes(k: string, notes: WorkshopNote[]): void {
  F.det.set(k, { ...F.det.get(k), notes });
  keptAsOf.set(k, nextSequence());
}
