import { closeInfo } from '../../exports/info.ts';
import { hideCard } from '../../parts/card/hide.ts';
import { routeBack } from '../../route/on-page.ts';
import { closeMeasMenu, endTwoPoints } from '../../stage/measuring.ts';
import { closeFind, closeLayers } from '../over-stage.ts';

/** What Back closes, topmost first. Each answers whether there was something to close. */
const ORDER: readonly (() => boolean)[] = [
  routeBack,
  closeMeasMenu,
  closeInfo,
  closeFind,
  closeLayers,
  hideCard,
  endTwoPoints,
];

/** Closes the topmost open thing. False when nothing is open and the app may leave the screen. */
export const backStep = (): boolean => ORDER.some((close) => close());
