// What this device keeps of the user's work, so that nothing is lost when the app leaves the screen or is killed.
import { recall, remember } from '../../kit/storage.ts';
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
  /** The group's round, and the marks that it had. */
  gm: { round: string; ids: string[] } | null;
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

/** What the draft remembers of the group. An opening during which the group never answered leaves it as it was. */
function groupPart(): MarkDraft['gm'] {
  if (GM.on) return { round: GM.set.round, ids: [...GM.set.base.keys()] };
  return cfg.shared && GM.started !== 'off' ? (lsGet()?.gm ?? null) : null;
}

/** Keeps the marks and the texts on this device; without any, nothing is kept. */
export function backupLocal(): void {
  const { marks, note, reason, scope } = S;
  if (marks.length === 0 && !note.trim() && !reason.trim()) return void remember(storeKey(), null);
  const draft: MarkDraft = { v: 1, at: Date.now(), marks, note, reason, scope, gm: groupPart() };
  remember(storeKey(), JSON.stringify(draft));
}

/** Ids that the group had when the draft was written. */
export function gmStored(): Set<string> {
  const ids = lsGet()?.gm?.ids;
  return new Set(Array.isArray(ids) ? ids : []);
}

/** Takes back the texts of a decision that was not sent. Called once, before the document is loaded. */
export function restoreTexts(): void {
  const { note, reason, scope } = lsGet() ?? {};
  S.note = typeof note === 'string' ? note : '';
  S.reason = typeof reason === 'string' ? reason : '';
  if (scope === 'panel' || scope === 'pages' || scope === 'project') S.scope = scope;
}
