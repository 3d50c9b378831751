// Whatever a stored document holds, the drawing opens, can be edited and can be saved again.
import { expect, test } from 'vitest';
import { Dice } from '../../../devapp/sample/offer/random-panel.ts';
import { sampleSymbols } from '../../../devapp/sample/symbols/index.ts';
import { box, layoutOf } from '../../../devapp/testing/hand-made-layout.ts';
import { renderSVG } from '../output/svg.ts';
import { viewPage } from '../pages/page.ts';
import { library } from '../rules/library.ts';
import { migrateMoves } from './apply-moves.ts';
import { refreshDimEnds } from './dimensions.ts';
import { applyAll, engineOf, loadMoves } from './loading.ts';
import { applyVersion1 } from './migration.ts';
import { nextAddedPid, nextShapeId } from './numbering.ts';
import * as ops from './operations.ts';
import { automaticIndex } from './placed-parts.ts';
import { rekeyMoves } from './rekey.ts';
import { allEntries } from './stored-values.ts';

/**
 * Spoils a sound document at random, or builds one that is extremely deep or long, and takes it
 * through loading, drawing, editing, rekeying and rendering against one small layout.
 * `useInEveryWay` is the common path: it edits a loaded copy, then draws both the raw value and
 * the edited copy after a trip through JSON. A pass means that nothing threw, that the SVG held no
 * broken markup or coordinate, and that the built-in objects checked at the end were unchanged.
 */
const lib = library(sampleSymbols(), '');
const auto = layoutOf(
  [box('Q1', [100, 50, 40, 20], { pk: 'feeder:7:1' }), box('label', [0, 0, 9, 9], { follow: 'in:Q1' })],
  { undrawn: [box('Q9', [0, 0, 30, 60], { pk: 'feeder:7:2' })] },
);

const at = { x: 1, y: 2, w: 3, h: 4, rot: 30, lock: 1 };
const st = { c: '#123', f: '#456', fo: 50, lw: 1, dash: 'dashed' };
/**
 * A version 2 document, except for `pos`, which belongs to version 1: `applyVersion1` reads it,
 * and so does loading when `v` itself is spoilt.
 */
const SOUND = {
  v: 2,
  items: { Q1: { dx: 1, dy: 2, w: 3, h: 4, rot: 30, mx: 1, attrs: { TAG: 'x' }, lock: 1 }, Q9: { dx: 1 } },
  added: {
    inside: [{ ...at, pid: 'add:inside:1', sym: 'MCB_3P', attrs: { TAG: 'x' }, layer: 'dev', ph: 'R' }],
  },
  removed: ['gone'],
  shapes: {
    inside: [
      { id: 's1', t: 'arrow', x1: 0, y1: 0, x2: 9, y2: 9, head: 'both', st },
      { id: 's2', t: 'rect', ...at, rx: 1, st },
      { id: 's3', t: 'ellipse', cx: 1, cy: 2, rx: 3, ry: 4, rot: 30 },
      { id: 's4', t: 'text', ...at, text: 'a\nb', ts: 5, anchor: 'end', b: 1, bg: 1 },
      {
        id: 's5',
        t: 'dim',
        a: { k: 'Q1', ax: 0, ay: 0, x: 1, y: 1 },
        b: { x: 9, y: 9 },
        off: 5,
        ts: 3,
        text: '<>',
      },
    ],
  },
  auto_dims: { none: false },
  view_opts: { inside: { dim_style: 'tick', dim_units: 'mm' }, front: { st_rev: 1 } },
  placed: { Q9: { view: 'inside', x: 1, y: 2, rot: 90 } },
  pos: { 'in:Q1': { dx: 1, dy: 1 } },
};

/**
 * Parsed from text because `JSON.parse` makes "__proto__" an own key, where an object literal
 * would set the prototype. `-1e999` parses to -Infinity, and the object with `toString` and
 * `valueOf` of 1 makes a plain `String()` throw. Each entry is a function that parses anew, so
 * changes made in one run cannot reach the next.
 */
const JUNK = [
  ...[
    'null',
    'true',
    '0',
    '-5',
    '1e308',
    '-1e999',
    '""',
    '"__proto__"',
    '"\\"><script>"',
    '[]',
    '[null, [1]]',
    '{}',
  ],
  '{"toString": 1, "valueOf": 1}',
  '{"__proto__": {"polluted": 1, "dx": 5}, "constructor": {"dx": 5}}',
].map((text) => () => JSON.parse(text));

