// Adding and deleting an item's notes, here or in the app's own Notes screen.

import { CHECK_FIRST, noVerdict } from '../../kit/failure.ts';
import { numberOf } from '../../kit/json-values.ts';
import { randomText } from '../../kit/random-text.ts';
import { recallJson, remember } from '../../kit/storage.ts';
import { ltr } from '../../kit/texts.ts';
import { haptic } from '../../workshop/feedback.ts';
import type { NotePlace } from '../../workshop/record.ts';
import { call, setUnsent } from '../base/app.ts';
import { tagOf } from '../base/names.ts';
import { reportRefusal, toast } from '../base/notices.ts';
import { changeErrOf, t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { readNotes } from '../list/answers.ts';
import { keepNotes, loadDet } from '../list/details.ts';
import { writeRow } from '../list/row-versions.ts';
import { cur, isUser, pname } from '../list/rows.ts';
import type { InstallRow, WorkshopNote } from '../record.ts';
import { C, F, type NoteDraft, type SentNote } from '../state.ts';

export const MOST_LETTERS = 2000;

const draftKey = (k: string) => `inst_note_${C.projectId ?? ''}_${C.eid}_${k}`;

/** What is typed for that item so far, also before the page was opened. */
export const draftOf = (k: string): NoteDraft =>
  F.drafts.get(k) ?? (recallJson(draftKey(k)) as NoteDraft | null) ?? { text: '', issue: false };

/** Keeps a draft, also on the device; null forgets it. Only those of this visit have the app ask before it closes. */
function keepDraft(k: string, draft: NoteDraft | null) {
  if (draft) F.drafts.set(k, draft);
  else F.drafts.delete(k);
  // A call that is on its way ends with the page.
  const kept = draft?.text ? JSON.stringify({ ...draft, sending: undefined }) : null;
  remember(draftKey(k), kept);
  setUnsent(
    'notes',
    [...F.drafts.values()].some(({ text }) => text.trim()),
  );
}

export function editDraft(k: string, change: Partial<Pick<NoteDraft, 'text' | 'issue'>>): void {
  keepDraft(k, { ...draftOf(k), ...change, cguid: undefined });
}

/** The submittal, page and point that a note on this item is written at. */
export function wsnPos(row: InstallRow): Pick<NotePlace, 'aid' | 'pp' | 'px' | 'py'> {
  const onScreen = !!F.pg && !!row.pp?.includes(F.ppCur);
  const pp = onScreen ? F.ppCur : (row.pp?.[0] ?? 0);
  // While the drawing is out of sight it keeps the page of an earlier item, whose hits are not this one's.
  const hit = onScreen && F.drawnKey.startsWith(`${row.k}|`) ? F.pg?.hits?.[0] : undefined;
  if (!hit) return { aid: F.aid, pp, px: -1, py: -1 };
  const [x, y, w, h] = hit;
  return { aid: F.aid, pp, px: Math.round(x + w / 2), py: Math.round(y + h / 2) };
}

const wsnId = () => `wsn-${Date.now().toString(36)}-${randomText(12)}`;

const hasOpenProblem = (notes: WorkshopNote[]) => notes.some((note) => note.issue && !note.resolved_at);

/** Gives the item's row the count and the problem mark of these notes. */
function countNotes(k: string, notes: WorkshopNote[], count = notes.length, problem = hasOpenProblem(notes)) {
  const row = F.byK.get(k);
  if (row) writeRow(F.loc, { ...row, notes: count, issue: problem ? 1 : 0 });
  emit('notesChanged');
}

/** Says why a change failed. When the user has gone on, it names the item and cannot be pushed away. */
function tellFailure(row: InstallRow, text: string) {
  if (cur()?.k === row.k) toast(text, 'err');
  else reportRefusal(`${t('Notes — %t', { t: ltr(tagOf(row)) })}: ${text}`);
  haptic('long');
  emit('notesChanged');
}

/** Reads the item's notes again; undefined when they do not come. */
async function rereadNotes(k: string): Promise<WorkshopNote[] | undefined> {
  const notes = (await loadDet(k))?.notes;
  if (notes) countNotes(k, notes);
  return notes;
}

/** Whether the server has a note whose answer was lost; undefined when that cannot be found out now. */
async function isStored(k: string, { text, issue, before }: SentNote): Promise<boolean | undefined> {
  const notes = await rereadNotes(k);
  const isIt = (note: WorkshopNote) =>
    !before.includes(note.id) && isUser(note) && note.text === text && !!note.issue === issue;
  return notes?.some(isIt);
}

/** Sends what is typed for that item. */
export async function noteAdd(row: InstallRow): Promise<void> {
  const { k } = row;
  const draft = draftOf(k);
  if (draft.sending) return;
  const text = draft.text.trim().slice(0, MOST_LETTERS);
  if (!text) return toast(t('Write the note first.'), 'warn');

  const cguid = draft.cguid ?? wsnId();
  keepDraft(k, { ...draft, cguid, sending: true });
  emit('notesChanged');
  const end = (lost?: SentNote) => keepDraft(k, { ...draftOf(k), sending: false, lost });

  // The same text goes out under the same id. A changed one would be a second note, if the server has the first.
  if (draft.lost && !draft.cguid) {
    const stored = await isStored(k, draft.lost);
    if (stored !== false) {
      end(stored ? undefined : draft.lost);
      editDraft(k, {});
      return tellFailure(row, t(stored ? 'The note was saved before you changed it.' : CHECK_FIRST));
    }
  }

  const before = draft.lost?.before ?? F.det.get(k)?.notes?.map(({ id }) => id) ?? [];
  const sent = { text, issue: draft.issue, before };
  // Should the page end now, nobody will know whether the server has it.
  keepDraft(k, { ...draftOf(k), lost: sent });
  const answer = await call('note', { k, text, issue: draft.issue ? 1 : 0, ...wsnPos(row), cguid });
  const lost = noVerdict(answer) ? sent : undefined;
  const saved = answer.ok || (lost && (await isStored(k, lost)));
  // What was typed meanwhile has no id yet, and stays.
  if (saved && draftOf(k).cguid === cguid) keepDraft(k, null);
  else end(saved ? undefined : lost);
  if (!saved) return tellFailure(row, changeErrOf(answer));

  const [note] = readNotes([answer.note]);
  const known = F.det.get(k)?.notes;
  const notes = [...(note ? [note] : []), ...(known ?? []).filter(({ id }) => id !== note?.id)];
  keepNotes(k, notes);
  countNotes(k, notes, numberOf(answer.notes) || notes.length, draft.issue || !!F.byK.get(k)?.issue);
  if (!note || !known) void loadDet(k);
  haptic();
  toast(`✓ ${t('Note')} — ${ltr(tagOf(row))}`, 'ok');
}

/** Deletes one of the current item's notes. */
export async function noteDel(given: string): Promise<void> {
  const row = cur();
  const id = F.det.get(row?.k ?? '')?.notes?.find((note) => String(note.id) === given)?.id;
  if (!row || id === undefined) return;
  const answer = await call('note_delete', { id });
  if (!answer.ok) {
    void rereadNotes(row.k);
    return tellFailure(row, changeErrOf(answer));
  }
  const notes = F.det.get(row.k)?.notes?.filter((note) => note.id !== id);
  if (notes) {
    keepNotes(row.k, notes);
    countNotes(row.k, notes);
  }
  haptic('long');
  toast(`✓ ${t('Delete')}`, 'ok');
}

/** Opens the app's Notes screen for the current item, or for the whole panel. */
export async function wsnOpen(general: boolean): Promise<void> {
  const row = cur();
  if (!row || !C.wsn) return;
  haptic();
  const about = general
    ? { k: '', tag: '', aid: F.aid, pp: 0, px: -1, py: -1 }
    : { k: row.k, tag: tagOf(row), ...wsnPos(row) };
  const answer = await call('wsn_open', { loc: F.loc, panel: pname(F.loc), ...about });
  if (!answer.ok) toast(changeErrOf(answer), 'err');
  if (!general && (answer.changed || noVerdict(answer))) await rereadNotes(row.k);
}
