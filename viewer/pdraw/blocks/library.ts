// The symbol library on the server: loading it, choosing from it, and every write to it.
import { type ApiResult, type QuestionOptions, serverRead, serverWrite } from '../base/host.ts';
import { changeErrText, errText } from '../base/texts.ts';
import { int, isObj, str, yes } from '../base/values.ts';
import { flushSymbols } from '../drawing/loaders.ts';
import {
  buildTab,
  elementOf,
  paintAll,
  paintFailure,
  paintFoot,
  paintLoading,
  scrollToRegion,
} from './painting.ts';
import { duplicateOf, type EditedSymbol, findSent, newSymbol, readRecord, saveRequest } from './records.ts';
import { type BlockEditor, type LostWrite, openSym } from './state.ts';

/** Reads the list, the right and the rules. False when that failed, which has then been said. */
export async function readLibrary(editor: BlockEditor): Promise<boolean> {
  const { host, state } = editor;
  const answer = await serverRead(host, '/paneldraw/symbols', { with_deleted: 1 });
  if (answer.ok) {
    state.list = Array.isArray(answer.symbols) ? answer.symbols.filter(isObj).map(readRecord) : [];
    state.canEdit = yes(answer.can_edit);
    state.rules = answer.rules ?? {};
  } else if (state.dirty || editor.rulesTab) {
    // The error would take the place of work that is not saved.
    host.toast(errText(host, answer, 'error'), 'err');
  } else paintFailure(editor, errText(host, answer, 'error'), () => void load(editor));
  return answer.ok;
}

/** Brings the open symbol's entry into sight, and moves nothing but the list for it. */
export function revealEntry(editor: BlockEditor): void {
  const list = elementOf(editor, '.pdr-list');
  const entry = list?.querySelector('[aria-current="true"]')?.getBoundingClientRect();
  if (!list || !entry) return;
  const { left, right, top, bottom } = list.getBoundingClientRect();
  const beyond = (before: number, after: number) => Math.min(0, before) || Math.max(0, after);
  list.scrollBy(
    beyond(entry.left - left, entry.right - right),
    beyond(entry.top - top, entry.bottom - bottom),
  );
}

function show(editor: BlockEditor, symbol: EditedSymbol | undefined, unsaved = false): void {
  openSym(editor, symbol);
  editor.state.dirty = unsaved;
  buildTab(editor);
  revealEntry(editor);
}

export async function load(editor: BlockEditor): Promise<void> {
  paintLoading(editor);
  if (!(await readLibrary(editor))) return;
  editor.lost = null;
  show(editor, storedCopy(editor) ?? editor.state.list[0]);
}

export const storedCopy = ({ state }: BlockEditor, id = state.cur?.id) =>
  state.list.find((entry) => entry.id === id);

function ask(
  { host, T }: BlockEditor,
  title: string,
  question: string,
  onYes: () => void,
  options?: QuestionOptions,
) {
  host.confirm(T(question), onYes, { title: T(title), ...options });
}

/** Asks first when the action would lose changes. */
export function guard(editor: BlockEditor, action: () => void): void {
  if (editor.state.dirty) ask(editor, 'Unsaved changes', 'Discard the changes to this symbol?', action);
  else action();
}

/** Shows what the user asked for, also where the canvas was out of sight. */
function present(editor: BlockEditor, symbol: EditedSymbol | undefined, unsaved: boolean): void {
  show(editor, symbol, unsaved);
  scrollToRegion(editor, '.pdr-list');
}

export const chooseSymbol = (editor: BlockEditor, id: number) =>
  guard(editor, () => present(editor, storedCopy(editor, id), false));

export const startSymbol = (editor: BlockEditor) => guard(editor, () => present(editor, newSymbol(), true));

export function duplicateSymbol(editor: BlockEditor): void {
  if (editor.state.cur) present(editor, duplicateOf(editor.state.cur), true);
}

/** Runs one write at a time; the foot shows that it is on its way. */
export async function writeAlone(editor: BlockEditor, write: () => Promise<void>): Promise<void> {
  if (editor.writing) return;
  editor.writing = true;
  paintFoot(editor);
  try {
    await write();
  } finally {
    editor.writing = false;
    paintFoot(editor);
  }
}

/** Answers a test of whether the symbol is still as it is now, apart from its id and version. */
function watch(symbol: EditedSymbol): () => boolean {
  const content = () => JSON.stringify({ ...saveRequest(symbol), id: 0, ver: 0 });
  const before = content();
  return () => content() === before;
}

/**
 * After a write the library was read: opens what `pick` finds in it. What the user has done since the request stays: a
 * changed working copy only learns how it is stored now, and another symbol stays open.
 */
function showWritten(
  editor: BlockEditor,
  { symbol: written, unchanged }: LostWrite,
  pick: () => EditedSymbol | undefined,
): void {
  const { cur, dirty, draft, list } = editor.state;
  const stored = storedCopy(editor);
  const drawing = draft || editor.drag;
  if (cur === written && unchanged() && !drawing) show(editor, pick() ?? list[0]);
  // The same symbol, opened again from the list as it was before the write.
  else if (cur !== written && stored?.id === written.id && !dirty && !drawing) show(editor, stored);
  else {
    if (cur === written && stored) Object.assign(cur, { ver: stored.ver, deleted: stored.deleted });
    paintAll(editor);
  }
}

async function reload(editor: BlockEditor, write: LostWrite, pick: () => EditedSymbol | undefined) {
  if (editor.win.el.isConnected && (await readLibrary(editor))) showWritten(editor, write, pick);
}

