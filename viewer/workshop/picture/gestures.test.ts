/*
 * Drives the gestures and the camera maths with plain points, times and boxes. The gesture tests
 * share a small surface whose camera is replaced on each move, so they can check both the release
 * and where the picture ended up. The camera tests call the pure functions directly.
 */
import { describe, expect, it } from 'vitest';
import { type Box, boxAround } from '../../kit/geometry.ts';
import {
  type Camera,
  fitted,
  framed,
  framedClear,
  hiddenOf,
  inFlight,
  settled,
  toPicture,
  zoomed,
} from './camera.ts';
import { createGestures, type DrawHook } from './gestures.ts';

/**
 * The fit scale here is 0.2, set by the width, and the largest scale is 4.
 */
const sizes = { width: 400, height: 700, W: 2000, H: 1000 };
const at = (x: number, y: number) => ({ x, y });

function surface(tapAfterPinch = false, hook: DrawHook | null = null) {
  const view = { camera: { s: 1, x: -500, y: -100 } as Camera };
  const moveTo = (camera: Camera) => Object.assign(view, { camera });
  const gestures = createGestures(
    { camera: () => view.camera, sizes: () => sizes, draw: () => hook, moveTo },
    { tapSlop: 8, tapAfterPinch },
  );
  return { view, gestures };
}

describe('one finger', () => {
  // With a slop of 8, 7 px still taps, although the picture has followed the finger. 40 px in 10
  // ms make 4 px a ms; a lift at 90 comes 80 ms after the last move, just too late to fling.
  it.each([
    ['taps when it moves less than the slop', 7, 20, { kind: 'tap', at: at(107, 100), held: 20 }],
    ['flings when it lifts on the move', 40, 20, { kind: 'move', speed: at(4, 0) }],
    ['does not fling after a pause', 40, 90, { kind: 'move', speed: at(0, 0) }],
  ])('%s', (_, way, lifted, release) => {
    const { view, gestures } = surface();
    gestures.down(1, at(100, 100), 0);
    gestures.move(1, at(100 + way, 100), 10);
    expect(gestures.up(1, at(100 + way, 100), lifted)).toEqual(release);
    expect(view.camera).toEqual({ s: 1, x: way - 500, y: -100 });
  });
});

it.each([
  [false, 'move'],
  [true, 'tap'],
])(
  'a pinch keeps the picture under the fingers; with tapAfterPinch %s its last finger ends as a %s',
  (rule, kind) => {
    const { view, gestures } = surface(rule);
    const held = toPicture(view.camera, at(150, 100));
    gestures.down(1, at(100, 100), 0);
    gestures.down(2, at(200, 100), 0);
    gestures.move(2, at(300, 100), 10);
    // The fingers go from 100 to 200 px apart, so the scale doubles, and picture point 650, 200
    // follows their midpoint.
    expect([view.camera.s, toPicture(view.camera, at(200, 100))]).toEqual([2, held]);
    expect(gestures.up(2, at(300, 100), 20)).toBeNull();
    expect(gestures.up(1, at(100, 100), 30)?.kind).toBe(kind);
  },
);

it('a stroke leaves the picture where it is, and a second finger turns it into a pinch', () => {
  const told: string[] = [];
  const { view, gestures } = surface(false, {
    // The new length that push returns is above 0, so the hook takes the finger.
    down: ({ x }) => told.push(`down ${x}`) > 0,
    move: ({ x }) => told.push(`move ${x}`),
    up: () => told.push('up'),
    cancel: () => told.push('cancel'),
  });
  gestures.down(1, at(100, 100), 0);
  gestures.move(1, at(150, 100), 10);
  expect(view.camera.x).toBe(-500);
  gestures.down(2, at(250, 100), 20);
  gestures.move(2, at(350, 100), 30);
  gestures.up(1, at(150, 100), 40);
  gestures.up(2, at(350, 100), 40);
  expect([told, view.camera.s]).toEqual([['down 600', 'move 650', 'cancel'], 2]);
});

describe('the camera', () => {
  it('settles at the fit when it was pinched smaller, and zooms out to 0.6 of it', () => {
    expect(settled({ s: 0.1, x: 300, y: -50 }, sizes)).toEqual({ s: 0.2, x: 0, y: 250 });
    expect(zoomed(fitted(sizes), at(0, 0), 0.1, sizes).s).toBeCloseTo(0.12);
  });

  it('frames a small box at 3.5 times the fit, in the middle of what floating bars leave free', () => {
    // At scale 0.7 this picture is 2100 px high, so the bounds do not shift the framed box.
    const tall = { ...sizes, H: 3000 };
    const camera = framed([990, 1490, 1010, 1510], { least: 60, share: 0.12 }, tall, [120, 90]);
    const centre = toPicture(camera, at(200, 120 + 245));
    expect([camera.s, centre.x, centre.y].map((value) => +value.toFixed(3))).toEqual([0.7, 1000, 1500]);
  });

  it.each([
    ['left', [8, 8, 56, 200], [72, 384]],
    ['right', [344, 8, 392, 200], [16, 328]],
  ] as const)('frames a wide area beside the tools on the %s', (_, tools, edges) => {
    const { s, x } = framed([600, 700, 1400, 720], { least: 60, share: 0.12 }, sizes, [0, 0], [...tools]);
    // Tools and gaps leave 312 px for an area of 800, hence the scale 0.39.
    expect([600, 1400].map((edge) => Math.round(x + edge * s))).toEqual(edges);
  });

  // Each cover is avoided in another way: the pill in the lower half raises the bottom inset to
  // 60, the handle in the upper half the top one to 108, and the chip across the middle, at 226,
  // narrows the width.
  it.each([
    ['a pill below', [250, 400, 392, 444]],
    ['a handle above', [156, 0, 244, 100]],
    ['a chip beside', [240, 204, 336, 248]],
  ] as const)('frames boxes out from under %s', (_, cover) => {
    const page = { width: 400, height: 452, W: 2000, H: 3000 };
    const boxes: Box[] = [
      [980, 1100, 1020, 1140],
      [1200, 1480, 1240, 1520],
      [1200, 1860, 1240, 1900],
    ];
    const padding = { least: 60, share: 0.12 };
    const area = boxAround(boxes)!;
    const hidden = (camera: Camera) => hiddenOf(boxes, camera, [[...cover]]);
    expect(hidden(framed(area, padding, page, [0, 0]))).toBeGreaterThan(0);
    expect(hidden(framedClear(area, boxes, padding, page, [0, 0], null, [[...cover]]))).toBe(0);
  });

  it('flies by equal factors, and keeps the point that is zoomed about in its place', () => {
    const from = { s: 1, x: -500, y: -100 };
    // This share of the time eases to one half, and half a fourfold zoom in equal factors is 2.
    const half = inFlight(from, zoomed(from, at(100, 100), 4, sizes), 1 - Math.cbrt(0.5));
    expect(half.s).toBeCloseTo(2);
    expect(toPicture(half, at(100, 100)).x).toBeCloseTo(600);
  });
});
