// The busbar mimic: the black lines that are drawn over the doors to show where the power goes.
import type { Placement } from '../../base/layout.ts';
import type { Primitive, RectPrimitive } from '../../base/primitive.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2 } from '../../base/values.ts';
import { mkPl } from '../../layout/placement.ts';
import { boxPl } from '../frame.ts';
import type { F4Constants } from './constants.ts';
import { takeFrom } from './fill.ts';
import type { F4Part } from './parts.ts';
import type { F4RunResult } from './run.ts';
import { type Compartment, centreOf, type F4RunSection, type Side } from './sections.ts';
import { f4Sym, markFields } from './symbols.ts';

/** A piece of line no longer than this is left out. */
export const SHORTEST_LINE = 2;

const TOLERANCE = 0.01;

/** A piece of power line, in the ink of any palette. */
export function powerLine(g: string, x: number, y: number, w: number, h: number): RectPrimitive {
  return {
    t: 'rect',
    x: r2(x),
    y: r2(y),
    w: r2(w),
    h: r2(h),
    lw: 'thin',
    c: '#000',
    f: '#000',
    pr: 'ph_n',
    g,
  };
}

/** A piece of the mimic, drawn over the doors. */
export function blackBar(g: string, x: number, y: number, w: number, h: number): RectPrimitive {
  return { ...powerLine(g, x, y, w, h), top: 1 };
}

/** The piece of the mimic that runs down on `cx`, when it is long enough. */
export function uprightBar(g: string, cx: number, top: number, bottom: number, P: F4Constants): Primitive[] {
  const { w } = P.power_line;
  return bottom - top > SHORTEST_LINE ? [blackBar(g, cx - w / 2, top, w, bottom - top)] : [];
}

/** The main busbar along the top of a section. */
export function mimicBus({ i, x, w }: Pick<F4RunSection, 'i' | 'x' | 'w'>, P: F4Constants): RectPrimitive {
  return blackBar(`fr:bus${i + 1}`, x + 30, P.bus.y - P.power_line.w / 2, w - 60, P.power_line.w);
}

/** The side on which a section's nearest cable compartment stands; those of its own group come first. */
export function f4CcDir({ sections }: Pick<F4RunResult, 'sections'>, section: F4RunSection): Side {
  const beside = sections.flatMap((cc) => {
    if (cc.kind !== 'cc') return [];
    const gap = Math.max(section.x - (cc.x + cc.w), cc.x - (section.x + section.w));
    const side: Side = cc.x < section.x ? 'L' : 'R';
    return gap >= -TOLERANCE ? { gap, side, own: cc.section_no === section.section_no } : [];
  });
  const candidates = beside.some(({ own }) => own) ? beside.filter(({ own }) => own) : beside;
  const nearestOn = (wanted: Side) =>
    candidates.reduce((least, { gap, side }) => (side === wanted ? Math.min(least, gap) : least), Infinity);
  const [left, right] = [nearestOn('L'), nearestOn('R')];
  if (left < right - TOLERANCE) return 'L';
  if (right < left - TOLERANCE) return 'R';
  return section.side || 'L';
}

/** The x of a section's vertical bar, which stands opposite the side that its cables leave on. */
export function verticalBarX(section: F4RunSection, cableSide: Side | '', P: F4Constants): number {
  return cableSide === 'R' ? section.x + P.dropper.c : section.x + section.w - P.dropper.c;
}

/** The left edge of an outgoing arrow near the wall on the cable side. */
export function arrowX(section: F4RunSection, cableSide: Side | '', size: number): number {
  return cableSide === 'R' ? section.x + section.w - 10 - size : section.x + 10;
}

/** The side of an outgoing arrow on a compartment's door. */
export function arrowSize(compartment: Compartment, P: F4Constants): number {
  return r2(Math.min(P.power_line.arrow, 0.3 * compartment.h));
}

/**
 * Draws a compartment's outgoing line into `fx` and its arrow, which follows the door `lead`, into `fi`.
 * The line is broken at the rotary handle from `hx0` to `hx1`; a starter's begins there. Answers the line's y.
 */
export function f4FrontArrow(
  section: F4RunSection,
  compartment: Compartment,
  part: F4Part,
  cableSide: Side,
  P: F4Constants,
  lib: SymbolLibrary,
  lead: string,
  hx0: number | undefined,
  hx1: number | undefined,
  fi: Placement[],
  fx: Primitive[],
): number {
  const toLeft = cableSide !== 'R';
  const size = arrowSize(compartment, P);
  const thickness = r2(Math.min(P.power_line.w, 0.6 * size));
  const y = compartment.y + compartment.h / 2;
  const x = arrowX(section, cableSide, size);
  const source =
    part.fn === 'Starter' ? ((toLeft ? hx0 : hx1) ?? centreOf(section)) : verticalBarX(section, cableSide, P);
  const [left, right] = toLeft ? [x + size, source] : [source, x];

  const addPiece = (from: number, to: number) => {
    if (to - from > SHORTEST_LINE)
      fx.push(blackBar(`fr:pline:${part.key}`, from, y - thickness / 2, to - from, thickness));
  };
  if (hx0 !== undefined && hx1 !== undefined && left < hx0 && hx1 < right) {
    addPiece(left, hx0);
    addPiece(hx1, right);
  } else {
    addPiece(left, right);
  }

  fi.push(
    mkPl(`fr:arrow:${part.key}`, f4Sym(lib, 'F4_POWER_ARROW'), x, y - size / 2, size, size, {
      ...markFields('arrow', lead, section.i),
      mx: toLeft ? 1 : 0,
      // Older drawings had a part's arrow inside, and their edits find it by that key.
      ...(part.space ? {} : { skey_in: 1 }),
    }),
  );
  return y;
}

/** The groups of the mimic; those of a section's own bars hold its number. */
const MIMIC_GROUP = /^fr:(?:v?bus(\d+)|incline:|pline:)/;

/** Takes the mimic out of `fx` and answers it as placements that can be moved, if the library has their symbol. */
export function f4BusItems(fx: Primitive[], lib: SymbolLibrary): Placement[] {
  if (!lib.get('F4_BUS_LINE')) return [];
  const bars = takeFrom(fx, ({ t, top, g = '' }) => t === 'rect' && Boolean(top) && MIMIC_GROUP.test(g));
  const counts = new Map<string, number>();
  return (bars as RectPrimitive[]).map(({ g = '', ...box }) => {
    const count = (counts.get(g) ?? 0) + 1;
    counts.set(g, count);
    const sectionNumber = MIMIC_GROUP.exec(g)?.[1];
    return boxPl(count > 1 ? `${g}:${count}` : g, 'F4_BUS_LINE', box, {
      layer: 'annot',
      role: 'busline',
      ...(sectionNumber ? { sec: Number(sectionNumber) - 1 } : {}),
    });
  });
}
