// The state of sharing marks with the group.
import { type GroupSet, type Member, unknownSet } from './known-marks.ts';

/** How this screen stands to the group. */
export interface GroupState extends Member {
  /** Group marks are in force: a read has succeeded, and the server keeps marks. */
  on: boolean;
  /** "off": the server keeps no group marks; it is not asked again. */
  started: 'no' | 'yes' | 'off';
  /** The last request failed. */
  offline: boolean;
  /** When the last successful read came, in ms since 1970; 0 = none yet. */
  at: number;
  set: GroupSet;
  /** A read or a push is under way. */
  pulling: boolean;
  busy: boolean;
  /** A push waits for its time. */
  waiting: boolean;
}

/** A screen that has not asked for group marks yet. */
export function freshGroup(): GroupState {
  return {
    eid: 0,
    name: '',
    lead: false,
    on: false,
    started: 'no',
    offline: false,
    at: 0,
    set: unknownSet(),
    pulling: false,
    busy: false,
    waiting: false,
  };
}
