// The constants of the SMDB2 profile and its three layouts, in millimetres.
import { doorDefaults } from '../door/defaults.ts';
import type { LookupTable } from '../parts.ts';

const VARO_3D = {
  /** Above and below the riser holder. */
  top_clear: 10,
  /** The riser holder's height by the incomer's current. */
  riser: [
    [160, 15],
    [630, 30.23],
    [1e9, 54.75],
  ] as LookupTable,
  /** Between the feeders and the incomer, with and without CTs. */
  ct_band: 136,
  no_ct_band: 10,
  ct_h: 63,
  ct_w: 50,
  riser_to_breaker: 10,
  /** What a duct adds to the width needed; `duct_w` is how wide it is drawn. */
  side_duct: 60,
  /** Needed under the incomer. */
  bottom_floor: 119,
  duct_w: 45,
  riser_w: 10,
  /** Flat N and PE bars, measured from the plate's edges. */
  bar_side: 60,
  n_bar_y: 80,
  pe_bar_y: 60,
};

export const SMDB_DEFAULTS = {
  /** "drovik" draws every board that way which has no choice of its own. */
  mode: 'varo3d',

  /** Two equal wall boxes with a kWh provision are drawn side by side. */
  twin: true,
  twin_base_h: 300,
  /** The main busbar's centre line. */
  twin_bus_y: 150,
  /** From the main busbar down to the first feeder. */
  twin_link: 100,
  /** Feeders in rows: the largest gap in a row, and the incomer's distance from its plate's right edge. */
  twin_gap: 30,
  twin_edge: 60,
  /** From the incomer down to the plate's bottom edge. */
  twin_entry: 180,
  /** Feeders turned on both sides of three phase bars; false stands them upright in rows. */
  twin_riser: true,
  twin_col_gap: 30,
  twin_vgap: 20,
  /** The kWh window on the left door, the metering on the right one. */
  twin_meter_right: true,
  phase_gap: 4,
  phase_bus_w: 40,
  phase_min_w: 8,
  phase_fit: 0.8,
  row_vgap: 60,

  /** Drovik: the incomer's distance from the cable entry by its current. */
  dist: [
    [630, 150],
    [1250, 200],
    [1e9, 250],
  ] as LookupTable,
  /** With one of the next two: from the incomer to the first pair of feeders. */
  field_base: 100,
  meter_gap: 120,
  no_meter_gap: 20,
  col_gap: 20,
  /** Breakers of more amperes stand beside the incomer. */
  big_a: 250,
  /** Height left over beyond this goes to the cable entry. */
  top_margin: 135,
  /** An odd number of MCCBs of one of these frames is made even by a SPACE. */
  odd_frames: [160, 250, 630],
  plate_inset: 25,
  /** Flat N and PE bars, measured from the box's edges. */
  n_bar_y: 80,
  pe_bar_y: 60,
  bar_side: 60,
  bar_h: 16,
  busbar_w: 10,
  ct_gap: 25,
  /** Stored rules may hold it; no layout reads it. */
  door_margin: 80,
  ddoor_from_w: 1000,
  /** The box of a panel without an enclosure line. */
  est_w: 600,
  est_h: 800,
  varo3d: VARO_3D,
  door: doorDefaults(),
};

export type SmdbConstants = typeof SMDB_DEFAULTS & {
  /** Only stored rules hold it: false keeps the N and PE bars flat. */
  ne_beside?: boolean;
};
