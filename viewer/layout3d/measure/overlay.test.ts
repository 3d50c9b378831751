/*
 * Checks the overlay from analysed boxes to the primitives, the SVG text and the legend's words.
 * Most cases build a panel with `box`, run it through `analyze`, and hand the result to `layout`
 * with the flat projection `front`, so expected pixels can be worked out by hand. The same
 * analysis also feeds `legendLines`, in English and Arabic.
 */
import { expect, it } from 'vitest';
import { dictionaryFaults } from '../../../devapp/testing/dictionary.ts';
import type { Vec3 } from '../../scene/vectors.ts';
import { analyze } from './analysis.ts';
import { AR } from './arabic.ts';
import { layout, type OverlayModel, type WorldProjection } from './layout.ts';
import { legendLines } from './legend.ts';
import type { MeasurePiece } from './pieces.ts';
import { labelBox } from './primitives.ts';
import { svgOf } from './svg.ts';

/** Boxes of 600 mm depth by x, y, width and height in mm. */
const box = (x: number, y: number, w: number, h: number): MeasurePiece => ({
  kind: 'enclosure',
  min: [x / 1000, y / 1000, 0],
  max: [(x + w) / 1000, (y + h) / 1000, 0.6],
});

/** Two cabinets of 600 mm on a plinth of 200 mm, the second one `lower` than the first. */
const twoBays = (lower = 0) =>
  analyze([box(0, 0, 1200, 200), box(0, 200, 600, 2000), box(600, 200, 600, 2000 - lower)]);

/** Seen from the front, 100 pixels a metre; a camera aside sees the depth too. */
const front =
  (aside = 0, scale = 100): WorldProjection =>
  ([x, y, z]) => ({ x: 300 + scale * (x + aside * z), y: 300 - scale * y, behind: z > 10 });

/**
 * Its x equals the middle of the 1200 mm panel, which counts as standing on the right, so the
 * heights go on the left side.
 */
const cam: Vec3 = [0.6, 1, 5];
const labels = (model: OverlayModel, proj = front()) =>
  layout({ auto: true, cam, ...model }, proj, 600, 400, 1).flatMap((prim) =>
    prim.t === 'label' ? [prim.s] : [],
  );

// Texts come in drawing order: bays, width, heights, depth, then sections that differ. Whether a
// line is long enough depends on its projection: at 40 pixels a metre and 0.2 aside, the depth
// covers 0.6 × 0.2 × 40 = 4.8 px and goes, while the plinth's 8 px stay.
it.each<[string, OverlayModel, WorldProjection, string[]]>([
  [
    'from the front the depth is left out',
    { res: twoBays() },
    front(),
    ['600', '600', '1200', '200', '2000', '2200'],
  ],
  ['from aside', { res: twoBays() }, front(0.5), ['600', '600', '1200', '200', '2000', '2200', '600']],
  [
    'from far the short plinth stays, the depth goes',
    { res: twoBays() },
    front(0.2, 40),
    ['600', '600', '1200', '200', '2000', '2200'],
  ],
  ['a body alone has one height', { res: analyze([box(0, 0, 800, 2000)]) }, front(), ['800', '2000']],
  [
    'a section 30 mm lower',
    { res: twoBays(30) },
    front(),
    ['600', '600', '1200', '200', '2000', '2200', '1970'],
  ],
  ['one 5 mm lower', { res: twoBays(5) }, front(), ['600', '600', '1200', '200', '2000', '2200']],
  ['switched off', { res: twoBays(), auto: false }, front(), []],
])('shows the sizes that can be read: %s', (_, model, proj, expected) => {
  expect(labels(model, proj)).toEqual(expected);
});

it('keeps dimensions outside the panel, the total height outside the others, also seen from below', () => {
  const places = (at: Vec3) =>
    layout({ res: twoBays(), auto: true, cam: at }, front(), 600, 400, 1).flatMap((prim) =>
      prim.t === 'label' ? [[prim.s, Math.round(prim.x), Math.round(prim.y)]] : [],
    );
  // The panel covers 300 to 420 across and 80 to 300 down.
  expect(places(cam)).toEqual([
    ['600', 330, 64],
    ['600', 390, 64],
    ['1200', 360, 316],
    ['200', 284, 290],
    ['2000', 284, 180],
    ['2200', 238, 190],
  ]);
  // Below the panel's foot the width lines change sides: the bays go under the body, at 280 + 16 =
  // 296, and the overall width above the top, at 80 - 16 = 64. Heights don't depend on this, so
  // three labels are enough.
  const fromBelow = places([0.6, -1, 5]);
  expect(fromBelow.slice(0, 3)).toEqual([
    ['600', 330, 296],
    ['600', 390, 296],
    ['1200', 360, 64],
  ]);
});

