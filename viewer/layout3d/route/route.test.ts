/*
 * Checks the parts of route mode that work without a page: the shapes of the tube, door wires,
 * duct names, the search in a list, the framing of the camera and the Arabic texts. Plain arrays
 * and half-filled wires go in; three supplies just the camera that projects the framed corners.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { expect, it } from 'vitest';
import { dictionaryFaults } from '../../../devapp/testing/dictionary.ts';
import type { RouteWire } from '../../scene/route-record.ts';
import { distance, type Vec3 } from '../../scene/vectors.ts';
import { AR } from './arabic.ts';
import { found } from './duct-list.ts';
import { eyeOn, inSight } from './framing.ts';
import { ball, tube } from './tube.ts';
import { isDoor, nameShort } from './wire.ts';

it('draws a tube around the line, closed at its ends', () => {
  const ends: Vec3[] = [
    [0, 0, 0],
    [100, 0, 0],
  ];
  // The size of a ball is measured, not written down, so the sums below hold for a ball of finer
  // or coarser make.
  const one = ball([], ends[0], 5).length;
  const tris = tube(ends, 5);
  // 16 triangles for the straight piece, and a ball at each end.
  expect(tris).toHaveLength(16 * 3 + 2 * one);
  // The straight piece comes first: 16 * 3 = 48 points, at either end and 5 from the axis.
  for (const [x, y, z] of tris.slice(0, 48)) {
    expect([0, 100]).toContain(x);
    expect(Math.hypot(y, z)).toBeCloseTo(5);
  }
  for (const point of ball([], [1, 2, 3], 4)) expect(distance(point, [1, 2, 3])).toBeCloseTo(4);
  // Points that coincide give no straight piece, yet both balls stay.
  expect(tube([ends[0], ends[0]], 5)).toHaveLength(2 * one);
  expect(tube([ends[0]], 5)).toHaveLength(one);
});

it.each<[object | null, boolean]>([
  [{ class: 'Rear leaf' }, true],
  [{ source: 'MOVED_TO_HINGE' }, true],
  [{ swingMm: '12' }, true],
  [{ class: 'PANEL', source: 'EPLAN', swingMm: 0 }, false],
  [null, false],
])('knows a door wire: %j', (wire, door) => {
  expect(isDoor(wire as RouteWire)).toBe(door);
});

it('shortens the names of ducts', () => {
  // A dash at the very start cuts nothing; a later one drops what stands before it, so "A-" leaves
  // an empty name.
  expect(['=A1+MDB-U31', '-U31', 'U31', '', 'A-'].map(nameShort)).toEqual(['U31', '-U31', 'U31', '', '']);
});

it('finds wires by words in any order', () => {
  const wire = (sizeMm2: number, colour: string) => ({
    index: 0,
    wire: { fs: '-Q1:2', ts: '-K1:A1', sizeMm2, colour },
  });
  const wires = [wire(1.5, 'blue'), wire(1.5, 'black'), wire(2.5, 'blue')] as never[];
  const count = (query: string) => found({ duct: {} as never, wires, query }).length;
  // Case and extra spaces don't count, and each word must match: "bl" fits blue and black, so the
  // third query finds 3.
  expect(['', ' BLUE  1.5 ', 'q1 k1 bl', 'green'].map(count)).toEqual([3, 1, 3, 0]);
});

it.each<[string, number, number, number]>([
  ['a phone with tools at the right', 0.52, 0.56, 0.15],
  ['a tablet with tools at the left', 1.6, 0.7, -0.05],
  ['a low stage', 2.9, 0.4, 0],
])('brings a whole route into the free part of the stage: %s', (_, aspect, free, aside) => {
  const cam = new PerspectiveCamera(35, aspect, 0.01, 100);
  const corners: Vec3[] = [
    [-0.9, 0.2, -0.2],
    [0.6, 1.9, 0.3],
  ];
  // The camera's angle is the full height of its view, so half of it counts: tan 17.5° is about
  // 0.315.
  const tan = Math.tan((35 * Math.PI) / 360);
  const room = { free, aside };
  const look = (from: Parameters<typeof eyeOn>[1]['from']) => {
    const { position, target, up } = eyeOn(
      { min: corners[0], max: corners[1] },
      { from, tan, aspect, ...room },
    );
    cam.up.set(...up);
    cam.position.set(...position);
    cam.lookAt(...target);
    // No renderer runs here, and project would otherwise use the matrices of the pose before.
    cam.updateMatrixWorld();
    return corners.map((corner) => inSight(new Vector3(...corner).project(cam).toArray(), room));
  };
  // Null stands for the first flight, which has no earlier direction to keep.
  expect(look(null)).toEqual([true, true]);
  expect(look({ towards: [1, 0.75, 1.25], up: [0, 1, 0] })).toEqual([true, true]);
});

it('has real Arabic for every text', () => {
  // Adding or dropping a text changes this number too.
  expect(Object.keys(AR)).toHaveLength(50);
  expect(dictionaryFaults(AR)).toEqual([]);
});
