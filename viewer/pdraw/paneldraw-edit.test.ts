// What the editor's script publishes, alone and beside the engine's.
import { afterEach, expect, test, vi } from 'vitest';
import { box, layoutOf, movesOf } from '../../devapp/testing/hand-made-layout.ts';
import type { applyMovesV2, migrateMoves } from './moves/apply-moves.ts';

interface Published {
  applyMoves: typeof applyMovesV2;
  applyMovesV2: typeof applyMovesV2;
  migrateMoves: typeof migrateMoves;
  edit: { bounds(pl: object): object };
}

const engine = () => import('./paneldraw.ts');
const editor = () => import('./paneldraw-edit.ts');

/**
 * Evaluates the scripts one after another in the order given, each on a clean module registry and
 * an empty `window`. The stub must stand before the first import, because the scripts write to
 * `window` while they load.
 */
async function load(...scripts: (() => Promise<unknown>)[]): Promise<Published> {
  vi.resetModules();
  vi.stubGlobal('window', {});
  for (const script of scripts) await script();
  return window.VaroPanelDraw as unknown as Published;
}

afterEach(() => vi.unstubAllGlobals());

/**
 * Q9 is undrawn, so it shows up only where its placing is applied: Q1 moves from 100 to 105, and
 * Q9 appears at 200.
 */
const auto = layoutOf([box('Q1', [100, 50, 40, 20])], { undrawn: [box('Q9', [0, 0, 30, 60])] });
const moves = movesOf({ items: { Q1: { dx: 5 } }, placed: { Q9: { x: 200, y: 100 } } });
const lefts = ({ views }: ReturnType<typeof applyMovesV2>) => views.inside.items.map(({ x }) => x);

test.each([
  ['after the engine', [engine, editor]],
  ['before it', [editor, engine]],
])('loaded %s, its applier and migration know placed parts, and are wrapped once', async (_, scripts) => {
  // Assigning the applier that was just read must give the same function back; a second wrapping
  // would fail `toBe`.
  const PD = await load(...scripts);
  const wrapped = PD.applyMovesV2;
  PD.applyMovesV2 = wrapped;
  expect(PD.applyMovesV2).toBe(wrapped);
  expect(lefts(PD.applyMovesV2(auto, moves))).toEqual([105, 200]);
  expect(PD.migrateMoves({ placed: {} }).placed).toEqual({});
});

test('applyMoves takes both versions', async () => {
  const PD = await load(engine, editor);
  expect(lefts(PD.applyMoves(auto, moves))).toEqual([105, 200]);
  // A document with `pos` takes the version 1 route and names the item by its pid: 100 + 1 = 101.
  expect(lefts(PD.applyMoves(auto, { pos: { 'in:Q1': { dx: 1 } } }))).toEqual([101]);
});

test('without the engine it publishes the namespace itself', async () => {
  const PD = await load(editor);
  // Q9 stays out here, since placed parts come from the engine's setters.
  expect(lefts(PD.applyMovesV2(auto, moves))).toEqual([105]);
  expect(PD.edit.bounds(auto.views.inside.items[0])).toEqual({ x0: 100, y0: 50, x1: 140, y1: 70 });
});
