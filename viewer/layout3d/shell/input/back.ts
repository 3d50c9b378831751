import { closeInfo } from '../../exports/sheet.ts';
import { closeFind, closeLayers } from '../over-stage.ts';

/** What Back closes, topmost first. Each answers whether there was something to close. */
const ORDER: readonly (() => boolean)[] = [closeInfo, closeFind, closeLayers];

/** Closes the topmost open thing. False when nothing is open and the app may leave the screen. */
export const backStep = (): boolean => ORDER.some((close) => close());
