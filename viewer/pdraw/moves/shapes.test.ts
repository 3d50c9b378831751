// The user's shapes and dimensions as primitives.
import { describe, expect, test } from 'vitest';
import { box, layoutOf, movesOf } from '../../../devapp/testing/hand-made-layout.ts';
import { applyMovesV2 } from './apply-moves.ts';
import { dimGeom, dimText, fmtLen, measure, ortho, refreshDimEnds, userDimPrims } from './dimensions.ts';
import type { Shape } from './document.ts';
import { paperK, styleOf } from './shape-style.ts';
import { shapeBounds, shapeFrame, shapePrims } from './shapes.ts';

/**
 * The cast lets a test pass fields of the wrong kind or leave some out, as a stored document may.
 * A test that sets its own `id` would also change the expected `g`.
 */
const shape = (fields: object) => ({ id: 's1', ...fields }) as Shape;
/**
 * What a shape without a style is drawn with. There is no `dash` and no `f`, because a solid
 * stroke and an empty fill add no key to the primitive.
 */
const red = { lw: 0.35, c: '#d32f2f', g: 's1' };

/** Points written as "x,y x,y". */
const points = (text: string) => text.split(' ').map((pair) => pair.split(',').map(Number));

// Each row covers another fallback: five hexadecimal digits are no colour, so the fill becomes
// empty, while a bad stroke colour takes the default of its kind. Numbers are clamped, not
// rejected: width 9 gives 5 and width 0 gives 0.05. The dimension has no style at all and gets its
// own defaults.
test.each([
  ['line', { c: ' #ABC ', f: '#12345', lw: 9, fo: 150, dash: 'wavy' }, ['#abc', '', 100, 5, 'solid']],
  [
    'rect',
    { c: 'red', f: '#FFF59D', lw: 0, fo: '40', dash: 'dotted' },
    ['#d32f2f', '#fff59d', 40, 0.05, 'dotted'],
  ],
  ['dim', undefined, ['#000000', '', 100, 0.18, 'solid']],
])('the style of a %s with %j', (t, st, [c, f, fo, lw, dash]) => {
  expect(styleOf(shape({ t, st }))).toEqual({ c, f, fo, lw, dash });
});

test('the paper factor', () => {
  const { inside } = layoutOf([]).views;
  // A 10 × 10 view would give 10 / 277 = 0.036 and is held at 0.2. With only `h: 831` the width
  // counts as 400, so the height decides: 831 / 277 = 3. A paper view is 1 whatever its bounds.
  const views = [inside, { ...inside, paper: true }, { w: 10, h: 10 }, { h: 831 }, null];
  expect(views.map((view) => paperK(view))).toEqual([2, 1, 0.2, 3, 1]);
});

