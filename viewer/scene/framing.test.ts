/*
 * Checks camera placement by drawing the corners of a box through a real perspective camera and
 * measuring where they land in pixels. The calculated eye supplies position, target and clipping
 * planes, and the tests then compare the drawn outline with the stage, the card or the frame.
 * Further cases cover the near plane after a zoom and a model that is a single point.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { expect, test } from 'vitest';
import {
  coveredStrip,
  DIRS,
  directionOf,
  type Eye,
  frameBox,
  framePoints,
  outline,
  planesAfterZoom,
} from './framing.ts';
import { corners, type Extent, plus } from './vectors.ts';

const FOV = 35;
/**
 * Half the vertical field of view, 17.5°, as a tangent: the full angle over 360 instead of 180.
 */
const tan = Math.tan((FOV * Math.PI) / 360);
const panel: Extent = { min: [-1.2, 0, -0.3], max: [1.2, 2.15, 0.35] };
const lamp: Extent = { min: [0.4, 1.4, 0.28], max: [0.43, 1.43, 0.34] };

/** Where the corners of a box are drawn on a stage, in pixels from its top left, with the target `shift` above the middle. */
function seen(box: Extent, eye: Eye, width: number, height: number, shift = 0) {
  const camera = new PerspectiveCamera(FOV, width / height, eye.near, eye.far);
  camera.position.set(...eye.position);
  camera.lookAt(...eye.target);
  // Moving the view window down by `shift` pixels draws everything that much higher, which puts
  // the target above the middle.
  camera.setViewOffset(width, height, 0, shift, width, height);
  camera.updateMatrixWorld();
  const places = corners(box).map((corner) => new Vector3(...corner).project(camera));
  // Depth outside -1 to 1 would mean that the near or far plane cuts the box off.
  expect(places.every(({ z }) => z > -1 && z < 1)).toBe(true);
  const [xs, ys] = [
    places.map(({ x }) => ((x + 1) / 2) * width),
    places.map(({ y }) => ((1 - y) / 2) * height),
  ];
  // Projected y points up while stage pixels count down, hence the flip above.
  return { left: Math.min(...xs), right: Math.max(...xs), top: Math.min(...ys), bottom: Math.max(...ys) };
}

const phone = [390, 700] as const;
const tablet = [1180, 760] as const;

test.each(Object.keys(DIRS).flatMap((name) => [phone, tablet].map((size) => [name, size] as const)))(
  'from %s the whole panel is on a stage of %j, and fills it but for the margin',
  (name, [width, height]) => {
    const lens = { tan, aspect: width / height };
    // The radius is about half the diagonal of the panel's box, which is 1.64.
    const framing = { lens, part: false, height, cover: 0, radius: 1.6, minDistance: 0.006 };
    const eye = frameBox(panel, { ...framing, direction: directionOf(name) });
    const { left, right, top, bottom } = seen(panel, eye, width, height);
    // The tightest side must keep some room, but less than 30 % of half the shorter stage side:
    // 58.5 pixels on the phone, 114 on the tablet.
    const [room, half] = [[left, width - right, top, height - bottom], Math.min(width, height) / 2];
    expect(Math.min(...room)).toBeGreaterThan(0);
    expect(Math.min(...room)).toBeLessThan(half * 0.3);
  },
);

// The last card is taller than the stage of 700 pixels, so its strip has to be limited for the
// part to find any room above it.
test.each([0, 200, 2000])('a part is seen above a card of %i pixels', (cover) => {
  const [width, height] = phone;
  const strip = coveredStrip(cover, height);
  const lens = { tan, aspect: width / height };
  const direction = directionOf('iso');
  const eye = frameBox(lamp, {
    direction,
    lens,
    part: true,
    height,
    cover: strip,
    radius: 1.6,
    minDistance: 0.006,
  });
  // Half the strip is the right shift because the middle of the free area lies that far above the
  // stage's middle: 100 pixels for a strip of 200.
  const { left, right, top, bottom } = seen(lamp, eye, width, height, strip / 2);
  expect(Math.min(left, width - right, top, height - strip - bottom)).toBeGreaterThan(0);
  // A precision of -1.5 allows nearly 16 pixels of difference, since perspective does not draw a
  // box evenly around its target.
  expect((top + bottom) / 2).toBeCloseTo((height - strip) / 2, -1.5);
});

