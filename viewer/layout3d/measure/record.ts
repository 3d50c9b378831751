// What the analysis finds.
import type { Vec3 } from '../../scene/vectors.ts';
import type { SizeBox } from './boxes.ts';

/** The version of the measuring behaviour; a change of what is measured or drawn raises it. */
export const VERSION = '1.0.1';

/** The sizes of a panel, read from the boxes of its parts. Metres. */
export interface MeasureAnalysis {
  /** False only when there was nothing to measure. */
  ok: boolean;
  version: string;
  units: 'm';
  /** What told the sections apart: frame posts, or one shell per cabinet. */
  rule: 'none' | 'all-parts' | 'bays' | 'shells' | 'single';
  /** The model has no enclosure parts; the size is that of all its parts. */
  approx: boolean;
  /** The enclosure with its doors, without plinth and canopy. */
  body: SizeBox | null;
  plinth: SizeBox | null;
  canopy: SizeBox | null;
  /** The body, from the plinth's bottom to the canopy's top. */
  total: SizeBox | null;
  /** From left to right; one when the panel is not divided. */
  sections: SizeBox[];
  /** How many frame posts were found. */
  posts: number;
}

/** A distance that the user measured: its two ends in the world, metres. */
export interface Measure {
  a: Vec3;
  b: Vec3;
}

/** A panel's size in the catalogue, mm. */
export interface NominalSize {
  w: number;
  h: number;
  d: number;
}
