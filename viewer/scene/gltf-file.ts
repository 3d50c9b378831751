// Opens a glTF file and checks its description, so that no reader runs without end or past the file's bytes.
import { b64ToBytes } from '../kit/base64.ts';

/** The parts of a glTF description that are checked or read here. */
export interface Gltf {
  scene?: number;
  scenes: { nodes: number[] }[];
  nodes: GltfNode[];
  meshes: { primitives: GltfPrimitive[]; extras?: object }[];
  materials: GltfMaterial[];
  accessors: GltfAccessor[];
  bufferViews: { buffer: number; byteOffset?: number; byteLength: number; byteStride?: number }[];
  buffers: { uri?: string }[];
  extensionsUsed: string[];
  extensionsRequired: string[];
  skins?: unknown[];
  cameras?: unknown[];
  animations?: unknown[];
}

export interface GltfNode {
  name?: string;
  extras?: object;
  matrix?: number[];
  translation?: number[];
  rotation?: number[];
  scale?: number[];
  mesh?: number;
  camera?: number;
  children?: number[];
  extensions?: { EXT_mesh_gpu_instancing?: { attributes: Record<string, number> } };
}

export interface GltfPrimitive {
  attributes: Record<string, number>;
  indices?: number;
  material?: number;
  mode?: number;
  targets?: unknown;
  extensions?: object;
}

export interface GltfAccessor {
  bufferView?: number;
  byteOffset?: number;
  componentType: keyof typeof ARRAYS;
  count: number;
  type: keyof typeof COMPONENTS;
  normalized?: boolean;
  sparse?: unknown;
}

export interface GltfMaterial {
  name?: string;
  pbrMetallicRoughness?: { baseColorFactor?: number[]; metallicFactor?: number; roughnessFactor?: number };
  emissiveFactor?: number[];
  alphaMode?: string;
  alphaCutoff?: number;
  doubleSided?: boolean;
}

/** A checked file: one scene whose nodes form a tree of triangle meshes, and the bytes of each buffer view. */
export interface GltfFile {
  gltf: Gltf;
  views: Uint8Array<ArrayBuffer>[];
}

export const ARRAYS = {
  5120: Int8Array,
  5121: Uint8Array,
  5122: Int16Array,
  5123: Uint16Array,
  5125: Uint32Array,
  5126: Float32Array,
} as const;

const COMPONENTS = { SCALAR: 1, VEC2: 2, VEC3: 3, VEC4: 4, MAT2: 4, MAT3: 9, MAT4: 16 } as const;
const UNSIGNED = [5121, 5123, 5125];

/** The modes below this one are points and lines, those above it strips and fans. */
export const TRIANGLES = 4;

/** A few kilobytes can describe more than a phone holds. Panels of 5,000 parts have 8,000 meshes and 2 million triangles. */
const MOST_MESHES = 200_000;
const MOST_TRIANGLES = 12_000_000;
const MOST_BYTES = 2 ** 29;
/** The 3D library walks the tree by recursion. */
const MOST_LEVELS = 500;

/** Extensions that are read, or that change only how a surface shines. Compressed geometry is not among them. */
const USABLE = /^(KHR_mesh_quantization|EXT_mesh_gpu_instancing|(KHR|EXT)_(materials|texture|lights)_\w+)$/;

const LISTS = ['scenes', 'nodes', 'meshes', 'materials', 'accessors', 'bufferViews', 'buffers'] as const;

function check(holds: unknown, problem: string): asserts holds {
  if (!holds) throw new Error(problem);
}

const isCount = (value: number) => Number.isInteger(value) && value >= 0;

/** Reads the description of a GLB, or of a glTF text that holds its own data. Throws when it cannot be shown. */
export function openGltf(bytes: ArrayBuffer): GltfFile {
  const { json, binary } = chunksOf(bytes);
  const gltf = JSON.parse(new TextDecoder().decode(json)) as Gltf;
  for (const list of [...LISTS, 'extensionsUsed', 'extensionsRequired'] as const)
    check(Array.isArray((gltf[list] ??= [])), `${list} is no list`);
  for (const name of gltf.extensionsRequired) check(USABLE.test(name), `needs the extension ${name}`);
  const views = viewsOf(gltf, binary);
  checkAccessors(gltf, views);
  keepWhatIsShown(gltf);
  checkTree(gltf);
  shareMaterials(gltf);
  return { gltf, views };
}

const GLB_MAGIC = 0x46546c67;
const JSON_CHUNK = 0x4e4f534a;
const BINARY_CHUNK = 0x004e4942;

function chunksOf(bytes: ArrayBuffer): { json: Uint8Array; binary?: Uint8Array<ArrayBuffer> } {
  const words = new DataView(bytes);
  const word = (at: number) => words.getUint32(at, true);
  if (word(0) !== GLB_MAGIC) return { json: new Uint8Array(bytes) };
  check(word(4) === 2, `GLB version ${word(4)}`);
  const chunks = new Map<number, Uint8Array<ArrayBuffer>>();
  const end = Math.min(word(8), bytes.byteLength);
  for (let at = 12; at + 8 <= end; at += 8 + word(at)) {
    check(at + 8 + word(at) <= bytes.byteLength, 'the file is cut off');
    if (!chunks.has(word(at + 4))) chunks.set(word(at + 4), new Uint8Array(bytes, at + 8, word(at)));
  }
  const json = chunks.get(JSON_CHUNK);
  check(json, 'no description');
  return { json, binary: chunks.get(BINARY_CHUNK) };
}

