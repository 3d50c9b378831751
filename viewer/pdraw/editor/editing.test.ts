import { afterEach, expect, test, vi } from 'vitest';
import { drawPanel, placed } from '../../../devapp/testing/drawing.ts';
import { editorOn } from '../../../devapp/testing/drawing-editor.ts';
import { clone, r2 } from '../base/values.ts';
import { storeChoices } from '../drawing/compute.ts';
import { partKeys } from '../moves/changed-panel.ts';
import type { MovesDocument } from '../moves/document.ts';
import { draftKey, saved, writeDraft } from './autosave.ts';
import {
  counts,
  documentText,
  edit,
  openHistory,
  pushStep,
  redo,
  refresh,
  resetMoves,
  restoreDocument,
  undo,
} from './editing.ts';
import { freshHistory, pushUndo } from './history.ts';
import { loadPreferences } from './preferences.ts';
import { curView, itemById, moveOne, select } from './selection.ts';
import type { Editor } from './state.ts';

const breakerOf = (editor: Editor) => curView(editor)!.items.find(({ pk }) => pk)!;
const shift = (editor: Editor, dx = 10) =>
  edit(editor, 'move', (moves) => moveOne(editor, moves, breakerOf(editor).pid, [dx, 0]));

function useStorage(values: Record<string, string> = {}) {
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => values[key] ?? null,
    setItem: (key: string, text: string) => (values[key] = text),
    removeItem: (key: string) => delete values[key],
  });
  return values;
}

afterEach(() => void vi.unstubAllGlobals());

test('an edit is one step that is drawn and reported, and a new one ends what could be redone', () => {
  const { editor, S, changes } = editorOn();
  const [loaded, { pid, x }] = [documentText(editor), breakerOf(editor)];
  expect(shift(editor)).toBe(true);
  expect([itemById(editor, pid)!.x, S.dirty]).toEqual([x + 10, true]);
  expect([undo(editor), undo(editor), documentText(editor)]).toEqual([true, false, loaded]);
  expect([redo(editor), redo(editor), itemById(editor, pid)!.x]).toEqual([true, false, x + 10]);
  undo(editor);
  shift(editor, 5);
  expect(counts(editor)).toEqual({ undo: 1, redo: 0 });
  expect(changes).toEqual(['move', 'undo', 'redo', 'undo', 'move']);
});

test('an edit that changes nothing, refuses, throws or passes the limit leaves no trace', () => {
  const { editor, S, changes, toasts } = editorOn();
  const loaded = documentText(editor);
  const fill = (count: number) =>
    edit(editor, 'props', ({ items }) => {
      for (let i = 0; i < count; i++) items[`gone${i}`] = { dx: 1 };
    });
  expect(shift(editor, 0)).toBe(false);
  expect(edit(editor, 'hide', ({ removed }) => removed.push('a') < 0)).toBe(false);
  expect(() => edit(editor, 'hide', ({ removed }) => JSON.parse(`{${removed.push('a')}`))).toThrow();
  expect(fill(2001)).toBe(false);
  expect([documentText(editor), S.dirty, changes, counts(editor).undo]).toEqual([loaded, false, [], 0]);
  expect(toasts).toEqual([['Too many edits (2,000 at most).', 'err']]);
  expect(fill(2000)).toBe(true);
});

test('the history keeps 100 steps and 8 MB, but always the newest step', () => {
  const history = freshHistory();
  for (let step = 0; step <= 100; step++) pushUndo(history, String(step));
  expect([history.past.length, history.past[0].m]).toEqual([100, '1']);
  pushUndo(history, 'x'.repeat(4_000_001));
  expect([history.past.length, history.bytes]).toEqual([1, 8_000_002]);
});

