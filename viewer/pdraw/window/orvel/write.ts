// Sends a change to Orvel, one at a time, and deals with each kind of answer: done, half done, refused, none. The
// user may go on meanwhile. For a panel that is no longer open the answer is only told, to the user and the host.
import { type ApiResult, serverWrite, unlessItThrows } from '../../base/host.ts';
import type { ModelLine } from '../../base/model.ts';
import type { AdditionRequest, OrvelWriteAnswer, RemovalRequest } from '../../base/orvel.ts';
import { errText } from '../../base/texts.ts';
import { isObj, str, yes } from '../../base/values.ts';
import { hasOtherLines } from '../../drawing/fetch.ts';
import type { DrawingRecord } from '../../drawing/record.ts';
import { busy } from '../busy.ts';
import { edCall } from '../editor-calls.ts';
import type { RekeyRequest, ShellState } from '../state.ts';
import { halfChangedText } from '../status/items.ts';
import { hostEditorRefusal, NOT_ASKED, orvelCheck, writeRefusal } from './gate.ts';
import { type OpenPanel, openPanel, showError, showNewLines, showNotSent, whyUnread } from './panel-now.ts';
import { orvelAfter, showsLines, snapshotOf, type Verdict } from './rekeying.ts';

const NO_CLEAR_ANSWER = 'No clear answer from Orvel — the panel is read again.';

const NOTHING_REMOVED: RekeyRequest = { removed: [], keep: true, summary: '' };

type WriteKind = 'add' | 'remove';
type WriteBody = AdditionRequest | RemovalRequest;

/** A half-done write may come as a success or as a failure. */
type Answer = ApiResult<object> & OrvelWriteAnswer;

/** What a write was sent for. */
interface Subject extends OpenPanel {
  drawing: DrawingRecord | null;
  /** As they were drawn then. */
  lines: ModelLine[];
}

/** Runs a write with its after-step, unless one is running. Until the drawing shows it, units have their old numbers. */
async function exclusively(S: ShellState, work: (subject: Subject) => Promise<unknown>): Promise<void> {
  if (S.orvelWriting) return S.host.toast(writeRefusal(S), 'err');
  const { data, model } = S;
  Object.assign(S, { orvelWriting: true, writtenPanel: S.orvelId() });
  try {
    await work({ ...openPanel(S), drawing: data.drawing ?? null, lines: model.lines });
  } finally {
    S.orvelWriting = false;
    edCall(S, 'ctxRefresh');
  }
}

/** Null when the request failed outright. */
async function whileBusy(S: ShellState, text: string, request: Promise<Answer>): Promise<Answer | null> {
  const progress = busy(S, S.T(text));
  const answer = await request.catch(() => null);
  progress();
  return isObj(answer) ? answer : null;
}

const showRefusal = (S: ShellState, subject: Subject, answer: Answer) =>
  showError(S, subject, errText(S.host, answer, S.T(NOT_ASKED)));

function orvelNotify(S: ShellState, { orvelId, drawing, current }: Subject, answer: object | null): void {
  const { host } = S;
  unlessItThrows(() => host.onPanelOrvelChanged?.(orvelId, answer ?? {}));
  unlessItThrows(() => host.onDrawingChanged?.(orvelId, current() ? (S.data.drawing ?? null) : drawing));
}

/** The panel is open, in whichever drawing. */
const isOpen = (S: ShellState, { orvelId }: Subject) => S.view !== null && S.orvelId() === orvelId;

/** Runs the action once the load that is under way has drawn its panel. */
function afterLoad({ current, events }: ShellState, action: () => unknown): void {
  events.on('loaded', () => current() && action());
}

/**
 * The panel was loaded again during the write, and came with the lines from before it: the write now counts as one made
 * from that drawing. The pressed point does not, as it may belong to another layout.
 */
function adopt(S: ShellState, subject: Subject, request: RekeyRequest): boolean {
  const outdated = isOpen(S, subject) && showsLines(S, subject.lines);
  if (outdated) Object.assign(S, { pre: snapshotOf(S), orvelRk: { ...request, at: null } });
  return outdated;
}

async function afterStep(S: ShellState, subject: Subject, request: RekeyRequest, verdict: Verdict) {
  if (subject.current()) return orvelAfter(S, request, verdict);
  const catchUp = () => orvelAfter(S, S.orvelRk ?? request, verdict);
  if (adopt(S, subject, request)) return catchUp();
  if (!S.view) afterLoad(S, () => adopt(S, subject, request) && exclusively(S, catchUp));
  const status = S.qstat[subject.orvelId];
  if (verdict === 'changed' && status) status.stale = true;
  if (isOpen(S, subject)) void orvelCheck(S, true);
  if (S.view) S.events.emit('statusChanged');
}

function enterHalfChanged(S: ShellState, subject: Subject, request: RekeyRequest, answer: Answer): void {
  const error = errText(S.host, answer, str(answer.save_error || answer.auto_error));
  const partial = { step: str(answer.step), error };
  const enter = () => {
    if (!subject.current()) adopt(S, subject, request);
    S.orvelPartial = partial;
    // The user may have closed the alert of an earlier change, which has the same key.
    delete S.alertHidden.orvelchg;
    void orvelCheck(S, true);
    S.events.emit('statusChanged');
  };
  if (isOpen(S, subject)) enter();
  else showError(S, subject, halfChangedText(S.T, partial));
  if (!S.view) afterLoad(S, () => isOpen(S, subject) && enter());
}

/** Removals that Orvel may have made and the drawing does not show yet: half done, or the panel could not be read. */
const pendingRemovals = (S: ShellState) => (S.pre && showsLines(S, S.pre.lines) && S.orvelRk?.removed) || [];

