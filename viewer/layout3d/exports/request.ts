/*
 * Sends one request for a 3D export at a time, painting the busy state before the call and the
 * outcome after it. A success is also kept in `S.requested`, which makes the list count as
 * awaiting news.
 */
import { call } from '../shell/app.ts';
import { errText } from '../shell/texts.ts';
import { toast } from '../shell/toast.ts';
import { S } from '../state.ts';
import { emptyState } from './empty.ts';
import { paintInfo } from './info.ts';
import { loadList } from './load.ts';
import { requestedText } from './request-words.ts';

function paintWhereAsked(): void {
  if (S.msgKind === 'empty') emptyState();
  paintInfo();
}

/** Asks for a new 3D export of the project; one request at a time. */
export async function doRequest(): Promise<void> {
  if (S.reqBusy || !S.canRequest) return;
  S.reqBusy = true;
  paintWhereAsked();
  const answer = await call('l3d_request', { note: '' });
  S.reqBusy = false;
  if (answer.ok) {
    // A missing or non-numeric id gives NaN and ends as 0; '12.7' gives 12.
    const task = Math.trunc(Number(answer.task_id)) || 0;
    S.requested = { task_id: task, created: answer.created !== false };
    toast(requestedText(S.requested), 'ok');
  } else toast(errText(answer, 'The 3D could not be requested.'), 'err');
  paintWhereAsked();
  if (answer.ok) void loadList(true);
}
