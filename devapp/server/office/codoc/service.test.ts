/*
 * Drives the live-document service through `askService`, against a fresh in-memory service and a
 * clock, `now`, that moves only when a test adds to it. `share` makes a document of Samir's,
 * `open` stands for one window that remembers the last revision it was told, and `textOf` and
 * `cellsOf` read the result back. The helpers look up `service` and `now` at each call, so a test
 * can change the clock or the exchange rules between two pushes. Windows that were opened early
 * and not updated since are how the tests make late pushes.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { Sheet } from '../../../../viewer/codoc/model/sheet.ts';
import { Word } from '../../../../viewer/codoc/model/word.ts';
import type { SheetState, WordState } from '../../../../viewer/codoc/records.ts';
import { askService } from './paths.ts';
import { type CodocService, freshService, type Paths } from './service.ts';

/**
 * The eid is the place in this list plus one, so Samir is 1 and Nora 4. Expectations such as `eid:
 * 1` rest on that order.
 */
const [samir, lina, omar, nora] = ['Samir', 'Lina', 'Omar', 'Nora'].map((name, i) => ({ eid: i + 1, name }));

let service: CodocService;
let now: number;

beforeEach(() => {
  // A whole number of seconds, because the save test compares a record's `at` with `now / 1000`.
  now = 1_800_000_000_000;
  // Tests change `rules` in place, so each one needs a service of its own.
  service = freshService([samir, lina, omar, nora]);
});

/** Fields that don't matter may be missing. A refusal has its code. */
const ask = <Name extends keyof Paths>(who: typeof samir, path: Name, fields: object) =>
  askService(service, who, path, fields as Paths[Name]['ask'], now) as Paths[Name]['answer'] & {
    code?: string;
  };

/** Shares a document of Samir's: Lina may edit it, Omar only view. */
function share(state: WordState | SheetState, src = ''): number {
  // Samir must not be listed: `setRoles` counts the caller's own eid as one that cannot be given
  // the document, and the creation would be refused. Nora is left out and so has no role.
  const members = JSON.stringify([
    { eid: lina.eid, role: 'edit' },
    { eid: omar.eid, role: 'view' },
  ]);
  const kind = state.k;
  // A refusal has no `doc`, so a set-up that fails throws here and not in a later expectation.
  return ask(samir, 'create', { kind, name: 'Offer', state: JSON.stringify(state), src, members }).doc.id;
}

/**
 * `letterOf('One', 'Two')` has the order b0, b1, with b0 as `<p>One</p>`. The texts go in as
 * markup, unescaped.
 */
const letterOf = (...texts: string[]): WordState => ({
  ...Word.empty(),
  order: texts.map((_, i) => `b${i}`),
  b: Object.fromEntries(texts.map((text, i) => [`b${i}`, `<p>${text}</p>`])),
});

const priceSheet = (...rows: string[]): SheetState => {
  // Each value fills the first column of its row: 'a', 'b' become the keys '0,0' and '1,0'. The
  // state names the sheet '#1', while ops call it '1'.
  const c = Object.fromEntries(rows.map((v, i) => [`${i},0`, { v }]));
  return {
    ...Sheet.empty(),
    s: { '#1': { m: { name: 'Prices', order: 0 }, rows: rows.length, cols: 3, cfg: {}, c } },
  };
};

/** A person's window, that pushes with the revision it knows. */
function open(who: typeof samir, id: number, client = `c${who.name}`) {
  // Stays as it was at opening until this window's own `push` is answered. What others write
  // meanwhile doesn't move it.
  let rev: number = ask(who, 'open', { id }).rev;
  let count = 0;
  // An op keeps its number when the same array is sent again, which is how a repeated push is
  // made. Calling `push` twice gives new numbers and so makes a new push.
  const numbered = (ops: object[]) => ops.map((op) => ({ ...op, c: `c${++count}` }));
  /** Sends ops with their numbers, and learns nothing from the answer. */
  const send = (ops: object[], caret = '') =>
    ask(who, 'sync', { id, client, rev, ops: JSON.stringify(ops), caret });
  return {
    numbered,
    send,
    push(...ops: object[]) {
      const answer = send(numbered(ops));
      // A push that is refused whole brings no `rev`, and the window keeps the one it had.
      rev = answer.rev ?? rev;
      return answer;
    },
  };
}

/**
 * Reads as the owner, whose role outlasts the changes of membership in these tests.
 */
const stateOf = <State>(id: number) => ask(samir, 'open', { id }).state as State;