describe('primitives', () => {
  test('an arrow has its heads at the end, then at the start, as long on paper as its line asks', () => {
    const arrow = { t: 'arrow', x1: 0, y1: 0, x2: 100, y2: 0 };
    const head = { t: 'poly', closed: true, lw: 0.05, c: red.c, f: red.c, g: 's1' };
    // The width asks for 0.35 × 7 = 2.45, below the minimum of 2.5, so at factor 2 a head is 5
    // long and 0.33 × 5 = 1.65 to each side. Only the line takes the dash.
    expect(shapePrims(shape({ ...arrow, head: 'both', st: { dash: 'dashed' } }), 2)).toEqual([
      { ...arrow, t: 'line', ...red, dash: 1 },
      { ...head, pts: points('100,0 95,1.65 95,-1.65') },
      { ...head, pts: points('0,0 5,-1.65 5,1.65') },
    ]);
    // Here the width decides: 1 × 7 × 2 = 14, from 100 back to 86. Without `head` the arrow has
    // one at its end only.
    expect(shapePrims(shape({ ...arrow, st: { lw: 1 } }), 2).slice(1)).toEqual([
      { ...head, pts: points('100,0 86,4.62 86,-4.62') },
    ]);
  });

  test('a box is a rect, and a polygon when turned', () => {
    // A negative width loses its sign while `x` stays, so the box lies to the right of `x`, not to
    // the left. The negative corner radius becomes 0.
    const rect = { t: 'rect', x: 0, y: 0, w: -40, h: 20, rx: -1, st: { f: '#fff', fo: 33 } };
    const style = { ...red, f: '#fff', fo: 0.33 };
    expect(shapePrims(shape(rect))).toEqual([{ t: 'rect', x: 0, y: 0, w: 40, h: 20, rx: 0, ...style }]);
    // The turn is about the centre, 20,10: the corner 0,0 lies 20 left of it and 10 above, and
    // lands on 30,-10.
    expect(shapePrims(shape({ ...rect, rot: 90 }))).toEqual([
      { t: 'poly', closed: true, pts: points('30,-10 30,30 10,30 10,-10'), ...style },
    ]);
  });

  test('a turned ellipse is a polygon, unless it is a circle', () => {
    const circle = { t: 'ellipse', cx: 5, cy: 5, rx: 10, ry: 10 };
    expect(shapePrims(shape({ ...circle, rot: 30 }))).toEqual([{ ...circle, ...red }]);
    const [{ pts }] = shapePrims(shape({ ...circle, ry: 4, rot: 90 })) as { pts: number[][] }[];
    // Point 12 of 48 is a quarter of the way round: 0,4 from the centre, which the turn by 90
    // makes -4,0, hence 1,5.
    expect([pts.length, pts[0], pts[12]]).toEqual([48, [5, 15], [1, 5]]);
  });

  test('a text: its white box, then its lines, of which an empty one keeps its place', () => {
    const text = shape({
      t: 'text',
      x: 100,
      y: 100,
      ts: 5,
      text: 'abcde\r\n\nx',
      anchor: 'end',
      b: 1,
      bg: 1,
      rot: 270,
    });
    // The primitive's angle is signed, so 270 becomes -90, while the frame below keeps 270.
    const line = { t: 'text', s: 10, anchor: 'end', b: 1, rot: -90, lw: 'thin', c: red.c, g: 's1' };
    // 5 × 10 × 0.62 = 31 wide with 3 at each side; from 10 above the first baseline, 2 × 12.5 + 13.5 high.
    expect(shapePrims(text, 2)).toEqual([
      {
        t: 'poly',
        closed: true,
        pts: points('90,134 90,97 128.5,97 128.5,134'),
        ...red,
        lw: 0.13,
        f: '#ffffff',
      },
      { ...line, x: 100, y: 100, v: 'abcde' },
      { ...line, x: 125, y: 100, v: 'x' },
    ]);
    expect(shapeFrame(text, 2)).toMatchObject({ w: 37, h: 38.5, a: 270 });
  });
});

