import type { Panel, Point } from '../description.ts';

/**
 * A panel's model stands on the floor around the origin. As in files of the CAD export, its root node turns the export's
 * axes (z up, y to the back) into the model's.
 */
export const ROOT_TURN = [-Math.SQRT1_2, 0, 0, Math.SQRT1_2] as const;

/** The opposite turn: parts are drawn in panel axes. */
export const PART_TURN = [Math.SQRT1_2, 0, 0, Math.SQRT1_2] as const;

/** A place of the panel in the export's axes, without the model's offset. */
export const exported = ([x, y, z]: Point): [x: number, y: number, z: number] => [x, -z, y];

/** What the model has moved its parts by, in the export's axes. */
export const offsetOf = ({ body }: Panel): Point => [-body.x - body.w / 2, body.z + body.d / 2, 0];
