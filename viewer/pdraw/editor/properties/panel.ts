// The side panel, and keeping the Properties up to date there and in their window.
import { type Editor, guarded, sidePanel } from '../state.ts';
import { focusTextField, keepTyped, leaveField, listenToBlock, paintBlock } from './block.ts';
import { commitText, dropTyping } from './shape-edits.ts';
import { closePropertiesWindow, openPropertiesWindow, paintPropertiesWindow } from './window.ts';

const part = (side: HTMLElement | null | undefined, name: 'top' | 'block') =>
  side?.querySelector<HTMLElement>(`.pde-side-${name}`);

/** The window's own head stands above the Properties. */
function buildSide(editor: Editor): void {
  const side = editor.els?.side;
  if (!side) return;
  side.innerHTML = '<div class="pde-side-top"></div><div class="pde-side-block"></div>';
  listenToBlock(editor, part(side, 'block')!);
}

export function paintProps(editor: Editor): void {
  paintPropertiesWindow(editor);
  const side = sidePanel(editor);
  const [top, block] = [part(side, 'top'), part(side, 'block')];
  if (!top || !block) return;
  guarded(() => (top.innerHTML = editor.opts.sideTop?.() ?? ''));
  paintBlock(editor, block);
}

function editText(editor: Editor): void {
  const side = sidePanel(editor);
  if (side) focusTextField(side);
  else openPropertiesWindow(editor, null);
}

const blocks = ({ x, els }: Editor) => [x.propsWin?.root, part(els?.side, 'block')];

/** Before a press elsewhere selects another element, undoes or saves, the field in use is left. */
function onPressAnywhere(editor: Editor, { target }: Event): void {
  for (const root of blocks(editor))
    if (root?.contains(document.activeElement) && !root.contains(target as Node)) leaveField(editor, root);
}

export function connectProperties(editor: Editor): void {
  const { events, life } = editor;
  const paint = () => paintProps(editor);
  events.on('attached', () => buildSide(editor));
  // After a load or another step, the document from before the typing is no longer the one to go back to.
  for (const event of ['loaded', 'changed'] as const) events.on(event, () => void dropTyping(editor));
  for (const event of ['loaded', 'destroyed'] as const) events.on(event, () => closePropertiesWindow(editor));
  events.on('selected', () => commitText(editor));
  for (const event of ['changed', 'refreshed', 'selected'] as const) events.on(event, paint);
  events.on('hiding', () => {
    for (const root of blocks(editor)) keepTyped(editor, root);
  });
  events.on('editText', () => editText(editor));
  // A wider screen may show the side panel, which is not painted while it is hidden.
  window.addEventListener('resize', paint, { signal: life.signal });
  document.addEventListener('pointerdown', (event) => onPressAnywhere(editor, event), {
    capture: true,
    signal: life.signal,
  });
}
