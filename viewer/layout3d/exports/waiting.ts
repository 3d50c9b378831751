import type { Export3d, Layout3dState } from '../state.ts';

/** A panel that takes longer than this to prepare no longer keeps the page asking. */
const LONGEST_MS = 10 * 60 * 1000;

type Waiting = Pick<Layout3dState, 'data' | 'requested' | 'staffUi' | 'prepSince'>;

/**
 * Whether the list has to be read again soon: a new export was asked for, or staff look at an export whose panels are
 * being prepared. Keeps in the state when that preparation was first seen.
 */
export function awaitsNews(state: Waiting, chosen: Export3d | null, now: number): boolean {
  const preparing =
    state.staffUi && !!chosen?.panels.some(({ state: is }) => is === 'pending' || is === 'working');
  if (!preparing) state.prepSince = 0;
  else state.prepSince ||= now;
  const stillCounts = preparing && now - state.prepSince <= LONGEST_MS;
  return !!state.data?.open || state.requested !== null || stillCounts;
}
