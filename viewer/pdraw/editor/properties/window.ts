// The Properties in a window of their own, for when no side panel is shown; in the app that is a bottom sheet. A part's
// are read-only. Those of shapes can be edited there, since nothing else lets a text be typed.
import { ltr } from '../../../kit/texts.ts';
import type { Placement } from '../../base/layout.ts';
import { labelOf } from '../../moves/application.ts';
import { editable, itemById } from '../selection.ts';
import { type Editor, sidePanel } from '../state.ts';
import {
  focusTextField,
  leaveField,
  listenToBlock,
  onlySelected,
  paintBlock,
  selectionKey,
} from './block.ts';
import { shapeTitle } from './shape.ts';
import { commitText } from './shape-edits.ts';

function titleOf(editor: Editor, it: Placement | null): string {
  const { S, T } = editor;
  const { shape } = onlySelected(editor);
  let name = T('%1 items selected', S.sel.length);
  if (it) name = ltr(labelOf(it));
  else if (shape) {
    const [title, number] = shapeTitle(shape);
    name = T(title, ltr(number));
  }
  return `${T('Properties')} — ${name}`;
}

export function closePropertiesWindow(editor: Editor): void {
  const open = editor.x.propsWin;
  if (!open) return;
  leaveField(editor, open.root);
  open.win.close();
}

/** Follows the drawing, and closes when what it was opened for is no longer selected or no longer there. */
export function paintPropertiesWindow(editor: Editor): void {
  const open = editor.x.propsWin;
  if (!open) return;
  const it = open.pid === null ? undefined : itemById(editor, open.pid);
  if (open.openedFor !== selectionKey(editor) || (open.pid !== null && !it)) closePropertiesWindow(editor);
  else paintBlock(editor, open.root, it);
}

function onClosed(editor: Editor): void {
  editor.x.propsWin = null;
  commitText(editor);
}

/** Of this part; with null, of the selected shape or of the several selected elements. */
export function openPropertiesWindow(editor: Editor, it: Placement | null): void {
  const { S, host, x } = editor;
  closePropertiesWindow(editor);
  if (!host.docWindow || !(it || (editable(editor) && S.sel.length))) return;
  const win = host.docWindow({
    icon: 'panelboard',
    title: titleOf(editor, it),
    width: 360,
    height: 480,
    body: '<div class="varo-orvel-pdraw pde-propwin"></div>',
    onClose: () => onClosed(editor),
  });
  const root = win.body.querySelector<HTMLElement>('.pde-propwin')!;
  win.el.classList.add('varo-orvel-pdraw-win');
  win.el.addEventListener('keydown', ({ key, isComposing }) => {
    if (key === 'Escape' && !isComposing) closePropertiesWindow(editor);
  });
  x.propsWin = { win, root, pid: it?.pid ?? null, openedFor: selectionKey(editor) };
  listenToBlock(editor, root);
  paintPropertiesWindow(editor);
  focusTextField(root);
}

function focusFirstField(side: HTMLElement): void {
  const block = side.querySelector('.pde-props');
  const first = (selector: string) => block?.querySelector<HTMLElement>(selector);
  block?.scrollIntoView({ block: 'start' });
  (first(':is(input:not([type="checkbox"]), select, textarea):enabled') ?? first('button'))?.focus();
}

/** The command "Properties": about this part, or with null about the selected shape or elements. */
export function showProperties(editor: Editor, it: Placement | null): void {
  const side = editor.phone ? null : sidePanel(editor);
  const { propsFocus } = editor.opts;
  if (!side) return void openPropertiesWindow(editor, it);
  try {
    if (it && propsFocus) return void propsFocus(it);
  } catch {
    // The editor does it itself.
  }
  focusFirstField(side);
}
