// A drag draws its few elements exactly as the whole document would.
import { expect, test } from 'vitest';
import { box, layoutOf, movesOf } from '../../../devapp/testing/hand-made-layout.ts';
import { setRot } from '../base/frames.ts';
import { applyMovesV2 } from './apply-moves.ts';
import { refreshDimEnds } from './dimensions.ts';
import { excerptOf } from './excerpt.ts';
import { setItemGeom } from './operations.ts';
import { automaticIndex } from './placed-parts.ts';

/**
 * Each case applies one changed document twice, to the whole layout and through an excerpt, and
 * expects equal placements and primitives for the excerpt's ids. The layout supplies chains of
 * followers: `arrow1` follows `label1`, which follows `Q1`, and the front view's `ghost` follows
 * `Q2` in the inside view.
 */
const auto = layoutOf(
  [
    box('Q1', [100, 50, 40, 20]),
    box('label1', [100, 75, 40, 8], { follow: 'in:Q1' }),
    box('arrow1', [100, 90, 5, 5], { follow: 'in:label1' }),
    box('Q2', [200, 50, 40, 20]),
    box('label2', [200, 75, 40, 8], { follow: 'in:Q2' }),
  ],
  { front: [box('ghost', [200, 50, 40, 20], { follow: 'in:Q2' })], undrawn: [box('Q9', [0, 0, 30, 60])] },
);

const dim = (id: string, a: string, b: string) => ({ id, t: 'dim', off: 9, a: { k: a }, b: { k: b } });

/**
 * A function, because each case writes into its document through `setItemGeom` and
 * `refreshDimEnds`.
 */
const startingMoves = () =>
  movesOf({
    items: { Q2: { dx: 7 }, Q9: { dy: 3 } },
    placed: { Q9: { x: 400, y: 100 } },
    added: { inside: [{ pid: 'add:inside:1', x: 500, y: 9, w: 9, h: 9 }] },
    shapes: {
      inside: [
        dim('s1', 'label1', 'label2'),
        dim('s2', 'Q9', 'add:inside:1'),
        { id: 's3', t: 'line', x2: 5 },
      ],
      front: [dim('s4', 'ghost', 'ghost')],
    },
    view_opts: { inside: { dim_style: 'tick' } },
  });

test.each([
  ['inside', ['in:Q1'], ['in:label1', 'in:arrow1', 's1']],
  ['inside', ['in:label2', 's3'], ['s1']],
  ['inside', ['in:Q9'], ['s2']],
  ['inside', ['add:inside:1'], ['s2']],
  ['front', ['s4'], []],
] as const)('%s: %j takes %j along', (name, elements, dependents) => {
  const moves = startingMoves();
  const before = applyMovesV2(auto, moves).views[name];
  // Taken before the change, since `apply` has to serve a document whose elements have moved
  // since.
  const { ids, apply } = excerptOf(auto, moves, before, elements);
  expect([...ids]).toEqual([...elements, ...dependents]);

  // In the front row `elements[0]` is a shape's id, so no placement matches and nothing is moved.
  for (const pl of before.items.filter(({ pid }) => pid === elements[0]))
    setItemGeom(moves, automaticIndex(auto, moves), name, pl, { ...setRot(pl, 50), x: 33 });
  const whole = applyMovesV2(auto, moves).views[name];
  const few = apply(moves);
  expect(few.items).toEqual(whole.items.filter(({ pid }) => ids.has(pid)));
  expect(few.userPrims).toEqual(whole.userPrims.filter(({ g }) => ids.has(g!)));
  // The stored ends begin without `x` and `y`, so the first write counts as a change. Detached
  // dimensions are skipped, so true also needs the placements at both ends of one.
  expect(refreshDimEnds(moves, { views: { [name]: few } })).toBe(true);
});
