/*
 * Builds odd glTF files in memory and sends them through readModel and readParts, to pin down
 * which are read, which are refused and what geometry comes out. The tables of changes run twice,
 * without and with normals. The last test goes on to MergedModel and counts its draws.
 */
import { describe, expect, test, vi } from 'vitest';
import { type Change, oddModel, REFUSED, SHOWN } from '../../devapp/testing/odd-models.ts';
import { MergedModel } from './merged-model.ts';
import { readModel } from './model-reader.ts';
import { nearestAbove, readParts } from './parts.ts';
import * as L from './three.ts';
import { WorldBoxes } from './world-boxes.ts';

// The library's loader tells of every file that states no box.
vi.spyOn(console, 'warn').mockImplementation(() => {});

const meshesOf = async (bytes: Uint8Array<ArrayBuffer>) =>
  readParts(await readModel(L, bytes.buffer), nearestAbove).meshes;

describe.each([
  ['plain', false],
  ['with normals', true],
])('a file, %s,', (_, normals) => {
  // Pictures need a browser.
  const shown = Object.entries(SHOWN).filter(([name]) => !name.includes('texture'));

  test.each(shown)('with %s is read', async (_, [change, triangles, corner]) => {
    const meshes = await meshesOf(oddModel(change, normals));
    // Without an index, the points themselves are the corners. The expected list has one entry, so
    // there must be a single mesh: 2 triangles give [6].
    const corners = meshes.map(({ geometry }) => (geometry.index ?? geometry.attributes.position).count);
    expect(corners).toEqual([3 * triangles]);
    expect(new WorldBoxes(L, meshes).around(meshes).max.toArray()).toEqual(corner);
  });

  test.each(Object.entries(REFUSED))('with %s is refused', async (_, [change, reason]) => {
    await expect(meshesOf(oddModel(change, normals))).rejects.toThrow(reason);
  });

  test('cut off anywhere is refused', async () => {
    const whole = oddModel(() => {}, normals);
    // slice copies, so the buffer that meshesOf passes on really ends at the cut. Steps of 7 also
    // cut inside 4-byte words.
    for (let length = 0; length < whole.length; length += 7)
      await expect(meshesOf(whole.slice(0, length)), `${length} bytes`).rejects.toThrow();
  });
});

test('a scene of nodes without geometry is a model without meshes', async () => {
  // openGltf turns the undefined list into an empty one, and asks for surfaces just when there are
  // meshes.
  const bare: Change = ({ gltf }) => Object.assign(gltf, { nodes: [{}], meshes: undefined });
  expect(await meshesOf(oddModel(bare))).toEqual([]);
});

test('2,000 parts with normals, half of them without indices, each with its own material, are two draws', async () => {
  const bytes = oddModel(({ gltf, primitive }) => {
    const many = Array.from({ length: 2000 }, (_, i) => i);
    // Names do not count when materials are compared, so 2,000 shrink to two looks: 500 glowing
    // red, 1,500 not.
    gltf.materials = many.map((i) => ({ name: `paint ${i}`, emissiveFactor: [i < 500 ? 1 : 0, 0, 0] }));
    gltf.meshes = many.map((i) => ({
      primitives: [{ ...primitive, material: i, indices: i % 2 ? 1 : undefined }],
    }));
    gltf.nodes = many.map((i) => ({ mesh: i }));
    gltf.scenes[0].nodes = many;
  }, true);
  const merged = new MergedModel(L, await meshesOf(bytes), 1, new L.LineBasicMaterial());
  merged.sync();
  expect(merged.group.children).toHaveLength(2);
});