/**
 * Shows from the library what became of a write without an answer. A save that is not found there may still be on its way,
 * and is looked for again before the next write. True when that can be sent: there is no such save, or none at all.
 */
async function settle(editor: BlockEditor): Promise<boolean> {
  const { host, T, lost } = editor;
  if (!lost) return true;
  const { symbol, sent } = lost;
  const before = JSON.stringify(storedCopy(editor, symbol.id));
  if (!editor.win.el.isConnected || !(await readLibrary(editor))) return false;
  const stored = sent ? findSent(editor.state.list, sent) : storedCopy(editor, symbol.id);
  if (sent && !stored) {
    paintAll(editor);
    return true;
  }
  editor.lost = null;
  if (sent && stored) {
    Object.assign(symbol, { id: stored.id, ver: stored.ver });
    host.toast(T('Symbol saved.'), 'ok');
  }
  showWritten(editor, lost, () => stored);
  if (sent || JSON.stringify(stored) !== before) editor.onSaved?.();
  return false;
}

/** Says why a write has failed. One without an answer may have been made, which the library tells. */
async function refused(editor: BlockEditor, answer: ApiResult<object>, write: LostWrite): Promise<void> {
  editor.host.toast(changeErrText(editor.host, answer, 'error'), 'err');
  if (!answer.noAnswer) return;
  flushSymbols();
  editor.lost = write;
  await settle(editor);
}

const firstWithKey = ({ state }: BlockEditor, key: string) => state.list.find((entry) => entry.key === key);

export function saveSym(editor: BlockEditor): Promise<void> {
  const { host, T, state } = editor;
  return writeAlone(editor, async () => {
    // What has changed since a save that was made all the same is saved too.
    if (!(await settle(editor)) && (editor.lost || !state.dirty)) return;
    const symbol = state.cur;
    if (!symbol) return;
    const write = { symbol, unchanged: watch(symbol), sent: saveRequest(symbol) };
    const answer = await serverWrite(host, '/paneldraw/symbol-save', write.sent);
    if (!answer.ok) return refused(editor, answer, write);
    editor.lost = null;
    symbol.id = int(answer.symbol?.id, symbol.id);
    // Should the reload fail, the next save must not look stale.
    symbol.ver++;
    if (state.cur === symbol && write.unchanged()) state.dirty = false;
    paintFoot(editor);
    flushSymbols();
    host.toast(T('Symbol saved.'), 'ok');
    editor.onSaved?.();
    await reload(
      editor,
      write,
      () => storedCopy(editor, symbol.id) ?? firstWithKey(editor, str(answer.symbol?.key)),
    );
  });
}

/**
 * Whether the symbol is stored as it was opened. If not, that is said, and it is shown as it is now unless that would lose
 * unsaved changes.
 */
async function isUpToDate(editor: BlockEditor, symbol: EditedSymbol): Promise<boolean> {
  const { host, T, state } = editor;
  if (!(await readLibrary(editor))) return false;
  const stored = storedCopy(editor, symbol.id);
  if (stored?.ver === symbol.ver) return true;
  host.toast(T('A colleague has changed this symbol meanwhile. Nothing was undone.'), 'err');
  if (state.cur === symbol && !state.dirty && !state.draft && !editor.drag)
    show(editor, stored ?? state.list[0]);
  else paintAll(editor);
  return false;
}

/**
 * A write to the open symbol as it is stored: a key that was typed since may be another symbol's. Afterwards the stored
 * symbol is shown, unless `keepsChanges` and the working copy has some that are not saved. With `sameVersion` nothing is
 * sent when somebody else has saved the symbol since it was opened.
 */
function changeStored(
  editor: BlockEditor,
  send: (stored: EditedSymbol) => Promise<ApiResult<object>>,
  { keepsChanges = false, sameVersion = false } = {},
): Promise<void> {
  return writeAlone(editor, async () => {
    if (!(await settle(editor))) return;
    const symbol = editor.state.cur;
    if (!symbol) return;
    const unchanged = keepsChanges && editor.state.dirty ? () => false : watch(symbol);
    const write = { symbol, unchanged };
    if (sameVersion && !(await isUpToDate(editor, symbol))) return;
    const stored = storedCopy(editor, symbol.id) ?? symbol;
    const answer = await send(stored);
    if (!answer.ok) return refused(editor, answer, write);
    flushSymbols();
    const reloaded = reload(editor, write, () => firstWithKey(editor, stored.key));
    editor.onSaved?.();
    await reloaded;
  });
}

const setDeleted = (editor: BlockEditor, restore: 0 | 1) =>
  changeStored(editor, ({ id }) => serverWrite(editor.host, '/paneldraw/symbol-delete', { id, restore }), {
    keepsChanges: true,
  });

export const restoreSymbol = (editor: BlockEditor) => setDeleted(editor, 1);

export function deleteSymbol(editor: BlockEditor): void {
  const question =
    'Delete this symbol? Drawings that use it fall back to the generic box until it is restored.';
  ask(editor, 'Delete', question, () => setDeleted(editor, 0), { danger: true });
}

export function undoLastSave(editor: BlockEditor): void {
  ask(editor, 'Undo last save', 'Put back the drawing from before the last save?', () =>
    changeStored(editor, ({ id }) => serverWrite(editor.host, '/paneldraw/symbol-reset', { undo: 1, id }), {
      sameVersion: true,
    }),
  );
}

export function resetToSeed(editor: BlockEditor): void {
  ask(editor, 'Reset to the original', 'Put this symbol back as it was in the original set?', () =>
    changeStored(editor, ({ key, brand }) =>
      serverWrite(editor.host, '/paneldraw/symbol-reset', { key, brand }),
    ),
  );
}
