// Edits follow their parts to a new layout.
import { describe, expect, test } from 'vitest';
import { box, frozenMoves, layoutOf } from '../../../devapp/testing/hand-made-layout.ts';
import type { Placement } from '../base/layout.ts';
import { applyMovesV2 } from './apply-moves.ts';
import { partRef, rekeyMoves } from './rekey.ts';

/** A feeder of 40 × 20 at `x`, drawn from a unit of a line. */
function feeder(skey: string, line: number, unit: number, x: number, fields: Partial<Placement> = {}) {
  // The key ends in line and unit because `partRef` reads both from there. The pid adds nothing
  // after the part key, so `deviceOf` gives an empty text for a plain feeder.
  const pk = `feeder:${line}:${unit}`;
  return box(skey, [x, 0, 40, 20], { pid: `in:${pk}`, pk, role: 'feeder', def_id: 12, ...fields });
}

/** The units of line 7 in a row, keyed Q1, Q2 … */
const row = (units: number) =>
  Array.from({ length: units }, (_, i) => feeder(`Q${i + 1}`, 7, i + 1, 100 * i));

/**
 * Unit 2 is dropped before any matching, unit 1 stays, and units 3 and 4 are looked up as 2 and 3.
 */
const removeSecond = { removed: [{ line_id: 7, unit: 2 }] };

test('a part reference is read from the part key, else from the fields', () => {
  expect([{ pk: 'feeder:7:3', line_id: 1 }, { pk: 'space', line_id: 4 }, null].map(partRef)).toEqual([
    { line_id: 7, unit: 3 },
    { line_id: 4, unit: 1 },
    { line_id: 0, unit: 1 },
  ]);
});

test('without a change the document comes back as it was', () => {
  // Q3 is left out of the layout but placed by the document, so it is drawn before the matching
  // and counts as the third match.
  const auto = layoutOf(row(2), { undrawn: [feeder('Q3', 7, 3, 0)] });
  const moves = frozenMoves({
    items: { Q2: { dx: 1 }, 'fr:door1': { dx: 2 }, Q3: { dx: 3 } },
    removed: ['Q1', 'in:nbar'],
    placed: { Q3: { view: 'inside', x: 5, y: 6, rot: 90 } },
    engine: 'new',
  });
  const result = rekeyMoves(auto, auto, moves);
  expect(result).toMatchObject({ matched: 3, dropped: [], fresh: [], map: { Q1: 'Q1', Q2: 'Q2', Q3: 'Q3' } });
  // Comparing the text also checks the order of the keys, which `toEqual` would let pass.
  expect(JSON.stringify(result.moves)).toBe(JSON.stringify(moves));
});

test('units behind a removed one shift down, with their edits and whether they are hidden', () => {
  // No placement is called "Q3:label" here, so it is no known part and keeps its key, although Q3
  // becomes Q2.
  const moves = frozenMoves({
    items: { Q2: { dx: 2 }, Q3: { dx: 3 }, 'Q3:label': { dx: 9 } },
    removed: ['Q2', 'Q4'],
    alt: { current: { items: { Q2: { dx: 5 }, Q4: { dx: 7 } }, added: {}, removed: ['Q3'], shapes: {} } },
  });
  const result = rekeyMoves(layoutOf(row(4)), layoutOf(row(3)), moves, removeSecond);
  expect(result.moves.alt?.current).toMatchObject({ items: { Q3: { dx: 7 } }, removed: ['Q2'] });
  // `toMatchObject` lets extra keys pass, so the loss of the removed part's edit needs a check of
  // its own.
  expect(result.moves.alt?.current?.items).not.toHaveProperty('Q2');
  expect(result).toMatchObject({ map: { Q1: 'Q1', Q3: 'Q2', Q4: 'Q3' }, dropped: ['Q2'], fresh: [] });
  expect([result.moves.items, result.moves.removed]).toEqual([
    { Q2: { dx: 3 }, 'Q3:label': { dx: 9 } },
    ['Q3'],
  ]);
});

test('renumbered lines are matched by key, then by their order within a kind; the rest is dropped or fresh', () => {
  const before = [
    feeder('A', 1, 1, 0),
    feeder('B', 2, 1, 0),
    feeder('C', 3, 1, 0),
    feeder('D', 4, 1, 0, { def_id: 5 }),
  ];
  // No line number recurs, so the passes by unit find nothing. B goes first, by key and kind; A
  // and C then take X and Y, the free parts of their kind, in listed order.
  const after = [feeder('X', 11, 1, 0), feeder('Y', 12, 1, 0), feeder('B', 13, 1, 0)];
  // The key D is the same, but another `def_id` makes it another kind, so the old D is dropped and
  // this one is fresh.
  const undrawn = [feeder('D', 14, 2, 0, { def_id: 6 })];
  // X names no old part, so its edit would stay under X, but A's edit is carried to that key and
  // wins.
  const moves = frozenMoves({ items: { A: { dx: 1 }, X: { dx: 9 }, D: { dx: 4 } } });
  expect(rekeyMoves(layoutOf(before), layoutOf(after, { undrawn }), moves)).toEqual({
    moves: { ...moves, items: { X: { dx: 1 } }, placed: {} },
    matched: 3,
    map: { A: 'X', B: 'B', C: 'Y' },
    dropped: ['D'],
    fresh: [{ view: 'inside', skey: 'D', pid: 'in:feeder:14:2', nd: true, line_id: 14, unit: 2 }],
  });
});

