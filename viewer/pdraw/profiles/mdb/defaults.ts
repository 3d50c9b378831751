// The constants of the MDB2 profile, which draws main distribution boards that are not Form 4. Millimetres.
import { doorDefaults } from '../door/defaults.ts';

export const MDB2_DEFAULTS = {
  /** Carried in the rules; no layout reads it. */
  mode: 'drovik',
  /** Several sections: "drovik" hangs the breakers from a line, anything else draws them like the Form 4 sheets. */
  lineup: 'f4',
  /** One section: "drovik" hangs the breakers from a line, anything else stands them in rows under the busbar. */
  single: 'row',

  phase_links: true,
  phase_bus_w: 40,
  phase_min_w: 8,
  phase_fit: 0.8,
  /** An ACB's line on the door stops once behind all the metering; with "items", behind each item. */
  mimic_gap: 'block',

  // The rows of a single cubicle.
  row_gap: 30,
  row_edge: 10,
  row_vgap: 60,
  /** Height of the three-bar busbar. */
  bus3_h: 90,
  /** From the busbar's bottom to the first row. */
  link_len: 120,
  /** Length of the links under a big breaker. */
  cable_link: 90,
  /** Amperes from which a breaker is big. */
  rst_from_a: 200,
  /** Width of a small breaker's link; the incoming cable is twice as wide. */
  line_w: 4,
  /** The incoming cable starts this far above the enclosure. */
  cable_in: 80,

  // The Drovik drawings. Their PHL line, from which the breakers hang, lies this far above a quarter of the section's
  // height (bottom entry) or three quarters of it (top entry), and never higher than `min_top`.
  bottom_phl: 300,
  top_phl: 85,
  min_top: 100,
  /** Single panel with top entry: the feeders end this far above the bottom. */
  top_feeder_y: 235,
  /** Line-up: kept free at each side of a section. */
  parts_offset: 50,
  /** Line-up: an ACB's bottom above its section's. */
  acb_y: 100,

  /** Top of the main busbar. */
  busbar_y: 60,
  busbar_h: 40,
  /** With top entry the Drovik busbar lies this far above the bottom. */
  busbar_zone: 100,
  plinth: 100,
  /** A single cubicle this tall stands on the floor. */
  floor_from_h: 1800,
  /** The N and PE bars: their distance from each side, and their height. */
  bar_side: 60,
  bar_h: 16,
  ddoor_from_w: 1000,
  /** A section whose line gives no size. */
  est_w: 800,
  est_h: 2000,
  door: doorDefaults({ danger_above_bottom: 300 }),
};

export type MdbConstants = typeof MDB2_DEFAULTS;
