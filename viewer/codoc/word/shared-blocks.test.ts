import { beforeEach, expect, test, vi } from 'vitest';
import { PlainEditor } from '../../../devapp/testing/live/plain-editor.ts';
import { Word } from '../model/word.ts';
import type { Lease, WordState } from '../records.ts';
import type { WordSession } from '../sync/word-editor.ts';
import { longestRun } from './order.ts';

let editor: PlainEditor;
let session: WordSession;
let kept: string[];
let now: number;

/** A state with one paragraph for each letter. */
function stateOf(letters: string, texts: Record<string, string> = {}): WordState {
  const state = Word.empty();
  state.order = [...letters];
  for (const id of letters) state.b[id] = `<p>${texts[id] ?? id}</p>`;
  return state;
}

/** The editor after a start on this state; `base` is what the server says from now on. */
function start(state: WordState): void {
  editor.list.fill(Word.live(state).map((id) => ({ id, html: state.b[id]! })));
  editor.bind(state, session);
  serve(state);
}

function serve(state: WordState): void {
  Object.assign(session, { base: state, view: state });
}

function diff() {
  const { view } = session;
  const snapshot = editor.read(
    (id) => view.order.includes(id),
    (id) => Object.hasOwn(view.b, id),
  );
  return Word.diff(view, session.r, snapshot);
}

/** Shows a state as after an answer. */
function answer(state: WordState): void {
  const { keys } = diff();
  serve(state);
  editor.paint(state, keys);
}

const shown = () =>
  editor.list.blocks.map(({ id, html }) => `${id}:${html.replace(/<\/?p>/g, '')}`).join(' ');
const held = (name: string): Lease => ({ client: 'other', eid: 2, name, until: now / 1000 });

beforeEach(() => {
  now = 1_000_000;
  kept = [];
  session = {
    client: 'me',
    r: Object.create(null),
    f: Object.create(null),
    leases: {},
    now: () => now,
    keep: (text: string, why: string, who: string) => kept.push(`${text}|${why}|${who}`),
  } as unknown as WordSession;
  editor = new PlainEditor('u', 0);
  editor.attach(session);
});

test('a block gets a new id when its own is missing, malformed, an earlier one or that of a deleted block', () => {
  const state = stateOf('abx');
  delete state.b.x;
  start(state);
  const copies = ['a', '', 'x', 'y'.repeat(41), 'd.t', 'seen-elsewhere'];
  editor.list.blocks.push(...copies.map((id) => ({ id, html: '<p>new</p>' })));
  const { ops } = diff();
  expect(editor.list.blocks.map(({ id }) => id)).toEqual([
    ...['a', 'b'],
    ...['u-1', 'u-2', 'u-3', 'u-4', 'u-5'],
    'seen-elsewhere',
  ]);
  expect(ops.map((op) => op.o)).toEqual(Array(6).fill('ins'));

  // Sharing live again makes another adapter of the same editor.
  const next = new PlainEditor('u', 0);
  next.list.blocks = [{ id: '', html: '<p>first</p>' }, ...editor.list.blocks];
  expect(next.initial({}).order).toEqual(['u-6', ...editor.list.blocks.map(({ id }) => id)]);
});

test('what is written while a document is shared for the first time is sent', () => {
  editor.list.blocks = [...'ab'].map((id) => ({ id, html: `<p>${id}</p>` }));
  const state = editor.initial({});
  editor.list.blocks[1]!.html = '<p>typed</p>';
  editor.list.blocks.push({ id: 'b', html: '<p>new</p>' });
  editor.bind(state, session);
  serve(state);
  expect(diff().ops).toEqual([
    { o: 'set', id: 'b', h: '<p>typed</p>' },
    { o: 'ins', id: 'u-1', after: 'b', h: '<p>new</p>' },
  ]);
});

test('an answer shows every block that differs, leaves the person what they are changing, and keeps the order', () => {
  start(stateOf('abcde'));
  const make = vi.spyOn(editor.list, 'make');
  editor.list.blocks[1]!.html = '<p>mine</p>';
  editor.list.blocks.splice(3, 0, { id: '', html: '<p>new</p>' });
  // Others changed b and d, deleted c and e, put f behind a, and moved nothing else.
  const next = stateOf('afbcde', { b: 'theirs', d: 'D' });
  for (const id of 'ce') delete next.b[id];
  answer(next);
  expect(shown()).toBe('a:a f:f b:mine u-1:new d:D');
  expect(make).toHaveBeenCalledTimes(2);

  // The change is taken back: the colleague's text comes with the next answer.
  editor.list.blocks[2]!.html = '<p>b</p>';
  answer(next);
  expect(shown()).toBe('a:a f:f b:theirs u-1:new d:D');
  answer(next);
  expect([make.mock.calls.length, diff().ops.map((op) => op.o)]).toEqual([3, ['ins']]);
});

test('the way in which the editor writes a block is no change', () => {
  start(stateOf('ab'));
  answer(stateOf('ab', { a: 'a <b>bold</b> word' }));
  expect([shown(), diff().ops]).toEqual(['a:a <strong>bold</strong> word b:b', []]);
  editor.setHtml('b', '<p><b>undone</b></p>');
  expect(diff().ops).toEqual([{ o: 'set', id: 'b', h: '<p><strong>undone</strong></p>' }]);
});

