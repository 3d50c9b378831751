// The constants by which items are placed on a hinged door, in millimetres from the top-left corner of their leaf.
import { clone, isObj, num } from '../../base/values.ts';

export const DOOR_DEFAULTS = {
  /** Free height under the leaf's top edge. */
  top_clear: 80,
  logo: { x: 40, y: 22, w: 110, h: 36 },
  /** The panel's name plate; an `x` below 0 is measured between the right edges of leaf and plate. */
  name: { x: -40, y: 22, w: 114, h: 32 },
  /** Under plates that reach below `top_clear`. */
  plate_gap: 10,
  /** Of a digital meter with no lamps above it. */
  meter_centre_below_top: 150,
  meter_w: 96,
  lamp_d: 30,
  lamp_pitch: 40,
  lamp_to_meter_gap: 60,
  /** Single analog meters and their selector, for a library without the group symbols. */
  analog: { w: 72, gap: 12, sel: 48, sel_gap: 12 },
  row_gap: 24,
  kwh: { w: 200, h: 150 },
  /** Sizes of door devices that the library lacks, and the pitch of a row of them. */
  dev: { pb: 30, sel: 48, lamp: 30, pitch: 56 },
  side_clear: 40,
  bottom_clear: 80,
  danger_above_bottom: 200,
  show_danger: false,
  danger: { w: 68, h: 68 },
  /** Of two leaves, the one with the logo and the metering: "left" or "right". */
  leaf_of_meter: 'left',
  two_leaf_from_w: 1000,
};

export type DoorConstants = typeof DOOR_DEFAULTS;

/** Door constants as a caller may pass them: any member may be missing. */
export type SomeDoorConstants = {
  [Key in keyof DoorConstants]?: Partial<DoorConstants[Key]>;
};

/** What a front reads of its profile's constants. */
export interface DoorProfile {
  door?: SomeDoorConstants;
  /** The older name of `two_leaf_from_w`. */
  ddoor_from_w?: number;
}

/** A profile's own copy of the door constants. */
export function doorDefaults<Changes extends object>(changes?: Changes): DoorConstants & Changes {
  return Object.assign(clone(DOOR_DEFAULTS), changes);
}

/** Whole constants from some. What is missing takes its default, except that a given plate's numbers count as 0. */
export function completeDoor(given?: SomeDoorConstants | null): DoorConstants {
  const noPlate = { x: 0, y: 0, w: 0, h: 0 };
  const logo = isObj(given?.logo) ? noPlate : DOOR_DEFAULTS.logo;
  const name = isObj(given?.name) ? noPlate : DOOR_DEFAULTS.name;
  return filled({ ...DOOR_DEFAULTS, logo, name }, given);
}

function filled<T extends object>(defaults: T, given: unknown): T {
  const members = Object.entries(defaults).map(([key, standard]) => {
    const value = isObj(given) ? given[key] : undefined;
    if (isObj(standard)) return [key, filled(standard, value)];
    return [key, typeof standard === 'number' ? num(value, standard) : (value ?? standard)];
  });
  return Object.fromEntries(members);
}
