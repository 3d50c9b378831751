// The constants of Form 4 line-ups, in millimetres from the top-left corner of the first section's body.
import type { Rules } from '../../base/rules.ts';
import { isObj, num, up } from '../../base/values.ts';
import { doorDefaults } from '../door/defaults.ts';
import type { LookupTable } from '../parts.ts';

/** Definition ids: a list, or a table from id to a width or height. */
export type Definitions = readonly number[] | Readonly<Record<string, number | null>>;

type DefinitionUse = 'comp' | 'cc' | 'acb' | 'fs' | 'space_doors';

/** Which priced lines are sections of each kind, and which are space doors. */
const DEFINITIONS: Partial<Record<DefinitionUse, Definitions>> = {
  comp: [115],
  cc: { 1150: 600, 116: 400 },
  acb: { 1148: 600, 1149: 800, 2127: 1000, 2128: 1200 },
  fs: [1295, 1296, 1297, 1298],
  space_doors: { 831: 600, 830: 400, 829: 200, 2673: 150, 2674: 100 },
};

/** Amperes and the compartment height that they need. */
const HEIGHT_BY_CURRENT: LookupTable = [
  [100, 150],
  [250, 200],
  [630, 400],
  [1250, 600],
  [1e9, 1000],
];

/** `plinth_end`, `label.text` and `cable.tri_w` belong to the stored rules; nothing here reads them. */
export const F4_DEFAULTS = {
  body_h: 2000,
  depth: 600,
  /** From the top: the busbar zone, the functional zone that compartments fill, and the zone under it. */
  top_zone: 300,
  functional: 1600,
  bottom_zone: 100,
  plinth: 100,
  plinth_end: 78,
  /** The lowest compartment ends this far above the floor. */
  first_y: 200,
  /** A part this tall goes only into an empty section. */
  tall_from: 1200,
  /** The lowest part that an "fs" section takes. A taller part may overflow the functional zone. */
  fs_min: 1000,
  /** Heights of space doors. */
  spaces: [100, 150, 200, 400, 600],
  /** A section with this much used height gets no space doors. */
  spaces_skip_from: 1800,
  /** Between the rows of two priced section numbers. */
  section_gap: 100,
  /** A space door of this height is a trim: it stands at the cable entry and has no outgoing line. */
  space_trim: 100,
  /** APFC sections stand at an end of the row, not among the cable compartments. */
  apfc_pull: false,
  /** The main busbar: thickness, centre line, distance from the walls. */
  bus: { h: 27, y: 150, inset: 14 },
  /** A section's vertical bar: width, centre from the wall, distance from a compartment's top and bottom. */
  dropper: { w: 27, c: 47, inset: 10 },
  power_line: { w: 26, arrow: 44 },
  /** The view that shows the outgoing lines, and the one that shows the incomers' lines: "front" or "inside". */
  arrows: 'front',
  incomer_line: 'front',
  /** Busbar lines on the front. */
  front_bus: true,
  acb_feeder_line: true,
  /** With an ACB feeder, N and PE bars run under the ACB sections; "cc" keeps them in the cable compartments. */
  ne_pe: 'acb',
  /** An ACB section has one door from top to plinth. */
  acb_one_door: true,
  /** Busbars in phase colours, for the panel types listed. */
  phase_links: true,
  phase_types: ['MDB'],
  phase_bus_w: 40,
  phase_min_w: 8,
  phase_fit: 0.8,
  /** Between two risers. */
  phase_gap: 4,
  /** Risers are short and stand in the section's middle; otherwise they run down beside the breakers. */
  riser_mid: true,
  /** An upright breaker has its bars on its top and bottom pins, at least `pin_min` long. */
  incomer_pins: true,
  pin_min: 40,
  /** The fourth pole of an incomer gets an N bar. */
  incomer_n: true,
  /** The busbar makes a U through a bus coupler: its leg this far from the wall, its run this far under the pins. */
  bc_u: true,
  bc_u_margin: 40,
  bc_drop: 60,
  /** Text sizes of the dimensions. */
  dim_text: { overall: 60, sections: 50 },
  /** The rating label. */
  label: { w: 138, h: 30, inset: 10, text: 20 },
  /** The mark of an incoming cable: three dots over a triangle. */
  cable: { dot: 36, pitch: 50, tri_w: 67, tri_h: 79 },
  defs: DEFINITIONS,
  h_by_current: HEIGHT_BY_CURRENT,
  door: doorDefaults({ danger_above_bottom: 300 }),
};

export type F4Constants = typeof F4_DEFAULTS & {
  /** False gives an incomer a dropper and a link in place of its marks to the rear. */
  incomer_rear?: boolean;
};

/** Of a longer list of space doors only the smallest count: the search for their sums grows as 2ⁿ. */
const MOST_SPACE_SIZES = 12;

/** Whole constants from stored ones. What is missing or of the wrong kind takes its default. */
export function f4P(stored?: unknown): F4Constants {
  const given = isObj(stored) ? stored : {};
  const whole = completed(F4_DEFAULTS, given);
  const { spaces = whole.spaces, defs = whole.defs, h_by_current } = given;
  const types = given.phase_types ?? whole.phase_types;
  const sizes = new Set(Array.isArray(spaces) ? spaces.map((size) => num(size)) : []);
  return {
    ...whole,
    incomer_rear: given.incomer_rear !== false,
    spaces: [...sizes]
      .filter((size) => size > 0)
      .sort((a, b) => a - b)
      .slice(0, MOST_SPACE_SIZES),
    defs: isObj(defs) ? defs : {},
    phase_types: Array.isArray(types) ? types.map(up) : [],
    h_by_current: Array.isArray(h_by_current) && h_by_current.length ? h_by_current : whole.h_by_current,
  };
}

/** Numbers, switches and texts of `given` over `defaults`, level by level. Lists keep their defaults. */
function completed<T extends object>(defaults: T, given: unknown): T {
  const members = Object.entries(defaults).map(([key, standard]) => {
    const value = isObj(given) ? given[key] : undefined;
    if (isObj(standard)) return [key, completed(standard, value)];
    if (typeof standard === 'number') return [key, num(value, standard)];
    return [key, typeof value === typeof standard && !Array.isArray(standard) ? value : standard];
  });
  return Object.fromEntries(members);
}

/** The constants in force. */
export function f4Constants(rules: Rules): F4Constants {
  return f4P(rules.profiles.F4);
}

/** Where the functional zone ends. */
export function zoneBottom(P: F4Constants): number {
  return P.body_h - P.bottom_zone;
}
