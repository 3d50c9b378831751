// Small model files as other programs write them, and damaged or hostile ones.

// biome-ignore lint/suspicious/noExplicitAny: the files break the format's types on purpose.
type Loose = Record<string, any>;

const SQUARE = [0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0];
const CORNERS = [0, 1, 2, 2, 1, 3];
/** One red pixel. */
const PNG = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR4nGP4z8AAAAMBAQDJ/pLvAAAAAElFTkSuQmCC';

const COMPONENT_TYPES: Record<string, number> = { Uint8Array: 5121, Uint16Array: 5123, Float32Array: 5126 };
const SIZES: Record<string, number> = { SCALAR: 1, VEC2: 2, VEC3: 3, VEC4: 4 };

/** A model being written. It begins as one part, "A", that holds a square of 1 m. */
export class Draft {
  readonly gltf: Loose = {
    asset: { version: '2.0' },
    scenes: [{ nodes: [0] }],
    nodes: [{ extras: { id: 'A' }, children: [1] }, { mesh: 0 }],
    materials: [{ pbrMetallicRoughness: { metallicFactor: 0 } }],
    accessors: [],
    bufferViews: [],
  };
  readonly primitive: Loose;
  private readonly binary: number[] = [];

  constructor() {
    this.primitive = {
      attributes: { POSITION: this.floats(SQUARE) },
      indices: this.indices(CORNERS),
      material: 0,
    };
    this.gltf.meshes = [{ primitives: [this.primitive] }];
  }

  /** `skew`: so many bytes past a multiple of four. */
  view(values: ArrayBufferView, skew = 0): number {
    while (this.binary.length % 4 !== skew) this.binary.push(0);
    const byteOffset = this.binary.length;
    for (const byte of new Uint8Array(values.buffer)) this.binary.push(byte);
    return this.gltf.bufferViews.push({ buffer: 0, byteOffset, byteLength: values.byteLength }) - 1;
  }

  accessor(values: Uint8Array | Uint16Array | Float32Array, type: string, skew = 0): number {
    const componentType = COMPONENT_TYPES[values.constructor.name];
    const count = values.length / SIZES[type];
    return this.gltf.accessors.push({ bufferView: this.view(values, skew), componentType, count, type }) - 1;
  }

  floats = (values: number[], type = 'VEC3', skew = 0) => this.accessor(new Float32Array(values), type, skew);
  indices = (values: number[]) => this.accessor(new Uint16Array(values), 'SCALAR');

  /** Normals, which leave the file to the library's loader. */
  addNormals(): void {
    const { attributes } = this.primitive;
    const count = Math.min(this.gltf.accessors[attributes.POSITION]?.count ?? 0, 100);
    attributes.NORMAL = this.floats(
      Array.from({ length: count }, (_, i) => [i % 2 ? 0.6 : -0.6, 0, 0.8]).flat(),
    );
  }

  glb(): Uint8Array<ArrayBuffer> {
    const text = JSON.stringify({ buffers: [{ byteLength: this.binary.length }], ...this.gltf });
    const json = new TextEncoder().encode(text.padEnd(Math.ceil(text.length / 4) * 4));
    const length = Math.ceil(this.binary.length / 4) * 4;
    const file = new Uint8Array(28 + json.length + length);
    const words = new Uint32Array(file.buffer);
    words.set([0x46546c67, 2, file.length, json.length, 0x4e4f534a]);
    file.set(json, 20);
    words.set([length, 0x004e4942], 5 + json.length / 4);
    file.set(this.binary, 28 + json.length);
    return file;
  }

  dataUri = () => `data:application/octet-stream;base64,${btoa(String.fromCharCode(...this.binary))}`;
}

export type Change = (draft: Draft) => unknown;

/** The file of a draft after a change; with `normals` it is one for the library's loader. */
export function oddModel(change: Change, normals = false): Uint8Array<ArrayBuffer> {
  const draft = new Draft();
  change(draft);
  if (normals) draft.addNormals();
  return draft.glb();
}

/** A chain of nodes in which each has the children that `below` names; the last one holds the square. */
const chain = (length: number, below: (next: number) => number[]) =>
  Array.from({ length }, (_, i) => (i < length - 1 ? { children: below(i + 1) } : { mesh: 0 }));

const texture =
  (image: (draft: Draft) => object): Change =>
  (draft) => {
    draft.primitive.attributes.TEXCOORD_0 = draft.floats([0, 0, 1, 0, 0, 1, 1, 1], 'VEC2');
    draft.gltf.materials[0].pbrMetallicRoughness.baseColorTexture = { index: 0 };
    Object.assign(draft.gltf, { textures: [{ source: 0 }], images: [image(draft)] });
  };

