// How each mesh looks beside the current item, and where the camera stands for a surface. Pure.
import { directionOf, type Eye, type Lens } from '../../scene/framing.ts';
import { type Extent, middle, plus, sides, type Vec3 } from '../../scene/vectors.ts';

/** What decides the picture: the bar's switches, and node ids. */
export interface Emphasis {
  /** The other parts are faded: Show all is off. */
  solo: boolean;
  doors: boolean;
  /** The current item's nodes. */
  cur: ReadonlySet<string>;
  /** Those of the other items on its surface, and the surface's own. */
  same: ReadonlySet<string>;
  /** Those of the installed items, without the current one's. */
  done: ReadonlySet<string>;
}

/** Where a mesh lies in the model. */
export interface MeshPlace {
  /** The ids of every part that holds it, the nearest first. */
  ch: readonly string[];
  /** One of them is a door. */
  door: boolean;
}

export interface Look {
  colour: 'orange' | 'green' | 'own';
  /** The share of its own opacity that the mesh keeps. */
  a: number;
  /** Its place in the drawing order: solid parts, then see-through green ones, then faded ones. */
  order: number;
}

const CURRENT: Look = { colour: 'orange', a: 1, order: 0 };
const INSTALLED = {
  solid: { colour: 'green', a: 1, order: 0 },
  near: { colour: 'green', a: 0.7, order: 3 },
  far: { colour: 'green', a: 0.22, order: 3 },
} as const;
const OPEN = {
  solid: { colour: 'own', a: 1, order: 0 },
  near: { colour: 'own', a: 0.25, order: 4 },
  far: { colour: 'own', a: 0.06, order: 4 },
} as const;

function inAny(ids: readonly string[], set: ReadonlySet<string>): boolean {
  for (const id of ids) if (set.has(id)) return true;
  return false;
}

/** Null for a mesh that is hidden. Runs for every mesh at every step, so it makes no objects. */
export function lookOf({ ch, door }: MeshPlace, { solo, doors, cur, same, done }: Emphasis): Look | null {
  if (cur.has(ch[0])) return CURRENT;
  if (door && !doors) return null;
  const looks = inAny(ch, done) ? INSTALLED : OPEN;
  if (!solo) return looks.solid;
  return inAny(ch, same) ? looks.near : looks.far;
}

/** Edge lines would be all that is seen of such a mesh. */
export const isFaint = ({ a }: Look): boolean => a <= 0.1;

/** The direction from a surface to the camera, and the model's axes that run across, up and into the screen from there. */
function sideOf(type: string, inside: boolean): { direction: Vec3; axes: Vec3 } {
  if (type === 'back' || (type === 'door' && inside)) return { direction: [0, 0, -1], axes: [0, 1, 2] };
  if (type === 'side_l') return { direction: [-1, 0, 0], axes: [2, 1, 0] };
  if (type === 'side_r') return { direction: [1, 0, 0], axes: [2, 1, 0] };
  // The controls turn around +y only, so the camera's up stays there; leaning forward a hair puts −z at the top.
  if (type === 'roof' || type === 'gland') return { direction: directionOf('top'), axes: [0, 2, 1] };
  return { direction: [0, 0, 1], axes: [0, 1, 2] };
}

const MARGIN = 1.12;

/** The camera straight on a surface of that type, which fills the view. `inside`: doors are seen from behind. */
export function eyeOnSurface(box: Extent, type: string, inside: boolean, { tan, aspect }: Lens): Eye {
  const { direction, axes } = sideOf(type, inside);
  const [width, height, depth] = axes.map((axis) => sides(box)[axis]);
  const across = tan * Math.max(0.1, aspect || 1);
  const away = Math.max(0.05, Math.max(height / 2 / tan, width / 2 / across) * MARGIN + depth / 2);
  const target = middle(box);
  return {
    position: plus(target, direction, away),
    target,
    near: Math.max(0.001, away / 200),
    far: away * 50,
  };
}
