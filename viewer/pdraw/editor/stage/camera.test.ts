// Fitting and zooming.
import { expect, test } from 'vitest';
import { fit as fitPage, KMAX, toPage, toScreen, wheelFactor, zoomAt } from './camera.ts';

const near = (...values: number[]) => values.map((value) => expect.closeTo(value, 3));

test('a fitted page is centred, with a margin on its tighter axis', () => {
  const cam = fitPage({ w: 420, h: 297 }, 1000, 700);
  // Height is the tighter axis: (700 - 28) / 297 is less than (1000 - 28) / 420.
  expect(cam.k).toBe(672 / 297);
  expect(toScreen(cam, 210, 0)).toEqual(near(500, 14));
  // An empty page counts as 1 × 1, so 672 is clamped to KMAX; 10 - 28 is negative and becomes
  // KMIN.
  expect([fitPage({ w: 0, h: 0 }, 1000, 700).k, fitPage({ w: 420, h: 297 }, 10, 10).k]).toEqual([40, 0.02]);
});

test('zooming keeps the point under the pointer, and stops at the limit', () => {
  const zoomed = zoomAt({ x: 10, y: 20, k: 2 }, 100, 50, 1.5);
  expect([zoomed.k, toPage(zoomed, 100, 50)]).toEqual([3, near(60, 45)]);
  const closest = { x: 0.1, y: 0.2, k: KMAX };
  // With k clamped back to KMAX the shifts cancel exactly, so x and y cannot drift.
  expect(zoomAt(closest, 333, 77, 2)).toEqual(closest);
});

test('a wheel that counts pixels, lines or pages', () => {
  // Three lines make 48 pixels; one page makes 400, whose factor passes the limits and is clamped.
  const factors = [wheelFactor(100), wheelFactor(3, 1), wheelFactor(1, 2), wheelFactor(-1, 2)];
  expect(factors).toEqual(near(0.8608, 0.9306, 0.8, 1.25));
});