test("a starter's devices are matched each with its like, in whatever order the new layout lists them", () => {
  // All devices share one part key and differ only in the end of the pid. By line and unit alone,
  // the first old device would take the first new one, whatever it is.
  const devices = (...names: string[]) =>
    layoutOf(names.map((name, i) => feeder(`S1:${i + 1}`, 7, 1, 0, { pid: `in:feeder:7:1:${name}` })));
  expect(rekeyMoves(devices('brk', 'contactor', 'relay'), devices('relay', 'brk', 'contactor')).map).toEqual({
    'S1:1': 'S1:2',
    'S1:2': 'S1:3',
    'S1:3': 'S1:1',
  });
});

test('a line removed whole matches nothing, though a part of its kind is new', () => {
  const result = rekeyMoves(layoutOf(row(2)), layoutOf([feeder('Q1', 8, 1, 0)]), null, {
    removed: [{ line_id: 7 }],
  });
  expect(result).toMatchObject({ matched: 0, dropped: ['Q1', 'Q2'], fresh: [{ skey: 'Q1', nd: false }] });
});

describe('keeping the layout', () => {
  const keep = { ...removeSecond, pinAll: true };

  test('each part gets the smallest edit that keeps it where it was, with its texts and its lock', () => {
    const kept = { attrs: { TAG: 'x' }, lock: 1 };
    const moves = frozenMoves({
      items: { Q1: { dx: 0, w: 40.003 }, Q3: { dy: 5, h: 25, rot: 30, my: 1, ...kept } },
    });
    // Old Q3 stood at 200 and its new placement Q2 is at 100, hence `dx` 100; Q4 goes from 300 to
    // 200 likewise. Q1 ends up with no entry, as a width off by 0.003 is no change.
    expect(rekeyMoves(layoutOf(row(4)), layoutOf(row(3)), moves, keep).moves.items).toEqual({
      Q2: { dx: 100, dy: 5, h: 25, rot: 30, my: 1, ...kept },
      Q3: { dx: 100 },
    });
  });

  test('a part that no longer fits is placed where it stood, and only then', () => {
    const after = layoutOf(row(1), { undrawn: [feeder('Q2', 7, 2, 0)] });
    // Q3 stood at 200 + 10 = 210. Its successor's ready placement is 40 × 20, which the quarter
    // turn makes 20 × 40, so the width already fits and only the height of 45 is left to store.
    const before = frozenMoves({ items: { Q3: { dx: 10, w: 20, h: 45, rot: 90 } } });
    const { moves } = rekeyMoves(layoutOf(row(3)), after, before, keep);
    expect([moves.placed, moves.items]).toEqual([
      { Q2: { view: 'inside', x: 210, y: 0, rot: 90 } },
      { Q2: { h: 45 } },
    ]);
    expect(applyMovesV2(after, moves).views.inside.items[1]).toMatchObject({ x: 210, w: 20, h: 45, rot: 90 });

    // Without pinning, a place is carried only from an old `placed` entry. There is none, so the
    // part stays undrawn and its edit is kept whole under the new key.
    const loose = rekeyMoves(layoutOf(row(3)), after, before, removeSecond).moves;
    expect([loose.placed, loose.items]).toEqual([{}, { Q2: before.items.Q3 }]);
  });

  test("a saved scene's placements already hold their edits", () => {
    const scene = layoutOf([feeder('Q1', 7, 1, 25)]);
    const moves = frozenMoves({ items: { Q1: { dx: 25 } } });
    const after = layoutOf([feeder('Q1', 7, 1, 10)]);
    // The scene's 25 is already the drawn position, so the edit is 25 − 10 = 15. Adding the old
    // `dx` again would give 40.
    expect(rekeyMoves(scene, after, moves, { pinAll: true, preFinal: true }).moves.items).toEqual({
      Q1: { dx: 15 },
    });
  });
});

test('a view that only one layout has is passed over', () => {
  const moves = frozenMoves({ items: { Q1: { dx: 1 } } });
  // With no view in common nothing is matched, dropped or fresh, and Q1 counts as no known part,
  // so its edit keeps its key.
  const result = rekeyMoves({ views: {} } as never, layoutOf(row(1)), moves);
  expect(result).toMatchObject({ matched: 0, fresh: [], moves: { items: moves.items } });
});

test.each([
  ['a matched part', { k: 'Q3', ax: 1, x: 7, y: 8 }, { k: 'Q2', ax: 1, x: 7, y: 8 }],
  ['a matched part by its pid', { pid: 'in:feeder:7:3', x: 7, y: 8 }, { pid: 'in:feeder:7:2', x: 7, y: 8 }],
  ['the removed part', { k: 'Q2', ax: 1, ay: 0, x: 7, y: 8 }, { x: 7, y: 8 }],
  ["the removed part's label", { k: 'Q2:label', x: 7, y: 8 }, { x: 7, y: 8 }],
  ['no part', { k: 'in:nbar', x: 7, y: 8 }, { k: 'in:nbar', x: 7, y: 8 }],
])('a dimension end that holds to %s', (_, end, carried) => {
  // The label has to be in the old layout: it is known to be gone only through the part that it
  // follows. Otherwise its name would count as no part and the end would stay tied.
  const before = layoutOf([...row(3), box('Q2:label', [0, 0, 1, 1], { follow: 'in:feeder:7:2' })]);
  const shapes = { inside: [{ t: 'dim', a: end, b: end }] };
  const moves = frozenMoves({ shapes, alt: { current: { items: {}, added: {}, removed: [], shapes } } });
  const { moves: after } = rekeyMoves(before, layoutOf(row(2)), moves, removeSecond);
  // The stashed edits must be carried as well. `toEqual` also proves that a freed end keeps
  // nothing but its point, since the old Q3 now bears the key Q2 and would be measured instead.
  for (const { shapes } of [after, after.alt!.current!])
    expect(shapes.inside).toEqual([{ t: 'dim', a: carried, b: carried }]);
});
