// Which team marks are drawn. The choice is one per device and holds on every screen that shows them.
import { recall, remember } from '../kit/storage.ts';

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

/** Whether a mark is drawn. While marking, the own marks always show: nobody draws what they cannot see. */
export function isDrawn(own: boolean, marking: boolean): boolean {
  const setting = visibility();
  return setting === 'all' || (own && (setting === 'mine' || marking));
}