test.each([
  ['front', 0.06, 360, 270],
  ['iso', 0.06, 360, 270],
  ['top', 0.5, 360, 270],
  ['side', 0, 200, 270],
])('from %s the panel touches the frame with a margin of %f', (name, margin, frameWidth, frameHeight) => {
  const [width, height] = phone;
  const shift = 120;
  const framing = { tan, frameWidth, frameHeight, stageHeight: height, margin, minDistance: 0.006 };
  const eye = framePoints(corners(panel), { ...framing, direction: directionOf(name) });
  const { left, right, top, bottom } = seen(panel, eye, width, height, shift);
  // A margin of 0.5 is expected to act as 0.3, the most a frame leaves free.
  const free = Math.min(margin, 0.3);
  // The frame is centred on the shifted target: for 360 × 270 its corner is at 15 and 350 - 120 -
  // 135 = 95.
  const [x, y] = [width / 2 - frameWidth / 2, height / 2 - shift - frameHeight / 2];
  // What is left beyond the margin, as a share of the frame; zero means that the panel touches it.
  const air = [left - x, x + frameWidth - right].map((px) => px / frameWidth - free);
  const airAbove = [top - y, y + frameHeight - bottom].map((px) => px / frameHeight - free);
  // Both sides of one direction touch, and nothing leaves the frame.
  expect(Math.min(...air, ...airAbove)).toBeGreaterThan(-0.001);
  // The larger gap of a pair must vanish for both of its sides to touch; the smaller of the two
  // results suffices, as only width or height limits the distance.
  expect(Math.min(Math.max(...air), Math.max(...airAbove))).toBeLessThan(0.001);
});

test.each(['front', 'iso', 'top'])('from %s the panel keeps off the strips beside it', (name) => {
  const [width, height] = phone;
  const beside = { left: 90, right: 20, top: 0, bottom: 150 };
  const framing = { tan, frameWidth: width, frameHeight: height, stageHeight: height, margin: 0.05, beside };
  const eye = framePoints(corners(panel), { ...framing, direction: directionOf(name), minDistance: 0.006 });
  const { left, right, top, bottom } = outline(corners(panel), eye, { tan, aspect: width / height }, height);
  // Ties the calculated outline to the real camera, so that the checks below can rely on it.
  expect(seen(panel, eye, width, height).left).toBeCloseTo(left);
  // It fills the width between them.
  expect([left, width - right]).toEqual([expect.closeTo(90), expect.closeTo(20)]);
  // The margin of 0.05 makes 35 pixels at the top, where no strip is needed. Strip and margin are
  // not added up: the left side stays at 90, not 109.5.
  expect(Math.min(top - 35, height - 150 - bottom)).toBeGreaterThan(0);
});

test('the near plane follows a zoom only when it has become wrong by a quarter', () => {
  // At 2.5 the fitting near plane is 0.01: 0.0095 is only 5 % off and stays, while 0.02 is twice
  // as much and is replaced.
  expect(planesAfterZoom(2.5, 0.0095, 1)).toBeNull();
  expect(planesAfterZoom(2.5, 0.02, 1)).toEqual({ near: 0.01, far: 150 });
  expect(planesAfterZoom(0.01, 0.01, 1)).toEqual({ near: 0.0005, far: 30 });
});

test('a single point can be framed', () => {
  const framing = { tan, frameWidth: 100, frameHeight: 100, stageHeight: 100, margin: 0, minDistance: 0.01 };
  const eye = framePoints([[1, 2, 3]], { ...framing, direction: [0, 0, 1] });
  // A point has no size to derive a distance from, yet the eye must not fall onto its target; it
  // ends up 0.015 away, beyond the minimum of 0.01.
  expect(eye.position).toEqual(plus([1, 2, 3], [0, 0, 0.015]));
});
