// The block editor: the window in which the symbol library and the stored drawing rules are edited.
import { fitWin } from '../base/fit-window.ts';
import type { DocWindow, Host } from '../base/host.ts';
import { mkT } from '../base/texts.ts';
import { listenToControls, onKey } from './input.ts';
import { load } from './library.ts';
import { paintCanvas } from './painting.ts';
import { listenToPointer } from './pointer.ts';
import { type BlockEditor, type BlockEditorState, freshState } from './state.ts';
import { firstTestSize } from './test-view.ts';

export function blockEditor(
  host: Host,
  opts?: Pick<BlockEditor, 'onSaved'>,
): { win: DocWindow; state: BlockEditorState } {
  const T = mkT(host);
  const win = host.docWindow({
    icon: 'edit',
    title: T('Block editor'),
    width: Math.round(Math.min(1320, 0.94 * innerWidth)),
    height: Math.round(Math.min(880, 0.9 * innerHeight)),
    body: '<div class="pdb-root"></div>',
    footer: '<div class="pdr-foot pdb-foot"></div>',
    onClose: stopListening,
  });
  fitWin(win);
  const editor: BlockEditor = {
    host,
    T,
    win,
    state: freshState(),
    onSaved: opts?.onSaved,
    drag: null,
    writing: false,
    lost: null,
    testSize: firstTestSize(null),
    rulesTab: null,
    rulesSent: null,
  };

  let frame = 0;
  const sizes = new ResizeObserver(() => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => editor.drag || paintCanvas(editor));
  });
  function hearKey(event: KeyboardEvent) {
    if (win.el.isConnected) onKey(editor, event);
    else stopListening();
  }
  function stopListening() {
    sizes.disconnect();
    document.removeEventListener('keydown', hearKey, true);
  }
  sizes.observe(win.body);
  document.addEventListener('keydown', hearKey, true);
  listenToControls(editor);
  listenToPointer(editor);

  void load(editor);
  return { win, state: editor.state };
}
