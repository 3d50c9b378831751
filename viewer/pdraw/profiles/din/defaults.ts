// The constants of the DIN profile: millimetres on the mounting plate, amperes and kilowatts.
import { mccDoorDefaults } from '../door/mcc-front.ts';

/** Catalogue sizes as [width, height], or tables of them by poles. */
const SIZES = {
  /** For each pole, as are `isolator` and `spd`. */
  mcb: [17.5, 88],
  rcbo: { 1: [17.5, 115], 2: [35, 88], 3: [70, 88], 4: [70, 88] },
  rccb: { 2: [35, 88], 4: [70, 88] },
  isolator: [17.5, 88],
  spd: [17.5, 88],
  contactor: [44, 74],
  timer: [17.5, 88],
  photocell: [35, 88],
  relay: [17.5, 88],
  control_mcb: [17.5, 88],
  /** Widths by cross-section in mm². */
  terminal: {
    2.5: 5.2,
    4: 6.2,
    6: 8.2,
    10: 10.2,
    16: 12.2,
    25: 16.2,
    35: 16.2,
    50: 20.2,
    70: 22.2,
    95: 27.2,
    120: 27.2,
  },
  /** A reminder for whoever reads the rules: an MCCB has the size that the server sends. */
  mccb: 'transformation',
  mpcb: [45, 90],
  overload: [44, 45],
};

export type DinSizes = typeof SIZES;

export const DIN_DEFAULTS = {
  /** False hands every panel to the next profile. */
  enabled: true,
  types: ['MCC'],
  duct_w: 40,
  /** For information, as is `module`: nothing reads them. */
  duct_d: 60,
  /** Above and below the tallest device of a rail, and above the bottom zone. */
  gap: 20,
  end_clamp: 5.15,
  module: 17.5,
  /** The band of the comb busbar above the devices that it feeds. */
  comb: 20,
  rail_h: 35,
  /** The room left of, right of and under the incomer. */
  inc_x: 10,
  inc_gap: 40,
  inc_below: 30,
  /** From the terminal rails to the plate's edge. */
  edge: 10,
  term_h: 45,
  /** The pitch of the terminal rails. */
  term_row: 58,
  /** From the last terminals down to the N bar. */
  bar_gap: 14,
  bar_h: 16,
  bar_pitch: 24,
  bar_below: 5,
  /** Draw a lighting starter's MCB once when it is also priced as a feeder. */
  merge_feeders: true,
  /** The names that mean no load and no cable. */
  no_load: ['', 'CIRCUIT BREAKER', 'CB', 'MCB', 'BREAKER'],
  no_cable: ['', 'NA', 'N/A', '-', 'NONE'],
  /** By poles: how many terminals a starter has when nothing names any. */
  term_starter: { 1: 3, 3: 5 },
  /** The cross-section in mm² when nothing names one. */
  term_default: 4,
  sizes: SIZES,
  /** Whether wall boxes with more than DIN devices are taken, and their largest feeder, incomer and motor. */
  wall: true,
  wall_feeder_a: 250,
  wall_inc_a: 400,
  wall_starter_kw: 7.5,
  /** Beside MCCBs and power contactors, which are screwed to the plate, and between joined rows. */
  plate_gap: 20,
  /** Whether rows are joined on a plate that is too low. */
  pack: true,
  /** An MCCB incomer has R Y B bars from this current on, so many millimetres wide for each ampere. */
  inc_rst_from_a: 200,
  inc_rst_w_a: 0.1,
  phase_fit: 0.8,
  phase_min_w: 8,
  /** The plate of a panel without an enclosure. */
  est_w: 600,
  est_h: 800,
  ddoor_from_w: 1000,
  door: mccDoorDefaults(),
};

export type DinConstants = typeof DIN_DEFAULTS & {
  /** Only ever stored: false switches the incomer's R Y B bars off. */
  inc_rst?: boolean;
};
