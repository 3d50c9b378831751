// What the editor, and callers outside, get of the changes in Orvel.
import type { Item } from '../parts.ts';
import type { ShellState } from '../state.ts';
import { type AddPoint, orvelAdd } from './addition.ts';
import { orvelCheck, orvelGate, orvelState } from './gate.ts';
import { orvelRemove } from './removal.ts';
import { orvelDiscard, orvelRetrySave } from './write.ts';

export const orvelHooks = (S: ShellState) => ({
  // Without an item it tells whether one may be added, with an item whether that one may be
  // removed.
  can: (item?: Item | null) => orvelGate(S, item),
  remove: (items: Item | Item[]) => orvelRemove(S, items),
  add: (at?: AddPoint) => orvelAdd(S, at),
  state: () => orvelState(S),
  // Without `force`, the stored answer for the same panel is used again unless the last check
  // failed.
  check: (force?: boolean) => orvelCheck(S, force),
  retrySave: () => orvelRetrySave(S),
  discard: () => orvelDiscard(S),
});
