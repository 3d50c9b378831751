// The keys of a keyboard, on the cells and in the editor.
import { usedRange } from '../../model/cells.ts';
import { clearContents } from '../../model/commands/clearing.ts';
import { fillFromFirst } from '../../model/commands/fill.ts';
import { type Switch, toggleStyle } from '../../model/commands/formats.ts';
import { frozenCounts } from '../../model/moves.ts';
import { jump, type Spot } from '../../model/navigation.ts';
import { AXIS, rangeOf } from '../../model/ranges.ts';
import { activeRange, type Grid, lastRange, showSheet, type Typing } from '../state.ts';
import { attempt, focusCells, isCovered, isField, mayChange, perform, redo, undo } from './actions.ts';
import { dropOutline } from './clipboard.ts';
import { farther, firstShown, type Way, wholeLines, widened } from './next-selection.ts';
import { withNextAnchors } from './references.ts';
import { advance, choose, moveBy, moveTo, oneStep } from './selection-moves.ts';
import { cancelTyping, changeTyping, finishTyping, isPointing, startTyping, tellLost } from './typing.ts';

const ARROWS: Record<string, Way | undefined> = {
  ArrowUp: { d: 'r', by: -1 },
  ArrowDown: { d: 'r', by: 1 },
  ArrowLeft: { d: 'c', by: -1 },
  ArrowRight: { d: 'c', by: 1 },
};

const STYLE_KEYS: Record<string, Switch | undefined> = { 'Ctrl+B': 'bl', 'Ctrl+I': 'it', 'Ctrl+U': 'un' };

/** A keyboard on the screen is higher; less is the strip that a tablet shows for a real one. */
const LEAST_KEYBOARD_PX = 100;

export const isKeyboardUp = (): boolean => (window.__varoKbPx ?? 0) > LEAST_KEYBOARD_PX;

const hasControl = (event: KeyboardEvent) => (event.ctrlKey || event.metaKey) && !event.altKey;

/** "Ctrl+B", "Enter". With Ctrl, a letter of another script counts as the Latin one on the same key. */
function nameOf(event: KeyboardEvent): string {
  const { key, code } = event;
  if (!hasControl(event)) return key;
  const letter = /^[a-z]$/i.test(key) ? key.toUpperCase() : /^Key(.)$/.exec(code)?.[1];
  return `Ctrl+${letter || key}`;
}

/** Named keys are English words; one key of the Arabic layout writes two letters. */
const writes = (event: KeyboardEvent) => !hasControl(event) && !/^([A-Z]\w+)?$/.test(event.key);

function arrow(grid: Grid, way: Way, event: KeyboardEvent): void {
  const { book } = grid;
  const toEnd = (from: Spot) => {
    const to = jump(book, book.active, from, way.d, way.by);
    return to === from ? null : to;
  };
  moveBy(grid, way, hasControl(event) ? toEnd : oneStep(grid, way), event.shiftKey);
}

function page(grid: Grid, by: 1 | -1, event: KeyboardEvent): void {
  const { view, book } = grid;
  const way: Way = { d: event.altKey ? 'c' : 'r', by };
  const { width, height } = view.scrolledBox();
  const [first, last] = view.visibleRange()[AXIS[way.d]];
  let shown = 0;
  for (let line = first; line < last; line++) if (view.sizeOf(way.d, line) > 0) shown++;
  view.scrollBy(way.d === 'c' ? by * width : 0, way.d === 'r' ? by * height : 0);
  moveBy(grid, way, (from) => farther(book, from, way, Math.max(shown, 1)), event.shiftKey);
}

function nextSheet(grid: Grid, by: 1 | -1): void {
  const shown = grid.book.sheets().filter(({ hide }) => hide !== 1);
  const next = shown[shown.indexOf(grid.book.active) + by];
  if (next) showSheet(grid, next.index);
}

function home(grid: Grid, event: KeyboardEvent): void {
  const frozen = frozenCounts(grid.book.active.frozen);
  const r = hasControl(event) ? firstShown(grid.book, 'r', frozen.r) : grid.selection.active.r;
  grid.view.scrollBy(-Infinity, hasControl(event) ? -Infinity : 0);
  moveTo(grid, { r, c: firstShown(grid.book, 'c', hasControl(event) ? frozen.c : 0) }, event.shiftKey);
}