/** A copy in which some values, at any depth, are junk. */
function spoilt(value: unknown, dice: Dice): unknown {
  // Decided before descending, so even the whole document may become junk. NaN is added by hand
  // because JSON cannot express it.
  if (dice.chance(0.08)) return dice.chance(0.1) ? Number.NaN : dice.pick(JUNK)();
  if (Array.isArray(value)) return value.map((entry) => spoilt(entry, dice));
  if (typeof value !== 'object' || !value) return value;
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, spoilt(member, dice)]));
}

/** Markup from the document, or a coordinate that is no number. A name or a text may well read "NaN". */
const BROKEN = /<script| (?!data-pid)[\w-]+="[^"]*(NaN|Infinity)/;

function useInEveryWay(stored: unknown): void {
  engineOf({ moves: stored });
  const moves = migrateMoves(loadMoves(stored, auto), auto);
  const drawn = applyAll(auto, moves);
  refreshDimEnds(moves, drawn);
  const index = automaticIndex(auto, moves);
  for (const pl of drawn.views.inside.items) {
    ops.setItemGeom(moves, index, 'inside', pl, { x: pl.x + 1, w: pl.w + 1 });
    ops.setAttr(moves, index, 'inside', pl, '__proto__', 'x');
  }
  for (const shape of allEntries(moves.shapes)) ops.rotateShape(ops.translateShape(shape, 1, 1), 90, [0, 0]);
  // Every plain object inherits the first two names. A bare lookup of `constructor` would return
  // the global `Object` and put the lock on it, which the check of `Object.keys(Object)` below
  // would show.
  for (const key of ['__proto__', 'constructor', nextShapeId(moves), nextAddedPid(moves, 'inside')])
    ops.setLock(moves, 'inside', 'item', key, true);
  const carried = rekeyMoves(auto, auto, moves, { pinAll: true }).moves;

  const layouts = [
    applyAll(auto, stored),
    applyVersion1(auto, stored),
    applyAll(auto, JSON.parse(JSON.stringify(carried))),
  ];
  for (const { views } of layouts) expect(renderSVG(viewPage(views.inside, lib))).not.toMatch(BROKEN);
}

test('junk in any place of a document', () => {
  const inherited = Object.getOwnPropertyNames(Object.prototype);
  // A failed `expect` inside `useInEveryWay` throws too, so `not.toThrow` also covers the markup
  // check.
  for (let seed = 1; seed <= 500; seed++)
    expect(() => useInEveryWay(spoilt(SOUND, new Dice(seed))), `seed ${seed}`).not.toThrow();
  expect(Object.getOwnPropertyNames(Object.prototype)).toEqual(inherited);
  expect(Object.keys(Object)).toEqual([]);
});

test('an edit under the key "__proto__" is an entry like any other', () => {
  // Without a `v` this loads as version 1: the missing `dy` becomes 0, and the key, which is no
  // placement's pid, is kept and ends as an orphan.
  const moves = loadMoves(JSON.parse('{"pos": {"__proto__": {"dx": 5}}}'), auto);
  expect(applyAll(auto, rekeyMoves(auto, auto, moves).moves).orphans).toEqual([
    { skey: '__proto__', edit: { dx: 5, dy: 0 } },
  ]);
});

test('values nested without end, and very long lists', () => {
  // 50,000 objects, one inside the other: code that makes a nested call for each level can run out
  // of stack.
  const deep = JSON.parse(`${'{"attrs":'.repeat(50_000)}1${'}'.repeat(50_000)}`);
  useInEveryWay({ ...SOUND, items: { Q1: deep, gone: deep }, alt: deep });

  // Spreading a list this long into the arguments of one call can overflow the stack as well.
  const many = <T>(make: (i: number) => T) => Array.from({ length: 150_000 }, (_, i) => make(i));
  const text = { id: 's1', t: 'text', text: 'a\n'.repeat(500_000) };
  const stored = {
    v: 2,
    removed: many(String),
    shapes: { front: many(() => ({ t: 'line' })), inside: [text] },
  };
  // Each of the 150,000 lines counts although it has no coordinates, while the one text of 500,000
  // lines is held to 1000 primitives.
  const { views } = applyAll(auto, stored);
  expect([views.front.userPrims.length, views.inside.userPrims.length]).toEqual([150_000, 1000]);
});
