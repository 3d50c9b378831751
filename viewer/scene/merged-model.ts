// Draws a whole model from few buffers.
import type { BufferGeometry, LineBasicMaterial, Material, Mesh, Object3D } from 'three';
import { Chunk, type ChunkContext, type EdgeSwitch, layoutOf, SingleMesh, splitIntoChunks } from './chunk.ts';
import type { SceneLibrary } from './contract.ts';
import { EdgeFinder } from './edge-finder.ts';

/** Faces that meet at a larger angle have an edge line between them, degrees. */
const SHARP = 28;

/**
 * Draws a model's meshes from few buffers: thousands of draws a frame would take a phone a third of a second. The loaded
 * meshes stay the record that is painted, touched and measured; `sync` makes the picture follow them.
 */
export class MergedModel {
  readonly group: Object3D;
  private readonly pieces: (Chunk | SingleMesh)[];

  /** World matrices are up to date; `radius` is half the diagonal of the model's box. */
  constructor(L: SceneLibrary, meshes: readonly Mesh[], radius: number, edgeMaterial: LineBasicMaterial) {
    this.group = new L.Group();
    const context: ChunkContext = {
      L,
      group: this.group,
      ball: new L.Sphere(new L.Vector3(), radius),
      edgesOf: cachedEdgeFinder(),
      edgeMaterial,
    };
    const rank = new Map<Material | Material[], number>();
    for (const { material } of meshes) if (!rank.has(material)) rank.set(material, rank.size);
    const byLayout = new Map<string | null, Mesh[]>();
    for (const mesh of [...meshes].sort((a, b) => rank.get(a.material)! - rank.get(b.material)!)) {
      const layout = layoutOf(mesh);
      if (!byLayout.has(layout)) byLayout.set(layout, []);
      byLayout.get(layout)!.push(mesh);
    }
    this.pieces = [...byLayout].flatMap(([layout, alike]): (Chunk | SingleMesh)[] =>
      layout === null
        ? alike.map((mesh) => new SingleMesh(context, mesh))
        : splitIntoChunks(alike).map((portion) => new Chunk(context, portion)),
    );
  }

  /**
   * Switches the edge lines on or off, one mesh a step; they are made when they are first wanted. Each step tells whether
   * the picture has changed.
   */
  *switchEdges(on: boolean): Generator<boolean, void> {
    for (const piece of this.pieces)
      for (const [i, { userData }] of piece.meshes.entries()) {
        const had = (userData.l3dEdges as EdgeSwitch | undefined)?.visible === true;
        if (on) piece.findEdges(i);
        const edges: EdgeSwitch | undefined = userData.l3dEdges;
        if (edges) edges.visible = on;
        yield had !== (edges?.visible === true);
      }
  }

  /** Frees the buffers. */
  dispose(): void {
    this.group.removeFromParent();
    for (const piece of this.pieces) piece.dispose();
  }

  /** Brings the picture up to date with the meshes; costs next to nothing when they did not change. */
  sync(): void {
    for (const piece of this.pieces) piece.sync();
  }
}

/** Finds edges, once for all meshes that share a geometry. One whose edges cannot be found has none. */
function cachedEdgeFinder(): ChunkContext['edgesOf'] {
  const finder = new EdgeFinder(SHARP);
  const known = new Map<BufferGeometry, Uint32Array>();
  return (geometry) => {
    let edges = known.get(geometry);
    if (!edges) {
      try {
        edges = finder.find(geometry);
      } catch {
        edges = new Uint32Array(0);
      }
      known.set(geometry, edges);
    }
    return edges;
  };
}

/**
 * Spares the 3D library its walks over a loaded model, which is drawn by other means: the nodes go into hidden groups that
 * are passed over in every frame. They keep their places and parents' ids, and can still be measured and touched. The
 * model's first node stays in sight, so that others can hang things under it.
 */
export function skipTraversal(L: SceneLibrary, model: Object3D): void {
  const [root] = model.children;
  if (!root) return;
  if ('isMesh' in root || 'isLight' in root) holdMesh(L, model, root);
  moveToHiddenGroup(L, model.children[0], 0);
  moveToHiddenGroup(L, model, 1);
}

/** Puts a group in the place of a mesh, which would otherwise draw itself, or of a lamp, which would shine. */
function holdMesh(L: SceneLibrary, model: Object3D, mesh: Object3D): void {
  const holder = new L.Group();
  holder.applyMatrix4(mesh.matrix);
  mesh.matrix.identity();
  mesh.matrix.decompose(mesh.position, mesh.quaternion, mesh.scale);
  model.children[0] = holder;
  holder.parent = model;
  holder.children = [mesh];
  mesh.parent = holder;
}

function moveToHiddenGroup(L: SceneLibrary, parent: Object3D, from: number): void {
  const hidden = new L.Group();
  hidden.children = parent.children.splice(from);
  for (const child of hidden.children) child.parent = hidden;
  parent.add(hidden);
  hidden.updateWorldMatrix(true, false);
  hidden.visible = false;
  hidden.updateMatrixWorld = () => {};
}