function end(grid: Grid, event: KeyboardEvent): void {
  const { row, column } = usedRange(grid.book.active);
  moveTo(grid, { r: hasControl(event) ? row[1] : grid.selection.active.r, c: column[1] }, event.shiftKey);
}

function selectLines(grid: Grid, d: 'r' | 'c'): void {
  const lines = wholeLines(grid.book.active, d, ...lastRange(grid)[AXIS[d]]);
  choose(grid, { ranges: [lines], active: grid.selection.active });
}

function askForMenu(grid: Grid): void {
  grid.view.reveal(activeRange(grid));
  const { left, top, width, height } = grid.view.clientBoxOf(activeRange(grid));
  grid.events.emit(
    'menuAsked',
    { x: left + width / 2, y: top + height },
    { kind: 'cell', ...grid.selection.active },
  );
}

const wayOf = ({ key, shiftKey }: KeyboardEvent): Way => ({
  d: key === 'Tab' ? 'c' : 'r',
  by: shiftKey ? -1 : 1,
});
const type = (grid: Grid, text?: string) => mayChange(grid) && startTyping(grid, text);
const style = (grid: Grid, event: KeyboardEvent) =>
  perform(grid, (target) => toggleStyle(target, STYLE_KEYS[nameOf(event)]!));

const ON_CELLS: Record<string, ((grid: Grid, event: KeyboardEvent) => unknown) | undefined> = {
  Enter: (grid, event) => advance(grid, wayOf(event)),
  Tab: (grid, event) => advance(grid, wayOf(event)),
  Home: home,
  'Ctrl+Home': home,
  End: end,
  'Ctrl+End': end,
  PageUp: (grid, event) => page(grid, -1, event),
  PageDown: (grid, event) => page(grid, 1, event),
  'Ctrl+PageUp': (grid) => nextSheet(grid, -1),
  'Ctrl+PageDown': (grid) => nextSheet(grid, 1),
  F2: (grid) => type(grid),
  Delete: (grid) => perform(grid, clearContents),
  // A tablet's keyboard has no Delete key.
  Backspace: (grid) => perform(grid, clearContents),
  Escape: dropOutline,
  ContextMenu: askForMenu,
  ' ': (grid, { shiftKey }) => (shiftKey ? selectLines(grid, 'r') : type(grid, ' ')),
  'Ctrl+ ': (grid) => selectLines(grid, 'c'),
  'Ctrl+A': (grid) => choose(grid, widened(grid.book.active, grid.selection)),
  'Ctrl+Z': (grid, { shiftKey }) => (shiftKey ? redo(grid) : undo(grid)),
  'Ctrl+Y': redo,
  'Ctrl+B': style,
  'Ctrl+I': style,
  'Ctrl+U': style,
  'Ctrl+D': (grid) => perform(grid, (target) => fillFromFirst(target, 'r')),
  'Ctrl+R': (grid) => perform(grid, (target) => fillFromFirst(target, 'c')),
  'Ctrl+F': (grid) => grid.events.emit('dialogAsked', 'find'),
  'Ctrl+H': (grid) => mayChange(grid) && grid.events.emit('dialogAsked', 'replace'),
};

const ERASES_OR_COMPOSES = ['Backspace', 'Delete', 'Dead', 'Process', 'Unidentified'];

/**
 * Who types on after his cell was deleted or moved must not write over the one that took its place. Enter and Tab would have ended
 * the typing, and so end this.
 */
function isForLostCell(grid: Grid, event: KeyboardEvent): boolean {
  if (!grid.typingLost) return false;
  const isTyping = writes(event) || ERASES_OR_COMPOSES.includes(event.key);
  grid.typingLost = isTyping;
  if (isTyping) tellLost();
  return isTyping || ['Enter', 'Tab'].includes(event.key);
}

/** Ctrl with C, X and V is left to the web view, which answers with its clipboard events. */
function onCellsKey(grid: Grid, event: KeyboardEvent): void {
  if (isForLostCell(grid, event)) {
    event.preventDefault();
    return;
  }
  const [way, handler] = [ARROWS[event.key], ON_CELLS[nameOf(event)]];
  if (way || handler || writes(event)) event.preventDefault();
  if (way) arrow(grid, way, event);
  else if (handler) handler(grid, event);
  else if (writes(event)) type(grid, event.key);
  // An accent or a composed text: the editor takes the focus in time to get it.
  else if (event.key === 'Dead' || event.key === 'Process') type(grid, '');
}

