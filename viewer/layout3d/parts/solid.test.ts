import { BoxGeometry, type BufferGeometry, InstancedMesh, Matrix4, Mesh } from 'three';
import { expect, it } from 'vitest';
import type { ModelPart } from '../../scene/record.ts';
import { volumeOf } from './solid.ts';

/** A bar of 1 m × 100 × 10 mm, far from the model's middle, with only some of its six faces. */
function bar({ faces = [0, 1, 2, 3, 4, 5], at = 0, geometry = (box: BufferGeometry) => box } = {}): Mesh {
  const box = new BoxGeometry(1, 0.1, 0.01);
  const corners = [...box.index!.array];
  box.setIndex(faces.flatMap((face) => corners.slice(6 * face, 6 * face + 6)));
  const mesh = new Mesh(geometry(box));
  mesh.position.set(3, 2, at);
  mesh.rotation.set(0.3, 0.5, 0.7);
  return mesh;
}

function mirrored(mesh: Mesh): Mesh {
  mesh.scale.x = -1;
  return mesh;
}

function twice(mesh: Mesh): Mesh {
  const instances = new InstancedMesh(mesh.geometry, mesh.material, 2);
  instances.setMatrixAt(0, new Matrix4());
  instances.setMatrixAt(1, new Matrix4().makeScale(1, -1, 1).setPosition(0, 0, 0.02));
  return instances;
}

const [ends, walls] = [
  [0, 1],
  [2, 3, 4, 5],
];

it.each<[name: string, meshes: Mesh[], cubicMetres: number]>([
  ['one bar', [bar()], 0.001],
  ['a bar without indices', [bar({ geometry: (box) => box.toNonIndexed() })], 0.001],
  ['a bar whose ends are a mesh of their own', [bar({ faces: ends }), bar({ faces: walls })], 0.001],
  ['two bars side by side', [bar(), bar({ at: 0.02 })], 0.002],
  ['two bars, one mirrored', [bar(), mirrored(bar({ at: 0.02 }))], 0.002],
  ['one mesh that is drawn twice, once mirrored', [twice(bar())], 0.002],
  ['a bar without one end', [bar({ faces: [0, ...walls] })], 0],
  ['a bar without ends', [bar({ faces: walls })], 0],
  ['one face', [bar({ faces: [4] })], 0],
])('the volume of %s', (_, meshes, cubicMetres) => {
  for (const mesh of meshes) mesh.updateMatrixWorld(true);
  const [volume] = volumeOf({ meshes } as unknown as ModelPart);
  expect(volume / 1e9).toBeCloseTo(cubicMetres, 8);
});
