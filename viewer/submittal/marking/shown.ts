// Which marks are drawn. The choice is one per device and holds on the workshop screens as well.
import { recall, remember } from '../../kit/storage.ts';
import type { TeamMark } from '../../marks/record.ts';
import { S } from '../state.ts';
import { gmMine } from './state.ts';

const KEY = 'varo.marksVis';
const STEPS = ['all', 'mine', 'none'] as const;
export type Visibility = (typeof STEPS)[number];

let chosen: Visibility | undefined;

/** The setting, read from the device once. */
export function visibility(): Visibility {
  chosen ??= STEPS.find((step) => step === recall(KEY)) ?? 'mine';
  return chosen;
}

/** Goes on to the next setting and keeps it on the device. */
export function nextVisibility(): Visibility {
  chosen = STEPS[(STEPS.indexOf(visibility()) + 1) % STEPS.length];
  remember(KEY, chosen);
  return chosen;
}

/** Whether a mark is drawn. Hidden marks keep their number and go along with everything that is sent. */
export function markShown(mark: TeamMark): boolean {
  const setting = visibility();
  // While marking, the own marks always show: nobody draws what they cannot see.
  return setting === 'all' || ((setting === 'mine' || S.markup) && gmMine(mark));
}
