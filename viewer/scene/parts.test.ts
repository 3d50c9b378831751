/*
 * Checks how `readParts` hands meshes to parts and fills in missing data, and whether
 * `MergedModel` draws a loaded model in the right place. Small trees are built by hand from groups
 * and unit boxes, whose `userData` stands for what a model file would carry.
 */
import * as three from 'three';
import { expect, test } from 'vitest';
import type { SceneLibrary } from './contract.ts';
import { MergedModel, skipTraversal } from './merged-model.ts';
import { nearestAbove, readParts } from './parts.ts';

const L = three as unknown as SceneLibrary;

const node = (data: object, ...children: three.Object3D[]) => {
  const group = new three.Group();
  group.userData = data;
  for (const child of children) group.add(child);
  return group;
};

const mesh = (data: object = {}) => {
  const geometry = new three.BoxGeometry();
  // With these gone, the boxes carry only positions and an index.
  for (const name of ['normal', 'uv']) geometry.deleteAttribute(name);
  const box = new three.Mesh(geometry);
  box.userData = data;
  return box;
};

const owned = (model: three.Object3D) =>
  Object.fromEntries(readParts(model, nearestAbove).list.map((part) => [part.id, part.meshes.length]));

test('a mesh belongs to the nearest part above it', () => {
  expect(owned(node({}, mesh(), node({}, mesh())))).toEqual({});
  expect(owned(node({ id: 1 }, mesh(), node({}, mesh()), node({ id: 'b' }, mesh())))).toEqual({ 1: 2, b: 1 });
  // An empty id makes no part, while 0 is a valid one. The mesh with an id of its own goes to the
  // part above, which leaves 'own' with none.
  expect(owned(node({ id: '' }, node({ id: 0 }, mesh({ id: 'own' }))))).toEqual({ 0: 1, own: 0 });
  // Two nodes with one id are one part.
  expect(owned(node({}, node({ id: 'a' }, mesh()), node({ id: 'a' }, mesh())))).toEqual({ a: 2 });
});

test('what the export left out or wrote otherwise is filled in', () => {
  const { list } = readParts(
    node({ id: 5, part_numbers: [7, '', null], kind: '' }, node({ id: 'c', part_numbers: 'X' })),
    nearestAbove,
  );
  // Of [7, '', null] only '7' survives, and a value that is no list, such as 'X', gives an empty
  // list.
  expect(list[0]).toMatchObject({ id: '5', kind: 'other', group: 'other', pns: ['7'], tag: '' });
  expect(list[1].pns).toEqual([]);
});

test('a model without a common root is drawn where its meshes are, mirrored ones the right way round', () => {
  const [first, second, third] = [mesh(), mesh(), mesh()];
  first.position.set(1, 2, 3);
  first.rotation.z = 0.5;
  third.scale.x = -2;
  const model = node({}, first, second, node({}, third));
  model.updateMatrixWorld(true);
  const meshes = readParts(model, nearestAbove).meshes;
  const before = new three.Box3().setFromObject(first);
  const drawing = new MergedModel(L, meshes, 5, new three.LineBasicMaterial());
  skipTraversal(L, model);
  model.updateMatrixWorld(true);
  drawing.sync();
  expect(new three.Box3().setFromObject(first).equals(before)).toBe(true);
  const [drawn, loaded] = [drawing.group, model].map((one) => new three.Box3().setFromObject(one));
  expect(drawn.min.distanceTo(loaded.min) + drawn.max.distanceTo(loaded.max)).toBeCloseTo(0, 5);
  const { geometry } = drawing.group.children[0] as three.Mesh;
  const corner = (i: number) =>
    new three.Vector3().fromBufferAttribute(
      geometry.attributes.position as three.BufferAttribute,
      geometry.index!.getX(i),
    );
  // Sums signed tetrahedra over one box: 12 triangles, 36 index entries. Triangles wound the wrong
  // way round would make the sum negative, so the mirrored box, stretched to twice its width, must
  // give +2.
  const volume = (from: number) => {
    let sum = 0;
    for (let i = from; i < from + 36; i += 3) sum += corner(i).dot(corner(i + 1).cross(corner(i + 2))) / 6;
    return sum;
  };
  expect([0, 36, 72].map((from) => Math.round(volume(from) * 1000) / 1000)).toEqual([1, 1, 2]);
});
