/*
 * Compares what `renderSVG` writes character by character, so a change in attribute order or
 * rounding fails here. The first test takes the whole document; the later ones use `content`,
 * which strips the root and the white background and leaves the groups. The last test only
 * searches the result for text that must not come through.
 */
import { expect, it } from 'vitest';
import type { Primitive } from '../base/primitive.ts';
import { renderSVG, type SvgOptions } from './svg.ts';

/** What stands between the white background and the root's end. */
function content(prims: Primitive[], lwScale?: number, options?: SvgOptions): string {
  // The lazy `.*?` stops at the first white fill that ends a tag, which is the background, so the
  // primitives stay whole.
  return renderSVG({ w: 10, h: 10, prims, lwScale }, options).replace(/^.*?fill="#fff"\/>|<\/svg>$/g, '');
}

it('writes the root, the paper and an overlay', () => {
  expect(
    renderSVG({ w: 420, h: 297.004, prims: [] }, { width: 800, height: '50%', cls: 'a', overlay: '<b/>' }),
  ).toBe(
    '<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" viewBox="0 0 420 297"' +
      ` width="800" height="50%" class="a" font-family="Arial, Helvetica, 'Liberation Sans', sans-serif">` +
      '<rect x="0" y="0" width="420" height="297" fill="#fff"/><b/></svg>',
  );
});

// Widths scale with the 0.55 passed below: `lw` 2 gives 1.1. `stroke` writes the width unrounded,
// hence 0.0715, but rounds the dashes to two decimals.
it.each<[Primitive, string]>([
  [
    { t: 'line', x1: 1.004, y1: 2, x2: 3, y2: 4, lw: 'thin', dash: 2, f: '#f00' },
    '<line x1="1" y1="2" x2="3" y2="4" stroke="#000" stroke-width="0.0715" stroke-dasharray="0.07 0.18" stroke-linecap="round"/>',
  ],
  [
    { t: 'rect', x: 1, y: 2, w: -3, h: 4, rx: 1, f: '#f00', fo: 0.3, lw: 2, dash: 1 },
    '<rect x="1" y="2" width="0" height="4" rx="1" fill="#f00" fill-opacity="0.3" stroke="#000" stroke-width="1.1" stroke-dasharray="8.8 5.5"/>',
  ],
  [
    { t: 'ellipse', cx: 1, cy: 2, rx: 3, ry: 4, rot: 30.126, fo: 0.3, c: '#00f' },
    '<ellipse cx="1" cy="2" rx="3" ry="4" transform="rotate(30.13 1 2)" fill="none" stroke="#00f" stroke-width="0.1375"/>',
  ],
  [
    {
      t: 'poly',
      pts: [
        [1, 2],
        [3, 4],
      ],
      f: '#fff',
      fo: 1,
      lw: 'heavy',
    },
    '<polyline points="1,2 3,4" fill="#fff" stroke="#000" stroke-width="0.385" stroke-linejoin="round"/>',
  ],
  [
    { t: 'text', x: 10, y: 20, s: 2.6, v: 'a<b & c', b: 1, anchor: 'end', rot: -90 },
    '<text x="10" y="20" font-size="2.6" text-anchor="end" font-weight="bold" fill="#000" transform="rotate(-90 10 20)">a&lt;b &amp; c</text>',
  ],
  [
    { t: 'text', x: 1, y: 2, s: 3, v: '(2) استبدل MCCB 100A' },
    '<text x="1" y="2" font-size="3" text-anchor="end" direction="rtl" fill="#000">(2) استبدل MCCB 100A</text>',
  ],
  [
    { t: 'text', x: 1, y: 2, s: 3, v: '100A جديد', anchor: 'start' },
    '<text x="1" y="2" font-size="3" text-anchor="start" fill="#000">100A جديد</text>',
  ],
  [
    { t: 'image', x: 1, y: 2, w: 3, h: 4, href: 'a&b' },
    '<image x="1" y="2" width="3" height="4" preserveAspectRatio="xMidYMid meet" href="a&amp;b" xlink:href="a&amp;b"/>',
  ],
  [{ t: 'image', x: 1, y: 2, w: 3, h: 4, href: '' }, ''],
])('writes %j', (prim, element) => {
  expect(content([prim], 0.55)).toBe(`<g data-pid="">${element}</g>`);
});

// The second run of A gets a group of its own, because merging would change the drawing order.
// Every plain object inherits `constructor`, so a bare lookup in `sel` would mark that group as
// selected.
it('groups neighbours, marks the selected groups and fades ghosts', () => {
  // An empty `href` draws nothing, which leaves only the groups to compare.
  const of = (g: string, style = {}): Primitive => ({
    t: 'image',
    x: 0,
    y: 0,
    w: 1,
    h: 1,
    href: '',
    g,
    ...style,
  });
  expect(content([of('A'), of('A'), of('constructor', { ghost: 1 }), of('A')], 1, { sel: { A: true } })).toBe(
    '<g data-pid="A" class="pd-sel"></g><g data-pid="constructor" opacity="0.55"></g><g data-pid="A" class="pd-sel"></g>',
  );
});

it('lets no field of a primitive break out of its place, or keep the text from being encoded', () => {
  // Closes an attribute and a tag, then adds a control character that XML forbids and half a
  // surrogate pair.
  const evil = '"/><script>\u0001\ud83d';
  const fields = {
    g: evil,
    c: evil,
    f: evil,
    v: evil,
    href: evil,
    anchor: evil,
    rot: evil,
    lw: evil,
    rx: evil,
    x: evil,
  };
  const prims = ['line', 'rect', 'ellipse', 'poly', 'text', 'image'].map((t) => ({
    t,
    pts: [[evil, evil]],
    ...fields,
  }));
  const svg = content(prims as unknown as Primitive[]);
  // `encodeURIComponent` throws on a lone surrogate, so the call itself is part of the test.
  expect(encodeURIComponent(svg)).not.toMatch(/%3Cscript|%01/);
});
