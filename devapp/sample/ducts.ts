import type { Part } from './parts.ts';

/** The ducts of a panel as a net of middle lines in which wires find their way. */

export type Flat = readonly [x: number, y: number];

export interface DuctLine {
  name: string;
  /** Middle line, along x or along y. */
  from: Flat;
  to: Flat;
}

interface Joint {
  at: Flat;
  ducts: readonly [DuctLine, DuctLine];
}

/** Ducts that touch are joined; those in line with each other also across the frame between two cabinets. */
const TOUCH = 12;
const FRAME = 120;
const HALF_DUCT = 30;

const apart = (a: Flat, b: Flat) => Math.hypot(a[0] - b[0], a[1] - b[1]);

export class DuctNet {
  readonly lines: DuctLine[];
  private readonly joints: Joint[] = [];

  constructor(parts: readonly Part[]) {
    this.lines = parts
      .filter((part) => part.kind === 'duct')
      .map(({ fullTag, box: { x, y, w, h } }) => ({
        name: fullTag,
        from: w > h ? [x, y + h / 2] : [x + w / 2, y],
        to: w > h ? [x + w, y + h / 2] : [x + w / 2, y + h],
      }));
    this.lines.forEach((a, i) => {
      for (const b of this.lines.slice(i + 1)) {
        const at = meet(a, b);
        if (at) this.joints.push({ at, ducts: [a, b] });
      }
    });
  }

  /** The duct nearest to a place, and where a wire from there goes in. `across` counts steps sideways longer. */
  nearest(place: Flat, across = 1): { duct: DuctLine; at: Flat } {
    const ways = this.lines.map((duct) => {
      const at: Flat = [clamp(place[0], duct.from[0], duct.to[0]), clamp(place[1], duct.from[1], duct.to[1])];
      return { duct, at, far: Math.hypot((at[0] - place[0]) * across, at[1] - place[1]) };
    });
    return ways.reduce((best, way) => (way.far < best.far ? way : best));
  }

  /** The shortest way between two places in ducts: its corners, and the ducts it runs through. */
  way(
    start: { duct: DuctLine; at: Flat },
    end: { duct: DuctLine; at: Flat },
  ): { corners: Flat[]; ducts: DuctLine[] } {
    if (start.duct === end.duct) return { corners: [start.at, end.at], ducts: [start.duct] };
    const open = new Set(this.joints);
    const best = new Map<Joint, { length: number; corners: Flat[]; ducts: DuctLine[] }>();
    for (const joint of open) {
      if (!joint.ducts.includes(start.duct)) continue;
      best.set(joint, {
        length: apart(start.at, joint.at),
        corners: [start.at, joint.at],
        ducts: [start.duct],
      });
    }
    while (open.size) {
      const reached = [...open].filter((joint) => best.has(joint));
      if (!reached.length) break;
      const next = reached.reduce((a, b) => (best.get(b)!.length < best.get(a)!.length ? b : a));
      open.delete(next);
      const { length, corners, ducts } = best.get(next)!;
      const into = next.ducts.find((duct) => duct !== ducts.at(-1))!;
      if (into === end.duct) return { corners: [...corners, end.at], ducts: [...ducts, into] };
      for (const joint of open) {
        if (!joint.ducts.includes(into)) continue;
        const total = length + apart(next.at, joint.at);
        if (total >= (best.get(joint)?.length ?? Number.POSITIVE_INFINITY)) continue;
        best.set(joint, { length: total, corners: [...corners, joint.at], ducts: [...ducts, into] });
      }
    }
    throw new Error(`No duct leads from ${start.duct.name} to ${end.duct.name}`);
  }
}

const clamp = (value: number, from: number, to: number) => Math.min(Math.max(value, from), to);

/** Where two ducts meet, or nothing. */
function meet(a: DuctLine, b: DuctLine): Flat | undefined {
  const lies = (line: DuctLine) => line.from[1] === line.to[1];
  if (lies(a) === lies(b)) {
    const axis = lies(a) ? 0 : 1;
    if (a.from[1 - axis] !== b.from[1 - axis]) return undefined;
    const [first, second] = a.from[axis]! < b.from[axis]! ? [a, b] : [b, a];
    return second.from[axis]! - first.to[axis]! <= FRAME ? second.from : undefined;
  }
  const [flat, upright] = lies(a) ? [a, b] : [b, a];
  const at: Flat = [upright.from[0], flat.from[1]];
  const reach = TOUCH + HALF_DUCT;
  const within = (value: number, from: number, to: number) => value >= from - reach && value <= to + reach;
  return within(at[0], flat.from[0], flat.to[0]) && within(at[1], upright.from[1], upright.to[1])
    ? at
    : undefined;
}
