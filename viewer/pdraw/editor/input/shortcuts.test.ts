/*
 * Drives an editor through `pressKey`, `releaseKey` and `runAct` and checks what comes out:
 * whether the key was taken, which moves were recorded, which tool is on and which callbacks ran.
 * Most tests start from a panel with its incomer selected, because many keys mean something else,
 * or nothing, without a selection. The last test takes random steps over a damaged document and
 * compares the document's text after each one, so the undo history can be walked back and forth
 * against it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Dice } from '../../../../devapp/sample/offer/random-panel.ts';
import { editorOn } from '../../../../devapp/testing/drawing-editor.ts';
import type { EditorOptions } from '../contract.ts';
import { apply, counts, documentText, redo, undo } from '../editing.ts';
import { isEntry } from '../menu-rows.ts';
import { curView, itemById, select, selectableIds } from '../selection.ts';
import type { Editor } from '../state.ts';
import { runAct } from './menu/actions.ts';
import { menuEntries } from './menu/subject.ts';
import { pressKey, releaseKey } from './shortcuts.ts';

/** As in "ctrl shift z". True when the editor took it. */
function press(editor: Editor, keys: string): boolean {
  // The last word is the key and each word before it becomes a flag set to true, so "repeat m"
  // gives `{ repeat: true, key: 'm' }`. The words must therefore be spelled like the fields of
  // `Keystroke`.
  const words = keys.split(' ');
  const modifiers = Object.fromEntries(words.slice(0, -1).map((word) => [word, true]));
  return pressKey(editor, { ...modifiers, key: words.at(-1)! });
}

/**
 * Selection goes by `pid`, while the recorded moves are keyed by `skey`; the tests need both, so
 * the whole item is returned.
 */
function withBreaker(options?: EditorOptions) {
  const opened = editorOn('SMDB-1', options);
  const breaker = curView(opened.editor)!.items.find(({ role }) => role === 'incomer')!;
  select(opened.editor, [breaker.pid]);
  return { ...opened, breaker };
}

afterEach(() => void vi.useRealTimers());

// An undefined edit means that no item may have moved, even when the key is taken, as with Ctrl+D.
// Shift+R turns by -90, which is stored as 270. "constructor" is there because a plain lookup in
// the key tables would find the one every object inherits.
test.each([
  ['ArrowLeft', true, { dx: -1 }],
  ['shift ArrowDown', true, { dy: 10 }],
  ['alt ArrowUp', true, { dy: -1 }],
  ['shift r', true, { rot: 270 }],
  ['m', true, { mx: 1 }],
  ['shift m', true, { my: 1 }],
  ['ctrl l', true, { lock: 1 }],
  ['ctrl d', true, undefined],
  ['alt r', false, undefined],
  ['ctrl r', false, undefined],
  ['shift v', false, undefined],
  ['Tab', false, undefined],
  ['constructor', false, undefined],
])('%s on a selected part', (keys, taken, edit) => {
  const { editor, S, breaker } = withBreaker();
  expect(press(editor, keys)).toBe(taken);
  // An array must match in length too, so `[]` fails as soon as one item has a move.
  expect(Object.entries(S.moves.items)).toMatchObject(edit ? [[breaker.skey, edit]] : []);
});

test('a read-only view takes the keys of the camera and of the details, and no other', () => {
  const [onInfoKey, onSave] = [vi.fn(), vi.fn()];
  const { editor, S } = withBreaker({ onInfoKey, onSave });
  const keys = [
    'shift f',
    '0',
    '+',
    '-',
    'i',
    'r',
    'm',
    'l',
    'Delete',
    'ArrowUp',
    'ctrl s',
    'ctrl z',
    'Escape',
  ];
  editor.phone = true;
  // The filter presses the keys in order. "i" is among the five only because `onInfoKey` was
  // given; Escape is refused because it belongs to the editing keys.
  expect(keys.filter((key) => press(editor, key))).toEqual(keys.slice(0, 5));
  expect([S.dirty, onInfoKey.mock.calls.length, onSave.mock.calls.length]).toEqual([false, 1, 0]);
});

