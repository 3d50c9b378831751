// The world boxes of a model's meshes.
import type { Box3, InstancedMesh, Mesh, Ray, SkinnedMesh } from 'three';
import type { SceneLibrary } from './contract.ts';

/** A mesh's box in its own space, with its bones, morph targets or instances applied. */
function localBox(mesh: Mesh): Box3 {
  const { geometry } = mesh;
  if ('computeBoundingBox' in mesh) {
    (mesh as SkinnedMesh | InstancedMesh).computeBoundingBox();
    return (mesh as SkinnedMesh | InstancedMesh).boundingBox!;
  }
  if (!geometry.boundingBox || mesh.morphTargetInfluences?.some(Boolean)) geometry.computeBoundingBox();
  return geometry.boundingBox!;
}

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
    for (const [i, mesh] of meshes.entries()) {
      this.write(6 * i, localBox(mesh), mesh.matrixWorld.elements);
      this.places.set(mesh, 6 * i);
    }
  }

  /** The box around a turned box: each side of it is as long as the turned sides' shares in that direction together. */
  private write(at: number, { min, max }: Box3, m: readonly number[]): void {
    const empty = min.x > max.x;
    for (let axis = 0; axis < 3; axis++) {
      const [a, b, c] = [m[axis], m[4 + axis], m[8 + axis]];
      const middle = (a * (min.x + max.x) + b * (min.y + max.y) + c * (min.z + max.z)) / 2 + m[12 + axis];
      const half =
        (Math.abs(a) * (max.x - min.x) + Math.abs(b) * (max.y - min.y) + Math.abs(c) * (max.z - min.z)) / 2;
      this.sides[at + axis] = empty ? Infinity : middle - half;
      this.sides[at + 3 + axis] = empty ? -Infinity : middle + half;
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
