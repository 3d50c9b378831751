// Stored documents of every age, and what a drawing opens with.
import { describe, expect, test } from 'vitest';
import { box, frozenMoves, layoutOf, movesOf } from '../../../devapp/testing/hand-made-layout.ts';
import { rulesWith } from '../rules/overrides.ts';
import { migrateMoves } from './apply-moves.ts';
import { emptyDocument } from './document.ts';
import { applyAll, emptyMoves, engineOf, hasEdits, loadMoves } from './loading.ts';
import { applyVersion1 } from './migration.ts';

/**
 * Checks how stored documents of version 1, version 2 or no known version become the working
 * document, and what is drawn from them. The cases run from `migrateMoves` through the version 1
 * applier to `loadMoves` and `applyAll`, then to the two questions asked of a stored document:
 * whether it holds edits, and which engine lays it out. They share this layout, in which `label`
 * follows Q1, and `twin` has the same stable key as Q2 but its own pid, so that keys and pids give
 * different answers.
 */
const auto = layoutOf([
  box('Q1', [100, 50, 40, 20]),
  box('label', [100, 75, 40, 8], { follow: 'in:Q1' }),
  box('Q2', [200, 50, 40, 20]),
  box('twin', [300, 50, 40, 20], { skey: 'Q2' }),
]);

const lamp = { pid: 'add:front:1', sym: 'LAMP', x: 1, y: 2, w: 3, h: 4 };

describe('migration', () => {
  // Version 3 is not read as version 2, so its `items` are dropped. Comparing JSON text, not
  // objects, also fixes the order of the fields.
  test.each([[undefined], [null], [[1]], [7], [{ v: 3, items: { Q1: { dx: 1 } } }]])(
    '%j is empty',
    (stored) => {
      expect(JSON.stringify(migrateMoves(stored, auto))).toBe(JSON.stringify(emptyDocument()));
    },
  );

  test('version 2 keeps its known fields, each of the right kind, and shares nothing', () => {
    const known = { items: { Q1: { dx: 1 } }, placed: {}, alt: { new: {} } };
    // No layout is passed: only a version 1 document needs one, to turn pids into keys. The string
    // '2' counts as the version, a view's list of the wrong kind becomes empty, and the number 5
    // in `removed` becomes a text.
    const moves = migrateMoves({
      ...known,
      v: '2',
      added: { front: 'x', side: [lamp] },
      removed: ['a', 5],
      shapes: [],
      auto_dims: 1,
      engine: 'other',
      unknown: 1,
    });
    expect(moves).toEqual(
      movesOf({ ...known, added: { front: [], inside: [], side: [lamp] }, removed: ['a', '5'] }),
    );
    // `toEqual` would also accept the same object, so identity is tested apart: editing the
    // working document must not reach the stored one.
    expect(moves.items.Q1).not.toBe(known.items.Q1);
  });

  test('version 1: pids become keys, and offsets under one key add up', () => {
    // The offset of Q1 rounds to 0 and is dropped. For the key Q2, 1.006 rounds to 1.01 and the
    // twin adds 2, which gives 3.01. `old` matches no pid and stays as its own key.
    const pos = {
      'in:Q1': { dx: 0.004, dy: 0 },
      'in:Q2': { dx: 1.006 },
      'in:twin': { dx: 2, dy: '3' },
      old: { dy: 1 },
    };
    const stored = {
      pos,
      added: { front: [lamp] },
      removed: ['in:Q2', 'in:twin', 'x'],
      placed: { Q9: { x: 1 } },
    };
    expect(migrateMoves(stored, auto)).toEqual(
      movesOf({
        items: { Q2: { dx: 3.01, dy: 3 }, old: { dx: 0, dy: 1 } },
        added: { front: [lamp], inside: [] },
        removed: ['Q2', 'x'],
        placed: stored.placed,
      }),
    );
  });
});

test("the version 1 applier moves a label by its leader's offset", () => {
  // The label has no offset of its own and takes that of `in:Q1`: 75 + 1 = 76. Removal goes by pid
  // here, so the twin stays at 300 although it shares Q2's key.
  const stored = { pos: { 'in:Q1': { dx: 5, dy: 1 } }, removed: ['in:Q2'], added: { front: [lamp] } };
  const { views } = applyVersion1(auto, stored);
  expect(views.inside.items.map(({ x, y, moved }) => [x, y, moved])).toEqual([
    [105, 51, true],
    [105, 76, true],
    [300, 50, undefined],
  ]);
  expect(views.front.items).toMatchObject([{ ...lamp, added: true, movable: true }]);
});