test('Tab cycles the type of a dimension, and each Escape ends one thing', () => {
  const { editor, S } = withBreaker();
  const { x } = editor;
  press(editor, 'd');
  // Tab is taken only while `st` is 2. Starting from "v", three presses go through "a" and "h"
  // back to "v".
  x.dim = { st: 2, a: { p: [0, 0] }, b: { p: [9, 9] }, cur: [0, 0], dt: 'v' } as typeof x.dim;
  expect([1, 2, 3].map(() => press(editor, 'Tab') && x.dim?.lock && x.dim.dt)).toEqual(['a', 'h', 'v']);
  x.measure = { p1: [0, 0], p2: [1, 1], done: true };
  // One digit each for dimension, measurement, tool and selection. All four start as 1, and each
  // Escape must clear just the leftmost one left.
  const left = () => [x.dim, x.measure, x.tool !== 'select', S.sel.length].map(Boolean).map(Number).join('');
  expect([1, 2, 3, 4].map(() => press(editor, 'Escape') && left())).toEqual(['0111', '0011', '0001', '0000']);
  expect(press(editor, 'Delete')).toBe(false);
});

// The limit is exclusive: 450 ms still counts as a tap, 451 as a hold. A hold without a finished
// measurement leaves the tool on as well.
test.each([
  [450, true, 'measure'],
  [451, false, 'measure'],
  [451, true, 'line'],
])('M held for %i ms (measured: %s) leaves the tool %s', (ms, done, tool) => {
  vi.useFakeTimers();
  const { editor } = withBreaker();
  // With the line tool on, M starts measuring although a part is selected. The repeated M must be
  // ignored, or it would switch straight back to the line.
  for (const keys of ['l', 'm', 'repeat m']) press(editor, keys);
  editor.x.measure = { p1: [0, 0], p2: [1, 1], done };
  vi.advanceTimersByTime(ms);
  releaseKey(editor, 'm');
  expect(editor.x.tool).toBe(tool);
  press(editor, 'm');
  expect(editor.x.tool).toBe(tool === 'line' ? 'measure' : 'line');
});

test('Shift+Delete hands the priced parts to Orvel when it allows that, and else says why not', () => {
  // `can` reads this variable at each call, so assigning a new verdict later changes the answer
  // for the same editor.
  let verdict = { ok: false, reason: 'The offer is closed' };
  const orvel = { can: () => verdict, remove: vi.fn(), add: vi.fn() };
  const { editor, S, breaker, toasts } = withBreaker({ orvel });
  S.moves.shapes.inside = [{ id: 's1', t: 'rect', x: 0, y: 0, w: 5, h: 5 }];
  apply(editor);
  select(editor, [breaker.pid, 's1', 'in:ct1']);
  press(editor, 'shift Delete');
  runAct(editor, 'orveladd');
  // Two commands were refused but only one toast is expected, and neither hook may have been
  // called.
  expect([toasts, orvel.remove.mock.calls, orvel.add.mock.calls]).toEqual([
    [[verdict.reason, 'info']],
    [],
    [],
  ]);
  verdict = { ok: true, reason: '' };
  press(editor, 'shift Delete');
  // Of the three selected things only the breaker is handed over, in one call, and the drawing
  // itself stays unchanged.
  expect([orvel.remove.mock.calls, S.dirty]).toEqual([[[[itemById(editor, breaker.pid)], null]], false]);
  // With only a shape selected there is no priced part, so the same keys fall through to the
  // ordinary delete.
  select(editor, ['s1']);
  press(editor, 'shift Delete');
  expect(S.moves.shapes.inside).toEqual([]);
});

