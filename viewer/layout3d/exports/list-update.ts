// What a list that has just been read changes on the page, and whether another is awaited. State in, decision out.
import type { Export3d, ExportList, Layout3dState } from '../state.ts';

type Chosen = Pick<Layout3dState, 'data' | 'task' | 'panelId' | 'requested' | 'focus'>;

export interface ListOutcome {
  /** The export that was waited for is there and was chosen. */
  arrived: boolean;
  /** No export has the panel that another screen asked for. */
  focusMissing: boolean;
}

/**
 * Takes a new list into the state: forgets a request that is over, chooses the export that this page asked for, the one
 * another screen asked for, or the latest. `viewable` tells which panels this user can open.
 */
export function takeList(
  state: Chosen,
  list: ExportList,
  viewable: (of: Export3d) => unknown[],
): ListOutcome {
  const outcome: ListOutcome = { arrived: false, focusMissing: false };
  const own = state.requested?.task_id;
  // Who looks at a panel would not notice that a colleague's export has put another, perhaps its twin, in its place.
  const awaited = own || (state.panelId === 0 && state.data?.open?.task_id);
  const choose = (task: number) => {
    state.task = task;
    state.panelId = 0;
  };
  state.data = list;

  if (own !== undefined && isOver(own, list)) state.requested = null;

  const arrived =
    awaited && list.open?.task_id !== awaited && list.exports.find((one) => one.task_id === awaited);
  if (arrived && arrived.task_id !== state.task && viewable(arrived).length > 0) {
    choose(arrived.task_id);
    outcome.arrived = true;
  }

  if (state.focus && !state.focus.placed) {
    const { exportId } = state.focus;
    const holder = list.exports.find((one) => one.panels.some((panel) => panel.export_id === exportId));
    if (holder) {
      choose(holder.task_id);
      state.focus.placed = true;
    } else {
      state.focus = null;
      outcome.focusMissing = true;
    }
  }

  if (!list.exports.some((one) => one.task_id === state.task)) {
    state.task = (list.latest ?? list.exports[0])?.task_id ?? 0;
  }
  return outcome;
}

/** A request is over when another one is open, or none is and it has become an export or failed. */
function isOver(task: number, { open, exports, last_failed: failed }: ExportList): boolean {
  if (open) return open.task_id !== task;
  return failed?.task_id === task || exports.some((one) => one.task_id === task);
}

/** A panel that takes longer than this to prepare no longer keeps the page asking. */
const LONGEST_MS = 10 * 60 * 1000;

type Waiting = Pick<Layout3dState, 'data' | 'requested' | 'staffUi' | 'prepSince'>;

/**
 * Whether the list has to be read again soon: a new export was asked for, or staff look at an export whose panels are
 * being prepared. Keeps in the state when that preparation was first seen.
 */
export function awaitsUpdate(state: Waiting, chosen: Export3d | null, now: number): boolean {
  const preparing =
    state.staffUi && !!chosen?.panels.some(({ state: is }) => is === 'pending' || is === 'working');
  if (!preparing) state.prepSince = 0;
  else state.prepSince ||= now;
  const stillCounts = preparing && now - state.prepSince <= LONGEST_MS;
  return !!state.data?.open || state.requested !== null || stillCounts;
}
