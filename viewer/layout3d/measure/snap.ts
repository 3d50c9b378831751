// Snaps a tap to a corner or to an edge's middle.
import type { Intersection, Material, Mesh, Raycaster } from 'three';
import type { PanelView, SceneLibrary, SurfacePoint } from '../../scene/contract.ts';
import { isShell } from '../../scene/parts.ts';
import { plus, type Vec3 } from '../../scene/vectors.ts';

/** How near a tap must be to a corner or an edge's middle to mean it, pixels. */
const NEAR = { finger: 24, mouse: 12 };

/**
 * The point of the model that a tap means: a corner or an edge's middle close by, else the place that was hit. Through a
 * see-through enclosure the part behind it counts too. Null beside the model.
 */
export function pointAt(
  T: SceneLibrary,
  V: Pick<PanelView, 'cam' | 'meshes' | 'objs' | 'renderer'>,
  ray: Raycaster,
  project: (point: Vec3) => SurfacePoint,
  tap: { clientX: number; clientY: number; pointerType?: string },
): Vec3 | null {
  const { left, top, width, height } = V.renderer.domElement.getBoundingClientRect();
  if (!width || !height) return null;
  const [x, y] = [tap.clientX - left, tap.clientY - top];
  ray.setFromCamera(new T.Vector2((x / width) * 2 - 1, 1 - (y / height) * 2), V.cam);
  const shown = V.meshes.filter((mesh) => mesh.visible);
  const hits: Intersection<Mesh>[] = ray.intersectObjects(shown, false);
  if (hits.length === 0) return null;
  const inner = innerHit(hits, V);
  const meant = inner && inner !== hits[0] ? [hits[0], inner] : [hits[0]];

  let best: Vec3 | null = null;
  let least = /touch|pen/.test(tap.pointerType ?? '') ? NEAR.finger : NEAR.mouse;
  for (const point of meant.flatMap((hit) => marksOf(T, hit))) {
    const at = project(point);
    const away = Math.hypot(at.x - x, at.y - y);
    if (at.behind || away > least) continue;
    least = away;
    best = point;
  }
  return best ?? (inner ?? hits[0]).point.toArray();
}

/** The first hit on a part that is neither enclosure nor door, as long as only see-through ones lie before it. */
function innerHit(hits: readonly Intersection<Mesh>[], { objs }: Pick<PanelView, 'objs'>) {
  for (const hit of hits) {
    const part = objs.get(hit.object.userData.l3dOwner);
    if (part && !isShell(part)) return hit;
    // Nobody measures to what a solid door hides.
    if (part && !(hit.object.material as Material).transparent) return null;
  }
  return null;
}

/** The corners of the triangle that was hit, then the middles of its edges. */
function marksOf(T: SceneLibrary, { face, object }: Intersection<Mesh>): Vec3[] {
  if (!face) return [];
  const { position } = object.geometry.attributes;
  const [a, b, c] = [face.a, face.b, face.c].map(
    (i): Vec3 => new T.Vector3().fromBufferAttribute(position, i).applyMatrix4(object.matrixWorld).toArray(),
  );
  const between = (p: Vec3, q: Vec3) => plus([0, 0, 0], plus(p, q), 0.5);
  return [a, b, c, between(a, b), between(b, c), between(c, a)];
}