async function write(S: ShellState, subject: Subject, kind: WriteKind, body: WriteBody, asked: RekeyRequest) {
  const earlier = { pre: S.pre, orvelRk: S.orvelRk };
  const pending = pendingRemovals(S);
  const before = (S.orvelPartial && S.orvelRk?.before) ?? subject.lines;
  const request = { ...asked, removed: [...pending, ...asked.removed], before };
  Object.assign(S, { pre: snapshotOf(S), orvelRk: request });
  const text = kind === 'add' ? 'Adding in Orvel…' : 'Deleting in Orvel…';
  const answer = await whileBusy(S, text, serverWrite(S.host, `/paneldraw/orvel-${kind}`, body));

  if (!answer || answer.noAnswer) {
    showError(S, subject, S.T(NO_CLEAR_ANSWER));
    orvelNotify(S, subject, answer);
    await afterStep(S, subject, request, 'unknown');
  } else if (yes(answer.partial)) {
    orvelNotify(S, subject, answer);
    enterHalfChanged(S, subject, request, answer);
  } else if (answer.ok) {
    orvelNotify(S, subject, answer);
    if (answer.save_error) showError(S, subject, str(answer.save_error));
    await afterStep(S, subject, request, 'changed');
  } else if (answer.code === 'line_gone') {
    showRefusal(S, subject, answer);
    await afterStep(S, subject, { removed: pending, keep: asked.keep, summary: '' }, 'unknown');
  } else {
    showRefusal(S, subject, answer);
    if (subject.current()) Object.assign(S, earlier);
    if (isOpen(S, subject)) void orvelCheck(S, true);
  }
}

/**
 * Whether the panel still has the lines that the user was asked about: what a colleague has removed already would be removed
 * twice. If not, it is drawn as it is now.
 */
async function isAsDrawn(S: ShellState, subject: Subject): Promise<boolean> {
  // A half-done change is known to differ from the drawing.
  if (S.pre) return true;
  const { data } = S;
  const progress = busy(S, S.T('Loading the panel…'));
  const now = await subject.read();
  let why = '';
  if (!now.ok) why = whyUnread(S, now);
  else if (!subject.current()) why = S.T('another panel or drawing was opened meanwhile');
  else if (hasOtherLines(now, data)) {
    const problem = await showNewLines(S, subject, now);
    why = problem || S.T('the panel has changed since it was drawn. It is shown as it is now.');
  }
  progress();
  if (why) showNotSent(S, subject, why);
  return !why;
}

export async function orvelWrite(S: ShellState, kind: WriteKind, body: WriteBody, request: RekeyRequest) {
  const refusal = writeRefusal(S) || hostEditorRefusal(S);
  if (refusal) return S.host.toast(refusal, 'err');
  await exclusively(S, async (subject) => {
    if (await isAsDrawn(S, subject)) await write(S, subject, kind, body, request);
  });
}

/** Ends the half-changed state, which stays until Orvel has said that it saved the change, or dropped it. */
async function leaveHalfChanged(
  S: ShellState,
  subject: Subject,
  text: string,
  asked: Promise<Answer>,
  saved: boolean,
) {
  const request = S.orvelRk ?? NOTHING_REMOVED;
  const answer = await whileBusy(S, text, asked);
  if (!answer || answer.noAnswer) {
    showError(S, subject, S.T(NO_CLEAR_ANSWER));
    await afterStep(S, subject, request, 'unknown');
  } else if (answer.ok) {
    orvelNotify(S, subject, { ...answer, saved });
    if (!saved && subject.current()) S.orvelChg = null;
    await afterStep(S, subject, saved ? request : NOTHING_REMOVED, saved ? 'changed' : 'dropped');
  } else showRefusal(S, subject, answer);
}

export const orvelRetrySave = (S: ShellState) =>
  exclusively(S, (subject) => {
    const body = { orvel_id: subject.orvelId, manual: yes(S.orvelc?.ans?.manual_mode) ? 1 : 0 } as const;
    return leaveHalfChanged(S, subject, 'Saving…', serverWrite(S.host, '/panels/save', body), true);
  });

/** Opening the panel again in Orvel drops what was not saved there. */
export const orvelDiscard = (S: ShellState) =>
  exclusively(S, (subject) => {
    const asked = serverWrite(S.host, '/panels/open', { orvel_id: subject.orvelId });
    return leaveHalfChanged(S, subject, 'Loading the panel…', asked, false);
  });

/** A write has ended, but the panel could not be read after it: the moves still have their old keys. */
export const owesAfterStep = (S: ShellState) => S.pre !== null && !S.orvelPartial && !S.orvelWriting;

export const repeatAfterStep = (S: ShellState) =>
  exclusively(S, () => orvelAfter(S, S.orvelRk ?? NOTHING_REMOVED, 'unknown'));

/**
 * True when the drawing does not show yet what an earlier write has done: the same item would be removed or added twice.
 * The panel is read then; a half-done change waits for the user to have it saved or dropped.
 */
export function waitsForEarlier(S: ShellState): boolean {
  if (S.pre && S.orvelPartial) {
    S.host.toast(halfChangedText(S.T, S.orvelPartial), 'err');
    // Both ways out are in its alert, which the user may have closed.
    delete S.alertHidden.orvelchg;
    S.events.emit('statusChanged');
    return true;
  }
  const owes = owesAfterStep(S);
  if (owes) {
    S.host.toast(S.T(NO_CLEAR_ANSWER), 'err');
    void repeatAfterStep(S);
  }
  return owes;
}