describe('loading', () => {
  const front = { st_rev: 2 };

  test('nothing stored gives a new document', () => {
    expect(loadMoves(null, auto)).toEqual({ ...emptyMoves(), view_opts: { front } });
  });

  test('missing fields are filled, and the others stay', () => {
    // Unlike migration, loading a version 2 document keeps fields it does not know, such as
    // `later`; only missing or misfit ones are replaced.
    const stored = { v: 2, items: { Q1: { dx: 1 } }, shapes: null, engine: 'new', later: 1 };
    const { shapes, auto_dims, added, removed } = emptyMoves();
    expect(loadMoves(stored, auto)).toEqual({
      ...stored,
      shapes,
      auto_dims,
      added,
      removed,
      view_opts: { front },
    });
    expect(auto_dims).toMatchObject({ overall: true, zones: false });
  });

  test('moved starter door devices stay where they were before their blocks were centred, once', () => {
    // The shift is subtracted: 10 - 4 = 6 for the first block; for the second, dy is 10 - 2 = 8
    // and the missing dx becomes 0 + 1.5. A pure rotation, a name ending in a digit and a block
    // without a shift are left alone.
    const st_was = { 'fr:st:starter:7:1:': { dx: 4, dy: 0 }, 'fr:st:starter:7:2:': { dx: -1.5, dy: 2 } };
    const mcc = layoutOf([], { views: { st_was } });
    const items = {
      'fr:st:starter:7:1:start': { dx: 10 },
      'fr:st:starter:7:1:stop': { rot: 90 },
      'fr:st:starter:7:1:lamp2': { dx: 10 },
      'fr:st:starter:7:2:start': { dy: 10 },
      'fr:st:starter:7:3:start': { dx: 10 },
    };
    const loaded = loadMoves(frozenMoves({ items }), mcc);
    expect(Object.values(loaded.items)).toEqual([
      { dx: 6 },
      { rot: 90 },
      { dx: 10 },
      { dy: 8, dx: 1.5 },
      { dx: 10 },
    ]);
    // The stamped `st_rev` stops a second shift, which would turn 6 into 2.
    expect(loadMoves(loaded, mcc)).toEqual(loaded);
  });

  test.each([
    ['version 1', { pos: { 'in:Q1': { dx: 5 } } }],
    ['version 2', { v: '2', items: { Q1: { dx: 5 } } }],
  ])("the edits of %s are shown without the editor's script", (_, stored) => {
    expect(loadMoves(stored, auto).v).toBe(2);
    for (const moves of [stored, loadMoves(stored, auto)])
      expect(applyAll(auto, moves).views.inside.items[0].x).toBe(105);
  });
});

// A part placed at 0, 0 counts, since its entry alone puts it in the drawing. Zero offsets, locks,
// empty edits, view options and removals in the stash do not.
test.each([
  [true, { items: { Q1: { attrs: { TAG: 'x' } } } }],
  [true, { added: { front: [lamp] } }],
  [true, { removed: ['Q1'] }],
  [true, { shapes: { inside: [{ t: 'line' }] } }],
  [true, { placed: { Q9: { x: 0, y: 0 } } }],
  [true, { pos: { 'in:Q1': { dx: 0, dy: 2 } } }],
  [false, { pos: { 'in:Q1': { dx: 0, dy: 0 } }, items: { Q1: { lock: 1 }, Q2: {} } }],
  [
    false,
    { ...emptyMoves(), view_opts: { inside: { dead_front: true } }, alt: { new: { removed: ['Q1'] } } },
  ],
  [false, null],
])('hasEdits is %s for %j', (expected, moves) => {
  expect(hasEdits(moves)).toBe(expected);
});

// An unknown engine name is ignored: in the third case the removal then decides for 'current',
// against the rules.
test.each([
  [{ engine: 'new', removed: ['Q1'] }, 'current', 'new'],
  [{ engine: 'current' }, 'new', 'current'],
  [{ engine: 'other', removed: ['Q1'] }, 'new', 'current'],
  [{}, 'current', 'current'],
  [undefined, 'other', 'new'],
])('moves %j under rules that say %s open with the engine %s', (moves, engine, expected) => {
  expect(engineOf(moves && { moves }, rulesWith({ sheet: { engine } }))).toBe(expected);
});
