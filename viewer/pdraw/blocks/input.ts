// The block editor's commands, fields and keys, each as a table.
import { letRepeat } from '../../kit/second-taps.ts';
import { int, num, own } from '../base/values.ts';
import {
  chooseTool,
  deleteShape,
  dropDraft,
  duplicateShape,
  finishPoly,
  importFile,
  nudgeShape,
  reorderShape,
  setZoom,
} from './edits.ts';
import {
  chooseSymbol,
  deleteSymbol,
  duplicateSymbol,
  guard,
  resetToSeed,
  restoreSymbol,
  revealEntry,
  saveSym,
  startSymbol,
  storedCopy,
  undoLastSave,
} from './library.ts';
import { buildTab, indented, paintFields, paintList, paintTest, showChange } from './painting.ts';
import { setSymbolField } from './records.ts';
import { resetRules, saveRules, typeRules, validateRules } from './rules-editor.ts';
import { setShapeField } from './shapes.ts';
import { type BlockEditor, type BlockEditorState, openSym, selectedPrim, type Tool } from './state.ts';

/**
 * Zooming multiplies, so a step in and a step out cancel: 1 becomes 1.25 and then 1 again. Where
 * `setZoom` clamps to a limit, they do not.
 */
const ZOOM_STEP = 1.25;

/** Millimetres that an arrow key moves a shape with Shift. */
const LONG_NUDGE = 5;

/**
 * The switch happens inside the callback given to `guard`, so neither the tab nor the symbol
 * changes until that is called.
 */
function switchTab(editor: BlockEditor, tab: BlockEditorState['tab']): void {
  const { state } = editor;
  if (tab === state.tab) return;
  guard(editor, () => {
    // Unsaved changes are left behind by opening the stored copy, or the first symbol of the list
    // where there is none.
    if (state.dirty) openSym(editor, storedCopy(editor) ?? state.list[0]);
    state.tab = tab;
    // Holds a value on the rules tab only. `importFile` relies on this: it drops a file whose text
    // arrives while `rulesTab` is set.
    editor.rulesTab =
      tab === 'rules' ? { text: indented(state.rules), from: state.rules, message: null } : null;
    buildTab(editor);
    revealEntry(editor);
  });
}

/** By `data-pb`; what follows a colon there is the argument. */
const COMMANDS: Record<string, (editor: BlockEditor, argument: string) => unknown> = {
  tab: (editor, tab) => switchTab(editor, tab as BlockEditorState['tab']),
  // From `open:12` the argument arrives as the text "12", which `int` makes a number.
  open: (editor, id) => chooseSymbol(editor, int(id)),
  tool: (editor, tool) => chooseTool(editor, tool as Tool),
  zout: (editor) => setZoom(editor, editor.state.zoom / ZOOM_STEP),
  fit: (editor) => setZoom(editor, 1),
  zin: (editor) => setZoom(editor, editor.state.zoom * ZOOM_STEP),
  fwd: (editor) => reorderShape(editor, 1),
  back: (editor) => reorderShape(editor, -1),
  dupp: duplicateShape,
  delp: deleteShape,
  new: startSymbol,
  dup: duplicateSymbol,
  restore: restoreSymbol,
  del: deleteSymbol,
  undo: undoLastSave,
  seed: resetToSeed,
  save: saveSym,
  rvalid: validateRules,
  rreset: resetRules,
  rsave: saveRules,
};

// Each further press of these goes one step further: zooming in twice from 1 gives 1.5625.
letRepeat('data-pb', 'zin', 'zout', 'fwd', 'back');

