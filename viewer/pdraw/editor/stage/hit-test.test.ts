// What a tap picks.
import { expect, test } from 'vitest';
import { box, layoutOf, movesOf } from '../../../../devapp/testing/hand-made-layout.ts';
import type { Point } from '../../base/primitive.ts';
import { applyMovesV2 } from '../../moves/apply-moves.ts';
import type { Shape } from '../../moves/document.ts';
import { hitShape, hitTest } from './hit-test.ts';

const st = { lw: 1 };
const filled = { lw: 1, f: '#fff' };
/**
 * The box spans x 0 to 40 and y 0 to 20. Unfilled, it is hit only within 2 of its outline, so its
 * centre, 10 deep, is a miss.
 */
const rect = { t: 'rect', x: 0, y: 0, w: 40, h: 20, st };
const ellipse = { t: 'ellipse', cx: 0, cy: 0, rx: 20, ry: 10, st };
/**
 * The dimension line runs at y -20 and its middle is (50, -20). The points above it probe the
 * text's area: 62 lies 12 from the middle and hits, 63 lies 13 away and misses.
 */
const dim = { t: 'dim', dt: 'h', off: -20, a: { x: 0, y: 0 }, b: { x: 100, y: 0 }, st };

// With a tolerance of 1 and a line 2 wide, the reach is 2.
test.each([
  ['a line', { t: 'arrow', x1: 0, y1: 0, x2: 10, y2: 0, st }, '5,2 12,0', '5,2.1 12,1'],
  ['a box', rect, '-2,10 2,10 20,21', '20,10 2.1,10 -2.1,10'],
  ['a filled box, turned', { ...rect, st: filled, rot: 90 }, '20,10 20,-11', '0,10'],
  ['an ellipse', ellipse, '0,12 0,-8 20,0', '0,0 0,12.1 20,10'],
  ['a filled ellipse', { ...ellipse, st: filled }, '0,0 0,11', '20,10'],
  ['a text', { t: 'text', x: 0, y: 0, text: 'abcde', ts: 5, st }, '15,-4 32.9,0', '33.1,0 15,6'],
  ['a dimension', dim, '20,-19 1,-5 101,-5 62,-27.9', '50,-5 63,-27 50,-28.1'],
  ['an unknown kind', { t: 'star' }, '', '0,0'],
])('%s', (_, shape, hits, misses) => {
  const isHit = (point: string) => hitShape(shape as Shape, point.split(',').map(Number) as Point, 1, 2);
  // The points that hit must be exactly the first list, in its order, so a missing hit and a wrong
  // one both fail. Trimming matters for the empty list, which would otherwise yield an empty first
  // point.
  expect(`${hits} ${misses}`.trim().split(' ').filter(isHit).join(' ')).toBe(hits);
});

/**
 * Order matters here: 'under' and 'over' have the same box, so only their place in the list
 * decides. The gaps are measured against a tolerance of 1. From x 730.6, 'smaller' ends 0.6 away
 * and 'far' begins 0.9 away. From x 701.5, 'label' is exactly 1 away, just within reach.
 */
const auto = layoutOf([
  box('enclosure', [0, 0, 800, 277], { layer: 'encl', movable: false }),
  box('small', [110, 110, 10, 10]),
  box('big', [100, 100, 50, 50]),
  box('rail', [140, 140, 5, 5], { layer: 'infra' }),
  box('note', [100, 100, 200, 3], { layer: 'annot' }),
  box('under', [300, 50, 20, 20]),
  box('over', [300, 50, 20, 20]),
  box('fixed', [400, 50, 20, 20], { movable: false }),
  box('turned', [500, 95, 100, 10], { rot: 40 }),
  box('held', [700, 50, 20, 20]),
  box('smaller', [720, 50, 10, 20]),
  box('far', [731.5, 50, 5, 20]),
  box('lamp', [700, 100, 2, 2]),
  box('label', [702.5, 100, 9, 9], { layer: 'annot' }),
  box('hinge', [700, 150, 3, 3], { layer: 'infra', movable: false }),
  box('missed', [703, 145, 20, 20]),
  box('duct', [-600, 240, 2000, 3], { movable: false }),
  box('covered', [600, 200, 20, 20], { layer: 'annot' }),
]);
/**
 * Both shapes lie over the part 'covered', whose layer is the highest, to show that shapes come
 * before placements. They are filled because (610, 210) is 10 deep, too far from an outline.
 */
const shapes = ['s1', 's2'].map((id) => ({ ...rect, id, x: 590, y: 200, st: filled }));
const { inside } = applyMovesV2(auto, movesOf({ shapes: { inside: shapes } })).views;

test.each([
  ['the enclosure by its outline', 1, 200, 'in:enclosure'],
  ['nothing inside it', 1.1, 200, undefined],
  ['the smaller part', 115, 115, 'in:small'],
  ['a device before what is smaller but under it', 142, 142, 'in:big'],
  ['the higher layer', 120, 101, 'in:note'],
  ['the later of two equal ones', 310, 60, 'in:over'],
  ['a small fixed part anywhere', 410, 60, 'in:fixed'],
  ['a turned part where it is drawn', 580, 125, 'in:turned'],
  ['and not in its unturned box', 595, 100, undefined],
  ['what holds the point before a smaller part beside it', 719.5, 60, 'in:held'],
  ['the nearer of two beside the point', 730.6, 60, 'in:smaller'],
  ['a small part by its middle, also beside a higher layer', 701.5, 101, 'in:lamp'],
  ['and the higher layer from its edge', 701.6, 101, 'in:label'],
  ['a device that was just missed, from the middle of a fixed part', 702.2, 151, 'in:missed'],
  ['a thin background, also by its middle', 400, 240.9, 'in:duct'],
  ['the later shape before any placement', 610, 210, 's2'],
])('%s', (_, x, y, name) => {
  const hit = name?.startsWith('in:') ? { kind: 'item', pid: name } : { kind: 'shape', id: name };
  // No tolerance is passed, so the default of 1 millimetre applies.
  expect(hitTest(inside, [x, y])).toEqual(name ? hit : null);
});
