// The buffers that a model is drawn from: many meshes merged into one chunk, or a single mesh that cannot be merged.
import type {
  BufferAttribute,
  BufferGeometry,
  InterleavedBufferAttribute,
  LineBasicMaterial,
  LineSegments,
  Material,
  Mesh,
  Object3D,
  Sphere,
} from 'three';
import type { SceneLibrary } from './contract.ts';

/** What chunks of one model have in common. */
export interface ChunkContext {
  L: SceneLibrary;
  /** Everything drawn hangs here. */
  group: Object3D;
  /** One for all draws: see-through ones then keep their order whatever the camera sees. */
  ball: Sphere;
  /** The edges of a geometry as pairs of its point numbers. */
  edgesOf: (geometry: BufferGeometry) => Uint32Array;
  edgeMaterial: LineBasicMaterial;
}

/** Whether other modules want the edge lines of a mesh; absent until there are any. */
export interface EdgeSwitch {
  visible: boolean;
}

const pointsOf = (mesh: Mesh) => mesh.geometry.attributes.position.count;

/** Corner numbers have 16 bits, and the last number is not allowed. */
const MOST_POINTS = 65_535;

/**
 * Meshes drawn from one buffer. Triangles that look alike lie side by side and are one draw; hidden ones are left out. The
 * meshes themselves stay as the record of what is seen: `sync` reads their material, visibility and order.
 */
export class Chunk {
  private readonly places: BufferAttribute;
  private readonly corners: BufferAttribute;
  private readonly draws: Mesh[] = [];
  private lines: LineSegments | null = null;
  /** By mesh: its first point in the buffer, whether it is mirrored, and its edges as pairs of its points. */
  private readonly base: number[] = [];
  private readonly mirrored: boolean[] = [];
  private readonly edges: (Uint32Array | undefined)[] = [];
  /** How each mesh was drawn last. */
  private readonly look: (Material | null)[] = [];
  private readonly order: number[] = [];
  private readonly lined: boolean[] = [];

  /** The meshes have no more than `MOST_POINTS` together, positions only, and world matrices that are up to date. */
  constructor(
    private readonly context: ChunkContext,
    readonly meshes: readonly Mesh[],
  ) {
    const { BufferAttribute } = context.L;
    const sum = (count: (mesh: Mesh) => number) => meshes.reduce((total, mesh) => total + count(mesh), 0);
    const places = new Float32Array(3 * sum(pointsOf));
    let at = 0;
    for (const mesh of meshes) {
      this.base.push(at / 3);
      this.mirrored.push(mesh.matrixWorld.determinant() < 0);
      at = writePlaces(mesh, places, at);
    }
    this.places = new BufferAttribute(places, 3);
    this.corners = new BufferAttribute(new Uint16Array(sum((mesh) => mesh.geometry.index!.count)), 1);
  }

  /** Runs for every frame over every mesh, so it makes no objects. */
  sync(): void {
    const { meshes, look, order, lined } = this;
    let faces = false;
    let lines = false;
    for (let i = 0; i < meshes.length; i++) {
      const mesh = meshes[i];
      const now = mesh.visible ? (mesh.material as Material) : null;
      if (now !== look[i] || mesh.renderOrder !== order[i]) {
        look[i] = now;
        order[i] = mesh.renderOrder;
        faces = true;
      }
      if (!this.lines) continue;
      const edges = now !== null && (mesh.userData.l3dEdges as EdgeSwitch).visible;
      if (edges !== lined[i]) {
        lined[i] = edges;
        lines = true;
      }
    }
    if (faces) this.fillCorners();
    if (lines) this.fillLines(this.lines!);
  }

  private fillCorners(): void {
    const alike = new Map<string, number[]>();
    for (const [i, look] of this.look.entries()) {
      if (!look) continue;
      const key = `${look.id}/${this.order[i]}`;
      const run = alike.get(key);
      if (run) run.push(i);
      else alike.set(key, [i]);
    }
    let end = 0;
    let used = 0;
    for (const run of alike.values()) {
      const start = end;
      for (const i of run) end = this.writeCorners(i, end);
      const draw = (this.draws[used++] ??= this.newDraw());
      draw.material = this.look[run[0]]!;
      draw.renderOrder = this.order[run[0]];
      draw.geometry.setDrawRange(start, end - start);
    }
    for (const [i, draw] of this.draws.entries()) draw.visible = i < used;
    this.corners.needsUpdate = true;
  }

  /** A mirrored mesh has its triangles turned round. */
  private writeCorners(i: number, at: number): number {
    const to = this.corners.array;
    const index = this.meshes[i].geometry.index!;
    const from = index.array;
    const base = this.base[i];
    const [second, third] = this.mirrored[i] ? [2, 1] : [1, 2];
    for (let k = 0; k + 2 < index.count; k += 3) {
      to[at++] = from[k] + base;
      to[at++] = from[k + second] + base;
      to[at++] = from[k + third] + base;
    }
    return at;
  }

