import type {
  Bar,
  Box,
  Device,
  Duct,
  PartType,
  Point,
  Rail,
  Section,
  Steel,
  Surface,
} from './description.ts';

/** Builders that turn a few sizes into the many parts of an enclosure and its mounting plates. */

const POST = 40;
const BEAM = 30;
const SHEET = 2;
const ROOF = 12;
/** Thickness of a door with its folded edge. */
const DOOR = 22;

export interface EnclosureSize {
  h: number;
  d: number;
  plinth: number;
  /** Height of a rain canopy; 0 for none. */
  canopy: number;
  sections: readonly { w: number; title: string; hinge: 'left' | 'right' }[];
}

export interface Enclosure {
  body: Box;
  sections: Section[];
  steel: Steel[];
  doors: Surface[];
}

/** Cabinets side by side, each with its own frame and door, on one plinth and under one canopy. */
export function enclosure({ h, d, plinth, canopy, sections }: EnclosureSize): Enclosure {
  const steel: Steel[] = [];
  const add = (id: string, look: Steel['look'], desc: string, partNumber: string, box: Box) =>
    steel.push({ id, look, desc, partNumber, box });
  const w = sections.reduce((sum, s) => sum + s.w, 0);
  const depth = d - DOOR;
  const top = plinth + h;
  const placed: Section[] = [];
  const doors: Surface[] = [];
  let x = 0;
  sections.forEach((section, i) => {
    const n = i + 1;
    placed.push({ x, w: section.w, title: section.title });
    for (const [side, px] of [
      ['L', x],
      ['R', x + section.w - POST],
    ] as const)
      for (const [place, pz] of [
        ['B', 0],
        ['F', depth - POST],
      ] as const)
        add(`post-${n}${side}${place}`, 'post', 'Frame post', `EF-POST-${h}`, {
          x: px,
          y: plinth,
          z: pz,
          w: POST,
          h,
          d: POST,
        });
    for (const [edge, by] of [
      ['T', top - ROOF - BEAM],
      ['B', plinth + 3],
    ] as const)
      for (const [place, bz] of [
        ['B', 2],
        ['F', depth - BEAM],
      ] as const)
        add(`beam-${n}${edge}${place}`, 'beam', 'Frame beam', `EF-BEAM-${section.w}`, {
          x: x + POST,
          y: by,
          z: bz,
          w: section.w - 2 * POST,
          h: BEAM,
          d: BEAM,
        });
    add(`back-${n}`, 'sheet', 'Rear panel', `EF-REAR-${section.w}`, {
      x: x + 4,
      y: plinth + 4,
      z: 0,
      w: section.w - 8,
      h: h - 8,
      d: SHEET,
    });
    add(`roof-${n}`, 'sheet', 'Top panel', `EF-TOP-${section.w}`, {
      x,
      y: top - ROOF,
      z: 0,
      w: section.w,
      h: ROOF,
      d: depth,
    });
    add(`gland-${n}`, 'gland', 'Gland plate', `EF-GLAND-${section.w}`, {
      x: x + 3,
      y: plinth,
      z: 3,
      w: section.w - 6,
      h: 3,
      d: depth - 6,
    });
    doors.push({
      id: `door${n}`,
      type: 'door',
      n,
      x: x + 3,
      y: plinth + 3,
      z: d,
      w: section.w - 6,
      h: h - 6,
      t: DOOR,
      hinge: section.hinge,
      partNumber: `EF-DOOR-${section.w}x${h}`,
    });
    x += section.w;
  });
  for (const [side, sx] of [
    ['L', 0],
    ['R', w - SHEET],
  ] as const)
    add(`side-${side}`, 'sheet', 'Side panel', `EF-SIDE-${d}`, {
      x: sx,
      y: plinth + 3,
      z: POST,
      w: SHEET,
      h: h - ROOF - 3,
      d: depth - 2 * POST,
    });
  if (plinth)
    add('plinth', 'plinth', 'Plinth', `EF-PLINTH-${plinth}`, { x: 0, y: 0, z: 0, w, h: plinth, d: depth });
  if (canopy)
    add('canopy', 'canopy', 'Rain canopy', `EF-CANOPY-${canopy}`, {
      x: -30,
      y: top,
      z: -10,
      w: w + 60,
      h: canopy,
      d: d + 60,
    });
  else
    for (const [i, ex] of [60, w - 60].entries())
      for (const [k, ez] of [60, depth - 60].entries())
        add(`eye-${i}${k}`, 'eye', 'Lifting eye M12', 'EF-EYE-12', {
          x: ex - 22,
          y: top,
          z: ez - 8,
          w: 44,
          h: 52,
          d: 16,
        });
  return { body: { x: 0, y: plinth, z: 0, w, h, d }, sections: placed, steel, doors };
}

/** A mounting plate in a section, `edge` away from the section's sides. */
export function plate(n: number, section: Section, y: number, h: number, edge = 55): Surface {
  const w = section.w - 2 * edge;
  return {
    id: `plate${n}`,
    type: 'plate',
    n,
    x: section.x + edge,
    y,
    z: 70,
    w,
    h,
    t: 3,
    partNumber: `EF-PLATE-${w}x${h}`,
  };
}

/** A duct; `tag` without its hyphen, such as U31. */
export const duct = (on: string, tag: string, x: number, y: number, w: number, h: number): Duct => ({
  tag: `-${tag}`,
  on,
  x,
  y,
  w,
  h,
  d: 80,
  partNumber: `QD-${Math.min(w, h)}x80`,
});

/** A 35 mm rail by the height of its middle line. */
export const rail = (on: string, id: string, x: number, middle: number, w: number): Rail => ({
  id,
  on,
  x,
  y: middle - 17.5,
  w,
  h: 35,
  d: 7.5,
  partNumber: 'QR-35x7.5',
});

export type Named = readonly [tag: string, type: PartType, use: string, gap?: number];

const device = (
  tag: string,
  type: PartType,
  use: string,
  on: string,
  x: number,
  y: number,
  more: Partial<Device> = {},
): Device => ({
  ...type,
  id: tag.slice(1) || `${on}-${Math.round(x)}-${Math.round(y)}`,
  tag,
  use,
  on,
  x,
  y,
  standoff: 0,
  ...more,
});

/** Devices side by side on a rail, from `x` on, each `gap` after the one before. */
export function onRail(carrier: Rail, x: number, list: readonly Named[]): Device[] {
  let at = x;
  return list.map(([tag, type, use, gap = 0]) => {
    at += gap;
    const placed = device(tag, type, use, carrier.on, at, carrier.y + carrier.h / 2 - type.h / 2, {
      rail: carrier.id,
      standoff: carrier.d,
    });
    at += type.w;
    return placed;
  });
}

/** A device screwed to a surface, by its middle. */
export const at = (
  on: string,
  x: number,
  y: number,
  tag: string,
  type: PartType,
  use: string,
  standoff = 0,
): Device => device(tag, type, use, on, x - type.w / 2, y - type.h / 2, { standoff });

/** A bar along `points`; its part number carries the section. */
export const bar = (
  tag: string,
  phase: Bar['phase'],
  id: string,
  section: readonly [number, number],
  across: Bar['across'],
  points: Point[],
): Bar => ({
  id,
  tag,
  phase,
  width: section[0],
  thick: section[1],
  across,
  points,
  partNumber: `CU-${section[0]}X${section[1]}`,
});
