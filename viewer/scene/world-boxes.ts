import type { Box3, Mesh, Ray } from 'three';
import type { SceneLibrary } from './contract.ts';

/** The boxes of a model's meshes in world space, worked out once: the meshes stay where they are. */
export class WorldBoxes {
  /** Smallest and largest x, y and z of each mesh. */
  private readonly sides: Float64Array;
  private readonly places = new Map<Mesh, number>();

  /** World matrices are up to date. */
  constructor(
    private readonly L: SceneLibrary,
    private readonly meshes: readonly Mesh[],
  ) {
    this.sides = new Float64Array(6 * meshes.length);
    const box = new L.Box3();
    for (const [i, mesh] of meshes.entries()) {
      if (!mesh.geometry.boundingBox) mesh.geometry.computeBoundingBox();
      const { min, max } = box.copy(mesh.geometry.boundingBox!).applyMatrix4(mesh.matrixWorld);
      this.sides.set([min.x, min.y, min.z, max.x, max.y, max.z], 6 * i);
      this.places.set(mesh, 6 * i);
    }
  }

  /** The box around some of the meshes. */
  around(meshes: Iterable<Mesh>): Box3 {
    const { sides } = this;
    const { min, max } = new this.L.Box3();
    for (const mesh of meshes) {
      const at = this.places.get(mesh);
      if (at === undefined || sides[at] > sides[at + 3]) continue;
      min.set(Math.min(min.x, sides[at]), Math.min(min.y, sides[at + 1]), Math.min(min.z, sides[at + 2]));
      max.set(Math.max(max.x, sides[at + 3]), Math.max(max.y, sides[at + 4]), Math.max(max.z, sides[at + 5]));
    }
    return new this.L.Box3(min, max);
  }

  /** The visible meshes whose box a ray passes through: few among thousands. */
  along({ origin, direction }: Ray): Mesh[] {
    const { sides } = this;
    const from = origin.toArray();
    // A ray along an axis is tilted a little, so that nothing is divided by zero.
    const steps = direction.toArray().map((step) => 1 / (step || 1e-12));
    return this.meshes.filter((mesh, i) => {
      if (!mesh.visible) return false;
      let [enter, leave] = [0, Infinity];
      for (let axis = 0; axis < 3; axis++) {
        const a = (sides[6 * i + axis] - from[axis]) * steps[axis];
        const b = (sides[6 * i + 3 + axis] - from[axis]) * steps[axis];
        enter = Math.max(enter, Math.min(a, b));
        leave = Math.min(leave, Math.max(a, b));
      }
      return enter <= leave;
    });
  }
}
