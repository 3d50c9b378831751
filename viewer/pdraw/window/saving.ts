// Save, Save as new, Publish and the two downloads. The canvas and the queue stay usable while they run: each works on
// the drawing as it was at its start, and its answer changes the window only while that drawing is still open.
import { bytesToB64 } from '../../kit/base64.ts';
import { type ApiResult, serverRead, serverWrite, unlessItThrows } from '../base/host.ts';
import { changeErrText } from '../base/texts.ts';
import { int, isObj, str, yes } from '../base/values.ts';
import { wasSavedAsSingleBox } from '../drawing/compute.ts';
import { dl } from '../drawing/download.ts';
import { fileBase, makeExports } from '../drawing/exports.ts';
import { hasOtherLines, messageOf, NOT_MADE } from '../drawing/fetch.ts';
import { findPublished, findSaved, sentSave } from '../drawing/lost-answers.ts';
import { BLANK_DRAWING, isBlank } from '../drawing/missing-symbols.ts';
import type { DrawingRecord } from '../drawing/record.ts';
import {
  type DrawingPlace,
  NO_FREE_SLOT,
  pinLayoutMode,
  placeOf,
  publishRequest,
  saveRequest,
  sceneOf,
  slotToSave,
  snapshotOf,
} from '../drawing/requests.ts';
import { panelDrawings, variantOf } from '../drawing/slots.ts';
import { busy } from './busy.ts';
import { edCall } from './editor-calls.ts';
import { followPanel } from './orvel/rekeying.ts';
import { owesAfterStep, repeatAfterStep } from './orvel/write.ts';
import { computeDisc } from './redraw.ts';
import { panelName, type QueueStatus, type SaveInWindow, type ShellState } from './state.ts';
import { PANEL_CHANGED } from './status/items.ts';

const MAKING = 'Making the picture and the PDF…';

/** What a piece of work was started for. */
interface Subject {
  orvelId: number;
  webProjectId: number;
  /** That drawing is still the open one. */
  current(): boolean;
}

const subjectOf = ({ orvelId, webProjectId, current }: ShellState): Subject => ({
  orvelId: orvelId(),
  webProjectId,
  current,
});

function showRefusal({ host, T }: ShellState, { orvelId }: Subject, answer: ApiResult<object>): void {
  host.toast(changeErrText(host, answer, T(NOT_MADE)), 'err');
  // It may have been stored all the same, and the app's lists show it.
  if (answer.noAnswer) unlessItThrows(() => host.onDrawingChanged?.(orvelId, null));
}

const showFailure = ({ host, T }: ShellState, failure: unknown) =>
  host.toast(`${T(NOT_MADE)}: ${messageOf(failure)}`, 'err');

/** The foot's buttons are greyed while the window is busy, but those of the alert line are not. */
function mustWait({ busy, host, T }: ShellState): boolean {
  if (busy) host.toast(T('Please wait — the drawing is still working.'), 'info');
  return Boolean(busy);
}

const placeIn = ({ drawingId, variant, slot }: ShellState): DrawingPlace => ({ drawingId, variant, slot });

const recordIn = (answer: { drawing?: DrawingRecord }) => (isObj(answer.drawing) ? answer.drawing : null);

function showStatus(S: ShellState): void {
  computeDisc(S);
  S.events.emit('statusChanged');
}

/** Brings the panel's list of drawings up to date. */
function noteInList(
  S: ShellState,
  { drawingId: id, variant, slot }: DrawingPlace,
  record: DrawingRecord,
): void {
  const is_default = yes(record.is_default) ? 1 : 0;
  const others = panelDrawings(S)
    .filter((entry) => int(entry.id) !== id)
    .map((entry) => (is_default && variantOf(entry) === variant ? { ...entry, is_default: 0 } : entry));
  const { title, status, updated_at: updated, thumb = '' } = record;
  S.data.drawings = [...others, { id, vk: variant, slot, title, is_default, status, updated, thumb }];
}

/** The record becomes the open drawing. With `keepEdits` a title and a default flag that are not saved yet stay. */
function noteSaved(S: ShellState, place: DrawingPlace, record: DrawingRecord, keepEdits: boolean): void {
  S.data.drawing = record;
  Object.assign(S, place, { asNew: false });
  if (keepEdits) return;
  if (record.title != null) S.title = str(record.title);
  if (record.is_default != null) S.isDefault = yes(record.is_default);
}

/** What follows a save or a publish, also when the user has gone on to another drawing. */
function report(
  S: ShellState,
  { orvelId, webProjectId, current }: Subject,
  stored: { place: DrawingPlace; record: DrawingRecord | null; status: QueueStatus },
): void {
  const { place, record, status } = stored;
  // The open panel's status is that of its open drawing.
  if (current() || orvelId !== S.orvelId()) S.qstat[orvelId] = status;
  if (record && int(S.data?.panel?.orvel_id) === orvelId) noteInList(S, place, record);
  const about = { orvel_id: orvelId, variant: place.variant, web_project_id: webProjectId };
  if (record) unlessItThrows(() => S.options.onSaved?.(record, about));
  unlessItThrows(() => S.host.onDrawingChanged?.(orvelId, record));
  if (S.view) showStatus(S);
}

