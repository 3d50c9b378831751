// What the editor holds: its HTML, and whether the person has changed it.
import type { Editor } from 'hugerte';
import { setDirty } from '../../base/document.ts';
import { S } from '../../state.ts';

/** The editor's HTML for the converter. */
export function edHtml(): string {
  S.edTaken = S.ed?.getContent() ?? '';
  return S.edTaken;
}

/** After a save that no change has overtaken. */
export function edClean(): void {
  S.ed?.setDirty(false);
}

function changed(): void {
  S.edTaken = null;
  setDirty(true);
}

export function watchChanges(editor: Editor): void {
  // The editor reports typing again when it ends, as it does by the tap on Save: that is no new change.
  function changedIfDirty() {
    if (S.loadingEd || S.ed !== editor || !editor.isDirty()) return;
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
  editor.on('input change undo redo ExecCommand SetContent', () => {
    if (!S.loadingEd) setTimeout(changedIfDirty);
  });
}