/** Opens the editor with all its text selected, so that typing replaces it. */
export function typeOver(grid: Grid): void {
  startTyping(grid);
  if (grid.typing) changeTyping(grid, { caret: [0, grid.typing.text.length], overwriting: true });
}

/** The editor goes along when the keyboard is on the screen, which would otherwise close. */
export function finishAndAdvance(grid: Grid, way: Way, onScreen: boolean): void {
  if (!finishTyping(grid)) return;
  advance(grid, way);
  if (onScreen) typeOver(grid);
}

/** These give the typed text to its cell, and then do what they do on the cells. */
const ENDS_TYPING = ['Ctrl+F', 'Ctrl+H', 'PageUp', 'PageDown'];

/** The whole cell takes the look, and the typing goes on. */
function styleTypedCell(grid: Grid, { sheet, r, c }: Typing, field: Switch): void {
  const { book } = grid;
  const target = { book, sheet: book.sheet(sheet)!, ranges: [rangeOf(r, c)] };
  attempt(() => book.apply(toggleStyle(target, field), 'person'));
  changeTyping(grid, {});
}

function anchorReference(grid: Grid, { text, caret }: Typing): void {
  const next = withNextAnchors(text, caret[1]);
  if (next) changeTyping(grid, { text: next.text, caret: [next.end, next.end] });
}

/** A key in the cell editor or the formula bar. Answers whether it was used. */
export function onEditorKey(grid: Grid, event: KeyboardEvent): boolean {
  const { typing } = grid;
  if (!typing || event.isComposing) return false;
  const [name, way] = [nameOf(event), ARROWS[event.key]];
  const { text, caret, overwriting } = typing;
  if (name === 'Escape') cancelTyping(grid);
  else if (name === 'F2') changeTyping(grid, { overwriting: !overwriting });
  else if (name === 'F4') anchorReference(grid, typing);
  else if (STYLE_KEYS[name]) styleTypedCell(grid, typing, STYLE_KEYS[name]);
  else if (ENDS_TYPING.includes(name)) void (finishTyping(grid) && ON_CELLS[name]!(grid, event));
  else if (name === 'Ctrl+Enter') finishTyping(grid, true);
  else if (name === 'Enter' && event.altKey)
    changeTyping(grid, {
      text: `${text.slice(0, caret[0])}\n${text.slice(caret[1])}`,
      caret: [caret[0] + 1, caret[0] + 1],
    });
  // Android's keyboard on the screen names no place for its keys.
  else if (name === 'Enter' || name === 'Tab')
    finishAndAdvance(grid, wayOf(event), isKeyboardUp() || event.code === '');
  else if (!way || !overwriting || event.code === '') return name === 'Ctrl+R';
  else if (isPointing(grid) || finishTyping(grid)) arrow(grid, way, event);
  return true;
}

export function connectKeys(grid: Grid): void {
  const { signal } = grid.life;
  const isOnButton = (target: EventTarget | null) => target instanceof HTMLButtonElement;
  const onKey = (event: KeyboardEvent) => {
    if (event.defaultPrevented) return;
    const popup = grid.popups.at(-1);
    if (event.key === 'Escape' && popup) popup.close();
    else if (isCovered(grid) || grid.typing) return;
    else if (isField(event.target)) {
      // In the find bar and the name box, too, these are not the web view's.
      if (['Ctrl+F', 'Ctrl+H'].includes(nameOf(event))) onCellsKey(grid, event);
    } else if (!isOnButton(event.target) || !['Enter', 'Tab', ' '].includes(event.key)) {
      if (!['Shift', 'Control', 'Alt', 'Meta'].includes(event.key)) focusCells(grid);
      onCellsKey(grid, event);
    }
  };
  // A button that was tapped does not keep the keys: Enter would press it again.
  const onClick = ({ detail }: MouseEvent) => {
    grid.typingLost = false;
    if (detail > 0 && isOnButton(document.activeElement) && !isCovered(grid)) focusCells(grid);
  };
  grid.view.scroller.tabIndex = 0;
  document.addEventListener('keydown', onKey, { signal });
  document.addEventListener('click', onClick, { signal });
}