test("the window's step shows its note at every undo, and takes vanished parts out of the selection", () => {
  const { editor, S, toasts, changes } = editorOn();
  const [before, { pid, skey }] = [documentText(editor), breakerOf(editor)];
  expect(pushStep(editor, before, 'orvel')).toBe(false);
  select(editor, [pid, 'nobody']);
  expect(S.sel).toEqual([pid]);
  S.moves.removed.push(skey!);
  expect(pushStep(editor, before, '', 'It stays')).toBe(true);
  expect([S.sel, changes.at(-1)]).toEqual([[], 'external']);
  for (const travel of [undo, redo, undo]) travel(editor);
  expect(toasts).toEqual(Array(2).fill(['It stays', 'info']));
});

test("when a feeder's size changes, its offset stays and its dimension follows", () => {
  const { editor, S } = editorOn();
  const { pid, skey, line_id, w, h } = curView(editor)!.items.find(
    ({ role, pk }) => pk && role === 'feeder',
  )!;
  const corner = (ax: number) => ({ k: skey, ax, ay: ax, x: 0, y: 0 });
  edit(editor, 'move', (moves) => {
    moveOne(editor, moves, pid, [25, -40]);
    moves.shapes.inside!.push({ id: 's1', t: 'dim', a: corner(0), b: corner(1), dt: 'a', off: 20 });
  });
  const record = clone(S.data);
  record.lines!.find((line) => Number(line.line_id) === line_id)!.size = {
    w: 120,
    h: 190,
    d: 90,
    source: 'dim',
  };
  S.auto = drawPanel(record, { engine: 'current' }).auto;
  refresh(editor);
  const [auto, now] = [placed(S.auto, pid), itemById(editor, pid)!];
  expect([now.w, now.h]).not.toEqual([w, h]);
  expect([now.x, now.y]).toEqual([r2(auto.x + 25), r2(auto.y - 40)]);
  const ends = { a: { x: now.x, y: now.y }, b: { x: r2(now.x + now.w), y: r2(now.y + now.h) } };
  expect([S.moves.shapes.inside, counts(editor).undo]).toMatchObject([[ends], 1]);
});

test('resetting the moves keeps the shapes unless asked', () => {
  const { editor, S } = editorOn();
  expect(resetMoves(editor, { shapes: true })).toBe(false);
  shift(editor);
  edit(editor, 'shape-add', ({ shapes }) =>
    shapes.inside!.push({ id: 's1', t: 'rect', x: 0, y: 0, w: 9, h: 9 }),
  );
  expect([resetMoves(editor), S.moves.items, S.moves.shapes.inside!.length]).toEqual([true, {}, 1]);
  expect([resetMoves(editor, { shapes: true }), S.moves.shapes.inside]).toEqual([true, []]);
});

test('each drawing of a variant has its own history, which a save takes to the new slot', () => {
  const { editor, S } = editorOn();
  const stepsIn = (slot: number) => {
    S.slot = slot;
    openHistory(editor);
    return counts(editor).undo;
  };
  shift(editor);
  expect([stepsIn(1), stepsIn(0)]).toEqual([0, 1]);
  S.slot = 2;
  saved(editor);
  expect([counts(editor).undo, stepsIn(0), stepsIn(2)]).toEqual([1, 0, 1]);
});

test.each([
  ['as it was left, its fields in another order', (left: MovesDocument) => left, 1],
  ['without the edits, which were discarded', (_: MovesDocument, loaded: MovesDocument) => loaded, 0],
  ["with a colleague's edit", (left: MovesDocument) => ({ ...left, removed: ['in:bar'] }), 0],
])('a drawing that opens again %s', (_name, saved, steps) => {
  const { editor, S } = editorOn();
  const loaded = clone(S.moves);
  shift(editor);
  // What is refused changes nothing, and choices of the window are no steps.
  edit(editor, 'hide', ({ removed }) => removed.push('a') < 0);
  storeChoices(S.moves, { layout_mode: 'varo3d' });
  const left = clone(S.moves);
  const reordered = Object.fromEntries(Object.entries(saved(left, loaded)).reverse());
  S.moves = reordered as unknown as MovesDocument;
  openHistory(editor);
  expect(counts(editor)).toEqual({ undo: steps, redo: 0 });
});

