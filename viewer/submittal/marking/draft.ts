// What this device keeps of the user's work, so that nothing is lost when the app leaves the screen or is killed.
import { recall, remember } from '../../kit/storage.ts';
import { type SyncedMarks, syncedMarks } from '../../marks/group/known-marks.ts';
import type { TeamMark } from '../../marks/record.ts';
import { cfg, S, type Scope } from '../state.ts';
import { GM } from './state.ts';

interface MarkDraft {
  v: 1;
  /** Milliseconds since 1970. */
  at: number;
  marks: TeamMark[];
  /** Texts and scope of a decision not yet sent. */
  note: string;
  reason: string;
  scope: Scope;
  /** The group's round, the marks that it had, and its signatures of those that have been changed here since. */
  gm: { round: string; ids: string[]; changed?: Record<string, string> } | null;
}

const storeKey = () => `varo_sbv_marks_${cfg.docKey || cfg.docUrl || 'dev'}`;

/** The draft as it was kept; nothing when there is none or it cannot be read. */
export function lsGet(): Partial<MarkDraft> | null {
  try {
    return JSON.parse(recall(storeKey()) ?? 'null');
  } catch {
    return null;
  }
}

/** What the draft remembers of the group. Before the first question to it that stays as it was. */
function groupPart(): MarkDraft['gm'] {
  if (GM.started === 'yes') {
    const synced = [...syncedMarks(GM.set, S.marks)];
    const changed = Object.fromEntries(synced.filter(([, signature]) => signature));
    return { round: GM.set.round, ids: synced.map(([id]) => id), changed };
  }
  return cfg.shared && GM.started === 'no' ? (lsGet()?.gm ?? null) : null;
}

/** Keeps the marks and the texts on this device; without any, nothing is kept. */
export function backupLocal(): void {
  const { marks, note, reason, scope } = S;
  if (marks.length === 0 && !note.trim() && !reason.trim()) return void remember(storeKey(), null);
  const draft: MarkDraft = { v: 1, at: Date.now(), marks, note, reason, scope, gm: groupPart() };
  remember(storeKey(), JSON.stringify(draft));
}

/** What the group had when the draft was written. */
export function gmStored(): SyncedMarks {
  const { ids, changed } = lsGet()?.gm ?? {};
  return new Map((Array.isArray(ids) ? ids : []).map((id) => [id, changed?.[id] ?? '']));
}

/** Takes back the texts of a decision that was not sent. Called once, before the document is loaded. */
export function restoreTexts(): void {
  const { note, reason, scope } = lsGet() ?? {};
  S.note = typeof note === 'string' ? note : '';
  S.reason = typeof reason === 'string' ? reason : '';
  if (scope === 'panel' || scope === 'pages' || scope === 'project') S.scope = scope;
}
