// What the Position pane shows of the current item, gathered from the screen's state.

import { mmC } from '../base/numbers.ts';
import { cur, surfOf } from '../list/rows.ts';
import type { InstallRow, InstallSurface } from '../record.ts';
import { F } from '../state.ts';
import { type Geometry, geo, type Neighbours, punchNb } from './geometry.ts';
import { type FittedRow, fitRow } from './plate-fit.ts';
import { plateFits } from './plate-size.ts';

export interface Scene {
  row: FittedRow;
  surface: InstallSurface;
  /** A door seen from the inside: left and right are swapped. */
  mir: boolean;
  carrier: InstallRow | undefined;
  G: Geometry;
  neighbours: Neighbours;
}

const mirror = (surface: InstallSurface) => surface.type === 'door' && F.inside;

/** Null without a current item, or without its surface. */
export function currentScene(): Scene | null {
  const given = cur();
  const surface = given && surfOf(given);
  if (!given || !surface) return null;
  const mir = mirror(surface);
  const row = fitRow(given, surface, plateFits(surface), F.byK);
  const carrier = row.along === undefined ? undefined : F.byK.get(row.on ?? '');
  return {
    row,
    surface,
    mir,
    carrier,
    G: geo(row, surface, mir, carrier),
    neighbours: punchNb(F.rows, row, mir),
  };
}

/** Marks a measure as approximate when the panel's 3D is a simplified one. */
export const roughly = (measure: string): string => (F.approx ? `≈${measure}` : measure);

/** A distance as it is shown: whole millimetres to an edge, one decimal to a centre. */
export const distanceText = (mm: number, toCentre = false): string =>
  roughly(toCentre ? mmC(mm) : String(Math.round(mm)));
