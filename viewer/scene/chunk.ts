// The buffers that a model is drawn from: many meshes merged into one chunk, or a single mesh that cannot be merged.
import type {
  BufferAttribute,
  BufferGeometry,
  InstancedMesh,
  LineBasicMaterial,
  LineSegments,
  Material,
  Mesh,
  MeshStandardMaterial,
  Object3D,
  SkinnedMesh,
  Sphere,
} from 'three';
import type { SceneLibrary } from './contract.ts';
import { valuesOf } from './values.ts';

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

const showsEdges = ({ userData }: Mesh) => (userData.l3dEdges as EdgeSwitch).visible && !userData.faint;

const pointsOf = (mesh: Mesh) => mesh.geometry.attributes.position.count;
const cornersOf = (mesh: Mesh) => mesh.geometry.index?.count ?? pointsOf(mesh);

/** Corner numbers have 16 bits, and the last number is not allowed. */
const MOST_POINTS = 65_535;

/**
 * Meshes drawn from one buffer. Triangles that look alike lie side by side and are one draw; hidden ones are left out. The
 * meshes themselves stay as the record of what is seen: `sync` reads their material, visibility and order.
 */
export class Chunk {
  /** The values of all points by attribute; positions and normals in world space. */
  private readonly attributes: Record<string, BufferAttribute> = {};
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

  /** The meshes have no more than `MOST_POINTS` together, one layout, and world matrices that are up to date. */
  constructor(
    private readonly context: ChunkContext,
    readonly meshes: readonly Mesh[],
  ) {
    const { L } = context;
    let [points, corners] = [0, 0];
    for (const mesh of meshes) {
      this.base.push(points);
      this.mirrored.push(mesh.matrixWorld.determinant() < 0);
      points += pointsOf(mesh);
      corners += cornersOf(mesh);
    }
    this.corners = new L.BufferAttribute(new Uint16Array(corners), 1);
    const turn = new L.Matrix3();
    for (const name of attributesDrawn(meshes[0])) {
      const { itemSize } = meshes[0].geometry.attributes[name];
      const all = new Float32Array(itemSize * points);
      for (const [i, { geometry, matrixWorld }] of meshes.entries()) {
        const values = valuesOf(geometry.attributes[name]);
        const at = itemSize * this.base[i];
        const length = itemSize * pointsOf(meshes[i]);
        if (name === 'position') writePlaces(values, matrixWorld.elements, all, at);
        else if (name === 'normal')
          writeNormals(values, turn.getNormalMatrix(matrixWorld).elements, all.subarray(at, at + length));
        else for (let k = 0; k < length; k++) all[at + k] = values[k];
      }
      this.attributes[name] = new L.BufferAttribute(all, itemSize);
    }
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
      const edges = now !== null && showsEdges(mesh);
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
    const from = this.meshes[i].geometry.index?.array;
    const count = cornersOf(this.meshes[i]);
    const base = this.base[i];
    const [second, third] = this.mirrored[i] ? [2, 1] : [1, 2];
    for (let k = 0; k + 2 < count; k += 3) {
      to[at++] = base + (from ? from[k] : k);
      to[at++] = base + (from ? from[k + second] : k + second);
      to[at++] = base + (from ? from[k + third] : k + third);
    }
    return at;
  }

