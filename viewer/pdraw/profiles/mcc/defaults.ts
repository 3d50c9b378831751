// The constants of the MCC2 profile, in millimetres.
import { mccDoorDefaults } from '../door/mcc-front.ts';

export const MCC_DEFAULTS = {
  /** A rack of two lanes. */
  rack_h: 360,
  /** The width of a wiring channel. */
  channel: 30,
  /** From the plate's edges to the frame of channels. */
  trim: 25,
  /** From a lane's channel down to a part, and to an MCCB feeder, which lies on its side. */
  part_off_y: 40,
  part_off_y_mccb: 10,
  /** From the left channel to a lane's first part. */
  part_off_x: 5,
  /** How many terminals a starter and an MCB feeder have. */
  term_1p_starter: 5,
  term_3p_starter: 7,
  term_3p_mcb: 3,
  term_1p_mcb: 1,
  term_w: 5.2,
  term_h: 45,
  /** From the plate's bottom up to the lowest terminal rail. */
  term_y0: 150,
  term_gap: 40,
  bar_h: 16,
  plinth: 100,
  floor_from_h: 1800,
  ddoor_from_w: 1000,
  /** The box of a panel without an enclosure. */
  est_w: 1000,
  est_h: 2000,
  door: mccDoorDefaults(),
};

export type MccConstants = typeof MCC_DEFAULTS;
