// The breakers' rated currents, floating on them.
import { partById } from '../parts/current.ts';
import { S } from '../state.ts';
import { fillLayer, type PartLabel, placeLabels } from './labels.ts';

let labels: readonly PartLabel[] = [];

/** A rating as its label reads; '' = no label. */
const ampLabel = (rating: { t?: string; a?: number } | null): string =>
  rating?.t || (rating?.a ? `${rating.a} A` : '');

/** Makes the labels of the panel on the stage anew, none while they are switched off or unknown. */
export function buildAmps(): void {
  const known = S.amps && S.cur ? S.ampsData[S.cur.exportId]?.items : undefined;
  labels = fillLayer(
    'amps',
    Object.entries(known ?? {}).map(([id, rating]) => [partById(id), ampLabel(rating)]),
  );
  frameAmps();
}

/** Under a part's tag there is room for its rating, px. */
const UNDER_TAG = 13;

/** Moves the ratings to their parts as the camera sees them now. */
export const frameAmps = (): void => placeLabels(labels, S.tags ? UNDER_TAG : 0);
