// What the editor holds: its HTML, and whether the person has changed it.
import type { Editor } from 'hugerte';
import { setDirty } from '../../base/document.ts';
import { S } from '../../state.ts';
import { withoutControls } from './converter-html.ts';

/** The editor's HTML for the converter. */
export function edHtml(): string {
  // To be compared with what the editor holds later.
  S.edTaken = S.ed?.getContent() ?? '';
  return withoutControls(S.edTaken);
}

/** After a save that no change has overtaken. */
export function edClean(): void {
  S.ed?.setDirty(false);
}

/** Live editing marks each block with its id, which also gets into what is copied from there. No file has them. */
export function hideBlockIds({ serializer }: Editor): void {
  serializer.addAttributeFilter('data-cid', (nodes, name) => {
    for (const node of nodes) node.attr(name, null);
  });
}

function changed(): void {
  S.edTaken = null;
  setDirty(true);
}

export function watchChanges(editor: Editor): void {
  function changedIfDirty() {
    if (S.loadingEd || S.ed !== editor) return;
    // In a live document others write too, and the session undoes: it knows what is the person's.
    if (!(S.co ? S.co.S.pending() : editor.isDirty())) return;
    // The editor reports typing again when it ends, as it does by the tap on Save: that is no new change.
    if (S.edTaken === null || S.edTaken !== editor.getContent()) changed();
  }

  editor.on('dirty', changedIfDirty);
  // A phone's keyboard changes the text before an undo step exists.
  editor.on('input paste cut', () => {
    if (!S.loadingEd && !editor.mode.isReadOnly()) changed();
  });
  editor.on('compositionend', () => {
    if (!S.loadingEd && !editor.mode.isReadOnly() && S.edTaken === null) changed();
  });
  editor.on('change undo redo ExecCommand SetContent ClearUndos', () => {
    if (!S.loadingEd) setTimeout(changedIfDirty);
  });
}