function textOf(id: number): string[] {
  const state = stateOf<WordState>(id);
  return Word.live(state).map((block) => Word.text(state.b[block]).trim());
}

const cellsOf = (id: number) =>
  Object.fromEntries(Object.entries(stateOf<SheetState>(id).s['#1'].c).map(([key, { v }]) => [key, v]));

describe('a push', () => {
  // Each row has a title, the sender, one bad op and the expected code. The first two are refused
  // for who sends them, the others for what the op holds.
  it.each<[string, typeof samir, object, string]>([
    ['of a follower', omar, { o: 'set', id: 'b0', h: '<p>x</p>' }, 'read_only'],
    ['of a stranger', nora, { o: 'set', id: 'b0', h: '<p>x</p>' }, 'forbidden'],
    ['that makes a notice', lina, { o: 'evt', what: 'ended' }, 'invalid'],
    ['with an id that is markup', lina, { o: 'ins', id: '"><b>', h: '<p>x</p>' }, 'invalid'],
    ['with a script', lina, { o: 'set', id: 'b0', h: '<p>x<script>1</script></p>' }, 'unsafe'],
    ['with a handler', lina, { o: 'set', id: 'b0', h: '<p><img src=x\nonerror="1"></p>' }, 'unsafe'],
    ['with a hidden scheme', lina, { o: 'set', id: 'b0', h: '<a href="java&#10;script:1">x</a>' }, 'unsafe'],
  ])('%s is refused whole', (_, who, op, code) => {
    const id = share(letterOf('One', 'Two'));
    // A harmless deletion goes first, so that the check of the text below shows that nothing ahead
    // of the bad op was kept either.
    const ops = [
      { o: 'del', id: 'b1', c: 'c1' },
      { ...op, c: 'c2' },
    ];
    expect(ask(who, 'sync', { id, client: 'x', rev: 1, ops: JSON.stringify(ops), caret: '' })).toMatchObject({
      ok: false,
      code,
      error: expect.any(String),
      error_ar: expect.stringMatching(/\p{Script=Arabic}/u),
    });
    expect(textOf(id)).toEqual(['One', 'Two']);
  });

  it('with words that only look like scripts is taken', () => {
    const id = share(letterOf('One'));
    // The words stand in a title's value, in plain text and in the path of an https address. None
    // of them is a script element, a handler or the address's scheme.
    const h = '<p title="onload=1">if a &lt; b onclick=2 <a href="https://x.example/javascript:1">x</a></p>';
    expect(open(lina, id).push({ o: 'set', id: 'b0', h })).toMatchObject({ ok: true, rejected: [] });
  });

  it('that comes again is told the same and changes nothing, also after the sharing has ended', () => {
    const id = share(letterOf('One', 'Two'));
    const window = open(lina, id);
    const ops = window.numbered([
      { o: 'ins', id: 'n', after: 'b0', h: '<p>New</p>' },
      { o: 'set', id: 'gone', h: '<p>Lost</p>' },
    ]);
    const first = window.send(ops);
    // Only c2 is turned down, since there is no block 'gone'; c1 is taken. This differs from a
    // push that is refused whole.
    expect(first.rejected).toEqual([{ c: 'c2', code: 'gone' }]);
    // Lina's insertion holds n for a while, and Samir can delete it only after that.
    now += 7000;
    open(samir, id).push({ o: 'del', id: 'n' });
    ask(samir, 'end', { id });
    // The numbers c1 and c2 are known already, so the first answer is repeated even though the
    // document has ended. Applying them again would bring back n, which Samir deleted.
    expect(window.send(ops)).toMatchObject({ ok: true, rejected: first.rejected, info: { status: 'ended' } });
    expect(textOf(id)).toEqual(['One', 'Two']);
    // This op has the new number c3, so it is judged as a new push and meets the end of the
    // sharing.
    expect(window.push({ o: 'del', id: 'b0' })).toMatchObject({ code: 'ended' });
  });

  it('that was refused whole stays refused, unless the server only had no time', () => {
    const id = share(letterOf('One'));
    const window = open(lina, id);
    const ops = window.numbered([{ o: 'set', id: 'b0', h: '<p>Two</p>' }]);
    // The key is the window's client name, and the entry serves for one push: the next send of the
    // same ops is judged anew and gets 'read_only'.
    service.rules.refuseNext.set('cLina', 'overloaded');
    expect(window.send(ops)).toMatchObject({ code: 'overloaded' });
    ask(samir, 'members', { id, members: JSON.stringify([{ eid: lina.eid, role: 'view' }]) });
    expect(window.send(ops)).toMatchObject({ code: 'read_only' });
    // Lina may edit again, yet the same numbers still get the refusal that was remembered. Only
    // 'overloaded' isn't kept.
    ask(samir, 'members', { id, members: JSON.stringify([{ eid: lina.eid, role: 'edit' }]) });
    expect(window.send(ops)).toMatchObject({ code: 'read_only' });
    expect(textOf(id)).toEqual(['One']);
  });
});

