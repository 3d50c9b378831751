// The block editor's decisions that need no page.
import { expect, test } from 'vitest';
import type { Point } from '../base/primitive.ts';
import type { SymbolGeometry, SymbolPrimitive } from '../base/symbol.ts';
import { pickerColour, rgbHex } from './colours.ts';
import { hitTest } from './hit-test.ts';
import { canvasScale, gridOf } from './picture.ts';
import { duplicateOf, matching, newSymbol, readRecord, saveRequest, setSymbolField } from './records.ts';
import { checkRules } from './rules-editor.ts';
import { hasSize, newPrim, primMove, setShapeField } from './shapes.ts';
import { withoutAddresses } from './svg-copy.ts';
import { firstTestSize, testPicture } from './test-view.ts';

// Numbers may arrive as text and `deleted` as '0', and `geom` arrives as JSON text. A null entry
// in `prims` is dropped, and text that does not parse gives three empty lists instead of an error.
test('a record is read leniently, and what the editor does not know of its geometry is sent back', () => {
  const symbol = readRecord({
    key: 'a',
    w_mm: '18',
    h_mm: 90,
    sym_ver: '4',
    deleted: '0',
    geom: '{"prims":[null],"note":1}',
  });
  expect(symbol).toMatchObject({ key: 'a', w: 18, h: 90, ver: 4, deleted: false });
  // Compared as text, so the order counts: the keys that were read come first, then the lists that
  // were lacking.
  expect(saveRequest(symbol).geom).toBe('{"prims":[],"note":1,"ports":[],"attrs":[]}');
  expect(readRecord({ geom: '{broken' }).geom).toEqual({ prims: [], ports: [], attrs: [] });
});

// 78 characters and the two of `_C` make exactly 80, so here the original key is still whole in
// the copy.
test('a duplicate is a new symbol with a key of at most 80 characters', () => {
  const original = readRecord({ id: 7, key: 'K'.repeat(78), ver: 3, seed_ver: 1, deleted: 1, can_undo: 1 });
  const copy = duplicateOf(original);
  expect(copy).toMatchObject({
    id: 0,
    key: `${original.key}_C`,
    ver: 0,
    seed_ver: 0,
    deleted: false,
    can_undo: false,
  });
  // Identity, not content: with a shared geometry, drawing in the copy would change the original
  // too.
  expect(copy.geom).not.toBe(original.geom);
});

// The search ignores case and looks in the key, the brand and the Arabic name; a deleted symbol is
// found as well. An empty search or kind lets everything through, and when both are given, both
// must match.
test.each([
  ['mccb', '', [1, 2]],
  ['Schn', '', [2]],
  ['مصباح', '', [3]],
  ['', 'front', [3]],
  ['mccb', 'front', []],
])('the search %j among the kind %j', (search, kind, ids) => {
  const list = [
    { id: 1, key: 'MCCB' },
    { id: 2, key: 'MCCB', brand: 'schneider', deleted: 1 },
    { id: 3, name_ar: 'مصباح', kind: 'front' },
  ];
  expect(matching(list.map(readRecord), search, kind).map(({ id }) => id)).toEqual(ids);
});

test.each([
  ['12.5', 12.5],
  ['0', 0.5],
  ['-3', 0.5],
  ['', 50],
])('the width typed as %j is %d', (text, width) => {
  const symbol = newSymbol();
  setSymbolField(symbol, 'w', text);
  expect(symbol.w).toBe(width);
});

// The corners may come in any order: from 5, 5 to 2, 9 the rectangle starts at x 2 and is 3 wide.
// A circle's radius is the distance dragged, here √2 rounded to 1.41. `hasSize` refuses a
// rectangle without width, but accepts one without height.
test.each([
  ['rect', [2, 9], { x: 2, y: 5, w: 3, h: 4 }, true],
  ['rect', [5, 9], { w: 0 }, false],
  ['rect', [9, 5], { h: 0 }, true],
  ['line', [5, 5], {}, false],
  ['circle', [6, 6], { cx: 5, r: 1.41 }, true],
  ['arc', [5, 5], { a0: 180, a1: 360 }, false],
] as const)('a %s dragged from 5, 5 to %j', (kind, [x, y], fields, kept) => {
  const prim = newPrim(kind, [5, 5], [x, y]);
  expect(prim).toMatchObject(fields);
  expect(hasSize(prim)).toBe(kept);
});

// 0.1 + 0.2 must be rounded to give exactly 0.3, and the text '1' must be added to as a number. A
// coordinate that is lacking must not appear as NaN.
test('moving changes only the places that a primitive has', () => {
  const prims = [{ cx: 0.1, cy: 0, r: 3 }, { x1: '1', y2: 1 }, { pts: [[0.1, 1]] }];
  for (const prim of prims) primMove(prim, 0.2, -1);
  expect(prims).toEqual([{ cx: 0.3, cy: -1, r: 3 }, { x1: 1.2, y2: 0 }, { pts: [[0.3, 0]] }]);
});

