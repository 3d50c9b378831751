// A fast reader for GLB files that hold only coloured triangles.
import type { BufferAttribute, BufferGeometry, Material, Mesh, Object3D, TypedArray } from 'three';
import type { SceneLibrary } from './contract.ts';
import {
  ARRAYS,
  type Gltf,
  type GltfFile,
  type GltfMaterial,
  type GltfPrimitive,
  TRIANGLES,
} from './gltf-file.ts';

/** The file has nothing but nodes with coloured triangles, as panels' exports do. */
function isPlain({ skins, extensionsUsed, accessors, materials, meshes }: Gltf): boolean {
  return (
    !skins &&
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

/**
 * Reads a plain model in a fifth of the time that the 3D library's own loader takes, into the same tree of nodes. Null for
 * everything else, such as files with textures or normals: those are the loader's.
 */
export function readPlainGlb(L: SceneLibrary, { gltf, views }: GltfFile): Object3D | null {
  try {
    return isPlain(gltf) ? new PlainReader(L, gltf, views).scene() : null;
  } catch {
    // Values are read where they lie, which fails when they are not aligned. The loader copies them first.
    return null;
  }
}

class PlainReader {
  private readonly materials: Material[] = [];
  /** Copies of buffer views with gaps between their values. */
  private readonly dense = new Map<string, TypedArray>();
  private readonly geometries = new Map<string, BufferGeometry>();

  constructor(
    private readonly L: SceneLibrary,
    private readonly gltf: Gltf,
    private readonly views: GltfFile['views'],
  ) {}

  scene(): Object3D {
    const root = new this.L.Group();
    for (const node of this.gltf.scenes[0].nodes) root.add(this.node(node));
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
    } = this.gltf.nodes[number];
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
    const { primitives, extras } = this.gltf.meshes[number];
    const meshes = primitives.map((primitive): Mesh => {
      const material = (this.materials[primitive.material!] ??= this.material(
        this.gltf.materials[primitive.material!],
      ));
      const mesh = new this.L.Mesh(this.geometry(primitive), material);
      Object.assign(mesh.userData, extras);
      return mesh;
    });
    if (meshes.length === 1) return meshes[0];
    const group = new this.L.Group();
    for (const mesh of meshes) group.add(mesh);
    return group;
  }

  private geometry({ attributes, indices }: GltfPrimitive): BufferGeometry {
    const key = `${attributes.POSITION}/${indices}`;
    let geometry = this.geometries.get(key);
    if (!geometry) {
      geometry = new this.L.BufferGeometry().setAttribute('position', this.attribute(attributes.POSITION));
      if (indices !== undefined) geometry.setIndex(this.attribute(indices));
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
    } = this.gltf.accessors[number];
    const { buffer, byteOffset: start, byteLength } = this.views[bufferView!];
    const size = type === 'SCALAR' ? 1 : 3;
    const Values = ARRAYS[componentType];
    const step = size * Values.BYTES_PER_ELEMENT;
    const byteStride = this.gltf.bufferViews[bufferView!].byteStride || step;
    if (byteStride === step)
      return new this.L.BufferAttribute(
        new Values(buffer, start + byteOffset, count * size),
        size,
        normalized,
      );
    const skipped = byteOffset % byteStride;
    const key = `${bufferView}/${componentType}/${skipped}`;
    let dense = this.dense.get(key);
    if (!dense) {
      const whole = Math.floor((byteLength - skipped - step) / byteStride) + 1;
      const stride = byteStride / Values.BYTES_PER_ELEMENT;
      const spread = new Values(buffer, start + skipped, (whole - 1) * stride + size);
      dense = new Values(whole * size);
      for (let i = 0, at = 0; i < spread.length; i += stride)
        for (let k = 0; k < size; k++) dense[at++] = spread[i + k];
      this.dense.set(key, dense);
    }
    const first = ((byteOffset - skipped) / byteStride) * size;
    return new this.L.BufferAttribute(dense.subarray(first, first + count * size), size, normalized);
  }

  private material(record: GltfMaterial): Material {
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
