// The edit operations write the smallest edit that gives what was asked.
import { describe, expect, test } from 'vitest';
import { box, layoutOf, movesOf } from '../../../devapp/testing/hand-made-layout.ts';
import { setRot } from '../base/frames.ts';
import { applyMovesV2 } from './apply-moves.ts';
import type { MovesDocument, Shape } from './document.ts';
import { nextAddedPid, nextShapeId } from './numbering.ts';
import * as ops from './operations.ts';
import { automaticIndex } from './placed-parts.ts';

/**
 * Runs the edit operations on small documents and compares what they leave behind with the
 * shortest edit that should result. The usual path is to draw the document, hand the drawn
 * placement to an operation with the wanted values, and inspect the document, which is changed in
 * place. The automatic index is what edits are measured against; most tests share one, but a
 * document with placed parts needs an index of its own. Shape and numbering tests need no layout.
 */
const breaker = box('Q1', [100, 50, 40, 20], { attrs: { TAG: 'Q1' } });
const auto = layoutOf([breaker], { undrawn: [box('Q9', [0, 0, 30, 60])] });
const index = automaticIndex(auto, movesOf());
/**
 * Draws afresh on each call, so it shows the edits made so far. The last item is Q1, unless a
 * symbol was added or a part placed.
 */
const lastDrawn = (moves: MovesDocument) => applyMovesV2(auto, moves).views.inside.items.at(-1)!;

describe('geometry', () => {
  // Each row gives the edit before, the wanted geometry and the edit after. The quarter turn keeps
  // the centre (120, 60): the box becomes 20 by 40 with its corner at (110, 40), hence dx 10 and
  // dy -10. Fields not asked for keep their drawn value.
  test.each([
    ['a move', undefined, { x: 110.004, y: 50 }, { dx: 10 }],
    ['a quarter turn', undefined, setRot(breaker, 90), { dx: 10, dy: -10, w: 20, h: 40, rot: 90 }],
    ['only x', { rot: 30, w: 9, h: 9, mx: 1 }, { x: 90 }, { rot: 30, w: 9, h: 9, mx: 1, dx: -10 }],
    ['one side', { w: 9, h: 8 }, { w: 40 }, { w: 40, h: 8 }],
    ['nearly the same size', undefined, { w: 40.004 }, undefined],
    ['all back', { dx: 1, rot: 30, w: 9, h: 9, my: 1 }, { ...breaker, rot: 360, my: 0 as const }, undefined],
    ['back, under a lock', { dx: 1, lock: 1 }, { x: 100 }, { lock: 1 }],
  ])('%s', (_, before, wanted, after) => {
    const moves = movesOf({ items: before ? { Q1: before } : {} });
    expect(ops.setItemGeom(moves, index, 'inside', lastDrawn(moves), wanted)).toBe(true);
    // `toStrictEqual` also rejects a field left behind as undefined, and an edit that has become
    // empty must lose its entry.
    expect(moves.items).toStrictEqual(after ? { Q1: after } : {});
  });

  test('a drag back to its start leaves the same text', () => {
    // The text depends on the order of fields. `rot` comes first here, whereas `pinEdit` builds
    // `attrs` first, so an unchanged edit must keep its old order.
    const moves = movesOf({ items: { Q1: { rot: 30, dy: 5, attrs: { TAG: 'x' } }, Q2: { dx: 1 } } });
    const before = JSON.stringify(moves);
    ops.setItemGeom(moves, index, 'inside', lastDrawn(moves), { x: 100, y: 55 });
    expect(JSON.stringify(moves)).toBe(before);
  });

  test('a placed part is moved from where it was placed', () => {
    const moves = movesOf({ placed: { Q9: { view: 'inside', x: 200, y: 100, rot: 90 } } });
    // The index is built from these moves, so that Q9 is measured from its place at x 200. Turned
    // by 90° it is already 60 wide, so only dx 10 is stored.
    ops.setItemGeom(moves, automaticIndex(auto, moves), 'inside', lastDrawn(moves), { x: 210, w: 60 });
    expect([moves.items, lastDrawn(moves).x]).toEqual([{ Q9: { dx: 10 } }, 210]);
  });

  // An added symbol has no automatic placement to be an offset from, so its entry takes the values
  // themselves: 1.234 is rounded to 1.23, -90 becomes 270 and the number 5 a text.
  test('an added symbol is changed in its entry', () => {
    const entry = { pid: 'add:inside:1', x: 0, y: 0, w: 5, h: 5 };
    const moves = movesOf({ added: { inside: [entry] } });
    const pl = lastDrawn(moves);
    ops.setItemGeom(moves, index, 'inside', pl, { x: 1.234, rot: -90, mx: 1 });
    ops.setAttr(moves, index, 'inside', pl, 'TAG', 5);
    ops.setLock(moves, 'inside', 'added', pl.pid, true);
    expect(entry).toEqual({
      pid: pl.pid,
      x: 1.23,
      y: 0,
      w: 5,
      h: 5,
      rot: 270,
      mx: 1,
      attrs: { TAG: '5' },
      lock: 1,
    });
    expect(moves.items).toEqual({});
  });

  test('what is not there is refused', () => {
    const moves = movesOf();
    const added = { ...breaker, added: true };
    const answers = [
      ops.setItemGeom(moves, index, 'front', breaker, { x: 1 }),
      ops.setItemGeom(moves, index, 'inside', added, { x: 1 }),
      ops.setAttr(moves, index, 'inside', added, 'TAG', 'x'),
      ops.setLock(moves, 'inside', 'shape', 's1', true),
    ];
    // A refusal must also leave no empty entry or list in the document.
    expect([answers, moves]).toEqual([[false, false, false, false], movesOf()]);
  });
});