/** All that the user can change of a drawing. */
const editsOf = ({ moves, title, isDefault }: ShellState) => JSON.stringify([moves, title, isDefault]);

/** The server has stored what was sent. What the user has changed since stays unsaved. */
function noteStored(
  S: ShellState,
  subject: Subject,
  sent: SaveInWindow,
  record: DrawingRecord | null,
): DrawingPlace {
  const { request, edits, auto, isDefault, orvelChg } = sent;
  const place = placeOf(request, record);
  if (subject.current()) {
    const changedSince = editsOf(S) !== edits || S.auto !== auto;
    if (S.isDefault === isDefault) S.isDefault = yes(request.is_default);
    if (record) noteSaved(S, place, record, changedSince);
    else Object.assign(S, { asNew: yes(request.as_new), slot: place.slot });
    if (S.orvelChg === orvelChg) S.orvelChg = null;
    S.data.stale = false;
    S.dirty = changedSince;
    // Without its record a new drawing has no id yet.
    S.lostSave = record || request.drawing_id ? null : sent;
    edCall(S, 'saved', changedSince);
  }
  report(S, subject, { place, record, status: { status: str(record?.status) || 'saved', stale: false } });
  S.host.toast(S.T('Saved'), 'ok');
  return place;
}

/**
 * Looks among the stored drawings for one that a save without an answer has made after all. Null when there is none,
 * undefined when nobody can tell.
 */
async function recover(S: ShellState, subject: Subject, sent: SaveInWindow) {
  const progress = subject.current() ? busy(S, S.T('Saving…')) : null;
  // A save never rejects, whatever the host does.
  const record = await findSaved(S.host, sent).catch(() => undefined);
  progress?.();
  return record && noteStored(S, subject, sent, record);
}

/**
 * Reads what no answer has told: the panel after a change in Orvel, and whether an earlier save has made the new drawing
 * already. False, after a message, when it cannot be read; also when the user has gone on.
 */
async function catchUp(S: ShellState, subject: Subject): Promise<boolean> {
  if (owesAfterStep(S)) {
    await repeatAfterStep(S);
    if (!subject.current() || owesAfterStep(S)) return false;
  }
  if (S.lostSave && (await recover(S, subject, S.lostSave)) === undefined) {
    showRefusal(S, subject, { ok: false, noAnswer: true });
    return false;
  }
  return subject.current();
}

/**
 * True when somebody has changed the panel since it was drawn. The drawing then shows the new lines, and the user decides
 * on it before anything is stored or sent.
 */
async function stopsForNewLines(S: ShellState, { orvelId, current }: Subject): Promise<boolean> {
  const { host, T } = S;
  const name = panelName(S);
  // A half-done change in Orvel has an alert of its own, and its next step carries the moves over.
  if (S.pre || !(await hasOtherLines(S))) return false;
  if (S.qstat[orvelId]) S.qstat[orvelId].stale = true;
  let problem = '';
  const followed =
    current() && (await followPanel(S).catch((failure) => void (problem = messageOf(failure))));
  if (followed) {
    S.data.stale = true;
    S.keepStale = false;
    delete S.alertHidden.stale;
    computeDisc(S);
    S.events.emit('drawingChanged');
  } else host.toast(current() ? problem || T(NOT_MADE) : `${name}: ${T(PANEL_CHANGED)}`, 'err');
  return true;
}

/**
 * Where the drawing was stored, or null after a message. `changes` hold for the request, and for the window only once
 * it has succeeded.
 */
async function store(S: ShellState, asked: Partial<ShellState> = {}): Promise<DrawingPlace | null> {
  if (!S.canEdit || !S.view || mustWait(S)) return null;
  const { host, T } = S;
  const subject = subjectOf(S);
  const { lostSave } = S;
  if ((lostSave || owesAfterStep(S)) && !(await catchUp(S, subject))) return null;
  // The new drawing that was asked for is there already, and is the open one now.
  const isThere = lostSave !== null && S.lostSave === null;
  if (isThere && !S.dirty) return placeIn(S);
  const changes = isThere ? {} : asked;
  const refusal = isBlank(S) ? BLANK_DRAWING : slotToSave({ ...S, ...changes }) < 0 && NO_FREE_SLOT;
  if (refusal) {
    host.toast(T(refusal), 'err');
    return null;
  }
  const { auto, orvelChg, isDefault } = S;
  const progress = busy(S, T(MAKING));
  try {
    pinLayoutMode(S);
    const edits = editsOf(S);
    const drawing = snapshotOf({ ...S, ...changes });
    const scene = sceneOf(drawing, edCall(S, 'sceneExtras'));
    if (await stopsForNewLines(S, subject)) {
      progress();
      return null;
    }
    const files = await makeExports(drawing, host);
    progress(T('Saving…'));
    const request = saveRequest(drawing, scene, files);
    const sent = { ...sentSave(request, drawing), edits, auto, orvelChg, isDefault };
    const answer = await serverWrite(host, '/paneldraw/save', request);
    progress();
    if (answer.ok) return noteStored(S, subject, sent, recordIn(answer));
    showRefusal(S, subject, answer);
    if (!answer.noAnswer) return null;
    if (subject.current() && !request.drawing_id) S.lostSave = sent;
    return (await recover(S, subject, sent)) ?? null;
  } catch (failure) {
    progress();
    showFailure(S, failure);
    return null;
  }
}