/** Data in other files is never fetched: a model is one file. */
function viewsOf({ buffers, bufferViews }: Gltf, binary?: Uint8Array<ArrayBuffer>): GltfFile['views'] {
  const data = buffers.map(({ uri }, i) => {
    if (uri === undefined) return i === 0 ? binary : undefined;
    const head = /^data:[^,]*;base64,/.exec(uri);
    return head ? b64ToBytes(uri.slice(head[0].length)) : undefined;
  });
  return bufferViews.map(({ buffer, byteOffset = 0, byteLength }) => {
    const all = data[buffer];
    check(all, `buffer ${buffer} is not in the file`);
    check(
      isCount(byteOffset) && isCount(byteLength) && byteOffset + byteLength <= all.length,
      'a buffer view lies outside its buffer',
    );
    return all.subarray(byteOffset, byteOffset + byteLength);
  });
}

function checkAccessors({ accessors, bufferViews }: Gltf, views: GltfFile['views']): void {
  // What a reader may have to allocate: a copy of each view, and the values that the file does not spell out.
  let needed = views.reduce((sum, view) => sum + view.length, 0);
  for (const { bufferView, byteOffset = 0, componentType, count, type, sparse } of accessors) {
    const size = COMPONENTS[type] * ARRAYS[componentType]?.BYTES_PER_ELEMENT;
    check(size && isCount(count) && isCount(byteOffset), 'an accessor is malformed');
    if (bufferView === undefined || sparse) needed += count * size;
    if (bufferView === undefined) continue;
    const stride = bufferViews[bufferView]?.byteStride || size;
    // The library would apply sparse values to interleaved ones as if they had no gaps.
    check(
      stride === size || (!sparse && stride % ARRAYS[componentType].BYTES_PER_ELEMENT === 0),
      'unusable stride',
    );
    check(
      stride >= size && byteOffset + (count - 1) * stride + size <= views[bufferView]?.length,
      'an accessor lies outside its buffer view',
    );
  }
  check(needed <= MOST_BYTES, 'too much data');
}

/** Leaves one scene of surfaces. Points and lines cannot be touched, faded or measured as parts are, and are left out. */
function keepWhatIsShown(gltf: Gltf): void {
  const scene = gltf.scenes[gltf.scene ?? 0];
  check(scene?.nodes?.length, 'no scene');
  gltf.scenes = [scene];
  gltf.scene = 0;
  gltf.animations = undefined;
  gltf.cameras = undefined;
  gltf.extensionsUsed = gltf.extensionsUsed.filter((name) => USABLE.test(name));
  for (const node of gltf.nodes) if ('camera' in node) node.camera = undefined;
  for (const mesh of gltf.meshes) {
    mesh.primitives = mesh.primitives.filter(
      ({ attributes, mode = TRIANGLES }) => mode >= TRIANGLES && attributes.POSITION !== undefined,
    );
    // Compression that is not required comes with plain data too.
    for (const primitive of mesh.primitives) if (primitive.extensions) primitive.extensions = undefined;
  }
  check(!gltf.meshes.length || gltf.meshes.some((mesh) => mesh.primitives.length), 'no surfaces');
}

/** Every node is reached once. One that its parent lists twice counts once; with two parents it has no one place. */
function checkTree(gltf: Gltf): void {
  const trianglesOfMesh = gltf.meshes.map(({ primitives }) =>
    primitives.reduce((sum, primitive) => sum + trianglesOf(gltf, primitive), 0),
  );
  const seen = new Uint8Array(gltf.nodes.length);
  let [meshes, triangles] = [0, 0];
  const visit = (listed: number[], level: number): number[] => {
    check(level <= MOST_LEVELS, 'the nodes are nested too deeply');
    const numbers = listed.length > 1 ? [...new Set(listed)] : listed;
    for (const number of numbers) {
      check(seen[number] === 0, `node ${number} is missing or has two parents`);
      seen[number] = 1;
      const node = gltf.nodes[number];
      if (node.children) node.children = visit(node.children, level + 1);
      if (node.mesh === undefined) continue;
      check(gltf.meshes[node.mesh], `mesh ${node.mesh} is missing`);
      const [instances] = Object.values(node.extensions?.EXT_mesh_gpu_instancing?.attributes ?? {});
      const times = gltf.accessors[instances]?.count ?? 1;
      meshes += times * gltf.meshes[node.mesh].primitives.length;
      triangles += times * trianglesOfMesh[node.mesh];
    }
    return numbers;
  };
  gltf.scenes[0].nodes = visit(gltf.scenes[0].nodes, 1);
  check(meshes <= MOST_MESHES && triangles <= MOST_TRIANGLES, 'too much geometry');
}

function trianglesOf({ accessors }: Gltf, { attributes, indices, mode = TRIANGLES }: GltfPrimitive): number {
  const points = accessors[attributes.POSITION];
  check(points?.type === 'VEC3', 'positions are malformed');
  for (const name in attributes)
    check(accessors[attributes[name]]?.count >= points.count, `${name} has too few values`);
  let corners = points;
  if (indices !== undefined) {
    corners = accessors[indices];
    check(corners?.type === 'SCALAR' && UNSIGNED.includes(corners.componentType), 'indices are malformed');
  }
  return mode === TRIANGLES ? corners.count / 3 : corners.count;
}

/** Some exports give every part a material of its own. Those that look alike become one: fewer draws. */
function shareMaterials(gltf: Gltf): void {
  const known = new Map<string, number>();
  const first = gltf.materials.map(({ name, ...look }, number) => {
    const key = JSON.stringify(look);
    if (!known.has(key)) known.set(key, number);
    return known.get(key);
  });
  for (const { primitives } of gltf.meshes)
    for (const primitive of primitives)
      if (primitive.material !== undefined) primitive.material = first[primitive.material];
}
