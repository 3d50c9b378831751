// What the Back key closes, in which order.

import { closeFind, closeLayers } from '../base/overlays.ts';
import { closeInfo } from '../exports/info-sheet.ts';
import { hideCard } from '../parts/card.ts';
import { routeBack } from '../route/launch.ts';
import { endTwoPoints, measBack } from '../stage/measuring.ts';

/** What Back closes, topmost first. Each answers whether there was something to close. */
const ORDER: readonly (() => boolean)[] = [
  routeBack,
  measBack,
  closeInfo,
  closeFind,
  closeLayers,
  hideCard,
  endTwoPoints,
];

/** Closes the topmost open thing. False when nothing is open and the app may leave the screen. */
export const backStep = (): boolean => ORDER.some((close) => close());
