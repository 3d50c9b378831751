// What each entry of the context menu runs, and the gateway through which a shortcut runs an entry.
import { int, own } from '../../../base/values.ts';
import { alignSel } from '../../commands/alignment.ts';
import { copySel, duplicate, paste } from '../../commands/clipboard.ts';
import { setLockSel } from '../../commands/locks.ts';
import { reorder } from '../../commands/order.ts';
import { deleteSel, hideSel, showAll, showItem } from '../../commands/removal.ts';
import { rememberAddPoint } from '../../commands/symbols.ts';
import { mirrorSel, resetItem, rotateSel, swap } from '../../commands/transform.ts';
import type { PressPoint } from '../../contract.ts';
import { isEntry, type MenuEntry } from '../../menu-rows.ts';
import { showProperties } from '../../properties/window.ts';
import { selectAll, selectedItems } from '../../selection.ts';
import { fitCam, zoom100 } from '../../stage/viewport.ts';
import { type Editor, guarded, toast } from '../../state.ts';
import { menuEntries, orvelGate, orvelHooks, subjectItem, usableSide } from './subject.ts';

const HIGHLIGHT_MS = 1300;
/**
 * Held weakly by element, so an entry does not keep a slot in memory once the panel has dropped
 * it.
 */
const highlightTimers = new WeakMap<Element, number>();

function highlight(slot: Element): void {
  slot.scrollIntoView({ block: 'nearest' });
  slot.classList.add('pde-hl');
  // A slot asked for again while still lit gets its full time: without this, the earlier timer
  // would take the class off too soon. On the first call it clears undefined, which does nothing.
  clearTimeout(highlightTimers.get(slot));
  highlightTimers.set(
    slot,
    window.setTimeout(() => slot.classList.remove('pde-hl'), HIGHLIGHT_MS),
  );
}

function showDatasheets(editor: Editor): void {
  const [item, side] = [subjectItem(editor), usableSide(editor)];
  if (!item) return;
  const slot = side?.querySelector('.pde-ds');
  if (slot) highlight(slot);
  // A read-only view leaves the side panel without a slot.
  else guarded(() => editor.opts.datasheetsWin?.(item));
}

/** The window asks the user, and makes the change. */
function removeInOrvel(editor: Editor, at: PressPoint | null): void {
  // Leaves out added symbols, parts that may not move and parts without a positive line_id, then
  // puts each one left to the gate. Two allowed parts and a logo with line_id 0 thus send two
  // parts; when none is left, the hook is not called.
  const parts = selectedItems(editor).filter(
    (pl) => !pl.added && pl.movable !== false && int(pl.line_id) > 0 && orvelGate(editor, pl).ok,
  );
  if (parts.length) guarded(() => orvelHooks(editor)?.remove?.(parts, at));
}

function addInOrvel(editor: Editor, at: PressPoint | null): void {
  // An addition has no part yet, so the gate is asked with null.
  if (orvelGate(editor, null).ok) guarded(() => orvelHooks(editor)?.add?.(at));
}

function pickSymbol(editor: Editor, at: PressPoint | null): void {
  const { S, opts } = editor;
  // `:enabled` keeps a disabled button from being pressed; without a window or such a button this
  // does nothing.
  const pressAddButton = () => S.win?.el.querySelector<HTMLElement>('[data-pd="add"]:enabled')?.click();
  // Handed over before the picking starts, because the press of the button carries no point.
  rememberAddPoint(editor, at);
  try {
    if (opts.addPicker) opts.addPicker(at);
    else pressAddButton();
  } catch {
    // Catches a picker that throws during the call; a promise that it returns and later rejects
    // does not come here.
    pressAddButton();
  }
}

/**
 * The menu of one part and that of several have different ids for locking, so lock and lockall run
 * the same call.
 */
const ACTIONS: Record<string, (editor: Editor, at: PressPoint | null) => unknown> = {
  props: (editor) => showProperties(editor, subjectItem(editor)),
  ds: showDatasheets,
  rot90: (editor) => rotateSel(editor, 90),
  rotm90: (editor) => rotateSel(editor, -90),
  mirx: (editor) => mirrorSel(editor, 'x'),
  miry: (editor) => mirrorSel(editor, 'y'),
  swap,
  front: (editor) => reorder(editor, true),
  back: (editor) => reorder(editor, false),
  reset: resetItem,
  lock: (editor) => setLockSel(editor, true),
  lockall: (editor) => setLockSel(editor, true),
  unlock: (editor) => setLockSel(editor, false),
  unlockall: (editor) => setLockSel(editor, false),
  copy: copySel,
  dup: duplicate,
  hide: hideSel,
  delete: deleteSel,
  orveldel: removeInOrvel,
  orveladd: addInOrvel,
  paste,
  addsym: pickSymbol,
  fit: fitCam,
  z100: zoom100,
  selall: selectAll,
  showall: showAll,
};

/** An unknown id does nothing. */
export function runAct(editor: Editor, id: string, at: PressPoint | null = null): void {
  // These ids carry their argument after the prefix: 'show:a' shows item 'a', and 'al:l' aligns
  // with 'l'.
  if (id.startsWith('show:')) showItem(editor, id.slice('show:'.length));
  else if (id.startsWith('al:')) alignSel(editor, id.slice('al:'.length));
  else own(ACTIONS, id)?.(editor, at);
}

export function tellWhyGreyed(editor: Editor, { reason }: MenuEntry): void {
  if (reason) toast(editor, reason, 'info');
}

/** Runs an entry only when the menu would offer it now. False when the menu has no such entry. */
export function shortcut(editor: Editor, id: string): boolean {
  const entries = menuEntries(editor)
    .filter(isEntry)
    .flatMap((row) => [row, ...(row.sub ?? []).filter(isEntry)]);
  // If an id occurs twice, the last one counts; a sub-menu's entries stand right after their
  // parent.
  const entry = entries.filter((row) => row.id === id).at(-1);
  if (entry?.enabled) runAct(editor, id);
  else if (entry) tellWhyGreyed(editor, entry);
  // True for a greyed entry too, so the caller can tell it from an id that the menu lacks.
  return !!entry;
}