test('a text is stored only while it differs from the automatic one, and is cut to its limit', () => {
  const moves = movesOf();
  const set = (key: string, value: string) => ops.setAttr(moves, index, 'inside', breaker, key, value);
  // An empty text differs from the automatic 'Q1' and is stored. NAME has no automatic text, so
  // setting it to empty later takes it out again.
  set('TAG', '');
  set('NAME', 'n'.repeat(3000));
  expect(moves.items).toEqual({ Q1: { attrs: { TAG: '', NAME: 'n'.repeat(2000) } } });
  set('TAG', 'Q1');
  set('NAME', '');
  expect(moves.items).toEqual({});
});

test('resetting takes the move and leaves the lock; unlocking then leaves nothing', () => {
  // `mx: 0` is a move although its value is zero, since it could undo an automatic mirroring. The
  // three calls run in order: the second reset finds only the lock and returns false.
  const moves = movesOf({ items: { Q1: { mx: 0 } } });
  ops.setLock(moves, 'inside', 'item', 'Q1', true);
  expect([ops.resetItem(moves, 'Q1'), ops.resetItem(moves, 'Q1'), ops.hasMove(moves, 'Q1')]).toEqual([
    true,
    false,
    false,
  ]);
  expect(moves.items).toEqual({ Q1: { lock: 1 } });
  for (const key of ['Q1', 'Q2']) expect(ops.setLock(moves, 'inside', 'item', key, false)).toBe(true);
  expect(moves.items).toEqual({});
});

test('hiding, showing, and dropping an orphan', () => {
  // Hiding 'b' again adds no duplicate, while showing 'a' takes out both of its entries.
  const moves = movesOf({ removed: ['a', 'b', 'a'], items: { gone: { dx: 1 } } });
  for (const key of ['b', 'c']) ops.hide(moves, key);
  ops.show(moves, 'a');
  ops.dropOrphan(moves, 'gone');
  expect(moves).toEqual(movesOf({ removed: ['b', 'c'] }));
});

describe('shapes', () => {
  const [a, b] = [
    { k: 'Q1', x: 0, y: 0 },
    { k: 'Q2', x: 30, y: 40 },
  ];
  // Each operation gets its own copy, so that one which changes its argument cannot disturb the
  // expected values, built from the row's shape.
  const copy = (shape: object) => structuredClone(shape) as Shape;

  // A rectangle turns about its centre: (30, 10) goes to (-10, 30), so its corner is at (-30, 20),
  // and 300 + 90 becomes 30. A dimension end tied by `k` stays; with both tied, only `off` can
  // follow a move. For 'a' the move is projected on the normal (-0.8, 0.6) of the line: -4 + 4.2 =
  // 0.2, which gives 1.2.
  test.each([
    [
      { t: 'arrow', x1: 0, y1: 0, x2: 10, y2: 0 },
      { x1: 5, y1: 7, x2: 15, y2: 7 },
      { x2: 0, y2: 10 },
    ],
    [
      { t: 'rect', x: 10, y: 0, w: 40, h: 20, rot: 300 },
      { x: 15, y: 7 },
      { x: -30, y: 20, rot: 30 },
    ],
    [
      { t: 'ellipse', cx: 10, cy: 0, rx: 4, ry: 2 },
      { cx: 15, cy: 7 },
      { cx: 0, cy: 10, rot: 90 },
    ],
    [
      { t: 'text', x: 10, y: 0 },
      { x: 15, y: 7 },
      { x: 0, y: 10, rot: 90 },
    ],
    [{ t: 'dim', dt: 'h', off: 1, a, b: { x: 10, y: 0 } }, { b: { x: 15, y: 7 } }, { b: { x: 0, y: 10 } }],
    [{ t: 'dim', dt: 'h', off: 1, a, b }, { off: 8 }, {}],
    [{ t: 'dim', dt: 'v', off: 1, a, b }, { off: 6 }, {}],
    [{ t: 'dim', dt: 'a', off: 1, a, b }, { off: 1.2 }, {}],
  ])('%j moved by (5, 7), and turned by 90° about the origin', (shape, moved, turned) => {
    expect(ops.translateShape(copy(shape), 5, 7)).toEqual({ ...shape, ...moved });
    expect(ops.rotateShape(copy(shape), 90, [0, 0])).toEqual({ ...shape, ...turned });
  });
});

describe('numbering', () => {
  test('shapes are numbered over all views, symbols within theirs', () => {
    // Numbers are compared as numbers, so s10 beats s9, and 'sx' and the null entry are skipped.
    // Front goes on from its highest number, 3, not from its count of two.
    const moves = movesOf({
      shapes: { front: [{ id: 's9' }, { id: 'sx' }], inside: [{ id: 's10' }, null] },
      added: { front: [{ pid: 'add:front:3' }, { pid: 'add:front:1' }] },
    });
    const names = [nextShapeId(moves), nextAddedPid(moves, 'front'), nextAddedPid(moves, 'inside')];
    expect(names).toEqual(['s11', 'add:front:4', 'add:inside:1']);
  });

  test('the number of a deleted symbol is not given out while a dimension names it', () => {
    // The added symbols alone would give 2; the tie in end `b` raises the highest number to 2, so
    // the next is 3.
    const dim = { id: 's1', t: 'dim', a: { x: 0, y: 0 }, b: { k: 'add:front:2', x: 5, y: 5 } };
    const moves = movesOf({ shapes: { front: [dim] }, added: { front: [{ pid: 'add:front:1' }] } });
    expect(nextAddedPid(moves, 'front')).toBe('add:front:3');
  });
});
