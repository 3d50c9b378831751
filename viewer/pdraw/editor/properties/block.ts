// The Properties block, which the side panel and the Properties window both hold: its content for the selection, and
// what its fields and buttons do.
import { html, keyed, render, type TemplateResult } from '../../../kit/markup.ts';
import { letRepeat } from '../../../kit/second-taps.ts';
import type { Placement } from '../../base/layout.ts';
import { directionOf } from '../../base/texts.ts';
import { own } from '../../base/values.ts';
import { dropOrphan } from '../../moves/operations.ts';
import { alignSel } from '../commands/alignment.ts';
import { duplicate } from '../commands/clipboard.ts';
import { editView } from '../commands/elements.ts';
import { setLockSel } from '../commands/locks.ts';
import { reorder } from '../commands/order.ts';
import { deleteSel, hideSel, showAll, showItem } from '../commands/removal.ts';
import { setStyleOn } from '../commands/style.ts';
import { rotateSel } from '../commands/transform.ts';
import { editable, itemById, shapeRes } from '../selection.ts';
import { type Editor, guarded } from '../state.ts';
import { hintText } from '../tools.ts';
import { type Control, controlValue, type FieldValue, focusedControl, revert } from './fields.ts';
import { propsMulti } from './multi-selection.ts';
import { propsNone } from './overview.ts';
import { propsItem } from './part.ts';
import { setItemField } from './part-edits.ts';
import { note } from './rows.ts';
import { propsShape } from './shape.ts';
import { commitText, setShapeField, typeText } from './shape-edits.ts';

/** The placement or the shape, when exactly one element is selected. */
export function onlySelected(editor: Editor) {
  const { sel } = editor.S;
  return sel.length === 1 ? { it: itemById(editor, sel[0]), shape: shapeRes(editor, sel[0]) } : {};
}

export function selectionContent(editor: Editor): TemplateResult {
  if (!editable(editor)) return note(hintText(editor));
  const { it, shape } = onlySelected(editor);
  if (it) return propsItem(editor, it);
  if (shape) return propsShape(editor, shape);
  return editor.S.sel.length > 1 ? propsMulti(editor) : propsNone(editor);
}

/** The open tab and what is selected on it, as one text. */
export const selectionKey = ({ S }: Editor) => JSON.stringify([S.tab, S.sel]);

/** Paints the selection's Properties, or those of the given part read-only. Another selection gets new fields. */
export function paintBlock(editor: Editor, root: HTMLElement, readOnly?: Placement): void {
  const { T, host, opts } = editor;
  const content = readOnly ? propsItem(editor, readOnly, true) : selectionContent(editor);
  const block = html`<div class="pde-props" data-for=${selectionKey(editor)} dir=${directionOf(host)}><h2>${T('Properties')}</h2>${content}</div>`;
  render(keyed(selectionKey(editor), block), root);
  const it = readOnly ?? onlySelected(editor).it;
  const slot = root.querySelector<HTMLElement>('.pde-ds[data-ds]');
  if (it && slot) guarded(() => opts.datasheets?.(it, slot));
}

/** Of several selected elements only the shapes' style can be set. */
export function changeField(editor: Editor, key: string, value: FieldValue): void {
  if (!editable(editor)) return;
  const { it, shape } = onlySelected(editor);
  if (it) setItemField(editor, it, key, value);
  else if (shape) setShapeField(editor, shape, key, value);
  else if (key.startsWith('st:')) setStyleOn(editor, null, key.slice('st:'.length), value);
}

function dropEdits(editor: Editor, keys: string[]): void {
  editView(editor, 'drop', (moves) => {
    for (const skey of keys) dropOrphan(moves, skey);
  });
}

const reset = (action: string) => (editor: Editor) => {
  const { it } = onlySelected(editor);
  if (it) setItemField(editor, it, action);
};