/** By the first half of `data-field`; the second is the name. */
const FIELDS: Record<string, (editor: BlockEditor, name: string, control: HTMLInputElement) => void> = {
  // The name in `data-field` is used as the key in the state, so the two must match.
  find(editor, name, { value }) {
    Object.assign(editor.state, { [name]: value });
    paintList(editor);
  },
  // The arrow keys use this as their step. A text that does not begin with a number counts as 1.
  canvas({ state }, _, { value }) {
    state.snap = num(value, 1);
  },
  test(editor, side, { value }) {
    Object.assign(editor.testSize, { [side]: value });
    paintTest(editor);
  },
  symbol(editor, name, { value }) {
    if (!editor.state.cur) return;
    setSymbolField(editor.state.cur, name, value);
    showChange(editor);
  },
  // A checkbox has the same `value` whether ticked or not, so `checked` is passed for it instead.
  shape(editor, name, { type, value, checked }) {
    const prim = selectedPrim(editor.state);
    if (!prim) return;
    setShapeField(prim, name, type === 'checkbox' ? checked : value);
    showChange(editor);
    // After a colour the fields are repainted at once. For the others this waits for `change`, so
    // that a half-typed number is not replaced.
    if (type === 'color') paintFields(editor);
  },
  rules: (editor, _, { value }) => typeRules(editor, value),
};

/**
 * The listeners sit on the window's element and find the control from the event's target, so
 * controls that are painted later need none of their own.
 */
export function listenToControls(editor: BlockEditor): void {
  const { el } = editor.win;
  el.addEventListener('click', ({ target }) => {
    // `closest` finds the button when the press lands on its icon, and `:enabled` passes over a
    // greyed one.
    const button = (target as Element).closest<HTMLElement>('[data-pb]:enabled');
    const [command, argument] = button?.dataset.pb?.split(':') ?? [''];
    // `own` keeps a name such as "constructor" from reaching an inherited function.
    own(COMMANDS, command)?.(editor, argument);
  });
  el.addEventListener('input', ({ target }) => {
    const control = target as HTMLInputElement;
    const [owner, name] = control.dataset.field?.split('.') ?? [''];
    own(FIELDS, owner)?.(editor, name, control);
  });
  el.addEventListener('change', ({ target }) => {
    const control = target as HTMLInputElement;
    // Only a file input with a chosen file goes this way; other controls have no `files` and go on
    // to the repaint.
    const file = control.files?.[0];
    if (file) {
      void importFile(editor, file);
      // The same file can then be chosen again.
      control.value = '';
    }
    // Typing has ended: a number that was not taken gives way to the one that holds.
    else paintFields(editor);
  });
}

const ARROWS: Record<string, [dx: number, dy: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** What a key does now, if anything. */
function actionOf(editor: BlockEditor, { key, shiftKey }: KeyboardEvent): (() => void) | null {
  const { state } = editor;
  // The draft's keys come before the check for a selected shape, since a draft is not yet one of
  // the symbol's primitives.
  if (key === 'Enter' && state.draft?.t === 'poly') return () => finishPoly(editor);
  if (key === 'Escape' && state.draft) return () => dropDraft(editor);
  if (!state.canEdit || !selectedPrim(state)) return null;
  if (key === 'Delete' || key === 'Backspace') return () => deleteShape(editor);
  const arrow = own(ARROWS, key);
  // With a snap of 0.5 the left arrow moves a shape by −0.5, and with Shift by −5 whatever the
  // snap.
  const step = shiftKey ? LONG_NUDGE : state.snap;
  return arrow ? () => nudgeShape(editor, arrow[0] * step, arrow[1] * step) : null;
}

/** Hears every key of the page, and keeps those that it acts on from the windows below. */
export function onKey(editor: BlockEditor, event: KeyboardEvent): void {
  const { state, win } = editor;
  const focus = document.activeElement ?? document.body;
  const ours = focus === document.body || win.el.contains(focus);
  // A key pressed in a field belongs to that field: otherwise Backspace in a name would delete the
  // selected shape.
  if (state.tab !== 'symbols' || !state.cur || !ours || focus.matches('input, textarea, select')) return;
  const action = actionOf(editor, event);
  // A key without an action passes on untouched, so it still works for the browser and for other
  // listeners.
  if (!action) return;
  event.preventDefault();
  event.stopPropagation();
  action();
}
