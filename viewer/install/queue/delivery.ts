// One try at getting a tap to the server, and what its answer means.
import type { BridgeResult } from '../../bridge/contract.ts';
import { type Failure, noVerdict } from '../../kit/failure.ts';
import { numberOf, textOf } from '../../kit/json-values.ts';
import { twinsBySignature } from '../../workshop/identical-panels.ts';
import type { DoneAnswer, TwinAnswer } from '../../workshop/record.ts';
import { call } from '../base/app.ts';
import { toast } from '../base/notices.ts';
import { changeErrOf, t } from '../base/texts.ts';
import { readRow, readRows, readTwinAnswers } from '../list/answers.ts';
import { poll } from '../list/loading.ts';
import { refreshPending, setPending } from '../list/offline-taps.ts';
import { isAsTapped } from '../list/rows.ts';
import type { InstallRow } from '../record.ts';
import { F, type QueuedTap } from '../state.ts';

/** The server has the tap, the app keeps it, or it was refused. Its rows have been read. */
export type Verdict = BridgeResult<DoneAnswer<InstallRow>>;

/** These taps never reached the server, or the app fell over them. */
const UNSENT = ['offline', 'cancelled', 'error'];

/** Whether the tap has to be sent again. That is always safe: the server knows by its state that it has it. */
export function qRetry(answer: Failure | null | undefined): boolean {
  if (noVerdict(answer)) return true;
  if (!answer || answer.ok) return false;
  return (
    UNSENT.includes(textOf(answer.code)) || String(answer.status) === '0' || numberOf(answer.status) >= 500
  );
}

/** The refusal only says that an earlier try, whose answer was lost, got through. */
const isSavedAlready = ({ code, row }: { code?: string; row?: InstallRow }, on: boolean) =>
  code === 'changed_meanwhile' && !!row && isAsTapped(row, on);

/** A tap that the app can never send must not hold up the queue for ever. */
const MOST_OVERTAKES = 3;

/** Sends the tap once. Null: there is no verdict. "offline": the app cannot keep it, since it is for several panels. */
export async function deliver(tap: QueuedTap): Promise<Verdict | 'offline' | null> {
  // An earlier tap of the item that still waits in the app has to reach the server first.
  const keys = [tap.k, ...tap.tw.map(({ prev }) => prev.k)];
  const earlierWaits = keys.some((k) => F.waiting.has(k)) && !(await sendWaiting()).allSent;
  const given = await call(tap.many ? 'done_many' : 'done', tap.body);
  if (tap.many && !given.ok && given.code === 'offline') return 'offline';
  if (qRetry(given)) return null;
  // The network came back between the two calls, and this tap got there before the earlier one.
  if (earlierWaits && !given.queued && tap.overtakes++ < MOST_OVERTAKES) return null;

  const row = readRow(given.row);
  const answer = { ...given, row: row?.k === tap.k ? row : undefined, items: readTwinAnswers(given.items) };
  if (!answer.ok && !isSavedAlready(answer, tap.on)) return answer;
  const items = !answer.ok && answer.items.length === 0 ? await inspectTwins(tap) : answer.items;
  if (!items) return null;
  for (const item of items) item.ok ||= isSavedAlready(item, tap.on);
  return { ...answer, ok: true, items };
}

/** What the lost answer said about the panels together, found out from their rows. Null when they cannot be read now. */
async function inspectTwins(tap: QueuedTap): Promise<TwinAnswer<InstallRow>[] | null> {
  const items: TwinAnswer<InstallRow>[] = [];
  for (const loc of tap.body.locs ?? []) {
    const answer = await call('items', { loc, bg: 1 });
    if (qRetry(answer)) return null;
    const row = twinsBySignature(readRows(answer.rows)).get(tap.prev.sg ?? '');
    const ok = !!row && !!row.d === tap.on;
    items.push({ loc, ok, row, panel: answer.panel, code: row ? 'changed_meanwhile' : 'no_twin' });
  }
  return items;
}

async function sendWaiting() {
  const answer = await call('flush', {});
  if (answer.ok) setPending(answer.n);
  return { answer, allSent: answer.ok && F.pending === 0 };
}

/** Asks the app to send the taps that wait there, and tells the user how that went. */
export async function flush(): Promise<void> {
  const { answer, allSent } = await sendWaiting();
  if (!answer.ok) {
    void refreshPending();
    return toast(changeErrOf(answer, 'Still no network.'), 'err');
  }
  if (!allSent) return toast(t('Still no network.'), 'warn');
  toast(t('Everything is sent.'), 'ok');
  await poll(true);
}
