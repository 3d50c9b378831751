// A fast reader for GLB files that hold only coloured triangles.
import type { BufferAttribute, BufferGeometry, Material, Mesh, Object3D, TypedArray } from 'three';
import type { SceneLibrary } from './contract.ts';

/** The parts of a glTF file that a plain model uses. */
interface Gltf {
  scene?: number;
  scenes: { nodes?: number[] }[];
  nodes?: NodeRecord[];
  meshes?: { primitives: Primitive[]; extras?: object; extensions?: object }[];
  materials?: MaterialRecord[];
  accessors?: Accessor[];
  bufferViews?: { byteOffset?: number; byteLength: number; byteStride?: number }[];
  buffers?: { uri?: string }[];
  extensionsUsed?: string[];
  skins?: unknown[];
  cameras?: unknown[];
}

interface NodeRecord {
  name?: string;
  extras?: object;
  matrix?: number[];
  translation?: number[];
  rotation?: number[];
  scale?: number[];
  mesh?: number;
  children?: number[];
}

interface Primitive {
  attributes: Record<string, number>;
  indices?: number;
  material?: number;
  mode?: number;
  targets?: unknown;
}

interface Accessor {
  bufferView?: number;
  byteOffset?: number;
  componentType: number;
  count: number;
  type: string;
  normalized?: boolean;
  min?: number[];
  max?: number[];
  sparse?: unknown;
}

interface MaterialRecord {
  name?: string;
  pbrMetallicRoughness?: {
    baseColorFactor?: number[];
    metallicFactor?: number;
    roughnessFactor?: number;
  };
  emissiveFactor?: number[];
  alphaMode?: string;
  alphaCutoff?: number;
  doubleSided?: boolean;
  extensions?: object;
}

const ARRAYS = {
  5120: Int8Array,
  5121: Uint8Array,
  5122: Int16Array,
  5123: Uint16Array,
  5125: Uint32Array,
  5126: Float32Array,
} as const;

const TRIANGLES = 4;

/** The file has nothing but nodes with coloured triangles, as panels' exports do. */
function isPlain(gltf: Gltf): boolean {
  const { meshes = [], accessors = [], materials = [], buffers = [], extensionsUsed = [] } = gltf;
  return (
    !gltf.skins &&
    !gltf.cameras &&
    buffers.length <= 1 &&
    !buffers[0]?.uri &&
    extensionsUsed.every((name) => name === 'KHR_mesh_quantization') &&
    accessors.every((accessor) => !accessor.sparse && accessor.bufferView !== undefined) &&
    materials.every((material) => !JSON.stringify(material).includes('Texture')) &&
    meshes.every(({ primitives }) =>
      primitives.every(
        ({ attributes, material, mode = TRIANGLES, targets }) =>
          mode === TRIANGLES &&
          !targets &&
          material !== undefined &&
          Object.keys(attributes).join() === 'POSITION',
      ),
    )
  );
}

/** The two pieces of a GLB, or null when it is none of version 2. */
function unpack(bytes: ArrayBuffer): { json: string; binary: number } | null {
  const view = new DataView(bytes);
  if (bytes.byteLength < 28 || view.getUint32(0, true) !== 0x46546c67 || view.getUint32(4, true) !== 2)
    return null;
  const length = view.getUint32(12, true);
  if (view.getUint32(16, true) !== 0x4e4f534a || length + 28 > bytes.byteLength) return null;
  return { json: new TextDecoder().decode(new Uint8Array(bytes, 20, length)), binary: 28 + length };
}

/**
 * Reads a plain model in a fifth of the time that the 3D library's own loader takes, into the same tree of nodes. Null for
 * everything else, such as files with textures or normals: those are the loader's.
 */
export function readPlainGlb(L: SceneLibrary, bytes: ArrayBuffer): Object3D | null {
  const pieces = unpack(bytes);
  if (!pieces) return null;
  const gltf = JSON.parse(pieces.json) as Gltf;
  return isPlain(gltf) ? new PlainReader(L, gltf, bytes, pieces.binary).scene() : null;
}

class PlainReader {
  private readonly materials: Material[];
  /** Copies of buffer views with gaps between their values. */
  private readonly dense = new Map<string, TypedArray>();
  private readonly geometries = new Map<string, BufferGeometry>();

  constructor(
    private readonly L: SceneLibrary,
    private readonly gltf: Gltf,
    private readonly bytes: ArrayBuffer,
    private readonly binary: number,
  ) {
    // Some exports give every part a material of its own. Those that look alike become one: fewer draws.
    const known = new Map<string, Material>();
    this.materials = (gltf.materials ?? []).map(({ name, ...look }) => {
      const key = JSON.stringify(look);
      const material = known.get(key) ?? this.material(look);
      known.set(key, material);
      return material;
    });
  }

  scene(): Object3D {
    const { scenes, scene = 0 } = this.gltf;
    const root = new this.L.Group();
    for (const node of scenes[scene].nodes ?? []) root.add(this.node(node));
    return root;
  }