/** By what stands in `data-pa` before the first colon. The rest is the argument. */
const ACTIONS: Record<string, (editor: Editor, argument: string) => unknown> = {
  st: (editor, argument) => changeField(editor, 'st:c', argument.slice('c:'.length)),
  show: showItem,
  showall: showAll,
  drop: (editor, skey) => dropEdits(editor, [skey]),
  dropall: (editor) => dropEdits(editor, editor.S.view?.orphans.map(({ skey }) => skey) ?? []),
  align: alignSel,
  rot90: (editor) => rotateSel(editor, 90),
  rotm90: (editor) => rotateSel(editor, -90),
  delete: deleteSel,
  hide: hideSel,
  front: (editor) => reorder(editor, true),
  back: (editor) => reorder(editor, false),
  dup: duplicate,
  lock: (editor) => setLockSel(editor, true),
  lockall: (editor) => setLockSel(editor, true),
  unlock: (editor) => setLockSel(editor, false),
  unlockall: (editor) => setLockSel(editor, false),
  'reset-size': reset('reset-size'),
  'reset-size-used': reset('reset-size-used'),
  'reset-pos': reset('reset-pos'),
  'reset-rot': reset('reset-rot'),
};

letRepeat('data-pa', 'rot90', 'rotm90');

export function runAction(editor: Editor, action: string): void {
  const [name, ...argument] = action.split(':');
  if (editable(editor)) own(ACTIONS, name)?.(editor, argument.join(':'));
}

/** Makes what was typed in the block count. A tap on a button or on the stage does not always take the focus away. */
export function leaveField(editor: Editor, root?: HTMLElement | null): void {
  focusedControl(root)?.blur();
  commitText(editor);
}

/**
 * The same without taking the focus away: whoever comes back types on. A number that was emptied to type another is not
 * typed yet, and would count as 0.
 */
export function keepTyped(editor: Editor, root?: HTMLElement | null): void {
  const control = focusedControl(root);
  const isEmptied = control?.type === 'number' && !control.value;
  if (control instanceof HTMLInputElement && !isEmptied && control.value !== control.defaultValue)
    control.dispatchEvent(new Event('change', { bubbles: true }));
  commitText(editor);
}

function onSideChange(editor: Editor, { target }: Event): void {
  const control = target as Control;
  const [key, value] = [control.dataset.f, controlValue(control)];
  // A field that is painted away in the middle of the typing may still report, when another element is selected.
  if (!key || control.closest<HTMLElement>('.pde-props')?.dataset.for !== selectionKey(editor)) return;
  commitText(editor);
  if (key === 'text') return;
  const { view } = editor.S;
  changeField(editor, key, value);
  // A change that was refused has painted nothing, and its control still shows it.
  if (view === editor.S.view) editor.events.emit('refreshed');
  revert(control);
}

function onSideInput(editor: Editor, { target }: Event): void {
  const control = target as Control;
  if (control.dataset.f === 'text' && editable(editor)) typeText(editor, control.value);
}

function onSideClick(editor: Editor, { target, currentTarget }: Event): void {
  const action = (target as Element).closest<HTMLElement>('button[data-pa]')?.dataset.pa;
  if (!action) return;
  leaveField(editor, currentTarget as HTMLElement);
  runAction(editor, action);
}

/** Once for each element that a block is painted into. */
export function listenToBlock(editor: Editor, root: HTMLElement): void {
  const options = { signal: editor.life.signal };
  root.addEventListener('change', (event) => onSideChange(editor, event), options);
  root.addEventListener('input', (event) => onSideInput(editor, event), options);
  root.addEventListener('click', (event) => onSideClick(editor, event), options);
  root.addEventListener('focusout', () => commitText(editor), options);
}

/**
 * Gives the text field the focus with its content selected. The tap that asked for it may still send its mouse events:
 * they must neither take the focus away nor press what now lies under the finger.
 */
export function focusTextField(root: HTMLElement): void {
  const field = root.querySelector<HTMLTextAreaElement>('[data-f="text"]');
  if (!field) return;
  field.focus({ preventScroll: true });
  field.select();
  field.scrollIntoView({ block: 'nearest' });
  const samePress = new AbortController();
  const options = { capture: true, signal: samePress.signal };
  const swallow = (event: Event) => {
    if (!event.isTrusted) return;
    event.preventDefault();
    event.stopPropagation();
  };
  for (const name of ['mousedown', 'click']) document.addEventListener(name, swallow, options);
  for (const name of ['pointerdown', 'keydown'])
    document.addEventListener(name, () => samePress.abort(), options);
}