// An emptied number keeps the old value, so x stays 1, while `v` stays text even when it looks
// like a number. `nofill` is stored inversely: false sets a white `f`, true removes it.
test('the fields of a shape', () => {
  const prim: SymbolPrimitive = { t: 'text', x: 1, y: 2, v: 'A', b: 1 };
  const inputs = { x: '', y: '-4', v: '12', b: false, dash: true, nofill: false };
  for (const [field, value] of Object.entries(inputs)) setShapeField(prim, field, value);
  expect(prim).toEqual({ t: 'text', x: 1, y: -4, v: '12', dash: 1, f: '#ffffff' });
  setShapeField(prim, 'nofill', true);
  expect(prim).not.toHaveProperty('f');
});

// The first result is what `rgbHex` reads, without any alpha; the second has six small digits, or
// is the fallback when nothing was read.
test.each([
  [' rgb(255, 0, 9) ', '#ff0009', '#ff0009'],
  ['RGBA(1 2 300, .5)', '#01022c', '#01022c'],
  ['#FF000080', '#FF0000', '#ff0000'],
  ['#08f', '#08f', '#0088ff'],
  ['rgb(1, 2, 30.5)', '', 'other'],
  ['red', '', 'other'],
])('the colour %j', (text, hex, picked) => {
  expect([rgbHex(text), pickerColour(text, 'other')]).toEqual([hex, picked]);
});

test('the grid coarsens with the size, and the canvas fits its pane', () => {
  const first = (w: number) => gridOf({ w, h: 1 }).minor.split('V')[0];
  expect([100, 101, 401, 1e9].map(first)).toEqual(['M1 0', 'M5 0', 'M10 0', '']);
  expect(gridOf({ w: 10, h: 1 }).major).toBe('M0 0V1M10 0V1M0 0H10');
  expect(canvasScale({ w: 100, h: 50 }, { w: 628, h: 900 }, 2)).toBe(10);
  expect(canvasScale({ w: 12, h: 12 }, { w: 628, h: 50 }, 1)).toBe(10);
});

const geom: SymbolGeometry = {
  prims: [
    { t: 'line', x1: 0, y1: 10, x2: 60, y2: 10 },
    { t: 'rect', x: 0, y: 0, w: 40, h: 40, f: '#eee' },
    { t: 'line', x1: 0, y1: 20, x2: 40, y2: 20 },
    { t: 'circle', cx: 80, cy: 20, r: 10 },
    { t: 'text', x: 50, y: 60, s: 10, v: 'ABCD', anchor: 'start', rot: 90 },
  ],
  ports: [{ id: 'in', x: 20, y: 0 }],
  attrs: [{ key: 'TAG', x: 20, y: 35 }],
};

// The reach is 2 units. The rectangle is painted over the first line up to x 40, so that line can
// be hit only beyond it. The text is turned to run downwards from 50, 60, which puts 53, 80 inside
// it.
test.each<[string, Point, string | null]>([
  ['a fill, not the line that it hides', [20, 10], 'prims 1'],
  ['that line where it shows', [55, 11.5], 'prims 0'],
  ['a line on the fill, from beside it', [20, 21.5], 'prims 2'],
  ['nothing inside an empty circle', [80, 20], null],
  ['a turned text', [53, 80], 'prims 4'],
  ['a port, not the outline that it sits on', [22, 0], 'ports 0'],
  ['a slot', [22, 33], 'attrs 0'],
])('a press hits %s', (_, at, expected) => {
  const hit = hitTest(readRecord({ w: 100, h: 100, geom }), at, 2);
  expect(hit && `${hit.list} ${hit.index}`).toBe(expected);
});

test('the test view stretches or centres, with the sample attributes', () => {
  const prims: SymbolPrimitive[] = [{ t: 'rect', x: 0, y: 0, w: 40, h: 20 }];
  const attrs = ['RATING', 'KA'].map((key) => ({ key, x: 0, y: 0 }));
  const symbol = readRecord({ w: 40, h: 20, geom: { prims, attrs } });
  const picture = testPicture(symbol, firstTestSize(symbol));
  expect(picture).toContain('viewBox="0 0 60 20" width="160" height="53"');
  // No sample exists for `KA`, so only `RATING` leaves a text.
  expect(picture.match(/[^>]+(?=<\/text>)/g)).toEqual(['63A 3P']);
  // The empty height falls back to the symbol's 20. Unstretched, the 40 wide shape is centred in
  // 60, which leaves 10 on its left.
  expect(testPicture({ ...symbol, stretch: 'fixed' }, { w: '60', h: '' })).toContain(
    '<rect x="10" y="0" width="40"',
  );
});

test.each([
  [' \n', { overrides: {} }],
  ['{"unknown": 1}', { overrides: { unknown: 1 } }],
  ['[]', { fault: '' }],
  ['null', { fault: '' }],
  ['{"a": 1,}', { fault: expect.stringContaining('JSON') }],
  ['{"sheet": {"margin": "wide"}, "map": 3}', { fault: 'sheet.margin, map' }],
])('the rules %j', (text, result) => expect(checkRules(text)).toEqual(result));

// CSS reads `\69` as i and `\52` as R, and a backslash before a letter that is no hex digit as
// that letter. These spellings therefore load an address just as the plain ones do.
test.each([
  '@import "//far/a.css";',
  '@\\69mport url(//far/a?b;c);',
  'fill: U\\52 L( "//far/a" )',
  'cursor: \\u\\r\\l(//far/a',
  'mask: -webkit-image-set("//far/a" 1x)',
])('no address is left in %s', (css) => expect(withoutAddresses(css)).not.toContain('far'));