test('undo and redo keep the dead front and the layout mode that were chosen since', () => {
  const onChoices = vi.fn();
  const { editor, S } = editorOn('SMDB-1', { onChoices });
  storeChoices(S.moves, { layout_mode: 'varo3d' });
  shift(editor);
  const chosen = { layout_mode: 'drovik', dead_front: true };
  storeChoices(S.moves, chosen);
  for (const travel of [undo, redo]) {
    travel(editor);
    expect(S.moves.view_opts.inside).toEqual(chosen);
  }
  expect(onChoices).not.toHaveBeenCalled();
});

test.each([
  ['an engine', { engine: 'new' }, 1],
  ['a dead front', { view_opts: { inside: { dead_front: false } } }, 1],
  ['a layout mode', { view_opts: { inside: { layout_mode: 'drovik' } } }, 1],
  ['the same choices', { engine: 'current', removed: ['a'] }, 0],
] as const)(
  'a restored draft with %s asks the window for a layout when it differs',
  (_name, fields, calls) => {
    const onChoices = vi.fn();
    const { editor, S } = editorOn('SMDB-1', { onChoices });
    const draft: MovesDocument = Object.assign(clone(S.moves), fields);
    S.deadFront = true;
    storeChoices(S.moves, { dead_front: true });
    expect(restoreDocument(editor, draft)).toBe(true);
    expect(onChoices).toHaveBeenCalledTimes(calls);
    // A choice that the draft does not name stays in the document, as it stays on the screen.
    expect(S.moves.view_opts.inside!.dead_front).toBe(draft.view_opts.inside?.dead_front ?? true);
  },
);

test('undoing the restore of a draft of the other engine brings the first engine back', () => {
  const { editor, S } = editorOn('SMDB-1', { onChoices: () => void (S.engine = S.moves.engine!) });
  restoreDocument(editor, { ...clone(S.moves), engine: 'new' });
  expect(S.engine).toBe('new');
  undo(editor);
  expect(S.engine).toBe('current');
});

test('the draft is written once for each change, and a save removes only the own one', () => {
  const stored = useStorage({ other: 'draft' });
  const { editor, S } = editorOn();
  const key = `varo_orvel_pdraw_draft_${S.data.panel!.orvel_id}_base`;
  writeDraft(editor);
  expect(stored[key]).toBeUndefined();
  shift(editor);
  writeDraft(editor);
  expect(JSON.parse(stored[key])).toEqual({
    at: expect.stringMatching(/Z$/),
    ...{ base: '', lines_hash: '', keys: clone(partKeys(S)) },
    moves: S.moves,
  });
  stored[key] = 'as it was';
  writeDraft(editor);
  expect(stored[key]).toBe('as it was');
  saved(editor);
  expect([stored, S.dirty]).toEqual([{ other: 'draft' }, false]);
});

test('edits made during a save stay unsaved, and their draft follows the drawing to its new slot', () => {
  const stored = useStorage();
  const { editor, S } = editorOn();
  shift(editor);
  writeDraft(editor);
  S.slot = 3;
  saved(editor, true);
  expect(draftKey(editor)).toMatch(/_base_s3$/);
  expect([Object.keys(stored), S.dirty]).toEqual([[draftKey(editor)], true]);
  expect(JSON.parse(stored[draftKey(editor)]).moves).toEqual(S.moves);
});

test('stored preferences that make no sense give the defaults', () => {
  useStorage({
    varo_orvel_pdraw_prefs: '{"snap":"magnet","grid":-1}',
    varo_orvel_pdraw_style: '{"c":"\\"><script>","lw":0.7,"ts":"big"}',
  });
  expect(loadPreferences()).toEqual({
    prefs: { snap: 'both', grid: 5 },
    style: { c: '#d32f2f', f: '', fo: 100, lw: 0.7, dash: 'solid', ts: 3.5, fc: '#fff59d' },
  });
});
