// Turns a model's file into a tree of nodes whose triangles and boxes can be trusted.
import type { Box3, BufferGeometry, Mesh, Object3D } from 'three';
import type { SceneLibrary } from './contract.ts';
import { type GltfFile, openGltf } from './gltf-file.ts';
import { readPlainGlb } from './plain-glb.ts';
import { valuesOf } from './values.ts';

/** The model in the bytes, with its world matrices up to date. Rejects when there is none that can be shown. */
export async function readModel(L: SceneLibrary, bytes: ArrayBuffer): Promise<Object3D> {
  const file = openGltf(bytes);
  const model = readPlainGlb(L, file) ?? (await readWithLibrary(L, file));
  model.updateMatrixWorld(true);
  const checked = new Map<BufferGeometry, BufferGeometry>();
  let surfaces = false;
  model.traverse((node) => {
    if (!node.matrixWorld.elements.every(Number.isFinite)) throw new Error('a node has no finite place');
    const mesh = node as Mesh;
    if (!mesh.isMesh) return;
    if (!checked.has(mesh.geometry)) checked.set(mesh.geometry, soundGeometry(L, mesh.geometry));
    mesh.geometry = checked.get(mesh.geometry)!;
    surfaces ||= hasExtent(L, mesh);
  });
  if (checked.size && !surfaces) throw new Error('no surfaces');
  return model;
}

/** Where compressed data could not be read, all points lie in one place. */
const hasExtent = (L: SceneLibrary, { geometry, matrixWorld }: Mesh): boolean =>
  geometry.boundingBox!.clone().applyMatrix4(matrixWorld).getSize(new L.Vector3()).lengthSq() > 0;

/** The library's loader, fed with the checked description and kept from fetching anything. */
async function readWithLibrary(L: SceneLibrary, { gltf, views }: GltfFile): Promise<Object3D> {
  // A picture in another file fails at once, and its surface keeps its plain colour.
  const manager = new L.LoadingManager().setURLModifier((url) =>
    /^(blob|data):/.test(url) ? url : 'data:,',
  );
  const loader = new L.GLTFLoader(manager).register((parser) => {
    // The loader's own choice fetches pictures, which the pages' content security policy forbids.
    parser.textureLoader = new L.TextureLoader(manager);
    return {
      name: 'checked views',
      async loadBufferView(number) {
        // The loader reads interleaved values in whole strides, also past the last one.
        const copy = new Uint8Array(views[number].length + (gltf.bufferViews[number].byteStride ?? 0));
        copy.set(views[number]);
        return copy.buffer;
      },
    };
  });
  // It takes a parsed description too, which its types do not say.
  return (await loader.parseAsync(gltf as never, '')).scene;
}

/** The geometry with only its own points and whole triangles, and with the box that it really has. */
function soundGeometry(L: SceneLibrary, loaded: BufferGeometry): BufferGeometry {
  dropBrokenTriangles(L, loaded);
  // Some exports keep the points of many parts in one list: each part would have the box, and cost the memory, of all.
  const spare = loaded.index && loaded.index.count < loaded.attributes.position.count;
  let geometry = spare ? loaded.toNonIndexed() : loaded;
  let box = boxOf(L, geometry);
  if (!box) {
    geometry = withoutLostPoints(L, geometry);
    box = boxOf(L, geometry)!;
  }
  geometry.boundingBox = box;
  geometry.boundingSphere = box.getBoundingSphere(new L.Sphere());
  return geometry;
}

/** Merged with other meshes, a corner beyond a mesh's points would reach into its neighbour. */
function dropBrokenTriangles(L: SceneLibrary, geometry: BufferGeometry): void {
  if (!geometry.index) return;
  const corners = valuesOf(geometry.index);
  const points = geometry.attributes.position.count;
  let sound = corners.length % 3 === 0 && corners === geometry.index.array;
  for (let i = 0; sound && i < corners.length; i++) sound = corners[i] < points;
  if (!sound) keepTriangles(L, geometry, (corner) => corner < points);
}

/** A point with a coordinate that is no number is nowhere: the triangles that use it are left out, and it with them. */
function withoutLostPoints(L: SceneLibrary, geometry: BufferGeometry): BufferGeometry {
  const places = valuesOf(geometry.attributes.position);
  keepTriangles(L, geometry, (corner) =>
    [places[3 * corner], places[3 * corner + 1], places[3 * corner + 2]].every(Number.isFinite),
  );
  return geometry.toNonIndexed();
}

/** Leaves the whole triangles whose three corners are sound. */
function keepTriangles(
  L: SceneLibrary,
  geometry: BufferGeometry,
  isSound: (corner: number) => boolean,
): void {
  const corners = geometry.index ? valuesOf(geometry.index) : null;
  const count = corners?.length ?? geometry.attributes.position.count;
  const kept = new Uint32Array(count);
  let end = 0;
  for (let i = 0; i + 2 < count; i += 3) {
    const triangle = [i, i + 1, i + 2].map((at) => corners?.[at] ?? at);
    if (!triangle.every(isSound)) continue;
    kept.set(triangle, end);
    end += 3;
  }
  geometry.setIndex(new L.BufferAttribute(kept.slice(0, end), 1));
}

/** The box around all points, as the one that a file states may be missing or wrong. Null when one lies nowhere. */
function boxOf(L: SceneLibrary, { attributes }: BufferGeometry): Box3 | null {
  const points = valuesOf(attributes.position);
  const box = new L.Box3();
  for (let axis = 0; axis < 3 && points.length; axis++) {
    let low = Infinity;
    let high = -Infinity;
    for (let i = axis; i < points.length; i += 3) {
      low = Math.min(low, points[i]);
      high = Math.max(high, points[i]);
    }
    if (!Number.isFinite(high - low)) return null;
    box.min.setComponent(axis, low);
    box.max.setComponent(axis, high);
  }
  return box;
}