  private newDraw(): Mesh {
    const { L, group, ball } = this.context;
    const geometry = new L.BufferGeometry().setIndex(this.corners);
    for (const [name, values] of Object.entries(this.attributes)) geometry.setAttribute(name, values);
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
      .setAttribute('position', this.attributes.position)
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

/** Writes points moved by a 4 × 4 matrix, from `at` on. */
function writePlaces(
  values: ArrayLike<number>,
  m: readonly number[],
  places: Float32Array,
  at: number,
): void {
  for (let i = 0; i < values.length; i += 3) {
    const x = values[i];
    const y = values[i + 1];
    const z = values[i + 2];
    places[at++] = m[0] * x + m[4] * y + m[8] * z + m[12];
    places[at++] = m[1] * x + m[5] * y + m[9] * z + m[13];
    places[at++] = m[2] * x + m[6] * y + m[10] * z + m[14];
  }
}

/** Fills `normals` with directions turned by a 3 × 3 matrix. The shader brings them to length 1. */
function writeNormals(values: ArrayLike<number>, m: readonly number[], normals: Float32Array): void {
  for (let i = 0; i < normals.length; i += 3)
    for (let axis = 0; axis < 3; axis++)
      normals[i + axis] = m[axis] * values[i] + m[3 + axis] * values[i + 1] + m[6 + axis] * values[i + 2];
}

/** The attributes that drawing a mesh reads. */
const attributesDrawn = ({ geometry }: Mesh) =>
  ['position', 'normal', 'color', 'uv', 'uv1', 'uv2', 'uv3'].filter((name) => name in geometry.attributes);

/** The graphics card moves its points: by bones, by morph targets, or once for each instance. */
const isPosed = (mesh: Mesh) =>
  (mesh as SkinnedMesh).isSkinnedMesh ||
  (mesh as InstancedMesh).isInstancedMesh ||
  mesh.morphTargetInfluences?.some(Boolean);

/** Meshes of one layout can share a buffer. Null for a mesh that must be drawn alone. */
export function layoutOf(mesh: Mesh): string | null {
  const { attributes } = mesh.geometry;
  const needsTangents = attributes.tangent && (mesh.material as MeshStandardMaterial).normalMap;
  if (pointsOf(mesh) > MOST_POINTS || isPosed(mesh) || needsTangents) return null;
  return attributesDrawn(mesh)
    .map((name) => name + attributes[name].itemSize)
    .join();
}

/** Cuts a list of meshes into lists that fit into one chunk each. */
export function splitIntoChunks(meshes: readonly Mesh[]): Mesh[][] {
  const all: Mesh[][] = [];
  let room = 0;
  for (const mesh of meshes) {
    if (!all.length || room < pointsOf(mesh)) {
      all.push([]);
      room = MOST_POINTS;
    }
    all.at(-1)!.push(mesh);
    room -= pointsOf(mesh);
  }
  return all;
}

/** A mesh that cannot share a buffer, drawn as a copy of itself. */
export class SingleMesh {
  readonly meshes: readonly [Mesh];
  private readonly draw: Mesh;
  private lines: LineSegments | null = null;

  constructor(
    private readonly context: ChunkContext,
    mesh: Mesh,
  ) {
    this.meshes = [mesh];
    // Cloning would copy the user data through JSON, with the mesh's own material and its pictures.
    const { userData } = mesh;
    mesh.userData = {};
    this.draw = mesh.clone(false);
    mesh.userData = userData;
    this.draw.frustumCulled = !isPosed(mesh);
    this.draw.matrixAutoUpdate = false;
    this.draw.matrix.copy(mesh.matrixWorld);
    context.group.add(this.draw);
  }

  sync(): void {
    const [{ visible, material, renderOrder }] = this.meshes;
    Object.assign(this.draw, { visible, material, renderOrder });
    if (this.lines) this.lines.visible = showsEdges(this.meshes[0]);
  }

  findEdges(): void {
    if (this.lines) return;
    const { L, edgesOf, edgeMaterial } = this.context;
    const [mesh] = this.meshes;
    const { geometry, userData } = mesh;
    // Lines would not follow the pose.
    const edges = isPosed(mesh) ? new Uint32Array(0) : edgesOf(geometry);
    const pairs = new L.BufferGeometry()
      .setAttribute('position', geometry.attributes.position)
      .setIndex(new L.BufferAttribute(edges, 1));
    this.lines = new L.LineSegments(pairs, edgeMaterial);
    this.draw.add(this.lines);
    userData.l3dEdges = { visible: true } satisfies EdgeSwitch;
  }

  dispose(): void {
    this.lines?.geometry.dispose();
  }
}