describe('dimensions', () => {
  const span = { x1: 0, y1: 0, x2: 100, y2: 50, off: -10 };

  test.each([
    [{ ...span, dt: 'h' }, '0,-10 100,-10', 100, 0],
    [{ ...span, dt: 'v' }, '-10,0 -10,50', 50, -90],
    [{ x1: 100, y1: 0, x2: 0, y2: 0, off: 10 }, '100,-10 0,-10', 100, 0],
    [{ x1: 0, y1: 0, x2: 0, y2: 30, off: 10 }, '-10,0 -10,30', 30, -90],
    [{ x1: 30, y1: 40, x2: 0, y2: 0, off: 5 }, '34,37 4,-3', 50, 53.13],
    [{ x1: 5, y1: 5, x2: 5, y2: 5, off: 10 }, '5,15 5,15', 0, 0],
  ] as const)('the geometry of %j', (spec, line, val, ang) => {
    const [A, B] = points(line);
    expect(dimGeom(spec)).toMatchObject({ A, B, val, ang: expect.closeTo(ang, 2) });
  });

  test('extension lines, the line, arrowheads, the text', () => {
    // `toMatchObject` ignores further keys, but the list must have exactly these six entries in
    // this order.
    expect(userDimPrims({ ...span, dt: 'h' }, 2)).toMatchObject([
      { t: 'line', x1: 0, y1: -2, x2: 0, y2: -13, lw: 0.18, c: '#000000', g: 'dim' },
      { t: 'line', x1: 100, y1: 48, x2: 100, y2: -13 },
      { t: 'line', x1: 0, y1: -10, x2: 100, y2: -10 },
      { t: 'poly', pts: points('0,-10 5,-11.65 5,-8.35') },
      { t: 'poly', pts: points('100,-10 95,-8.35 95,-11.65') },
      { t: 'text', x: 50, y: -12, s: 5, v: '100', anchor: 'middle', b: 0, rot: 0, lw: 'thin' },
    ]);
  });

  test('ticks, and a text left of a vertical line', () => {
    // With `off: 0` the line runs through the measured points, and no extension lines come before
    // it.
    expect(userDimPrims({ ...span, x2: 0, dt: 'v', off: 0, style: 'tick', lw: 0.2 })).toMatchObject([
      { x1: 0, y1: 0, x2: 0, y2: 50 },
      { x1: -0.71, y1: -0.71, x2: 0.71, y2: 0.71, lw: 0.5 },
      { x1: -0.71, y1: 49.29, x2: 0.71, y2: 50.71 },
      { t: 'text', x: -1, y: 25, rot: -90 },
    ]);
  });

  test('a short one has shorter arrowheads, and one without length has none', () => {
    expect(userDimPrims({ x1: 0, y1: 0, x2: 2.2, y2: 0 })[1]).toMatchObject({
      pts: points('0,0 1,-0.33 1,0.33'),
    });
    // Coinciding ends give no direction for a head to point in.
    expect(userDimPrims({ x1: 0, y1: 0, x2: 0, y2: 0 })).toMatchObject([{ t: 'line' }, { v: '0' }]);
  });

  test('texts', () => {
    const texts = ['<> clear, $& <>', '  ', undefined].map((text) => dimText({ text, units: 'mm' }, 1234.5));
    // Both `<>` take the rounded value and `$&` stays as written. The unit follows only where
    // there is no text of one's own.
    expect(texts).toEqual(['1235 clear, $& 1235', '1235mm', '1235mm']);
    expect([fmtLen(2.5, 2), fmtLen(-0.2), fmtLen(0.25, 1)]).toEqual(['2.5', '0', '0.3']);
  });

  test('ends are written back while they hold, and stay there when a part is gone', () => {
    const [one, other] = [box('Q1', [0, 0, 40, 20]), box('Q2', [100, 0, 40, 20])];
    // `a` holds to a corner of its box by `ax` and `ay`; `b` has neither and holds to the centre.
    // The test reads this same object again after the refresh, which writes into it.
    const dim = {
      id: 's1',
      t: 'dim',
      dt: 'h',
      off: 0,
      a: { k: 'Q1', ax: 1, ay: 0 },
      b: { k: 'Q2', x: 0, y: 0 },
    };
    const moves = movesOf({ shapes: { inside: [dim] }, items: { Q2: { dx: 10 } } });
    const refresh = (...items: (typeof one)[]) => refreshDimEnds(moves, applyMovesV2(layoutOf(items), moves));
    // The second call finds the ends already up to date and reports no change.
    expect([refresh(one, other), refresh(one, other)]).toEqual([true, false]);
    // The centre of Q2 is 100 + 20, moved by its `dx` of 10: 130.
    expect(dim).toMatchObject({ a: { x: 40, y: 0 }, b: { x: 130, y: 10 } });

    const shifted = { ...one, x: 5 };
    // With Q2 gone nothing is written, not even for the end that still holds: `a.x` stays 40
    // though Q1 has moved by 5.
    expect(refresh(shifted)).toBe(false);
    const [resolved] = applyMovesV2(layoutOf([shifted]), moves).views.inside.shapes;
    // The drawn ends differ from the stored ones: `_p1` follows Q1 to 45, `_p2` falls back on the
    // stored 130,10, and the value is 130 - 45 = 85.
    expect(resolved).toMatchObject({
      _det: true,
      _p1: [45, 0],
      _p2: [130, 10],
      _g: { val: 85 },
      a: { x: 40 },
    });
    expect(shapeBounds(resolved)).toEqual({ x0: 45, y0: 0, x1: 130, y1: 10 });
  });

  test('an old end holds by its pid', () => {
    const dim = { id: 's1', t: 'dim', a: { k: '', pid: 'in:Q1' }, b: null };
    const { views } = applyMovesV2(
      layoutOf([box('Q1', [0, 0, 40, 20])]),
      movesOf({ shapes: { inside: [dim] } }),
    );
    // The end found by `pid` lies at the centre of its box. A null end falls to 0,0 and does not
    // count as detached.
    expect(views.inside.shapes).toMatchObject([{ _p1: [20, 10], _p2: [0, 0], _det: false }]);
  });
});

test('the straight-angle lock and measuring', () => {
  const locked = points('10,1 10,9 1,10 -10,1 0,0').map(([x, y]) => ortho([0, 0], [x, y]));
  // 10,9 is nearer to the diagonal than to an axis and goes to its closest point there, (10 + 9) /
  // 2 on both axes.
  expect(locked).toEqual(points('10,0 9.5,9.5 0,10 -10,0 0,0'));
  expect(measure([0, 0], [3, -4])).toEqual({ dx: 3, dy: 4, len: 5, ang: 53.13 });
});
