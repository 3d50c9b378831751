// The draft: unsaved moves in the device's storage, one for each drawing, so that they outlive a closed app.
import { remember } from '../../kit/storage.ts';
import { int, str } from '../base/values.ts';
import type { Basis } from '../drawing/basis.ts';
import { type PartKeys, partKeys } from '../moves/changed-panel.ts';
import type { MovesDocument } from '../moves/document.ts';
import { dragCancel, markDirty, moveHistory } from './editing.ts';
import { type Editor, guarded } from './state.ts';

export interface DraftRecord {
  /** When it was written: ISO 8601, UTC. */
  at: string;
  /** The `updated_at` of the stored drawing that the moves were made on; empty for none. */
  base: string;
  /** All that tells that drawing. Older drafts have only its time. */
  basis?: Basis;
  moves: MovesDocument;
  /** Of the panel's lines that the moves were made on, and what their keys name there. */
  lines_hash: string;
  keys: PartKeys;
}

export const AUTOSAVE_MS = 60_000;

/** Characters. */
const LONGEST_DRAFT = 2_000_000;

export function draftKey({ S }: Editor): string {
  const slot = int(S.slot) > 0 ? `_s${int(S.slot)}` : '';
  return `varo_orvel_pdraw_draft_${str(S.data?.panel?.orvel_id)}_${S.variant || 'base'}${slot}`;
}

/**
 * Stores the changes since the last write. While another panel loads, the state is nobody's, and nothing is stored; nor is
 * it in the place of a draft that is still offered.
 */
export function writeDraft(editor: Editor): void {
  const { S, x } = editor;
  if (!S.dirty || !x.dirtyDraft || x.draftData || !S.view || !int(S.data?.panel?.orvel_id)) return;
  const at = new Date().toISOString();
  const text = JSON.stringify({
    at,
    base: S.basis ? S.basis.at : str(S.data.drawing?.updated_at),
    basis: S.basis,
    moves: S.moves,
    lines_hash: str(S.data.lines_hash),
    keys: partKeys(S),
  } satisfies DraftRecord);
  x.keepsDrafts = text.length <= LONGEST_DRAFT && remember(draftKey(editor), text);
  if (x.keepsDrafts) x.writtenDraft = draftKey(editor);
  x.dirtyDraft = false;
  guarded(() => editor.opts.onDraft?.());
}

/** Writes the draft of what closing the window leaves: a drag that still runs is dropped. */
export function keepDraft(editor: Editor): boolean {
  dragCancel(editor);
  writeDraft(editor);
  return editor.x.keepsDrafts;
}

export const removeDraft = (editor: Editor) => remember(draftKey(editor), null);

/** After a save. With `changedSince` the user has edited on meanwhile: that stays unsaved, and in the draft. */
export function saved(editor: Editor, changedSince = false): void {
  const { S, x } = editor;
  const earlier = x.writtenDraft;
  moveHistory(editor);
  if (changedSince) {
    markDirty(editor);
    writeDraft(editor);
  } else {
    S.dirty = x.dirtyDraft = false;
    x.writtenDraft = null;
    // What is still offered is not in the save.
    if (!x.draftData) removeDraft(editor);
    editor.events.emit('saved');
  }
  // Written under the slot that the edits have left, it would be offered to the drawing there.
  if (earlier && earlier !== x.writtenDraft) remember(earlier, null);
  editor.events.emit('refreshed');
}