test('"Add symbol…" presses the window\'s button when the picker fails', () => {
  const click = vi.fn();
  // Parsing "{" throws, which makes the picker fail at the moment it is called.
  const { editor, S } = withBreaker({ addPicker: () => JSON.parse('{') });
  S.win = { el: { querySelector: () => ({ click }) } } as unknown as typeof S.win;
  runAct(editor, 'addsym', { x: 1, y: 2, view: 'inside' });
  expect([click.mock.calls.length, editor.x.addAt]).toMatchObject([1, { x: 1, y: 2, tab: 'inside' }]);
});

const ODD_SHAPES = [
  null,
  { id: 's1', t: 'arrow', x1: '10', y1: null, x2: 1e300, y2: 40, st: 'red' },
  { id: 's2', t: 'text', x: 50, y: 50, text: '<b>&\n', lock: '0' },
  { id: 's3', t: 'dim', a: { k: 'add:inside:1', x: 1, y: 1 }, b: 7, dt: '?' },
  { id: 's4', t: 'cloud' },
  { id: 's99999999999999999999', t: 'ellipse', cx: 90, cy: 90, rx: -20, ry: 10, rot: '30' },
];

test.each(['SMDB-1', 'MDB-2', 'MCC-F4'])(
  '100 random entries and keys on %s, over a damaged document, can be undone and redone',
  (panel) => {
    const { editor, S } = editorOn(panel);
    // The number depends only on the length of the panel's name, 6 + 108 = 114 for "SMDB-1", so it
    // is the same in every run.
    const dice = new Dice(panel.length + 108);
    // Cloned because the three panels share the constant, and edits made for one must not reach
    // the next.
    Object.assign(S.moves, { shapes: { inside: structuredClone(ODD_SHAPES), front: [] } });
    Object.assign(S.moves.added, {
      inside: [7, { pid: 'add:inside:1', skey: 'add:inside:1', sym: 'CT', x: '5', w: 30, h: 'tall' }],
    });
    apply(editor);
    // Taken after `apply`, so whatever that does to the damaged entries is the starting point and
    // not a step.
    const texts = [documentText(editor)];
    for (let step = 0; step < 100; step++) {
      S.tab = dice.chance(0.8) ? 'inside' : 'front';
      const ids = selectableIds(editor);
      // More than half of the steps draw from the last eight ids, so the same few things are hit
      // again and again. The picks may repeat an id or be none at all.
      const pool = dice.chance(0.6) ? ids.slice(-8) : ids;
      select(
        editor,
        Array.from({ length: dice.between(0, 3) }, () => dice.pick(pool)),
      );
      // A row with a submenu is replaced by the rows of that submenu, and a disabled row is
      // dropped.
      const entries = menuEntries(editor)
        .filter(isEntry)
        .flatMap((row) => (row.enabled ? (row.sub ?? row) : []));
      if (dice.chance(0.2))
        press(editor, dice.pick(['shift ArrowLeft', 'ctrl v', 'ctrl l', 'Backspace', 'r']));
      else runAct(editor, dice.pick(entries.filter(isEntry)).id, { x: step, y: 300, view: S.tab });
      if (documentText(editor) !== texts.at(-1)) texts.push(documentText(editor));
      // A step that leaves the text as it was must not add an undo entry either.
      expect(counts(editor).undo).toBe(texts.length - 1);
      const keys = curView(editor)!.items.map(({ skey }) => skey);
      expect(new Set(keys).size).toBe(keys.length);
      // JSON writes NaN and Infinity as null, so this catches a coordinate that was computed from
      // a damaged value.
      expect(JSON.stringify(curView(editor)!.userPrims)).not.toContain('null');
    }
    // Keeps the test from passing on a run where hardly anything changed.
    expect(texts.length).toBeGreaterThan(40);
    const walk = (move: typeof undo) => texts.slice(1).map(() => move(editor) && documentText(editor));
    // Undo starts from the last text, so with texts A, B, C it must give B, then A; redo then
    // gives B, C.
    expect(walk(undo)).toEqual(texts.slice(0, -1).reverse());
    expect(walk(redo)).toEqual(texts.slice(1));
  },
);
