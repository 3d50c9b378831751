// The screen's one bottom sheet, and the busy state that locks it.
import { createSheet, type SheetRecord } from '../../kit/sheet.ts';
import { emit } from '../events.ts';
import { S } from '../state.ts';
import { t } from './texts.ts';

/** What the open sheet is about. */
type SheetKind =
  'list' | 'mark' | 'question' | 'goto' | 'rn' | 'approve' | 'decline' | 'save' | 'rework' | 'reject';

interface SubmittalSheet extends SheetRecord {
  kind: SheetKind;
}

/** Covers the screen while a sheet is open. */
export const sheetLayer = document.createElement('div');

/** Opens, paints and closes it; `sheet.now` is the open one. */
export const sheet = createSheet<SubmittalSheet>(sheetLayer, {
  t,
  log: (line) => window.VaroBridge.log(line),
});

/** An action begins or ends: while it runs nothing else may start, and the open sheet stays open and locked. */
export function setBusy(on: boolean): void {
  S.busy = on;
  sheet.busy(on);
  emit('busyChanged', on);
}