it('a paragraph is held while somebody writes in it, with the one that the caret goes on to', () => {
  const id = share(letterOf('One', 'Two', 'Three'));
  const [first, second] = [open(samir, id), open(lina, id)];
  const point = { b: 'b1', o: 0 };
  const caret = { k: 'w', a: point, f: point };
  // Samir comes to hold two paragraphs at once: b0 because he wrote in it, b1 because his caret is
  // there now. So Lina's c1 and c2 are turned down, while her deletion of b2 goes through.
  first.send(first.numbered([{ o: 'set', id: 'b0', h: '<p>Samir</p>' }]), JSON.stringify(caret));
  const answer = second.push(
    { o: 'set', id: 'b0', h: '<p>Lina</p>' },
    { o: 'del', id: 'b1' },
    { o: 'del', id: 'b2' },
  );
  expect(answer).toMatchObject({
    rejected: [
      { c: 'c1', code: 'held', by: 'Samir' },
      { c: 'c2', code: 'held', by: 'Samir' },
    ],
    presence: [{ name: 'Samir', caret }, { name: 'Lina' }],
    leases: { b0: { client: 'cSamir', eid: 1 }, b1: { name: 'Samir' } },
  });
  // Seven seconds without a word from Samir end his leases, and Lina's new op on b0 is taken.
  now += 7000;
  expect(second.push({ o: 'set', id: 'b0', h: '<p>Lina</p>' })).toMatchObject({ rejected: [] });
  expect(textOf(id)).toEqual(['Lina', 'Two']);
  // He has been silent for 27 seconds by now and is no longer listed as present.
  now += 20_000;
  expect(second.push().presence).toMatchObject([{ name: 'Lina' }]);
});

it('a late push wipes out nothing that others wrote in the same paragraph meanwhile', () => {
  const id = share(letterOf('One', 'Two', 'Three'));
  const [first, second] = [open(samir, id), open(lina, id)];
  // Lina's window learns the revision of her own change here, but not of Samir's two that follow.
  // Her later ops on b0 and b1 are therefore based on text she never saw.
  second.push({ o: 'set', id: 'b2', h: '<p>Three, Lina</p>' });
  first.push({ o: 'set', id: 'b0', h: '<p>Samir</p>' }, { o: 'set', id: 'b1', h: '<p>Samir</p>' });
  // Its lease is over, and the ops are forgotten.
  now += 60_000;
  service.rules.kept = 0;
  // An exchange without ops, made after `kept` has become 0, so that the server has had a call on
  // which to drop its old ops.
  open(omar, id).push();
  const late = [
    { o: 'set', id: 'b0', h: '<p>Lina</p>' },
    { o: 'del', id: 'b1' },
    { o: 'set', id: 'b2', h: '<p>Three, Lina again</p>' },
  ];
  // The numbers start at c2 because c1 went to her first push. No lease is left, but 'held' still
  // names Samir as the one who wrote there since; b2 was last written by Lina herself and is
  // taken.
  expect(second.push(...late).rejected).toEqual([
    { c: 'c2', code: 'held', by: 'Samir' },
    { c: 'c3', code: 'held', by: 'Samir' },
  ]);
  expect(textOf(id)).toEqual(['Samir', 'Samir', 'Three, Lina again']);
  // The answer above brought her window up to date, so the same changes under new numbers are no
  // longer late.
  expect(second.push(...late).rejected).toEqual([]);
});