test('blocks that were moved go back with the fewest moves, and new ones stay where they were written', () => {
  for (const [places, run] of [
    [[0, 1, 2], '0 1 2'],
    [[2, 0, 1], '1 2'],
    [[1, 0], '0'],
    [[3, 4, 0, 1, 2], '2 3 4'],
    [[1, 2, 0, 3], '0 1 3'],
  ] as const)
    expect(longestRun(places).join(' ')).toBe(run);

  start(stateOf('abcde'));
  editor.list.blocks.unshift({ id: '', html: '<p>new</p>' });
  editor.list.blocks.push(editor.list.blocks.splice(1, 1)[0]!);
  const place = vi.spyOn(editor.list, 'place');
  answer(stateOf('abcde'));
  expect([shown(), place.mock.calls.length]).toEqual(['u-1:new a:a b:b c:c d:d e:e', 1]);
});

test('a state without blocks shows an empty paragraph, which goes when a colleague writes one', () => {
  start(stateOf(''));
  editor.paint(stateOf(''), {});
  expect(shown()).toBe(':<br>');
  editor.paint(stateOf('a'), {});
  expect(shown()).toBe('a:a');
});

test('a whole reset shows the state with the changes that are put on top', () => {
  start(stateOf('ab'));
  session.leases.b = held('Omar');
  serve(stateOf('bc'));
  editor.full(session.base, () => {
    expect([editor.setHtml('b', 'x'), editor.remove('b'), editor.setHtml('a', 'x')]).toEqual([
      false,
      false,
      false,
    ]);
    editor.setHtml('c', '<p>mine</p>');
    editor.insertAfter('b', '<p>new</p>');
  });
  expect(shown()).toBe('b:b u-1:new c:mine');
  expect([editor.prevId('c'), editor.prevId('b'), editor.prevId('gone')]).toEqual(['u-1', '', '']);
  expect(diff().ops.map((op) => op.o)).toEqual(['ins', 'set']);
});

test('a word composed in a held block is nobody’s change, and the shared text comes back', () => {
  start(stateOf('ab'));
  session.leases.b = held('Omar');
  const [, block] = editor.list.blocks;
  editor.composeStart(block!);
  block!.html = '<p>b wo</p>';
  expect(diff().ops).toEqual([]);
  answer(stateOf('ba', { b: 'theirs' }));
  block!.html = '<p>b word</p>';
  expect([shown(), editor.list.blocks[1], diff().ops]).toEqual(['a:a b:b word', block, []]);
  editor.composeEnd();
  answer(session.base);
  expect([shown(), diff().ops, kept]).toEqual(['b:theirs a:a', [], []]);

  // Its writer deletes the block meanwhile.
  editor.composeStart(editor.list.blocks[0]!);
  editor.list.blocks[0]!.html = '<p>typed</p>';
  const next = stateOf('ba');
  delete next.b.b;
  answer(next);
  expect(diff().ops).toEqual([]);
  editor.composeEnd();
  expect([shown(), diff().ops]).toEqual(['a:a', []]);
});

test('a word that is refused while it is composed stays until it is complete, and its rest goes to Not kept', () => {
  start(stateOf('ab'));
  const [block] = editor.list.blocks;
  editor.composeStart(block!);
  block!.html = '<p>a wo</p>';
  expect(diff().ops).toHaveLength(1);
  // The server refused it: the session no longer counts it among the person's changes.
  session.leases.a = held('Omar');
  session.f.a = '<p>a wo</p>';
  editor.paint(session.base, {});
  block!.html = '<p>a word</p>';
  expect([editor.list.blocks[0], diff().ops]).toEqual([block, []]);
  editor.composeEnd();
  expect([shown(), kept]).toEqual(['a:a b:b', ['a word|held|Omar']]);
});

test('what is composed on after a refusal is unsent text, and is kept when the document is replaced meanwhile', () => {
  start(stateOf('ab'));
  const [block] = editor.list.blocks;
  editor.composeStart(block!);
  block!.html = '<p>a wo</p>';
  session.f.a = '<p>a wo</p>';
  editor.paint(session.base, {});
  expect(editor.composesOn).toBe(false);
  block!.html = '<p>a word</p>';
  expect([editor.composesOn, diff().ops]).toEqual([true, []]);
  const fill = vi.spyOn(editor.list, 'fill').mockImplementationOnce(() => {
    throw new Error('broken');
  });
  expect(() => editor.full(session.base, () => {})).toThrow('broken');
  editor.full(session.base, () => {});
  editor.composeEnd();
  expect([fill.mock.calls.length, shown(), kept]).toEqual([2, 'a:a b:b', ['a word|held|']]);
});

test('a lease holds for others, and for one second after its end', () => {
  start(stateOf('a'));
  session.leases.a = held('Omar');
  expect(editor.heldBy('a')?.name).toBe('Omar');
  now += 1000;
  expect([editor.heldBy('a'), editor.heldBy('constructor')]).toEqual([null, null]);
  session.leases.a = { ...held('Me'), client: 'me' };
  expect(editor.heldBy('a')).toBe(null);
});
