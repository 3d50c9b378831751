/*
 * Tests the flat drawing list of a view and the scaling of such a list. Small views are built from
 * one-shape symbols and lines, and viewPrims turns them into primitives whose group and colour
 * tell where each came from. mapPrims is checked by itself, with one primitive of each kind.
 */
import { describe, expect, it } from 'vitest';
import { plainView } from '../../../devapp/testing/views.ts';
import type { Layer } from '../base/layout.ts';
import type { Primitive } from '../base/primitive.ts';
import { mkPl } from '../layout/placement.ts';
import { library } from '../rules/library.ts';
import { mapPrims, viewPrims } from './view.ts';

const symbol = (key: string, c: string) => ({
  key,
  geom: { prims: [{ t: 'rect' as const, x: 0, y: 0, w: 10, h: 10, c }] },
});
const lib = library([symbol('RED', '#c00'), symbol('GENERIC_BOX', '#888')], '');
/**
 * The pid defaults to the layer's name and becomes the group of what is drawn, so the groups spell
 * out the drawing order. The cast lets in a layer that does not exist.
 */
const on = (layer: string, pid = layer, sym = 'RED') =>
  mkPl(pid, sym, 0, 0, 10, 10, { layer: layer as Layer });
const line = (g: string, style = {}): Primitive => ({
  t: 'line',
  x1: 0,
  y1: 0,
  x2: 1,
  y2: 1,
  c: '#c00',
  g,
  ...style,
});

describe('viewPrims', () => {
  it('draws layer by layer, links under the devices, and the user’s shapes last', () => {
    // The items are listed out of order on purpose. dev, ghost and the unknown layer rank the same
    // and so keep the view's order.
    const view = plainView('inside', 100, 100, {
      items: [on('user'), on('annot'), on('dev'), on('ghost'), on('unknown'), on('infra'), on('encl')],
      extra: [line('cover', { top: 1 }), line('link')],
      userPrims: [line('shape')],
    });
    const prims = viewPrims(view, lib);
    expect(prims.map(({ g }) => g).join(' ')).toBe(
      'encl infra link dev ghost unknown annot user cover shape',
    );
    expect(prims.filter(({ ghost }) => ghost).map(({ g }) => g)).toEqual(['ghost']);
  });

  it.each([
    ['drovik', ['#00b000', '#000', '#c00']],
    ['native', ['#c00', '#c00', '#c00']],
  ])('colours copies by the palette %s, and never the user’s shapes', (palette, colours) => {
    // The line in extra is coloured like an annotation, which is black in drovik.
    const view = plainView('inside', 9, 9, {
      palette,
      items: [on('encl')],
      extra: [line('a')],
      userPrims: [line('b')],
    });
    expect(viewPrims(view, lib).map(({ c }) => c)).toEqual(colours);
    // Recolouring must work on copies: if it wrote into the view, a later drawing in native would
    // show black lines.
    expect(view.extra).toEqual([line('a')]);
  });

  it('draws a missing symbol as the generic box, and without that one not at all', () => {
    const view = plainView('inside', 9, 9, { items: [on('dev', 'a', 'MISSING')] });
    expect(viewPrims(view, lib)).toMatchObject([{ c: '#888' }]);
    expect(viewPrims(view, library([], ''))).toEqual([]);
  });
});

// With s = 0.5 and a move by (10, 20), x = 1 gives 10.5 and y = 2 gives 21. Lengths are scaled but
// not moved, and 0.125 rounds to 0.13. A missing rx comes out as 0.
it.each([
  [
    { t: 'line', x1: 1, y1: 2, x2: 3, y2: 4, lw: 0.35 },
    { x1: 10.5, y1: 21, x2: 11.5, y2: 22 },
  ],
  [
    { t: 'rect', x: 1, y: 2, w: 3, h: 0.25 },
    { x: 10.5, y: 21, w: 1.5, h: 0.13, rx: 0 },
  ],
  [
    { t: 'ellipse', cx: 2, cy: 2, rx: 4, ry: 6, rot: 30 },
    { cx: 11, cy: 21, rx: 2, ry: 3 },
  ],
  [{ t: 'poly', pts: [[2, 4]] }, { pts: [[11, 22]] }],
  [
    { t: 'text', x: 2, y: 4, s: 22, v: 'Q1' },
    { x: 11, y: 22, s: 11 },
  ],
  [
    { t: 'image', x: 2, y: 4, w: 6, h: 8, href: 'a' },
    { x: 11, y: 22, w: 3, h: 4 },
  ],
])('mapPrims scales and moves a copy of %j', (prim, mapped) => {
  const before = structuredClone(prim);
  // Fields that a row does not list, such as lw and rot, must come through unchanged.
  expect(mapPrims([prim as Primitive], 0.5, 10, 20)).toEqual([{ ...before, ...mapped }]);
  // The deep clone also shows a write into the nested points of a poly.
  expect(prim).toEqual(before);
});
