// The cell editor: a text field over the cell that is typed into. It shares its text with the formula bar's field.
import { t } from '../../../base/texts.ts';
import { cellOrFormat } from '../../model/line-formats.ts';
import { extentAt } from '../../model/merges.ts';
import type { Grid, Typing } from '../state.ts';
import { focusCells, isField } from './actions.ts';
import { isOwn, pasteFrom } from './clipboard.ts';
import { contentOf, copiedTable } from './clipboard-content.ts';
import { finishAndAdvance, onEditorKey } from './keys.ts';
import { rangesNamed } from './references.ts';
import { cancelTyping, changeTyping, finishTyping, isPointing } from './typing.ts';

/** A phone zooms the page in on a field with smaller letters. */
const LEAST_FONT_PX = 16;
/** The editor wraps its text rather than become narrower. */
const LEAST_ROOM_PX = 90;
const REFERENCE_COLOURS = ['#1a62c9', '#c4302b', '#7d3cb5', '#0b7f6b', '#b45f06', '#c2268a'];

const isOwnField = (target: EventTarget | null) =>
  target instanceof HTMLElement && target.matches('.typing-field');

/** Writes only what differs: setting a field's text would end a word that is being composed. */
export function showText(field: HTMLTextAreaElement, text: string, caret?: Typing['caret']): void {
  if (field.value !== text) field.value = text;
  field.dir = text.startsWith('=') ? 'ltr' : 'auto';
  if (
    caret &&
    document.activeElement === field &&
    (field.selectionStart !== caret[0] || field.selectionEnd !== caret[1])
  )
    field.setSelectionRange(...caret);
}

/** Cells that are pasted into a fresh editor go into the sheet: a phone may have no other way to paste from outside. */
function onPaste(grid: Grid, field: HTMLTextAreaElement, event: ClipboardEvent): void {
  const content = contentOf(event);
  const { text, html } = content;
  const isUntouched = grid.pointer === 'finger' && field.value === grid.typing?.original;
  const isAll =
    field.selectionEnd - field.selectionStart === field.value.length || (isUntouched && text.includes('\t'));
  const own = isOwn(grid, content);
  // A spreadsheet ends its last row with a line break, or also gives a table. Other lines are one cell's text.
  const isColumn = text.endsWith('\n') || own || /<table/i.test(html ?? '');
  const isRange = text.includes('\t') || (text.includes('\n') && isColumn);
  // The text of a single cell from another workbook may be rounded.
  if (!isAll || !(isRange || (!own && copiedTable(html)))) return;
  event.preventDefault();
  event.stopPropagation();
  cancelTyping(grid);
  pasteFrom(grid, content);
}

/** A field for the text that is being typed. */
export function typingField(grid: Grid, label: string): HTMLTextAreaElement {
  const field = Object.assign(document.createElement('textarea'), {
    className: 'typing-field',
    rows: 1,
    spellcheck: false,
    enterKeyHint: 'enter',
  });
  field.setAttribute('aria-label', label);
  const caret = (): Typing['caret'] => [field.selectionStart, field.selectionEnd];
  const readCaret = () => {
    const { typing } = grid;
    if (
      typing?.text === field.value &&
      document.activeElement === field &&
      String(caret()) !== String(typing.caret)
    )
      changeTyping(grid, { caret: caret(), mistake: typing.mistake });
  };
  field.addEventListener('input', () => changeTyping(grid, { text: field.value, caret: caret() }));
  field.addEventListener('keydown', (event) => {
    readCaret();
    if (onEditorKey(grid, event)) event.preventDefault();
  });
  // Some keyboards on the screen send their Enter as a line break only.
  field.addEventListener('beforeinput', (event) => {
    if (event.inputType !== 'insertLineBreak' && event.inputType !== 'insertParagraph') return;
    event.preventDefault();
    finishAndAdvance(grid, { d: 'r', by: 1 }, true);
  });
  field.addEventListener('click', () => {
    if (grid.typing?.overwriting) changeTyping(grid, { overwriting: false, caret: caret() });
  });
  field.addEventListener('paste', (event) => onPaste(grid, field, event));
  // The editor stays open while the person looks something up in another app.
  field.addEventListener('blur', ({ relatedTarget }) => {
    if (!isOwnField(relatedTarget) && document.hasFocus())
      queueMicrotask(() => isOwnField(document.activeElement) || finishTyping(grid));
  });
  document.addEventListener('selectionchange', readCaret, { signal: grid.life.signal });
  return field;
}

/** As large as its cell and its text, but inside the view. */
function sizeField({ view, book }: Grid, field: HTMLTextAreaElement, { r, c }: Typing): void {
  const { style } = field;
  const range = extentAt(book.active, r, c);
  const [cell, at, seen] = [view.extentOf(range), view.clientBoxOf(range), view.scrolledBox()];
  const look = cellOrFormat(book.active, r, c);
  style.font = view.fontOf(look);
  style.fontSize = `${Math.max(LEAST_FONT_PX, Number.parseFloat(style.fontSize) * view.zoom)}px`;
  Object.assign(style, { width: '0', height: '0', whiteSpace: 'pre' });
  const room = Math.min(seen.left + seen.width - at.left, view.scroller.clientWidth);
  const isWrapped = Number(look?.tb) === 2 && !field.value.startsWith('=');
  const wanted = Math.max(cell.width + 2, isWrapped ? LEAST_ROOM_PX : field.scrollWidth + LEAST_FONT_PX);
  const width = Math.min(wanted, Math.max(room, LEAST_ROOM_PX));
  Object.assign(style, { width: `${width}px`, whiteSpace: '' });
  style.left = `${Math.max(Math.min(0, room - width), Math.min(0, cell.width - width)) - 1}px`;
  const most = Math.max(seen.top + seen.height - Math.min(at.top, seen.top), 2 * LEAST_FONT_PX);
  style.height = `${Math.min(Math.max(cell.height + 2, field.scrollHeight), most)}px`;
}

