// The route update: asks the 3D service to route the panel's wires again, and follows the task until it has ended.

import { noVerdict } from '../../kit/failure.ts';
import { numberOf, textOf } from '../../kit/json-values.ts';
import { latest } from '../../kit/latest.ts';
import { html } from '../../kit/markup.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import type { RouteTaskStatus } from '../actions.ts';
import { call, haptic } from '../base/app.ts';
import { closeSheet, sheet, toast } from '../base/page.ts';
import { errOf, t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { loadRows } from '../list/wires.ts';
import { C, F, RR } from '../state.ts';

/**
 * A strict 0 in F.exp hides the update unless F.routes is there; another empty value does not, and
 * rrWhy then gives the reason. rrStart and rrPoll both ask this first, so while it is false the
 * server is not asked for a status.
 */
export const rrShown = (): boolean => !C.view && !!C.reroute && (!!F.routes || F.exp !== 0);

/**
 * A missing status yields '' here, which is not in the list, so null counts as not open.
 */
const rrOpen = (status: RouteTaskStatus | null): boolean =>
  ['asking', 'working', 'waiting'].includes(status?.phase ?? '');

/** The time that a task has run, in words. */
export function rrEl(seconds: unknown): string {
  // Rounding comes before the choice of unit: 89.4 reads as 89 s, but 89.5 becomes 90 and reads as
  // 2 min, since 90 / 60 = 1.5 rounds up.
  const n = Math.round(numberOf(seconds));
  return n < 90 ? t('%n s', { n }) : t('%n min', { n: Math.round(n / 60) });
}

/** Why an update cannot be asked for now; '' when it can. */
export function rrWhy(): string {
  // The first reason that holds is the one shown. RR.read has to be checked before RR.st, because
  // until a first reading has ended a null status does not tell whether a task is open.
  if (!C.eplan) return t('You do not have permission to ask Varo 3D: this needs the EPLAN draw security.');
  if (!F.exp) return t('No 3D layout for this panel yet, so there is no route to update.');
  if (!RR.read) return t('Checking whether a Varo 3D request is open…');
  if (rrOpen(RR.st))
    return t(
      'A Varo 3D details request is already open for this project (task #%t): wait for it to finish.',
      {
        t: textOf(RR.st?.task_id),
      },
    );
  return RR.busy ? t('Sending the request…') : '';
}

/**
 * Returns the untranslated key; rrLine passes it through t and fills in %t and %e.
 */
function openTaskText({ reroute, phase }: RouteTaskStatus): string {
  if (!reroute) return 'Varo 3D details task #%t is running · %e';
  if (phase === 'asking') return 'Updating the routes: waiting for a robot to take task #%t · %e';
  if (phase === 'working') return 'Updating the routes: Varo 3D is routing (task #%t) · %e';
  return 'Updating the routes: task #%t waits for an answer in the EPLAN tasks · %e';
}

/** How the open task stands, else how the last update went. */
export function rrLine(): { text: string; tip?: string; failed?: boolean } | null {
  const { st } = RR;
  const task = ltr(textOf(st?.task_id));
  // An open task goes before the result of the last update, so an old failure or refresh is not
  // shown while one runs.
  if (st && rrOpen(st)) return { text: t(openTaskText(st), { t: task, e: isolated(rrEl(st.elapsed_s)) }) };
  // A failed task that was not a reroute falls through to what F.routes says of the last refresh.
  if (st?.phase === 'failed' && st.reroute) {
    const text = st.why
      ? t('Varo 3D could not update the routes (task #%t): %w', { t: task, w: isolated(textOf(st.why)) })
      : t('Varo 3D could not update the routes (task #%t). Ask again.', { t: task });
    return { text, failed: true };
  }
  // Without routes the empty object leaves all four undefined, and the function ends in null.
  const { ok, at, core, refused } = F.routes?.refreshed ?? {};
  if (ok) {
    const values = { a: ltr(textOf(at)), c: ltr(textOf(core)) };
    return {
      text: t(core ? 'Routes refreshed %a · Varo 3D %c' : 'Routes refreshed %a', values),
      tip: t('The routes Varo 3D made again on the current 3D layout, without a new drawing'),
    };
  }
  if (!refused) return null;
  return {
    text: t('Varo 3D could not re-route this panel: %r', { r: isolated(textOf(refused)) }),
    failed: true,
  };
}

const polls = latest();
let timer: ReturnType<typeof setTimeout> | undefined;

/**
 * A finished number at or above RR.mine settles the own task: with 41 awaited, 42 does too. The
 * toast is for the own task alone, but the rows are read again in either case.
 */
function rrDone(finished: number): void {
  if (RR.mine && finished >= RR.mine) {
    toast(t('The routes were updated (task #%t).', { t: finished }), 'ok');
    RR.mine = 0;
  }
  void loadRows();
}

/** Reads the status and plans the next reading. On a hidden page it only cancels the planned one. */
export async function rrPoll(): Promise<void> {
  // rrSend and the visibility event also call this, so the planned reading is cancelled first;
  // otherwise each call would start one more chain of timers.
  clearTimeout(timer);
  if (!rrShown() || document.hidden) return;
  const current = polls.begin();
  const answer = await call('rr_status', {});
  // A reading that a newer one has overtaken stops here, before it can change RR or plan a timer.
  if (!current()) return;
  if (answer.ok) {
    const finished = numberOf(answer.done_task_id);
    // While RR.last is negative there is no earlier number to compare with, so only an awaited own
    // task counts. After that a higher number does: with 40 known, 41 calls rrDone once, and the
    // next 41 does not.
    if (RR.last >= 0 ? finished > RR.last : RR.mine && finished >= RR.mine) rrDone(finished);
    // What ends after a task that failed is somebody else's.
    if (answer.phase === 'failed' && numberOf(answer.task_id) === RR.mine) RR.mine = 0;
    RR.last = finished;
    RR.st = answer;
  }
  // Set after a failed answer too, so that rrWhy stops saying that it is checking; RR.st then
  // keeps the last known status.
  RR.read = true;
  emit('statusChanged');
  // The page may have been hidden during the call; then nothing is planned, and the visibility
  // event resumes the readings. Five seconds apply while a task is open, or while an own one is
  // awaited and the answer failed.
  if (!document.hidden) timer = setTimeout(rrPoll, rrOpen(RR.st) || (!answer.ok && RR.mine) ? 5000 : 60_000);
}

/** Starts the readings as soon as a list says that the panel has routes to update. */
export function rrStart(): void {
  // The flag keeps a second call from adding another listener. It stays unset while the update is
  // not shown, so a later list can still start the readings.
  if (RR.started || !rrShown()) return;
  RR.started = true;
  document.addEventListener('visibilitychange', rrPoll);
  void rrPoll();
}

export async function rrSend(): Promise<void> {
  RR.busy = true;
  emit('statusChanged');
  const answer = await call('rr_refresh', { loc: F.loc });
  RR.busy = false;
  const task = { t: textOf(answer.task_id) };
  // An accepted request has three outcomes: a new task, a running one that already reroutes, or an
  // open one that does not.
  if (answer.ok && (answer.created || answer.reroute)) {
    // An update that was already running may be another panel's.
    if (answer.created) RR.mine = numberOf(answer.task_id);
    const text = answer.created
      ? 'Varo 3D was asked to update the routes (task #%t).'
      : 'Varo 3D is already updating the routes of this project (task #%t).';
    toast(t(text, task), 'ok');
  } else if (answer.ok) {
    const text =
      'A Varo 3D details request is already open for this project (task #%t) and it does not update the routes. Ask again when it ends.';
    toast(t(text, task), 'warn');
  } else if (noVerdict(answer)) {
    const text =
      'No clear answer from the server: the request may have been sent. Its progress is checked now.';
    toast(t(text), 'warn');
  } else toast(errOf(answer, 'The request could not be sent. Try again.'), 'err');
  // Reads at once whatever the outcome, since the next planned reading may be a minute away.
  await rrPoll();
}

const QUESTION =
  'Ask Varo 3D to route the wires of this panel again on its current 3D layout? No new drawing and no new revision are made. It takes about 1-4 minutes; the routes shown now stay until the new ones come.';

export function rrAsk(): void {
  const why = rrWhy();
  if (why) {
    toast(why, 'warn');
    return;
  }
  haptic();
  sheet.open({
    kind: 'reroute',
    // The request goes out only if closeSheet returns a truthy value.
    view: () => ({
      title: t('Update routes'),
      body: html`<p>${t(QUESTION)}</p>`,
      foot: html`<button class="key" data-pk="no" @click=${closeSheet}>${t('Cancel')}</button>
        <button class="key main grow" data-pk="ok" @click=${() => closeSheet() && rrSend()}>
          ↻ <span class="word">${t('Update routes')}</span>
        </button>`,
    }),
  });
}