/** Files that can be shown, with the number of their triangles and the far corner of their box. */
export const SHOWN: Record<string, [change: Change, triangles: number, corner: number[]]> = {
  'no indices': [
    (d) => {
      d.primitive.attributes.POSITION = d.floats(SQUARE.slice(0, 9));
      d.primitive.indices = undefined;
    },
    1,
    [1, 1, 0],
  ],
  'no material': [(d) => (d.primitive.material = undefined), 2, [1, 1, 0]],
  'a mirrored and stretched node': [(d) => (d.gltf.nodes[1].scale = [-2, 1, 1]), 2, [0, 1, 0]],
  'unaligned values': [(d) => (d.primitive.attributes.POSITION = d.floats(SQUARE, 'VEC3', 2)), 2, [1, 1, 0]],
  'interleaved values that end with the last point': [
    (d) => {
      const bufferView = d.view(new Float32Array([0, 0, 0, 9, 1, 0, 0, 9, 0, 1, 0, 9, 1, 1, 0]));
      d.gltf.bufferViews[bufferView].byteStride = 16;
      d.gltf.accessors[0].bufferView = bufferView;
    },
    2,
    [1, 1, 0],
  ],
  'sparse values': [
    (d) => {
      const indices = { bufferView: d.view(new Uint16Array([3])), componentType: 5123 };
      d.gltf.accessors[0].sparse = {
        count: 1,
        indices,
        values: { bufferView: d.view(new Float32Array([2, 2, 0])) },
      };
    },
    2,
    [2, 2, 0],
  ],
  'a strip': [(d) => Object.assign(d.primitive, { mode: 5, indices: undefined }), 2, [1, 1, 0]],
  'a fan': [(d) => Object.assign(d.primitive, { mode: 6, indices: d.indices([0, 1, 3, 2]) }), 2, [1, 1, 0]],
  'lines and points beside a surface': [
    (d) =>
      d.gltf.meshes[0].primitives.push(
        { ...d.primitive, mode: 0 },
        { ...d.primitive, mode: 1 },
        { attributes: {} },
      ),
    2,
    [1, 1, 0],
  ],
  'colours on its points': [
    (d) => (d.primitive.attributes.COLOR_0 = d.floats([1, 0, 0, 0, 1, 0, 0, 0, 1, 1, 1, 0])),
    2,
    [1, 1, 0],
  ],
  'a texture': [
    texture((d) => ({
      bufferView: d.view(Uint8Array.from(atob(PNG), (c) => c.charCodeAt(0))),
      mimeType: 'image/png',
    })),
    2,
    [1, 1, 0],
  ],
  'a texture in another file': [texture(() => ({ uri: 'elsewhere.png' })), 2, [1, 1, 0]],
  'a morph target': [
    (d) => {
      d.primitive.targets = [{ POSITION: d.floats([0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 0]) }];
      d.gltf.meshes[0].weights = [1];
    },
    2,
    [2, 2, 0],
  ],
  'a skin': [
    (d) => {
      d.primitive.attributes.JOINTS_0 = d.accessor(new Uint8Array(16), 'VEC4');
      d.primitive.attributes.WEIGHTS_0 = d.floats([1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0], 'VEC4');
      d.gltf.nodes[0].children.push(d.gltf.nodes.push({ translation: [3, 0, 0] }) - 1);
      d.gltf.nodes[1].skin = 0;
      d.gltf.skins = [{ joints: [2] }];
    },
    2,
    [4, 1, 0],
  ],
  instances: [
    (d) => {
      const attributes = { TRANSLATION: d.floats([0, 0, 0, 2, 0, 0]) };
      d.gltf.nodes[1].extensions = { EXT_mesh_gpu_instancing: { attributes } };
      d.gltf.extensionsUsed = ['EXT_mesh_gpu_instancing'];
    },
    2,
    [3, 1, 0],
  ],
  'compression that is not required': [
    (d) => {
      d.gltf.extensionsUsed = ['KHR_draco_mesh_compression'];
      d.primitive.extensions = { KHR_draco_mesh_compression: { bufferView: 0, attributes: {} } };
    },
    2,
    [1, 1, 0],
  ],
  'its data as text': [
    (d) => {
      d.gltf.buffers = [{}, { uri: d.dataUri() }];
      for (const view of d.gltf.bufferViews) view.buffer = 1;
    },
    2,
    [1, 1, 0],
  ],
  'a broken animation, camera and second scene': [
    ({ gltf }) => {
      gltf.scenes.push({ nodes: [7] });
      gltf.nodes[0].camera = 3;
      gltf.animations = [{ channels: [{}] }];
    },
    2,
    [1, 1, 0],
  ],
  'a wrong stated box': [
    (d) => Object.assign(d.gltf.accessors[0], { min: [null, 'x'], max: [1e30, -5, 0] }),
    2,
    [1, 1, 0],
  ],
  'points of other parts in its list': [
    (d) => (d.primitive.attributes.POSITION = d.floats([...SQUARE, ...SQUARE.map((value) => value + 9)])),
    2,
    [1, 1, 0],
  ],
  'an index out of range': [(d) => (d.primitive.indices = d.indices([...CORNERS, 0, 1, 4, 0])), 2, [1, 1, 0]],
  'a point that is not a number': [
    (d) => (d.primitive.attributes.POSITION = d.floats([...SQUARE.slice(0, 11), Number.NaN])),
    1,
    [1, 1, 0],
  ],
  'a point infinitely far, without indices': [
    (d) => {
      const far = [2, 0, 0, 3, 0, Number.NEGATIVE_INFINITY, 2, 1, 0];
      d.primitive.attributes.POSITION = d.floats([...far, ...SQUARE.slice(0, 9)]);
      d.primitive.indices = undefined;
    },
    1,
    [1, 1, 0],
  ],
  'children listed twice, 60 levels deep': [
    (d) => (d.gltf.nodes = chain(60, (next) => [next, next])),
    2,
    [1, 1, 0],
  ],
};