/** Scrolls the cell into sight, and with it as much of the editor as there is room for. */
function reveal(grid: Grid, field: HTMLTextAreaElement, typing: Typing): void {
  const { view, book } = grid;
  view.reveal(extentAt(book.active, typing.r, typing.c));
  sizeField(grid, field, typing);
  const [seen, { top, bottom }] = [view.scrolledBox(), field.getBoundingClientRect()];
  const hidden = Math.min(bottom - seen.top - seen.height, top - seen.top);
  if (hidden > 0) view.scrollBy(0, hidden);
}

function connectCellField(grid: Grid): void {
  const { view, events, root } = grid;
  const pin = view.pin();
  const field = typingField(grid, t('Cell'));
  let shown: Typing | null = null;
  let room = '';
  pin.element.append(field);
  pin.element.hidden = true;

  // Out of sight it keeps the focus, and so the keyboard.
  const hideCovered = () =>
    field.classList.toggle('away', pin.isCovered || grid.typing?.sheet !== grid.shown);

  function place(revealing: boolean): void {
    const { typing } = grid;
    if (!typing) return;
    if (typing.sheet === grid.shown) {
      pin.moveTo(typing.r, typing.c);
      const { height } = field.style;
      sizeField(grid, field, typing);
      // It also grows when the font for a typed letter arrives.
      if ((revealing || field.style.height !== height) && !typing.pointed) reveal(grid, field, typing);
    }
    hideCovered();
  }

  function closeUnlessReopened(): void {
    if (grid.typing) return;
    if (isOwnField(document.activeElement)) focusCells(grid);
    pin.element.hidden = true;
    root.classList.remove('typing', 'typing-formula');
  }

  events.on('typed', () => {
    const [before, { typing }] = [shown, grid];
    shown = typing;
    // Enter may open it on the next cell at once, and the keyboard must not go in between.
    if (!typing) return queueMicrotask(closeUnlessReopened);
    pin.element.hidden = false;
    root.classList.add('typing');
    root.classList.toggle('typing-formula', typing.text.startsWith('='));
    showText(field, typing.text);
    place(before?.text !== typing.text);
    if (!isOwnField(document.activeElement)) field.focus({ preventScroll: true });
    showText(field, typing.text, typing.caret);
  });
  events.on('sheetShown', () => {
    // Somebody has removed the sheet: the editor closes when that change is told.
    if (grid.typing && !grid.book.sheet(grid.typing.sheet)) return;
    if (!isPointing(grid)) return void finishTyping(grid);
    // The web view scrolls to the caret at every letter, also to that of a field on another sheet.
    root.querySelector<HTMLElement>('.formula .typing-field')!.focus({ preventScroll: true });
    changeTyping(grid, {});
  });
  view.events.on('scrolled', hideCovered);
  view.events.on('laidOut', () => {
    const { width, height } = view.scrolledBox();
    const isResized = room !== `${width} ${height}`;
    room = `${width} ${height}`;
    if (grid.typing) queueMicrotask(() => place(isResized));
  });
}

/** Frames the cells that the typed formula reads. The range that is being pointed at has the selection's handles. */
function connectReferences(grid: Grid): void {
  const { view, book } = grid;
  const frames = REFERENCE_COLOURS.map((colour) => {
    const frame = view.outline('cells-framed');
    frame.setColour(colour);
    return frame;
  });
  let wasPointed = false;
  grid.events.on('typed', () => {
    const { typing } = grid;
    const ranges = typing?.text.startsWith('=') ? rangesNamed(typing.text, book.active, typing.sheet) : [];
    for (const [i, frame] of frames.entries()) frame.show(ranges[i] ?? null);
    if (typing?.pointed || wasPointed) view.showSelection(typing?.pointed?.selection ?? grid.selection);
    wasPointed = !!typing?.pointed;
  });
}

/** A press on anything else first gives the text to its cell, and does nothing when the cell refuses it. */
function connectLeaving(grid: Grid): void {
  const options = { capture: true, signal: grid.life.signal };
  const isOutside = ({ target }: Event) =>
    !!grid.typing && target instanceof Element && !target.closest('.cells, .formula');
  // The focus stays until the click, so that nothing moves under the finger.
  document.addEventListener(
    'mousedown',
    (event) => isOutside(event) && !isField(event.target) && event.preventDefault(),
    options,
  );
  document.addEventListener(
    'click',
    (event) => {
      if (!isOutside(event)) return;
      const isForReference = isPointing(grid) && (event.target as Element).closest('.sheet-tabs');
      if (isForReference || finishTyping(grid)) return;
      event.preventDefault();
      event.stopPropagation();
    },
    options,
  );
}

export function connectEditor(grid: Grid): void {
  connectCellField(grid);
  connectReferences(grid);
  connectLeaving(grid);
}