describe('a push to a workbook', () => {
  const insert = { o: 'rc', s: '1', d: 'r', at: 1, n: 2 };
  const type = (row: number, v: string) => ({ o: 'cell', s: '1', k: `${row},1`, v: { v } });

  it('lands where it was meant, after rows that its sender did not know of', () => {
    const id = share(priceSheet('a', 'b', 'c'));
    const [first, second] = [open(samir, id), open(lina, id)];
    // Rows a, b, c are 0, 1, 2. Two rows inserted at 1 move b to 3 and c to 4, and the second op
    // then deletes row 4, which is c.
    first.push(insert, { ...insert, at: 4, n: -1 });
    // Lina still counts the old rows. Her row 1 becomes 3, so the cell lands at '3,1'; her row 2
    // is deleted, so that cell is 'gone'. Deleting row 2 again isn't turned down but comes back
    // with `n: 0`, as nothing is left to remove.
    const answer = second.push(type(1, 'beside b'), type(2, 'beside c'), { ...insert, at: 2, n: -1 });
    expect(answer.rejected).toEqual([{ c: 'c2', code: 'gone' }]);
    expect(answer.ops!.at(-1)).toMatchObject({ o: 'rc', c: 'c3', n: 0 });
    expect(cellsOf(id)).toEqual({ '0,0': 'a', '3,0': 'b', '3,1': 'beside b' });
  });

  it('is applied as it comes by a server that does not move it', () => {
    const id = share(priceSheet('a', 'b'));
    const [first, second] = [open(samir, id), open(lina, id)];
    service.rules.moves = false;
    first.push(insert);
    // Unmoved, the text stays at '1,1', in one of the inserted rows, while b has gone on to row 3.
    second.push(type(1, 'beside b'));
    expect(cellsOf(id)).toMatchObject({ '3,0': 'b', '1,1': 'beside b' });
  });

  it('is refused when nobody can tell any more where it belongs', () => {
    const id = share(priceSheet('a', 'b'));
    const [first, second, third] = [open(samir, id), open(lina, id), open(samir, id, 'x')];
    service.rules.kept = 1;
    first.push(type(0, 'x'));
    third.push(type(0, 'y'));
    // Lina's window is further behind than the one op that is kept, so it gets the whole state as
    // a reset. Only cells were written meanwhile and no row moved, so her op isn't turned down.
    expect(second.push(type(1, 'beside b'))).toMatchObject({ rejected: [], reset: { rev: 4 } });
    const late = open(omar, id);
    ask(samir, 'members', { id, members: JSON.stringify([{ eid: omar.eid, role: 'edit' }]) });
    // Two ops, of which one is kept: the insertion is forgotten, and Omar's row can't be moved to
    // its new place. His op is 'gone', and he gets a reset too.
    first.push(insert, type(0, 'z'));
    expect(late.push(type(1, 'beside b'))).toMatchObject({ rejected: [{ code: 'gone' }], reset: {} });
  });
});

it('a restored version reaches everybody, and a push made before it is refused', () => {
  const id = share(letterOf('One'));
  const [first, second] = [open(samir, id), open(lina, id)];
  first.push({ o: 'set', id: 'b0', h: '<p>Two</p>' });
  ask(lina, 'version-save', { id, label: 'Sent' });
  // 700 seconds is past the 600 that an automatic version waits for. The two pushes that follow
  // leave just one, as no time passes between them.
  now += 700_000;
  first.push({ o: 'set', id: 'b0', h: '<p>Three</p>' });
  first.push({ o: 'set', id: 'b0', h: '<p>Four</p>' });
  const versions = ask(omar, 'versions', { id }).versions;
  // The newest comes first, so `versions[1]` is 'Sent', kept while the text was 'Two'.
  expect(versions).toMatchObject([
    { why: 'auto', name: 'Samir' },
    { why: 'named', label: 'Sent', name: 'Lina' },
    { why: 'start', name: 'Samir' },
  ]);
  expect(ask(omar, 'restore', { id, vid: versions[1].id })).toMatchObject({ code: 'read_only' });
  ask(lina, 'restore', { id, vid: versions[1].id });
  const answer = second.push({ o: 'set', id: 'b0', h: '<p>Late</p>' });
  expect(answer.ops!.at(-1)).toMatchObject({ o: 'reset', un: 'Lina' });
  // b0 still exists, but the op was made before the reset, and that alone makes it 'gone'.
  expect(answer.rejected).toMatchObject([{ code: 'gone' }]);
  expect(textOf(id)).toEqual(['Two']);
  // Restoring first keeps the text that it replaces, so 'Four' can still be had back.
  const before = ask(omar, 'versions', { id }).versions[0];
  expect(before).toMatchObject({ why: 'restore' });
  expect(ask(omar, 'version', { id, vid: before.id }).state).toMatchObject({ b: { b0: '<p>Four</p>' } });
});