  private node(number: number): Object3D {
    const {
      name,
      extras,
      matrix,
      translation,
      rotation,
      scale,
      mesh,
      children = [],
    } = this.gltf.nodes![number];
    const node = mesh === undefined ? new this.L.Object3D() : this.mesh(mesh);
    if (name) {
      node.name = name;
      node.userData.name = name;
    }
    Object.assign(node.userData, extras);
    if (matrix) node.applyMatrix4(new this.L.Matrix4().fromArray(matrix));
    if (translation) node.position.fromArray(translation);
    if (rotation) node.quaternion.fromArray(rotation as [number, number, number, number]);
    if (scale) node.scale.fromArray(scale);
    for (const child of children) node.add(this.node(child));
    return node;
  }

  /** As the library has it: a node with one mesh is that mesh, one with several holds them. */
  private mesh(number: number): Object3D {
    const { primitives, extras } = this.gltf.meshes![number];
    const meshes = primitives.map((primitive): Mesh => {
      const mesh = new this.L.Mesh(this.geometry(primitive), this.materials[primitive.material!]);
      Object.assign(mesh.userData, extras);
      return mesh;
    });
    return meshes.length === 1 ? meshes[0] : new this.L.Group().add(...meshes);
  }

  private geometry({ attributes, indices }: Primitive): BufferGeometry {
    const key = `${attributes.POSITION}/${indices}`;
    let geometry = this.geometries.get(key);
    if (!geometry) {
      geometry = new this.L.BufferGeometry().setAttribute('position', this.attribute(attributes.POSITION));
      if (indices !== undefined) geometry.setIndex(this.attribute(indices));
      this.bound(geometry, this.gltf.accessors![attributes.POSITION]);
      this.geometries.set(key, geometry);
    }
    return geometry;
  }

  /** Values without gaps: a view onto the file's bytes or, where it has gaps, onto one copy for all. */
  private attribute(number: number): BufferAttribute {
    const {
      bufferView,
      byteOffset = 0,
      componentType,
      count,
      type,
      normalized,
    } = this.gltf.accessors![number];
    const view = this.gltf.bufferViews![bufferView!];
    const size = type === 'SCALAR' ? 1 : 3;
    const Values = ARRAYS[componentType as keyof typeof ARRAYS];
    const step = size * Values.BYTES_PER_ELEMENT;
    const { byteStride = step } = view;
    const start = this.binary + (view.byteOffset ?? 0);
    if (byteStride === step)
      return new this.L.BufferAttribute(
        new Values(this.bytes, start + byteOffset, count * size),
        size,
        normalized,
      );
    const skipped = byteOffset % byteStride;
    const key = `${bufferView}/${componentType}/${skipped}`;
    let dense = this.dense.get(key);
    if (!dense) {
      const whole = Math.floor((view.byteLength - skipped - step) / byteStride) + 1;
      const stride = byteStride / Values.BYTES_PER_ELEMENT;
      const spread = new Values(this.bytes, start + skipped, (whole - 1) * stride + size);
      dense = new Values(whole * size);
      for (let i = 0, at = 0; i < spread.length; i += stride)
        for (let k = 0; k < size; k++) dense[at++] = spread[i + k];
      this.dense.set(key, dense);
    }
    const first = ((byteOffset - skipped) / byteStride) * size;
    return new this.L.BufferAttribute(dense.subarray(first, first + count * size), size, normalized);
  }

  /** The box that the file states, and a ball around it. */
  private bound(geometry: BufferGeometry, { min, max, normalized }: Accessor): void {
    if (!min || !max || normalized) {
      geometry.computeBoundingBox();
    } else {
      const { Box3, Vector3 } = this.L;
      geometry.boundingBox = new Box3(new Vector3().fromArray(min), new Vector3().fromArray(max));
    }
    geometry.boundingSphere = geometry.boundingBox!.getBoundingSphere(new this.L.Sphere());
  }

  private material(record: MaterialRecord): Material {
    const {
      baseColorFactor = [1, 1, 1, 1],
      metallicFactor = 1,
      roughnessFactor = 1,
    } = record.pbrMetallicRoughness ?? {};
    const { emissiveFactor = [0, 0, 0], alphaMode, alphaCutoff = 0.5, doubleSided } = record;
    const { L } = this;
    const colour = ([r, g, b]: number[]) => new L.Color().setRGB(r, g, b, L.LinearSRGBColorSpace);
    const see = alphaMode === 'BLEND';
    return new L.MeshStandardMaterial({
      color: colour(baseColorFactor),
      opacity: baseColorFactor[3] ?? 1,
      metalness: metallicFactor,
      roughness: roughnessFactor,
      emissive: colour(emissiveFactor),
      transparent: see,
      depthWrite: !see,
      alphaTest: alphaMode === 'MASK' ? alphaCutoff : 0,
      side: doubleSided ? L.DoubleSide : L.FrontSide,
      flatShading: true,
    });
  }
}
