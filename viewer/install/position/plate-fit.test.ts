// Distances on a plate that is not the size of its drawing.
import { expect, test } from 'vitest';
import { panelItems, project } from '../../../devapp/sample/index.ts';
import type { InstallRow, InstallSurface } from '../record.ts';
import { fitRow, plateBad, sizeToFit } from './plate-fit.ts';

test('for every item of the sample, left + width + right and top + height + bottom are the measured plate', () => {
  const seen = { items: 0, cut: 0 };
  for (const panel of project.panels) {
    const { rows, surfaces } = panelItems(panel, []);
    const byK = new Map(rows.map((row) => [row.k, row]));
    for (const plate of surfaces.filter(({ type }) => type === 'plate')) {
      for (const [dh, dw] of [
        [-10, 5],
        [37, -23],
        [-99, -99],
        [0, 100],
      ]) {
        const A = { h: plate.h + dh, w: plate.w + dw };
        for (const row of rows.filter(({ sf }) => sf === plate.id)) {
          const { dist, size, fit, cut, over } = fitRow(row, plate, A, byK);
          const { l, r, t, b } = dist as Record<string, number>;
          expect([row.k, l + size![0] + r, t + size![1] + b, fit]).toEqual([
            row.k,
            expect.closeTo(A.w),
            expect.closeTo(A.h),
            { h: dh, w: dw },
          ]);
          const carrier = byK.get(row.on!);
          if (carrier) expect(l - fitRow(carrier, plate, A, byK).dist!.l!).toBeCloseTo(row.along!);
          else if (!over)
            expect(Math.min(l, r)).toBeGreaterThanOrEqual(Math.min(0, row.dist!.l!, row.dist!.r!));
          seen.items++;
          if (cut) seen.cut++;
        }
      }
    }
  }
  expect(seen.items).toBeGreaterThan(500);
  expect(seen.cut).toBeGreaterThan(10);
});

test.each([
  ['its own size, saved in whole millimetres', { h: 1900, w: 690 }, null],
  ['a lower plate, whose width is the drawing’s', { h: 1890, w: 690 }, { h: 1890, w: 690.4 }],
  ['a wider plate', { h: 1900, w: 695 }, { h: 1899.7, w: 695 }],
])('a drawing of 1899.7 × 690.4 mm is fitted to %s', (_, saved, size) => {
  expect(sizeToFit({ h: 1899.7, w: 690.4 }, saved)).toEqual(size);
});

const plate: InstallSurface = { id: 'p', type: 'plate', u0: 0, u1: 600, v0: 0, v1: 1000, w: 600, h: 1000 };

/** An item 100 high, 300 under the top edge. */
const item = (cat: string, l: number, w: number, more: Partial<InstallRow> = {}): InstallRow => ({
  k: cat,
  sf: 'p',
  cat,
  box: { u0: l, u1: l + w, v0: 600, v1: 700 },
  dist: { l, r: 600 - l - w, t: 300, b: 600 },
  size: [w, 100, 80],
  ...more,
});
const rail = item('rail', 20, 570);
const punch = { shape: 'circle', w: 22, h: 22, cx: 550, cy: 650, c: { l: 550, r: 50 } } as const;

test.each([
  ['at the right edge it stays there', item('acc', 500, 100), 590, { dist: { l: 490, r: 0 } }],
  ['in the centre it stays there', item('acc', 250, 100), 620, { dist: { l: 260, r: 260 } }],
  [
    'a duct that just fits is not cut',
    item('duct', 4.5, 590),
    590,
    { dist: { l: 0, r: 0 }, size: [590, 100, 80] },
  ],
  [
    'a duct from edge to edge is cut',
    item('duct', 0, 600),
    590,
    { dist: { l: 0, r: 0, t: 310, b: 620 }, cut: { ax: 'u', len: 590, was: 600 }, size: [590, 100, 80] },
  ],
  ['a cut rail keeps its gaps to scale', rail, 540, { dist: { l: 18, r: 9 }, cut: { len: 513, was: 570 } }],
  [
    'a device on it only moves with it',
    item('dev_rail', 30, 550, { on: 'rail' }),
    540,
    { dist: { l: 28, r: -38 } },
  ],
  ['a device too wide is centred', item('acc', 10, 200), 180, { dist: { l: -10, r: -10 }, over: 1 }],
  [
    'an unknown side stays so',
    item('acc', 500, 100, { dist: { l: 500 } }),
    590,
    { dist: { l: 490, r: undefined } },
  ],
  ['a hole moves too', item('acc', 500, 100, { punch }), 590, { punch: { c: { l: 540, r: 50 } } }],
  ['an item that carries itself', item('acc', 500, 100, { on: 'acc' }), 590, { dist: { l: 490 } }],
])('%s', (_name, row, w, expected) => {
  const fitted = fitRow(row, plate, { h: 1030, w }, new Map([rail, row].map((one) => [one.k, one])));
  expect(fitted).toMatchObject(expected);
  expect([!!fitted.cut, !!fitted.over]).toEqual(['cut' in expected, 'over' in expected]);
});

test('an upright duct is cut in its height', () => {
  const duct = item('duct', 0, 50, {
    box: { u0: 0, u1: 50, v0: 0, v1: 1000 },
    dist: { t: 0, b: 0 },
    size: [50, 1000],
  });
  expect(fitRow(duct, plate, { h: 985, w: 600 }, new Map())).toMatchObject({
    cut: { ax: 'v', len: 985, was: 1000 },
    size: [50, 985],
  });
});

test.each([
  [1200, 1500, ''],
  [1200, 1501, 'far'],
  [300, 400, ''],
  [300, 401, 'far'],
  [150, 99, 'range'],
  [3900, 4001, 'range'],
  [0, 1200, ''],
])('a plate drawn %i, measured %i: "%s"', (drawn, measured, verdict) => {
  expect(plateBad({ h: drawn, w: 800 }, measured, 800)).toBe(verdict);
  expect(plateBad({ h: 800, w: drawn }, 800, measured)).toBe(verdict);
});
