// The taps that the app keeps on a person's phone until the network is back.
import type { DoneRow, DoneTap } from '../../viewer/workshop/record.ts';
import { type DoneMark, marked } from './done-list.ts';
import type { Context } from './types.ts';

export interface WaitingTap {
  /** The screen that it was made on, and the action that sends it. */
  screen: string;
  action: string;
  tap: DoneTap;
  mark: DoneMark;
}

/** Oldest first. */
export const queueOf = ({ room, person }: Context) =>
  room.part(`offline queue of ${person.eid}`, (): WaitingTap[] => []);

/** How many taps wait: Install counts those on items, the other screens those on wires. */
export const waitingCount = (ctx: Context): number =>
  queueOf(ctx).filter(({ screen }) => (screen === 'install') === (ctx.screen === 'install')).length;

/** A row as the last tap that waits for it leaves it. */
export function withWaitingTap(queue: readonly WaitingTap[], row: DoneRow): DoneRow {
  const waiting = queue.findLast(({ tap }) => tap.k === row.k);
  return waiting ? { ...marked(row, waiting.tap.done ? waiting.mark : undefined), pend: 1 } : row;
}
