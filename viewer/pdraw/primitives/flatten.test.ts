/*
 * Tests how a placed symbol becomes primitives in view coordinates: turned, mirrored, scaled,
 * lettered and recoloured. Raw geometry goes through readSymbol, mkPl puts its box at (100, 200),
 * and flatten or portsOf gives the numbers to compare. The symbol is 10 by 20 units, so a box of
 * 20 by 40 means a scale of 2.
 */
import { expect, it } from 'vitest';
import { arcPts, plBounds, rotatePl, rotQuarter } from '../base/frames.ts';
import type { Placement } from '../base/layout.ts';
import type { SymbolGeometry } from '../base/symbol.ts';
import { mkPl } from '../layout/placement.ts';
import { readSymbol } from '../rules/library.ts';
import { recolour } from '../rules/palettes.ts';
import { flatten, portsOf } from './flatten.ts';

const symbol = (geom: unknown, stretch = 'scale') =>
  readSymbol({ w: 10, h: 20, stretch, geom: geom as SymbolGeometry })!;

const marked = symbol({
  prims: [
    { t: 'rect', x: 0, y: 0, w: 10, h: 5, rx: 1, f: '#ddd' },
    { t: 'text', x: 5, y: 10, v: 'ON' },
  ],
  attrs: [{ key: 'TAG', x: 5, y: 20, s: 4 }],
  ports: [{ id: 'in', x: 0, y: 0 }],
});

const at = (w: number, h: number, fields: Partial<Placement> = {}) =>
  mkPl('in:q', 'Q', 100, 200, w, h, { attrs: { TAG: 'Q1' }, ...fields });

it('splits an angle into quarter turns and a residual, and keeps the centre while turning', () => {
  // At exactly 45 degrees the quarter count goes up, so the residual runs from -45 to just under
  // 45. The four quarters of 315 count as 0.
  expect([100, 44.999, 45, 225, 315, -10].map((angle) => Object.values(rotQuarter(angle)))).toEqual([
    [1, 10],
    [0, 44.999],
    [1, -45],
    [3, -45],
    [0, -45],
    [0, -10],
  ]);
  // 46 is the new angle, not a step. It passes 45, so the box of 20 by 40 becomes 40 by 20 about
  // the same centre, (110, 220).
  expect(rotatePl(at(20, 40, { rot: 44 }), 46)).toMatchObject({ x: 90, y: 210, w: 40, h: 20, rot: 46 });
  // 100 · cos 30° + 50 · sin 30° = 86.6 + 25.
  expect(plBounds(at(100, 50, { rot: 30 })).w).toBeCloseTo(111.6, 1);
  // Equal start and end angles give 37 points, not a single one.
  expect([arcPts(0, 0, 1, 0, 30), arcPts(0, 0, 1, 90, 90)].map((points) => points.length)).toEqual([7, 37]);
});

// Width and height are those of the box as it lies in the view, hence 40 by 20 on its side. A turn
// of 90 is clockwise: the symbol's top comes to the right, and its top left port to the top right.
// Mirroring happens before the turn, so the mirrored port ends at the bottom right.
it.each<[string, Placement, object, number[], number]>([
  ['upright', at(20, 40), { x: 100, y: 200, w: 20, h: 10, rx: 2 }, [100, 200], 0],
  ['on its side', at(40, 20, { rot: 90 }), { x: 130, y: 200, w: 10, h: 20 }, [140, 200], -90],
  ['upside down', at(20, 40, { rot: 180 }), { x: 100, y: 230, w: 20, h: 10 }, [120, 240], 0],
  ['mirrored, then turned', at(40, 20, { rot: 90, mx: 1 }), { x: 130, y: 200 }, [140, 220], -90],
])('draws a symbol %s', (_, pl, rect, port, textTurn) => {
  // A text without a size counts as 3 units, which makes 6 at scale 2. Texts from attrs follow the
  // prims.
  expect(flatten(pl, marked)).toMatchObject([
    { t: 'rect', ...rect, g: 'in:q', lw: 'normal', c: '#000' },
    { v: 'ON', s: 6, rot: textTurn },
    { v: 'Q1', s: 8, anchor: 'middle' },
  ]);
  expect(portsOf(pl, marked).in).toEqual(port);
});

