// What the context menu is about in a mounted editor, and the rows that it has for that now.
import type { Placement } from '../../../base/layout.ts';
import { isObj, str } from '../../../base/values.ts';
import { clipCount } from '../../commands/clipboard.ts';
import type { OrvelHooks } from '../../contract.ts';
import type { MenuRow } from '../../menu-rows.ts';
import { editable, itemById, shapeRes } from '../../selection.ts';
import { type Editor, sidePanel } from '../../state.ts';
import { describe, type MenuDescriptor, menuModel, type Verdict } from './model.ts';

/** The selection; in a read-only view, the part that was pressed. */
export function subjectIds(editor: Editor): string[] {
  if (editable(editor)) return editor.S.sel;
  return editor.x.ctxId ? [editor.x.ctxId] : [];
}

/** The subject, when it is exactly one placement. */
export function subjectItem(editor: Editor): Placement | null {
  const ids = subjectIds(editor);
  return (ids.length === 1 && itemById(editor, ids[0])) || null;
}

export function describeSubject(editor: Editor): MenuDescriptor[] {
  return subjectIds(editor).flatMap(
    (id) => describe(itemById(editor, id) ?? shapeRes(editor, id), editor.S.moves) ?? [],
  );
}

/** The side panel that shows Properties and datasheets. Without one they open in windows. */
export const usableSide = (editor: Editor) => (editor.phone ? null : sidePanel(editor));

export function orvelHooks({ opts }: Editor): OrvelHooks | null {
  return typeof opts.orvel?.can === 'function' ? opts.orvel : null;
}

/** May the part be removed in Orvel; with null, may an item be added? Whatever the hook does, this answers. */
export function orvelGate(editor: Editor, pl: Placement | null): Verdict {
  try {
    const answer: unknown = orvelHooks(editor)?.can(pl);
    return isObj(answer) ? { ok: !!answer.ok, reason: str(answer.reason) } : { ok: !!answer, reason: '' };
  } catch {
    return { ok: false, reason: '' };
  }
}

export function menuEntries(editor: Editor): MenuRow[] {
  const { S, opts, T } = editor;
  const orvel = !!orvelHooks(editor);
  return menuModel(describeSubject(editor), {
    mode: editable(editor) ? 'edit' : 'view',
    T,
    clip: clipCount(),
    hidden: S.view?.hidden[S.tab],
    ds: !!(usableSide(editor) ? opts.datasheets : opts.datasheetsWin),
    orvel,
    orvelCan: ({ pl }) => orvelGate(editor, pl),
    orvelPanel: orvel ? orvelGate(editor, null) : null,
  });
}