  private newDraw(): Mesh {
    const { L, group, ball } = this.context;
    const geometry = new L.BufferGeometry().setAttribute('position', this.places).setIndex(this.corners);
    geometry.boundingSphere = ball;
    const draw = new L.Mesh(geometry);
    draw.frustumCulled = false;
    group.add(draw);
    return draw;
  }

  /** Finds the edges of one mesh. With those of the last mesh the chunk can show its edge lines. */
  findEdges(i: number): void {
    this.edges[i] ??= this.context.edgesOf(this.meshes[i].geometry);
    if (this.lines || i < this.meshes.length - 1) return;
    const { L, group, ball, edgeMaterial } = this.context;
    const room = this.edges.reduce((total, pairs) => total + pairs!.length, 0);
    const geometry = new L.BufferGeometry()
      .setAttribute('position', this.places)
      .setIndex(new L.BufferAttribute(new Uint16Array(room), 1));
    geometry.boundingSphere = ball;
    this.lines = new L.LineSegments(geometry, edgeMaterial);
    this.lines.frustumCulled = false;
    group.add(this.lines);
    for (const mesh of this.meshes) mesh.userData.l3dEdges = { visible: true } satisfies EdgeSwitch;
    // Now, not when the frame is drawn: many chunks may be ready by then.
    this.sync();
  }

  private fillLines({ geometry }: LineSegments): void {
    const index = geometry.index!;
    let at = 0;
    for (const [i, lined] of this.lined.entries()) {
      if (!lined) continue;
      for (const point of this.edges[i]!) index.array[at++] = point + this.base[i];
    }
    geometry.setDrawRange(0, at);
    index.needsUpdate = true;
  }

  dispose(): void {
    for (const { geometry } of [...this.draws, ...(this.lines ? [this.lines] : [])]) geometry.dispose();
  }
}

/** Writes a mesh's points in world space, from `at` on; answers where it ended. */
function writePlaces({ geometry, matrixWorld }: Mesh, places: Float32Array, at: number): number {
  const values = valuesOf(geometry.attributes.position);
  const m = matrixWorld.elements;
  for (let i = 0; i < values.length; i += 3) {
    const x = values[i];
    const y = values[i + 1];
    const z = values[i + 2];
    places[at++] = m[0] * x + m[4] * y + m[8] * z + m[12];
    places[at++] = m[1] * x + m[5] * y + m[9] * z + m[13];
    places[at++] = m[2] * x + m[6] * y + m[10] * z + m[14];
  }
  return at;
}

/** Coordinates one after another: those of the attribute itself, or a copy when it keeps them in another way. */
function valuesOf(position: BufferAttribute | InterleavedBufferAttribute): ArrayLike<number> {
  if (!('isInterleavedBufferAttribute' in position) && !position.normalized) return position.array;
  const values = new Float32Array(3 * position.count);
  for (let i = 0; i < position.count; i++)
    values.set([position.getX(i), position.getY(i), position.getZ(i)], 3 * i);
  return values;
}

/** The mesh can share a buffer: indexed, not too large, and with nothing but positions. */
export const fits = (mesh: Mesh): boolean =>
  mesh.geometry.index !== null &&
  pointsOf(mesh) <= MOST_POINTS &&
  Object.keys(mesh.geometry.attributes).length === 1;

/** Cuts a list of meshes into lists that fit into one chunk each. */
export function splitIntoChunks(meshes: readonly Mesh[]): Mesh[][] {
  const all: Mesh[][] = [];
  let room = 0;
  for (const mesh of meshes) {
    if (room < pointsOf(mesh)) {
      all.push([]);
      room = MOST_POINTS;
    }
    all.at(-1)!.push(mesh);
    room -= pointsOf(mesh);
  }
  return all;
}

/** A mesh that cannot share a buffer, because of a texture, colours of its own or its size; drawn as a copy. */
export class SingleMesh {
  readonly meshes: readonly [Mesh];
  private readonly draw: Mesh;
  private lines: LineSegments | null = null;

  constructor(
    private readonly context: ChunkContext,
    mesh: Mesh,
  ) {
    this.meshes = [mesh];
    this.draw = new context.L.Mesh(mesh.geometry);
    this.draw.matrixAutoUpdate = false;
    this.draw.matrix.copy(mesh.matrixWorld);
    context.group.add(this.draw);
  }

  sync(): void {
    const [{ visible, material, renderOrder, userData }] = this.meshes;
    Object.assign(this.draw, { visible, material, renderOrder });
    if (this.lines) this.lines.visible = (userData.l3dEdges as EdgeSwitch).visible;
  }

  findEdges(): void {
    if (this.lines) return;
    const { L, edgesOf, edgeMaterial } = this.context;
    const [{ geometry, userData }] = this.meshes;
    const pairs = new L.BufferGeometry()
      .setAttribute('position', geometry.attributes.position)
      .setIndex(new L.BufferAttribute(edgesOf(geometry), 1));
    this.lines = new L.LineSegments(pairs, edgeMaterial);
    this.draw.add(this.lines);
    userData.l3dEdges = { visible: true } satisfies EdgeSwitch;
  }

  dispose(): void {
    this.lines?.geometry.dispose();
  }
}
