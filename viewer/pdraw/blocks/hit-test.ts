// What a press on the canvas means. A finger is wider than a line, so the nearest painted thing within reach counts.
import { distanceToBox, distanceToSegment } from '../../kit/geometry.ts';
import { arcPts } from '../base/frames.ts';
import type { Point } from '../base/primitive.ts';
import type { SymbolPrimitive, TextSlot } from '../base/symbol.ts';
import { int, num, own, str } from '../base/values.ts';
import { markUnit, SIZE_OF_SLOT, SIZE_OF_TEXT, slotLabel } from './picture.ts';
import type { EditedSymbol } from './records.ts';
import { isFilled, pointsOf } from './shapes.ts';

export interface Hit {
  list: 'prims' | 'attrs' | 'ports';
  index: number;
}

/** How far the press is from a thing's outline or letters, and whether its fill hides what lies under the press. */
interface Nearness {
  distance: number;
  covers?: boolean;
}

/** Letters are taken to be this wide and this high, in text sizes. */
const LETTER = { w: 0.6, h: 0.75 };

function textNearness(slot: TextSlot, words: string, size: number, [px, py]: Point): Nearness {
  const [dx, dy, turn] = [px - num(slot.x), py - num(slot.y), (int(slot.rot) * Math.PI) / 180];
  const upright = {
    x: dx * Math.cos(turn) + dy * Math.sin(turn),
    y: dy * Math.cos(turn) - dx * Math.sin(turn),
  };
  const width = LETTER.w * size * words.length;
  const left = -width * (own({ start: 0, end: 1 }, str(slot.anchor)) ?? 0.5);
  return { distance: distanceToBox(upright, [left, -LETTER.h * size, left + width, 0]) };
}

function outlineOf(p: SymbolPrimitive): Point[] {
  const round = (cx: number, cy: number, rx: number, ry: number, a0 = 0, a1 = 0) =>
    arcPts(0, 0, 1, num(a0), num(a1)).map(([u, v]): Point => [num(cx) + u * num(rx), num(cy) + v * num(ry)]);
  switch (p.t) {
    case 'line':
      return pointsOf({
        pts: [
          [p.x1, p.y1],
          [p.x2, p.y2],
        ],
      });
    case 'rect': {
      const [x, y] = [num(p.x), num(p.y)];
      const [right, bottom] = [x + Math.max(0, num(p.w)), y + Math.max(0, num(p.h))];
      return [
        [x, y],
        [right, y],
        [right, bottom],
        [x, bottom],
        [x, y],
      ];
    }
    case 'circle':
      return round(p.cx, p.cy, p.r, p.r);
    case 'ellipse':
      return round(p.cx, p.cy, p.rx, p.ry);
    case 'arc':
      return round(p.cx, p.cy, p.r, p.r, p.a0, p.a1);
    case 'poly': {
      const points = pointsOf(p);
      return p.closed ? points.concat(points.slice(0, 1)) : points;
    }
    default:
      return [];
  }
}

/** By the winding number, as SVG fills. */
function encloses(outline: Point[], [x, y]: Point): boolean {
  let winding = 0;
  for (const [i, [ax, ay]] of outline.entries()) {
    const [bx, by] = outline[(i + 1) % outline.length];
    if (ay <= y !== by <= y && x < ax + ((bx - ax) * (y - ay)) / (by - ay)) winding += Math.sign(by - ay);
  }
  return winding !== 0;
}

function primNearness(p: SymbolPrimitive, at: Point): Nearness {
  if (p.t === 'text' || p.t === 'attr')
    return textNearness(p, p.t === 'text' ? str(p.v) : slotLabel(p), num(p.s, SIZE_OF_TEXT), at);
  const outline = outlineOf(p);
  const [press, ...corners] = [at, ...outline].map(([x, y]) => ({ x, y }));
  const distance = corners
    .slice(1)
    .reduce((least, end, i) => Math.min(least, distanceToSegment(press, corners[i], end)), Infinity);
  return { distance, covers: isFilled(p) && p.t !== 'arc' && encloses(outline, at) };
}

/** `reach` is in millimetres. Of equally near things the topmost wins; what a fill hides is not hit. */
export function hitTest(symbol: EditedSymbol, at: Point, reach: number): Hit | null {
  const { prims, attrs, ports } = symbol.geom;
  const portRadius = 1.6 * markUnit(symbol);
  const layers: [Hit['list'], Nearness[]][] = [
    // Ports sit on outlines, and could not be told from them: they count as nearer than they are.
    [
      'ports',
      ports.map(({ x, y }) => ({
        distance: Math.hypot(at[0] - num(x), at[1] - num(y)) - portRadius - reach / 2,
      })),
    ],
    [
      'attrs',
      attrs.map((slot) => textNearness({ ...slot, rot: 0 }, slotLabel(slot), num(slot.s, SIZE_OF_SLOT), at)),
    ],
    ['prims', prims.map((prim) => primNearness(prim, at))],
  ];
  let best: Hit | null = null;
  let least = reach;
  for (const [list, things] of layers)
    for (const [index, { distance, covers }] of [...things.entries()].reverse()) {
      if (distance < least || (covers && !best)) [best, least] = [{ list, index }, distance];
      if (covers) return best;
    }
  return best;
}
