/*
 * Compares `readPlainGlb` with three's own `GLTFLoader`, which serves as the reference. `glb`
 * builds a tiny binary file that a test can alter before it is encoded, and `told` reduces a
 * loaded tree to plain data so that both results can be compared. The remaining tests check that
 * equal materials are merged and that files with unsupported content give null.
 */
import * as three from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { expect, test } from 'vitest';
import { panelModel, project } from '../../devapp/sample/index.ts';
import type { SceneLibrary } from './contract.ts';
import { openGltf } from './gltf-file.ts';
import { readPlainGlb } from './plain-glb.ts';

const L = three as unknown as SceneLibrary;

/** A file whose binary part holds one triangle: three points, then three corner numbers. */
function glb(change: (gltf: Record<string, unknown[]>) => void = () => {}): ArrayBuffer {
  const gltf = {
    asset: { version: '2.0' },
    scenes: [{ nodes: [0, 2] }],
    nodes: [
      { name: 'a b', mesh: 0, children: [1], matrix: [0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 5, 6, 7, 1] },
      { mesh: 1, extras: { id: 4 }, scale: [1, -1, 1] },
      {},
    ],
    meshes: [
      { primitives: [{ attributes: { POSITION: 0 }, material: 0 }], extras: { id: 'm' } },
      {
        primitives: [
          { attributes: { POSITION: 0 }, indices: 1, material: 1 },
          { attributes: { POSITION: 0 }, indices: 1, material: 0 },
        ],
      },
    ],
    materials: [
      { name: 'glass', pbrMetallicRoughness: { baseColorFactor: [1, 0.5, 0, 0.3] }, alphaMode: 'BLEND' },
      { doubleSided: true, alphaMode: 'MASK', emissiveFactor: [0, 0, 1] },
    ],
    accessors: [
      { bufferView: 0, componentType: 5126, count: 3, type: 'VEC3', min: [0, 0, 0], max: [1, 1, 0] },
      { bufferView: 1, componentType: 5123, count: 3, type: 'SCALAR' },
    ],
    bufferViews: [
      { buffer: 0, byteLength: 36 },
      { buffer: 0, byteOffset: 36, byteLength: 6 },
    ],
    buffers: [{ byteLength: 44 }],
  };
  change(gltf as never);
  // The JSON is filled up with spaces to a fixed 4000 bytes, so every later offset is constant. A
  // `change` must not push it beyond that length, or it would run into the binary chunk.
  const json = new TextEncoder().encode(JSON.stringify(gltf).padEnd(4000));
  // 28 bytes are the file header of 12 and two chunk headers of 8. The binary part takes 36 bytes
  // of points, 6 of corner numbers and 2 of padding, which makes 44.
  const file = new ArrayBuffer(28 + 4000 + 44);
  new Uint32Array(file).set([0x46546c67, 2, file.byteLength, 4000, 0x4e4f534a]);
  new Uint8Array(file).set(json, 20);
  // The index counts 32-bit words: 5 words of headers and 1000 of JSON put the second chunk header
  // at byte 4020.
  new Uint32Array(file).set([44, 0x004e4942], 5 + 1000);
  new Float32Array(file, 28 + 4000, 9).set([0, 0, 0, 1, 0, 0, 0, 1, 0]);
  new Uint16Array(file, 28 + 4036, 3).set([0, 1, 2]);
  return file;
}

/** What a picture and the parts of a model depend on. */
function told(root: three.Object3D) {
  const nodes: unknown[] = [];
  // World matrices must be current before they are read. They are compared as whole millionths, so
  // tiny rounding differences between the two readers don't count, and the random `uuid` and the
  // name of a material are blanked.
  root.updateMatrixWorld(true);
  root.traverse((node) => {
    const { geometry, material } = node as three.Mesh<three.BufferGeometry, three.MeshStandardMaterial>;
    const corners = geometry?.index ? [...geometry.index.array] : null;
    const position = geometry?.attributes.position;
    nodes.push({
      data: node.userData,
      children: node.children.length,
      place: node.matrixWorld.elements.map((value) => Math.round(value * 1e6)),
      points:
        position &&
        Array.from({ length: position.count }, (_, i) => [
          position.getX(i),
          position.getY(i),
          position.getZ(i),
        ]),
      corners,
      look: material && { ...material.toJSON(), uuid: '', name: '' },
    });
  });
  return nodes;
}

test.each<[string, ArrayBuffer]>([
  ['a small file', glb()],
  ['a panel in whole numbers', panelModel(project.panels[1]).buffer],
  ['a panel in metres', panelModel(project.panels[1], { quantised: false }).buffer],
])('%s is read as the 3D library reads it', async (_, bytes) => {
  const { scene } = await new GLTFLoader().parseAsync(bytes, '');
  expect(told(readPlainGlb(L, openGltf(bytes))!)).toEqual(told(scene));
});

test('materials that look alike become one', () => {
  const file = glb(({ materials }) => {
    // Only the name differs from the first material now, and both are in use in the meshes.
    materials[1] = { ...(materials[0] as object), name: 'other glass' };
  });
  const looks = new Set<unknown>();
  readPlainGlb(L, openGltf(file))!.traverse((node) => looks.add((node as three.Mesh).material));
  // Nodes that are not meshes have no material and add undefined to the set.
  looks.delete(undefined);
  expect(looks.size).toBe(1);
});

test.each<[string, ArrayBuffer]>([
  ['textures', glb(({ materials }) => materials.push({ normalTexture: { index: 0 } }))],
  [
    'normals',
    glb(({ meshes }) =>
      meshes.push({ primitives: [{ attributes: { POSITION: 0, NORMAL: 0 }, material: 0 }] }),
    ),
  ],
  [
    'another extension',
    glb((gltf) => {
      // Naming the extension is enough; no material in the file uses it.
      gltf.extensionsUsed = ['KHR_materials_unlit'];
    }),
  ],
  [
    'strips',
    glb(({ meshes }) => meshes.push({ primitives: [{ attributes: { POSITION: 0 }, material: 0, mode: 5 }] })),
  ],
])('a file with %s is left to the library', (_, bytes) => {
  expect(readPlainGlb(L, openGltf(bytes))).toBeNull();
});
