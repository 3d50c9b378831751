/*
 * Compares the edge finder with the edges of the 3D library for the same geometry and angle. Both
 * results become sorted texts of end points, so neither the order of edges nor their direction
 * matters. One finder serves all cases, so its reused tables must not carry anything over.
 */
import {
  BoxGeometry,
  BufferAttribute,
  type BufferGeometry,
  CylinderGeometry,
  EdgesGeometry,
  TorusKnotGeometry,
} from 'three';
import { expect, test } from 'vitest';
import { EdgeFinder } from './edge-finder.ts';

const ANGLE = 28;
const finder = new EdgeFinder(ANGLE);

/** Each edge as its two ends in a fixed order, all edges sorted. */
function ends(points: BufferAttribute, pairs: ArrayLike<number>): string[] {
  // Rounds as finely as the finder does, so copies of a corner along a seam give the same text.
  const place = (i: number) =>
    [points.getX(i), points.getY(i), points.getZ(i)].map((value) => Math.round(value * 1e4) || 0).join();
  return Array.from({ length: pairs.length / 2 }, (_, i) =>
    [place(pairs[2 * i]), place(pairs[2 * i + 1])].sort().join(' – '),
  ).sort();
}

const quantised = (geometry: BufferGeometry) => {
  const position = geometry.attributes.position as BufferAttribute;
  // Coordinates from -1 to 1 become 15000 to 45000, which fits 16 bits; even scaling keeps the
  // angles.
  const whole = Uint16Array.from(position.array, (value) => Math.round((value + 2) * 15_000));
  return geometry.clone().setAttribute('position', new BufferAttribute(whole, 3));
};

// Sixteen sides turn by 22.5° each, below 28°, which leaves two rims of 16. Eight sides turn by
// 45°, which adds 8 upright edges to 16.
test.each<[string, BufferGeometry, number | null]>([
  ['a box', new BoxGeometry(), 12],
  ['a cylinder whose 16 sides count as round', new CylinderGeometry(1, 1, 1, 16), 32],
  ['a cylinder with 8 sides', new CylinderGeometry(1, 1, 1, 8), 24],
  ['an open cylinder without corner numbers', new CylinderGeometry(1, 1, 1, 16, 1, true).toNonIndexed(), 32],
  ['something complicated', new TorusKnotGeometry(1, 0.4, 40, 6), null],
  ['positions in whole numbers', quantised(new CylinderGeometry(1, 1, 1, 8)), 24],
])('%s has the edges that the 3D library finds', (_, geometry, count) => {
  const ours = ends(geometry.attributes.position as BufferAttribute, finder.find(geometry));
  const { position } = new EdgesGeometry(geometry, ANGLE).attributes;
  const all = Array.from({ length: position.count }, (_, i) => i);
  expect(ours).toEqual(ends(position as BufferAttribute, all));
  expect(ours.length).toBe(count ?? ours.length);
});
