// How much of a part's box is filled.
import type { InstancedMesh, Matrix4, Mesh } from 'three';
import type { ModelPart } from '../../scene/record.ts';
import { cross, minus, plus, type Vec3 } from '../../scene/vectors.ts';

/** Volume in mm³ and surface in mm² of a part. A surface that is not closed holds no volume: 0. */
export type Solid = readonly [volume: number, surface: number];

/** Worked out once for each loaded model. */
export function volumeOf(part: ModelPart): Solid {
  part._barVA ??= measure(part.meshes);
  return part._barVA;
}

/** The share of the volume that gaps between the faces may leave in doubt: models are not exact. */
const DOUBT = 0.05;

function measure(meshes: readonly Mesh[]): Solid {
  let surface = 0;
  let reach = 0;
  let origin: Vec3 | undefined;
  // Of a closed surface the directed areas add up to nothing, and each axis alone gives the whole volume.
  let areas: Vec3 = [0, 0, 0];
  const volumes = [0, 0, 0];
  for (const [a, b, c] of trianglesOf(meshes)) {
    // Far from the part, small gaps would count for much.
    origin ??= a;
    const area = plus([0, 0, 0], cross(minus(b, a), minus(c, a)), 0.5);
    const middle = minus(plus([0, 0, 0], plus(plus(a, b), c), 1 / 3), origin);
    surface += Math.hypot(...area);
    reach = Math.max(reach, Math.hypot(...middle));
    areas = plus(areas, area);
    for (let axis = 0; axis < 3; axis++) volumes[axis] += area[axis] * middle[axis];
  }
  const volume = (volumes[0] + volumes[1] + volumes[2]) / 3;
  const doubt = Math.max(reach * Math.hypot(...areas), ...volumes.map((one) => Math.abs(one - volume)));
  return [doubt < DOUBT * Math.abs(volume) ? Math.abs(volume) : 0, surface];
}

/** The corners of all triangles in mm, in the order that tells the outside. Models are in metres. */
function* trianglesOf(meshes: readonly Mesh[]): Generator<[Vec3, Vec3, Vec3]> {
  for (const mesh of meshes) {
    const { attributes, index } = mesh.geometry;
    const { position } = attributes;
    for (const place of placesOf(mesh)) {
      const m = place.elements;
      // Positions may be stored as whole numbers, which only the getters translate.
      const corner = (i: number): Vec3 => {
        const at = index ? index.getX(i) : i;
        const [x, y, z] = [position.getX(at), position.getY(at), position.getZ(at)];
        const along = (row: 0 | 1 | 2) => 1000 * (m[row] * x + m[row + 4] * y + m[row + 8] * z + m[row + 12]);
        return [along(0), along(1), along(2)];
      };
      const [second, third] = place.determinant() < 0 ? [2, 1] : [1, 2];
      const corners = index?.count ?? position.count;
      for (let i = 0; i + 2 < corners; i += 3) yield [corner(i), corner(i + second), corner(i + third)];
    }
  }
}

/** Where a mesh stands: one that is drawn several times stands in several places. */
function placesOf(mesh: Mesh): Matrix4[] {
  if (!('isInstancedMesh' in mesh)) return [mesh.matrixWorld];
  const instances = mesh as InstancedMesh;
  return Array.from({ length: instances.count }, (_, i) => {
    const place = mesh.matrixWorld.clone();
    instances.getMatrixAt(i, place);
    return place.premultiply(mesh.matrixWorld);
  });
}
