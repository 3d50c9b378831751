// The marks of the overlay as SVG text. Unless a function says otherwise, its points are stage pixels.
import { type Drawn, drawn } from '../../../kit/markup.ts';
import { rectAround } from '../../base/frames.ts';
import type { Point, Primitive, Rect } from '../../base/primitive.ts';
import { r2, r4 } from '../../base/values.ts';
import { lwOf } from '../../output/ink.ts';
import { pointList } from '../../output/svg.ts';
import { PREVIEW_COLOUR } from './drafts.ts';
import { HANDLE, type Handle } from './handles.ts';

/** From the model to the stage. */
export interface Projection {
  point(p: Readonly<Point>): Point;
  /** Pixels to a millimetre. */
  k: number;
  /** The page's factor on line weights. */
  lwScale: number;
}

/**
 * The zoom is in pixels to a millimetre, the spacing and the dot in pixels. The multiples must
 * ascend, since the first one that fits is taken.
 */
const GRID = { leastZoom: 0.6, leastSpacing: 8, dot: 1.2, multiples: [1, 2, 5, 10, 20, 50, 100] };

const box = ({ x, y, w, h }: Rect) => drawn`x="${r2(x)}" y="${r2(y)}" width="${r2(w)}" height="${r2(h)}"`;
const square = ([x, y]: Point, side: number) => box({ x: x - side / 2, y: y - side / 2, w: side, h: side });
const centre = ([x, y]: Point) => drawn`cx="${r2(x)}" cy="${r2(y)}"`;
const ends = (from: Point, to: Point) =>
  drawn`x1="${r2(from[0])}" y1="${r2(from[1])}" x2="${r2(to[0])}" y2="${r2(to[1])}"`;

/** Dots on the multiples of `step` millimetres over an area, thinned out to stay apart. Nothing when zoomed far out. */
export function gridMark(id: string, step: number, area: Rect, { point, k }: Projection): Drawn | null {
  if (k < GRID.leastZoom || area.w <= 0 || area.h <= 0) return null;
  // With a step of 5 at 0.6 pixels to a millimetre, the dots would be 3 pixels apart. Multiple 2
  // gives 6, still under 8, so 5 is taken and gives 15. If none is enough, the largest is used.
  const multiple = GRID.multiples.find((m) => step * m * k >= GRID.leastSpacing) ?? GRID.multiples.at(-1)!;
  const spacing = step * multiple * k;
  // The dot stands in the middle of its tile, where the tile's edges do not cut it.
  const [x, y] = point([0, 0]).map((origin) => r4((origin % spacing) - spacing / 2));
  // Tile and dot are offset by the same half spacing, which puts a dot on the model's origin. With
  // the origin at 100 and a spacing of 15, the tile starts at 10 - 7.5 = 2.5 and its dot stands at
  // 10, six spacings before 100.
  const dot = drawn`<rect class="pde-dots" ${square([spacing / 2, spacing / 2], GRID.dot)}/>`;
  const tile = drawn`x="${x}" y="${y}" width="${r4(spacing)}" height="${r4(spacing)}"`;
  // User space keeps the tiles tied to stage pixels, not to the filled area, so clipping the area
  // differently does not shift the dots.
  const pattern = drawn`<pattern id="${id}" patternUnits="userSpaceOnUse" ${tile}>${dot}</pattern>`;
  return drawn`<defs>${pattern}</defs><rect ${box(area)} fill="url(#${id})"/>`;
}

/**
 * A polygon joins its last point to the first; a polyline leaves lines and dimensions open.
 */
export function outlineMark(points: Point[], closed: boolean, fixed: boolean): Drawn {
  const name = closed ? 'polygon' : 'polyline';
  return drawn`<${name} class="pde-selbox${fixed && ' ro'}" points="${pointList(points)}"/>`;
}

/**
 * A handle with a stem becomes a circle at the end of a line, one without becomes a square. The
 * stem is written first, so the circle lies over it.
 */
export function handleMark({ name, q, cls, stem }: Handle): Drawn {
  const marked = drawn`class="pde-h ${cls}" data-h="${name}"`;
  if (!stem) return drawn`<rect ${marked} ${square(q, HANDLE.side)}/>`;
  return drawn`<line class="pde-stem" ${ends(stem, q)}/><circle ${marked} ${centre(q)} r="${HANDLE.radius}"/>`;
}

