import type { GroupKey } from '../state.ts';

/** The groups of parts that the Display sheet switches, in its order, with their English names. */
export const GROUPS: readonly (readonly [key: GroupKey, label: string])[] = [
  ['enclosure', 'Enclosure'],
  ['plates', 'Mounting plates'],
  ['rails', 'Rails & ducts'],
  ['copper', 'Copper'],
  ['devices', 'Devices'],
  ['other', 'Other parts'],
];
