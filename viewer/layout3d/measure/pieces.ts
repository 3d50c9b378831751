// The model's meshes, as the analysis reads them.
import type { PanelView, SceneLibrary } from '../../scene/contract.ts';
import type { Vec3 } from '../../scene/vectors.ts';
import { boxOver, type SizeBox } from './boxes.ts';

/** One mesh of the model as the analysis sees it. */
export interface MeasurePiece {
  /** Kind of the part that owns it; "other" when missing. */
  kind?: string;
  /** Two opposite corners of its box in the world, metres. */
  min?: Vec3;
  max?: Vec3;
  /** Full tag, type and part numbers of that part. */
  text?: string;
}

/** A piece with a usable box. */
export interface Piece extends SizeBox {
  kind: string;
  text: string;
}

/** Puts a piece's corners in order; null when they are no box. */
export function norm({ kind, min, max, text }: MeasurePiece): Piece | null {
  if (!min || !max) return null;
  const [a, b] = [min, max].map((corner) => [0, 1, 2].map((axis) => Number(corner[axis])));
  if (![...a, ...b].every(Number.isFinite)) return null;
  const [[x0, x1], [y0, y1], [z0, z1]] = a.map((value, i) => [Math.min(value, b[i]), Math.max(value, b[i])]);
  return { kind: String(kind || 'other'), text: String(text ?? ''), ...boxOver({ x0, x1, y0, y1, z0, z1 }) };
}

/** Every mesh of a view's model, also the hidden ones. Its world matrices are up to date. */
export function piecesOf(
  T: SceneLibrary,
  { meshes, objs }: Pick<PanelView, 'meshes' | 'objs'>,
): MeasurePiece[] {
  const box = new T.Box3();
  return meshes.flatMap(({ geometry, matrixWorld, userData }) => {
    if (!geometry) return [];
    if (!geometry.boundingBox) geometry.computeBoundingBox();
    if (!geometry.boundingBox || geometry.boundingBox.isEmpty()) return [];
    box.copy(geometry.boundingBox).applyMatrix4(matrixWorld);
    const part = objs.get(userData.l3dOwner);
    return {
      kind: part?.kind ?? 'other',
      min: box.min.toArray(),
      max: box.max.toArray(),
      text: part ? [part.dt, part.type, ...part.pns].filter(Boolean).join(' ') : '',
    };
  });
}
