import type { BufferGeometry, LineBasicMaterial, Material, Mesh, Object3D } from 'three';
import { Chunk, type EdgeSwitch, fits, portions, type Workshop } from './chunk.ts';
import type { SceneLibrary } from './contract.ts';
import { EdgeFinder } from './edge-finder.ts';
import { Loner } from './loner.ts';

/** Faces that meet at a larger angle have an edge line between them, degrees. */
const SHARP = 28;

/**
 * Draws a model's meshes from few buffers: thousands of draws a frame would take a phone a third of a second. The loaded
 * meshes stay the record that is painted, touched and measured; `sync` makes the picture follow them.
 */
export class MergedModel {
  readonly group: Object3D;
  private readonly pieces: (Chunk | Loner)[];

  /** World matrices are up to date; `radius` is half the diagonal of the model's box. */
  constructor(L: SceneLibrary, meshes: readonly Mesh[], radius: number, edgeLook: LineBasicMaterial) {
    this.group = new L.Group();
    const workshop: Workshop = {
      L,
      group: this.group,
      ball: new L.Sphere(new L.Vector3(), radius),
      edgesOf: edgeBook(),
      edgeLook,
    };
    const rank = new Map<Material | Material[], number>();
    for (const { material } of meshes) if (!rank.has(material)) rank.set(material, rank.size);
    const alike = meshes.filter(fits).sort((a, b) => rank.get(a.material)! - rank.get(b.material)!);
    this.pieces = [
      ...portions(alike).map((portion) => new Chunk(workshop, portion)),
      ...meshes.filter((mesh) => !fits(mesh)).map((mesh) => new Loner(workshop, mesh)),
    ];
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
function edgeBook(): Workshop['edgesOf'] {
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