// Both rows have 50 pixels a metre for each unit of `k`, so a cabinet is only 20 screen pixels
// wide and the bay labels can't all stand in one row.
it.each([
  ['a phone', 50, 1],
  ['a picture', 190, 3.8],
])('writes every size of four narrow cabinets so that it can be read, on %s', (_, scale, k) => {
  const narrow = analyze([0, 400, 800, 1200].map((x) => box(x, 0, 400, 2000)));
  const found = layout({ res: narrow, auto: true, cam }, front(0.5, scale), 1280, 960, k).filter(
    (prim) => prim.t === 'label',
  );
  // placeLabels leaves out a label it finds no room for, so the full list must be checked before
  // the overlaps.
  expect(found.map(({ s }) => s)).toEqual(['400', '400', '400', '400', '1600', '2000', '600']);
  const boxes = found.map((label) => labelBox(label, k));
  // Compares each pair once. Sharing up to 2 * k is allowed, since neighbours in a row may touch
  // at their rims.
  const covered = boxes.flatMap((a, i) =>
    boxes
      .slice(i + 1)
      .filter(
        (b) =>
          Math.min(a.left + a.width, b.left + b.width) - Math.max(a.left, b.left) > 2 * k &&
          Math.min(a.top + a.height, b.top + b.height) - Math.max(a.top, b.top) > 2 * k,
      ),
  );
  expect(covered).toEqual([]);
});

const measure = { a: [0, 0, 0] as Vec3, b: [0.5, 0.182, 0] as Vec3 };

it('tells the sizes in words', () => {
  expect(legendLines(twoBays(), [measure], 'en', { w: 1200, h: 2200, d: 0 })).toEqual([
    'Measured on the 3D (mm): W 1200 × H 2200 × D 600 (body 2000 + plinth 200)',
    'Sections: 1) 600 × 2000 × 600 · 2) 600 × 2000 × 600',
    'Catalogue size: 1200 × 2200 mm',
    'M1 532 mm (ΔX 500 · ΔY 182 · ΔZ 0)',
  ]);
  // Skips the lines for sections and catalogue size.
  const [sizes, , , m1] = legendLines(twoBays(), [measure], 'ar', { w: 1200, h: 2200, d: 600 });
  expect(sizes).toContain('العرض \u202a1200\u202c × الارتفاع \u202a2200\u202c');
  expect(m1).toBe('\u202aM1 532 mm (ΔX 500 · ΔY 182 · ΔZ 0)\u202c');
  expect(legendLines(null, [], 'en', { w: 0, h: 2000, d: 600 })).toEqual([]);
});

it('draws a measure whose ends are in sight, and the first point of the next', () => {
  // Depth 20 is behind the viewer for `front`, so this measure draws nothing but still uses up the
  // number 1.
  const hidden = { a: measure.a, b: [0, 0, 20] as Vec3 };
  const prims = layout({ measures: [hidden, measure], pending: [0, 1, 0] }, front(), 600, 400, 2);
  expect(prims.map(({ t }) => t)).toEqual(['line', 'line', 'dot', 'dot', 'label', 'dot']);
  const svg = svgOf(prims);
  // The ends lie at y 300 and 281.8; their middle, less 12 * 2, puts the label at 266.9, and the
  // first of its two text lines sits 3 higher.
  expect(svg).toContain('<text x="325.0" y="263.9" font-size="24.0" font-weight="700"');
  expect(svg).toContain('>M2  532 mm</text>');
  expect(svg).toContain(
    '<circle cx="300.0" cy="200.0" r="10.0" fill="#fff" stroke="#d9480f" stroke-width="2.5"/>',
  );
});

it('has real Arabic for every text', () => {
  // Adding or removing a text in AR means changing this count too.
  expect(Object.keys(AR)).toHaveLength(19);
  expect(dictionaryFaults(AR)).toEqual([]);
});