/** True when the drawing was saved. Never rejects. */
export const save = async (S: ShellState) => (await store(S)) !== null;

/** Keeps the open drawing as it is stored, and goes on in a further one. */
export const saveAsNew = (S: ShellState) => store(S, { asNew: true, isDefault: false });

/** The window stays when it holds anything that this save did not take. */
export async function saveAndClose(S: ShellState): Promise<void> {
  const { current } = S;
  if ((await save(S)) && current() && !S.dirty) S.win.close();
}

/** Whether Publish would send other files than what the window shows. */
function needsSave(S: ShellState): boolean {
  const { dirty, asNew, drawingId, data } = S;
  const hasFiles = drawingId && yes(data.drawing?.has_jpg) && !wasSavedAsSingleBox(S);
  return dirty || asNew || !hasFiles || yes(data.stale) || owesAfterStep(S);
}

async function readOrvelState(S: ShellState, { orvelId, current }: Subject): Promise<void> {
  const { drawingId } = S;
  const answer = await serverRead(S.host, '/paneldraw/orvel-state', {
    orvel_id: orvelId,
    drawing_id: drawingId || undefined,
  });
  if (!current() || S.drawingId !== drawingId) return;
  S.data.orvel = answer.ok
    ? answer.orvel
    : { ok: false, code: answer.code, error: answer.error, error_ar: answer.error_ar };
  showStatus(S);
}

function notePublished(S: ShellState, subject: Subject, place: DrawingPlace, record: DrawingRecord | null) {
  const { host, T } = S;
  if (record && subject.current()) noteSaved(S, place, record, S.dirty);
  const status = { status: 'published', state: 'published', stale: false, not_current: false };
  report(S, subject, { place, record, status });
  const older = T('An offer generated before keeps its old picture until its line is generated again.');
  host.toast(`${T('Published to Orvel.')} ${older}`, 'ok');
}

/** The saved drawing as it may be published; null after a message. */
async function readyToSend(S: ShellState, subject: Subject): Promise<DrawingPlace | null> {
  if (needsSave(S)) return store(S);
  const place = placeIn(S);
  const progress = busy(S, S.T('Publishing…'));
  const stops = await stopsForNewLines(S, subject);
  progress();
  return stops ? null : place;
}

/** What was agreed to is published also when the user leaves the panel during the save before it. */
async function send(S: ShellState, resend: boolean): Promise<void> {
  if (!S.view || mustWait(S)) return;
  const { host, T } = S;
  const subject = subjectOf(S);
  const saved = resend ? placeIn(S) : await readyToSend(S, subject);
  if (!saved) return;
  const progress = subject.current() ? busy(S, T('Publishing…')) : null;
  const request = publishRequest(subject.orvelId, saved);
  const { drawing: before } = S.data;
  const answer = await serverWrite(host, '/paneldraw/publish', request);
  progress?.();
  if (!answer.ok) showRefusal(S, subject, answer);
  if (!answer.ok && !answer.noAnswer) return;
  const record = answer.ok ? recordIn(answer) : await findPublished(host, saved.drawingId, before);
  if (answer.ok || record) notePublished(S, subject, placeOf(request, record), record);
  if (subject.current()) await readOrvelState(S, subject);
}

/** With `resend` the saved files go at once, without the question and without a save. */
export function publish(S: ShellState, resend = false): void {
  const { host, T, current } = S;
  if (resend) return void send(S, true);
  const question = T(
    'Publish this drawing to Orvel? The JPG replaces the panel’s drawing picture (every offer generated after this shows it) and the PDF becomes the panel’s construction drawing in Orvel.',
  );
  const options = { title: T('Publish to Orvel'), yes: T('Publish to Orvel') };
  if (S.view && isBlank(S)) host.toast(T(BLANK_DRAWING), 'err');
  else host.confirm(question, () => current() && send(S, false), options);
}

export async function download(S: ShellState, kind: 'jpg' | 'pdf'): Promise<void> {
  if (!S.view) return;
  const { host, T } = S;
  const { panel } = S.data;
  const name = `${fileBase(panel)}.${kind}`;
  const progress = busy(S, T(MAKING));
  try {
    const { jpg, pdf } = await makeExports(snapshotOf(S), host);
    progress();
    if (kind === 'jpg') dl(jpg.bytes, name, 'image/jpeg');
    else if (host.pdfView) host.pdfView(bytesToB64(pdf), name, `${T('Panel drawing')} — ${str(panel?.name)}`);
    else dl(pdf, name, 'application/pdf');
  } catch (failure) {
    progress();
    showFailure(S, failure);
  }
}
