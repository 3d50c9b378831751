// The constants of the DB profile, in millimetres.
import { doorDefaults } from '../door/defaults.ts';

export const DB_DEFAULTS = {
  /** The column pitch on a rail. */
  module: 18,
  /** Modules in a row when the enclosure tells neither its width nor its modules or ways. */
  per_row: 18,
  per_row_max: 24,
  side: 70,
  top: 90,
  /** Under the last row; the N and PE bars stand in it. */
  bottom: 130,
  row_pitch: 150,
  /** The top row is this much higher than its tallest device. */
  mccb_row_pad: 60,
  /** From the enclosure's edge to the door. */
  frame: 20,
  /** Dashed outlines on the free modules. */
  show_spares: true,
  door: doorDefaults(),
};

export type DbConstants = typeof DB_DEFAULTS;