/** A padlock just inside the top-right corner. */
export function lockGlyph({ x, y, w }: Rect): Drawn {
  const padlock = drawn`<rect width="12" height="12" rx="2.5"/><path d="M3.3 5.8h5.4v3.6H3.3zM4.3 5.8V4.3a1.7 1.7 0 0 1 3.4 0v1.5"/>`;
  // The glyph is 12 wide and starts 13 before the right edge, which leaves 1 pixel. On a box from
  // 100 to 150 it spans 137 to 149. On a box narrower than 13 it sticks out at the left.
  return drawn`<g class="pde-lockg" transform="translate(${r2(x + w - 13)} ${r2(y + 2)})">${padlock}</g>`;
}

export function flashMark({ x, y, w, h }: Rect): Drawn {
  return drawn`<rect class="pde-flash" ${box({ x: x - 4, y: y - 4, w: w + 8, h: h + 8 })} rx="3"/>`;
}

/**
 * The two points may come in any order, as a band can be dragged in any direction.
 */
export const bandMark = (from: Point, to: Point) =>
  drawn`<rect class="pde-band" ${box(rectAround([from, to]))}/>`;

export function measureMark(from: Point, to: Point): Drawn {
  const dots = [from, to].map((q) => drawn`<circle class="pde-measp" ${centre(q)} r="3"/>`);
  return drawn`<line class="pde-meas" ${ends(from, to)}/>${dots}`;
}

/**
 * A grid point gets a small circle, a point of an object a square.
 */
export function snapMark(q: Point, onGrid: boolean): Drawn {
  return onGrid
    ? drawn`<circle class="pde-snap g" ${centre(q)} r="3"/>`
    : drawn`<rect class="pde-snap" ${square(q, 10)}/>`;
}

function ink(prim: Primitive, { k, lwScale }: Projection): Drawn {
  // Line weights scale with the zoom but never fall below 1 pixel, so thin lines stay visible when
  // zoomed out.
  const width = Math.max(1, lwOf(prim, lwScale) * k);
  const pattern = prim.dash === 2 ? [1, 2.2 * width] : [6 * width, 4 * width];
  const dashes = !!prim.dash && drawn` stroke-dasharray="${pattern.map(r2).join(' ')}"`;
  // Compared with null, so that an opacity of 0 is still written.
  const opacity = prim.fo != null && drawn` fill-opacity="${prim.fo}"`;
  return drawn`stroke="${prim.c || PREVIEW_COLOUR}" stroke-width="${r2(width)}"${dashes} fill="${prim.f || 'none'}"${opacity}`;
}

/** A primitive in model millimetres, for a preview. */
export function ovPrim(prim: Primitive, projection: Projection): Drawn | null {
  const { point, k } = projection;
  const look = ink(prim, projection);
  switch (prim.t) {
    case 'line':
      return drawn`<line ${ends(point([prim.x1, prim.y1]), point([prim.x2, prim.y2]))} ${look} stroke-linecap="round"/>`;
    case 'rect': {
      // Only the corner is projected and the sides are just scaled, which holds as long as the
      // projection neither turns nor mirrors.
      const [x, y] = point([prim.x, prim.y]);
      return drawn`<rect ${box({ x, y, w: prim.w * k, h: prim.h * k })} rx="${r2((prim.rx ?? 0) * k)}" ${look}/>`;
    }
    case 'ellipse':
      return drawn`<ellipse ${centre(point([prim.cx, prim.cy]))} rx="${r2(prim.rx * k)}" ry="${r2(prim.ry * k)}" ${look}/>`;
    case 'poly':
      return drawn`<${prim.closed ? 'polygon' : 'polyline'} points="${pointList(prim.pts.map((p) => point(p)))}" ${look}/>`;
    case 'text': {
      const [x, y] = point([prim.x, prim.y]).map(r2);
      const font = drawn`font-size="${r2(prim.s * k)}" font-family="Arial, Helvetica, sans-serif" font-weight="${prim.b ? 'bold' : 'normal'}"`;
      // The text turns about its own anchor point, in degrees. The same rounded x and y serve as
      // position and centre, so rounding cannot pull them apart.
      const place = drawn`x="${x}" y="${y}" text-anchor="${prim.anchor || 'start'}" transform="rotate(${prim.rot ?? 0} ${x} ${y})"`;
      return drawn`<text ${place} ${font} fill="${prim.c || '#000'}">${prim.v}</text>`;
    }
    default:
      // Other kinds have no preview; the caller has to accept null.
      return null;
  }
}
