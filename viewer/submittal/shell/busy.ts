import { emit } from '../events.ts';
import { S } from '../state.ts';
import { sheet } from './sheet.ts';

/** An action begins or ends: while it runs nothing else may start, and the open sheet stays open and locked. */
export function setBusy(on: boolean): void {
  S.busy = on;
  sheet.busy(on);
  emit('busyChanged', on);
}
