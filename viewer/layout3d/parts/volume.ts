import type { ModelPart } from '../../scene/record.ts';
import { cross, dot, minus, type Vec3 } from '../../scene/vectors.ts';

/** Volume in mm³ and surface in mm² of a part, worked out once for each loaded model. */
export function volumeOf(part: ModelPart): [volume: number, surface: number] {
  part._barVA ??= measure(part);
  return part._barVA;
}

function measure({ meshes }: ModelPart): [number, number] {
  let volume = 0;
  let surface = 0;
  for (const { geometry, matrixWorld } of meshes) {
    const { position } = geometry.attributes;
    if (!position) continue;
    const { index } = geometry;
    const m = matrixWorld.elements;
    // Models in metres; positions may be stored as whole numbers, which only the getters translate.
    const corner = (i: number): Vec3 => {
      const at = index ? index.getX(i) : i;
      const [x, y, z] = [position.getX(at), position.getY(at), position.getZ(at)];
      const place = (row: 0 | 1 | 2) => 1000 * (m[row] * x + m[row + 4] * y + m[row + 8] * z + m[row + 12]);
      return [place(0), place(1), place(2)];
    };
    const corners = index?.count ?? position.count;
    for (let i = 0; i + 2 < corners; i += 3) {
      const [a, b, c] = [corner(i), corner(i + 1), corner(i + 2)];
      volume += dot(a, cross(b, c)) / 6;
      surface += Math.hypot(...cross(minus(b, a), minus(c, a))) / 2;
    }
  }
  return [Math.abs(volume), surface];
}
