// The app's offline queue as the screen knows it: how many taps wait there, and what became of those that have left.

import { numberOf } from '../../kit/json-values.ts';
import { nextSequence } from '../../workshop/sequence.ts';
import { call, setUnsent } from '../base/app.ts';
import { toast } from '../base/page.ts';
import { changeErrOf, t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { F } from '../state.ts';
import { refusalShown } from './refusals.ts';
import { waitingRows } from './rows.ts';
import { leftThePhone, loadRows } from './wires.ts';

/** When the last tap was put into the queue. */
let queuedAt = 0;

/** Tells the app whether any tap is on its way or waits. */
export const tellUnsent = () => setUnsent('taps', F.busy.size > 0 || F.pending > 0);

/** The app has kept a tap; `n` is its count of them, if it gave one. */
export function tapQueued(n: unknown): void {
  if (F.pending === 0 && !refusalShown())
    toast(t('Saved on the phone — it is sent when the network is back.'), 'warn');
  F.pending = n === undefined ? F.pending + 1 : numberOf(n);
  queuedAt = nextSequence();
}

function takeCount(n: unknown, asked: number): void {
  if (asked < F.counted.at) return;
  F.counted = { n: Math.max(0, numberOf(n)), at: asked };
  if (asked < queuedAt || F.counted.n === F.pending) return;
  F.pending = F.counted.n;
  tellUnsent();
  emit('statusChanged');
}

/** Reads the count. A refused tap changes no row, so only the whole list tells what became of one that has left. */
export async function refreshPending(): Promise<void> {
  const asked = nextSequence();
  const answer = await call('pending', {});
  if (!answer.ok) return;
  const before = F.pending;
  takeCount(answer.n, asked);
  if ((F.pending < before && waitingRows().length > 0) || leftThePhone().length > 0) await loadRows();
}

/** Has the queue sent now. */
export async function flush(): Promise<void> {
  const asked = nextSequence();
  const before = F.pending;
  const answer = await call('flush', {});
  if (!answer.ok) {
    void refreshPending();
    return toast(changeErrOf(answer, 'Still no network.'), 'warn');
  }
  takeCount(answer.n, asked);
  if (F.pending > 0) toast(t('Still no network.'), 'warn');
  else if (!refusalShown()) toast(t('Everything is sent.'), 'ok');
  if (F.pending === 0 || F.pending < before) await loadRows();
}