/** Files that cannot, with the reason that is logged. */
export const REFUSED: Record<string, [change: Change, reason: RegExp]> = {
  'no scene': [(d) => (d.gltf.scenes = undefined), /no scene/],
  'an empty scene': [(d) => (d.gltf.scenes = [{}]), /no scene/],
  'a scene number out of range': [(d) => (d.gltf.scene = 4), /no scene/],
  'a cycle': [(d) => (d.gltf.nodes[1].children = [0]), /two parents/],
  'shared children, 60 levels deep': [
    (d) => (d.gltf.nodes = chain(60, (next) => [next, Math.min(next + 1, 59)])),
    /two parents/,
  ],
  'a missing node': [(d) => d.gltf.nodes[0].children.push(9), /missing/],
  'a missing mesh': [(d) => (d.gltf.nodes[1].mesh = -1), /missing/],
  '20,000 levels': [(d) => (d.gltf.nodes = chain(20_000, (next) => [next])), /too deeply/],
  'only points': [(d) => (d.primitive.mode = 0), /no surfaces/],
  'all indices out of range': [(d) => (d.primitive.indices = d.indices([7, 8, 9])), /no surfaces/],
  'a buffer in another file': [
    (d) => (d.gltf.buffers = [{ uri: 'https://example.com/a.bin' }]),
    /not in the file/,
  ],
  'required compression': [(d) => (d.gltf.extensionsRequired = ['KHR_draco_mesh_compression']), /needs/],
  'a view past its buffer': [(d) => (d.gltf.bufferViews[0].byteLength = 1e6), /outside/],
  'a count past its view': [(d) => (d.gltf.accessors[0].count = 2 ** 31), /outside/],
  'a negative count': [(d) => (d.gltf.accessors[1].count = -3), /malformed/],
  'a billion points without data': [
    (d) => Object.assign(d.gltf.accessors[0], { bufferView: undefined, count: 1e9 }),
    /too much/,
  ],
  'indices that are fractions': [(d) => (d.primitive.indices = d.floats(CORNERS, 'SCALAR')), /malformed/],
  'no point that is a number': [
    (d) => (d.primitive.attributes.POSITION = d.floats(SQUARE.map(() => Number.NaN))),
    /no surfaces/,
  ],
  'compression that is required, though it does not say so': [
    (d) => {
      d.gltf.extensionsUsed = ['KHR_draco_mesh_compression'];
      d.primitive.extensions = { KHR_draco_mesh_compression: { bufferView: 0, attributes: {} } };
      for (const accessor of d.gltf.accessors) accessor.bufferView = undefined;
      // Two such meshes in different places: the box around both has an extent.
      d.gltf.nodes[0].children.push(d.gltf.nodes.push({ mesh: 0, translation: [1, 2, 3] }) - 1);
    },
    /no surfaces/,
  ],
  'a node that is nowhere': [(d) => (d.gltf.nodes[1].translation = ['far', 0]), /finite/],
  'a million meshes from a few lines': [
    ({ gltf, primitive }) => {
      gltf.meshes[0].primitives = Array(1000).fill(primitive);
      gltf.nodes = Array(1000).fill({ mesh: 0 });
      gltf.scenes[0].nodes = [...gltf.nodes.keys()];
    },
    /too much/,
  ],
};