// The numbers are shares of the text size. A shift of 0.7, the height of a capital, is due when
// either the turn (90 or 180) or my puts the text on the other side of its point; together they
// cancel out.
it.each<[string, Partial<Placement>, number, number]>([
  ['upright', {}, 0, 0],
  ['on its side', { rot: 90 }, 0.7, 0],
  ['upside down', { rot: 180 }, 0, 0.7],
  ['on its other side', { rot: 270 }, 0, 0],
  ['mirrored', { my: 1 }, 0, 0.7],
  ['mirrored, on its other side', { my: 1, rot: 270 }, 0.7, 0],
])('texts stand on the same side of their points as in the symbol: %s', (_, fields, right, down) => {
  // The text and the port share one point, so their difference in the view is the text's shift
  // alone.
  const point = { id: 'text', x: 5, y: 20 };
  const sym = symbol({ prims: [], attrs: [{ key: 'TAG', ...point, s: 4 }], ports: [point] });
  const pl = at(20, 20, fields);
  const [text] = flatten(pl, sym) as { x: number; y: number; s: number }[];
  const [x, y] = portsOf(pl, sym).text;
  expect([text.x - x, text.y - y]).toEqual([right, down].map((part) => expect.closeTo(part * text.s)));
});

it('writes a name smaller that is longer than its plate', () => {
  // At scale 10 the size is 20. The plate leaves 0.88 · 100 = 88 for the name, while fifteen
  // letters of size 20 need about 180.
  const sym = symbol({ prims: [], attrs: [{ key: 'NAME', x: 5, y: 14, s: 2 }] });
  const sizeOf = (NAME: string, fields = {}) =>
    (flatten(at(100, 200, { attrs: { NAME }, ...fields }), sym)[0] as { s: number }).s;
  expect(sizeOf('MDB')).toBe(20);
  // Fifteen letters, each about 0.6 of the size wide.
  expect(sizeOf('SMDB-GF-EAST-01') * 15 * 0.6).toBeLessThan(100);
  // On its side the name runs along the height of 200, which leaves 176.
  expect(sizeOf('SMDB-GF-EAST-01', { rot: 90 })).toBeGreaterThan(sizeOf('SMDB-GF-EAST-01'));
});

it('turns by any angle, keeps a fixed symbol in proportion, and leaves out empty texts', () => {
  // 30 degrees hold no quarter turn, so all of it is residual: the rect has to become a polygon,
  // and the texts tilt too.
  expect(flatten(at(20, 40, { rot: 30 }), marked)).toMatchObject([
    { t: 'poly', closed: true },
    { rot: 30 },
    { rot: 30 },
  ]);
  // notext drops ON and the empty TAG drops itself, which leaves the rect.
  expect(flatten(at(20, 40, { notext: 1, attrs: { TAG: '' } }), marked)).toHaveLength(1);
  const circle = { prims: [{ t: 'circle', cx: 5, cy: 10, r: 5 }] };
  // The box is 4 times as wide and twice as high as the symbol. A fixed symbol takes the smaller
  // factor both ways and stays centred.
  expect(flatten(at(40, 40), symbol(circle))).toMatchObject([{ cx: 120, cy: 220, rx: 20, ry: 10 }]);
  expect(flatten(at(40, 40), symbol(circle, 'fixed'))).toMatchObject([{ cx: 120, cy: 220, rx: 10, ry: 10 }]);
});

it('draws what it can of a damaged symbol', () => {
  const prims = [
    null,
    { t: 'poly', pts: [[1, 1], 7] },
    { t: 'line', x1: '5', y1: {} },
    { t: 'arc', r: 1, a1: 1e12 },
  ];
  // The poly keeps one usable point, too few to draw. '5' is read as 5, and missing or unreadable
  // coordinates as 0.
  const drawn = flatten(at(10, 20), symbol({ prims, attrs: 'none' }));
  expect(drawn).toMatchObject([{ x1: 105, y1: 200, x2: 100, y2: 200 }, { t: 'poly' }]);
  // JSON writes NaN and infinity as null, so this catches a number gone bad.
  expect(JSON.stringify(drawn)).not.toContain('null');
});

// A role can sit on the primitive, as the lamp's does, or on the placement, as the plinth's does,
// where it wins over the layer. Phase colours hold even in mono, because flatten marks those
// primitives with pc.
it.each<[string, object, Partial<Placement>, string, string]>([
  ['native', { c: '#c00', f: '#ddd' }, {}, '#c00', '#ddd'],
  ['drovik', { c: '#c00', f: '#e6e6e6' }, {}, '#000', '#e8e8e8'],
  ['drovik', { f: '#FFF' }, { layer: 'encl' }, '#00b000', '#FFF'],
  ['drovik', { f: 'none' }, { role: 'plinth', layer: 'encl' }, '#d000d0', 'none'],
  ['drovik', { f: '#900', role: 'lamp_r' }, {}, '#e00000', '#e00000'],
  ['mono', { f: '#900', role: 'lamp_r' }, {}, '#000', '#ffffff'],
  ['mono', {}, { ph: 'Y' }, '#8a7000', '#e0c000'],
])('recolours for %s: %j on %j', (palette, style, fields, c, f) => {
  const pl = at(10, 20, fields);
  const prims = flatten(pl, symbol({ prims: [{ t: 'circle', cx: 5, cy: 5, r: 5, ...style }] }));
  expect(recolour(prims, palette, pl)).toMatchObject([{ c, f }]);
});