it('tells in the log what each person did, with the typing in one paragraph as one entry', () => {
  const id = share(letterOf('One', 'Two'));
  const [first, second] = [open(samir, id), open(lina, id)];
  const type = (text: string) => ({ o: 'set', id: 'b0', h: `<p>${text}</p>` });
  first.push(type('One b'));
  first.push(type('One better'));
  // Samir's lease on b0 has to run out before Lina can write there.
  now += 10_000;
  // Lets Lina's window learn Samir's text. Without it her change to b0 would be late and turned
  // down as 'held'.
  second.push();
  second.push(type('One best'), { o: 'ins', id: 'n', after: 'b1', h: '<p>N</p>' });
  // Typing in the paragraph she has just added goes into its 'add' entry, which ends with 'New &
  // last' as plain text, and makes no 'edit' of its own.
  second.push({ o: 'set', id: 'n', h: '<p>New &amp; last</p>' }, { o: 'fld', k: 'subject', v: 'Prices' });
  ask(samir, 'end', { id });
  const entries = ask(omar, 'log', { id, limit: 5 }).entries;
  expect(entries.map(({ what, name, count, before, after }) => [what, name, count, before, after])).toEqual([
    ['ended', 'Samir', 1, null, null],
    ['field', 'Lina', 1, null, 'Prices'],
    ['add', 'Lina', 1, null, 'New & last'],
    ['edit', 'Lina', 1, 'One better', 'One best'],
    ['edit', 'Samir', 2, 'One', 'One better'],
  ]);

  const book = share(priceSheet('a', 'b'));
  const cell = (k: string, v: string) => ({ o: 'cell', s: '1', k, v: { v } });
  // The two cells become one entry with both keys, and the column that goes is an entry of its
  // own.
  open(lina, book, 'x').push(cell('0,0', 'A'), cell('1,0', 'B'), { o: 'rc', s: '1', d: 'c', at: 1, n: -1 });
  expect(ask(omar, 'log', { id: book, limit: 2 }).entries).toMatchObject([
    { what: 'columns', rc: { at: 1, n: -1 } },
    { what: 'cells', count: 2, keys: ['0,0', '1,0'], before: 'a, b', after: 'A, B' },
  ]);
});

it('one person at a time saves a letter, and everybody learns of it', () => {
  const id = share(letterOf('One'));
  const begin = (who: typeof samir) => ask(who, 'save-begin', { id, client: who.name });
  // With `ok` 0 the save has failed: no record is made, but the document is free for the next
  // person, as Samir's second try shows.
  const saved = (who: typeof samir, ok: 0 | 1) =>
    ask(who, 'saved', { id, client: who.name, rev: 1, ok, stamp: '{}', src: '' });
  expect([begin(omar).code, begin(lina).code]).toEqual(['read_only', undefined]);
  expect(begin(samir)).toMatchObject({ code: 'busy', by: 'Lina' });
  expect(saved(lina, 0).saved).toBeUndefined();
  expect(begin(samir).code).toBeUndefined();
  const record = saved(samir, 1).saved!;
  // The clock stands still for the next save, which would get the same second, 1,800,000,000.
  // `recordSave` gives it 1,800,000,001.
  expect(record).toEqual({ eid: 1, name: 'Samir', rev: 1, at: now / 1000 });
  // Two saves in one second are told apart.
  expect(saved(lina, 1).saved!.at).toBe(record.at + 1);
  expect(open(omar, id).push().info!.saved).toMatchObject({ name: 'Lina' });
  // A screen that was closed while it saved holds nobody up for long.
  begin(lina);
  // One second more than the lease of 60,000 ms that Lina's unfinished save holds.
  now += 61_000;
  expect(begin(samir).code).toBeUndefined();
});

it('the owner decides who is in the document', () => {
  const id = share(letterOf('One'));
  const change = (who: typeof samir, eid: number, role: string) =>
    ask(who, 'members', { id, members: JSON.stringify([{ eid, role }]) }).code;
  // Gives Lina a window, so that the presence checked below also shows that removing her took it
  // away.
  open(lina, id).push();
  // Nobody has the eid 99, so the whole list is invalid.
  expect([change(lina, nora.eid, 'edit'), change(samir, 99, 'edit')]).toEqual(['not_owner', 'invalid']);
  change(samir, nora.eid, 'view');
  change(samir, lina.eid, 'remove');
  expect(ask(lina, 'open', { id }).code).toBe('forbidden');
  expect(open(nora, id).push()).toMatchObject({ info: { role: 'view' }, presence: [{ name: 'Nora' }] });
  expect(ask(samir, 'leave', { id }).code).toBe('owner');
  ask(omar, 'leave', { id });
  // `people` leaves out only the asker and still offers Lina, who was removed. `members` has the
  // owner too, but neither Lina nor Omar, who left.
  expect(ask(samir, 'people', { id })).toMatchObject({
    people: [lina, omar, nora],
    members: [
      { eid: samir.eid, role: 'edit' },
      { eid: nora.eid, role: 'view' },
    ],
  });
});
