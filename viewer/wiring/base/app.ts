// The screen's line to the app: its actions, the buzz, and the flag for unsent work.
import { workshopCalls } from '../../workshop/calls.ts';
import { createDirtyFlag } from '../../workshop/feedback.ts';
import type { WiringActions } from '../actions.ts';

export { haptic } from '../../workshop/feedback.ts';

export const call = workshopCalls<WiringActions>();

/** Says whether a part of the screen ("taps", "marks") holds unsent work. */
export const setUnsent = createDirtyFlag();
