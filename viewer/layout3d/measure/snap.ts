// Snaps a tap to a corner or to an edge's middle.
import type { InstancedMesh, Intersection, Material, Mesh, Raycaster } from 'three';
import type { PanelView, SceneLibrary, SurfacePoint } from '../../scene/contract.ts';
import { isShell } from '../../scene/parts.ts';
import { plus, type Vec3 } from '../../scene/vectors.ts';
import { WorldBoxes } from '../../scene/world-boxes.ts';

/** How near a tap must be to a corner or an edge's middle to mean it, pixels. */
const NEAR = { finger: 24, mouse: 12 };

/** Who aims at a corner often hits what lies beside it: the model is also looked at on rings around a finger, pixels. */
const RINGS = [6, 12, 20];
const RAYS_A_RING = 8;

/** An edge's middle has to be nearer than a corner by this much, pixels. */
const CORNER_FIRST = 4;

/** A mark behind another surface has to be nearer than one in front by this much, pixels. */
const FRONT_FIRST = 8;

/** What covers a corner lies at least so far before it, metres. */
const BEFORE = 0.001;

/** A place that a tap can snap to. */
export interface Mark {
  point: Vec3;
  /** The middle of an edge, no corner. */
  isMiddle: boolean;
  /** It was hit only through another surface, such as a see-through door. */
  isBehind: boolean;
  /** How far from the tap it is drawn, pixels. */
  away: number;
}

/** The mark that a tap means: the nearest within reach that can be seen, corners and what lies in front first. */
export function markMeant<M extends Mark>(
  marks: readonly M[],
  reach: number,
  isSeen: (mark: M) => boolean,
): M | undefined {
  const effort = ({ away, isMiddle, isBehind }: Mark) =>
    away + (isMiddle ? CORNER_FIRST : 0) + (isBehind ? FRONT_FIRST : 0);
  return marks
    .filter(({ away }) => away <= reach)
    .sort((a, b) => effort(a) - effort(b))
    .find(isSeen);
}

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
  const isFinger = /touch|pen/.test(tap.pointerType ?? '');
  const boxes = new WorldBoxes(T, V.meshes);
  /** All that lies under a place of the canvas, the nearest first. */
  const hitsAt = (x: number, y: number): Intersection<Mesh>[] => {
    ray.setFromCamera(new T.Vector2((x / width) * 2 - 1, 1 - (y / height) * 2), V.cam);
    return ray.intersectObjects(boxes.along(ray.ray), false);
  };

  const own = countedOf(hitsAt(x, y), V);
  const beside = RINGS.flatMap((ring) =>
    Array.from({ length: RAYS_A_RING }, (_, i) => {
      const [radius, angle] = [isFinger ? ring : ring / 2, (i / RAYS_A_RING) * 2 * Math.PI];
      return countedOf(hitsAt(x + radius * Math.cos(angle), y + radius * Math.sin(angle)), V);
    }),
  );
  const looks = [own, ...beside].filter(({ length }) => length > 0);
  const inFront = new Set(looks.map(([first]) => triangleOf(first)));
  const triangles = new Map(looks.flat().map((hit) => [triangleOf(hit), hit]));
  const marks = [...triangles].flatMap(([triangle, hit]) =>
    marksOf(T, hit).map((mark) => {
      const at = project(mark.point);
      const away = at.behind ? Infinity : Math.hypot(at.x - x, at.y - y);
      return { ...mark, at, away, isBehind: !inFront.has(triangle) };
    }),
  );
  const meant = markMeant(marks, isFinger ? NEAR.finger : NEAR.mouse, ({ point, at }) => {
    const cover = hitsAt(at.x, at.y).find((hit) => !isSeeThrough(hit, V));
    return !cover || cover.distance > ray.ray.origin.distanceTo(new T.Vector3(...point)) - BEFORE;
  });
  return meant?.point ?? own.at(-1)?.point.toArray() ?? null;
}

/** Names the triangle that was hit. */
const triangleOf = ({ object, instanceId, faceIndex }: Intersection<Mesh>) =>
  `${object.id}/${instanceId}/${faceIndex}`;

type Parts = Pick<PanelView, 'objs'>;

const ownerOf = ({ object }: Intersection<Mesh>, { objs }: Parts) => objs.get(object.userData.l3dOwner);

/** A see-through part of the enclosure or of a door, or such a thing that belongs to no part. */
function isSeeThrough(hit: Intersection<Mesh>, parts: Parts): boolean {
  const part = ownerOf(hit, parts);
  return (!part || isShell(part)) && (hit.object.material as Material).transparent;
}

/** The hits that a tap can mean: the first, and behind see-through enclosure and doors the first on another part. */
function countedOf(hits: readonly Intersection<Mesh>[], parts: Parts): Intersection<Mesh>[] {
  const [first] = hits;
  if (!first) return [];
  for (const hit of hits) {
    const part = ownerOf(hit, parts);
    if (part && !isShell(part)) return hit === first ? [first] : [first, hit];
    // Nobody measures to what a solid door hides.
    if (part && !isSeeThrough(hit, parts)) break;
  }
  return [first];
}

/** The corners of the triangle that was hit, and the middles of its edges. */
function marksOf(
  T: SceneLibrary,
  { face, object, instanceId }: Intersection<Mesh>,
): Pick<Mark, 'point' | 'isMiddle'>[] {
  if (!face) return [];
  const { position } = object.geometry.attributes;
  const place = object.matrixWorld.clone();
  if (instanceId !== undefined) {
    (object as InstancedMesh).getMatrixAt(instanceId, place);
    place.premultiply(object.matrixWorld);
  }
  const corners = [face.a, face.b, face.c].map(
    (i): Vec3 => new T.Vector3().fromBufferAttribute(position, i).applyMatrix4(place).toArray(),
  );
  const middles = corners.map((p, i) => plus([0, 0, 0], plus(p, corners[(i + 1) % 3]), 0.5));
  return [
    ...corners.map((point) => ({ point, isMiddle: false })),
    ...middles.map((point) => ({ point, isMiddle: true })),
  ];
}
