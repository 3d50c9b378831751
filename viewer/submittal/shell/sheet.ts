// The one bottom sheet of the screen. Who needs a sheet opens it with a record of its own.
import { createSheet, type SheetRecord } from '../../kit/sheet.ts';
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
  guard: 400,
  guards: 'scrim',
});
