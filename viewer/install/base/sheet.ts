// The screen's one bottom sheet. `sheet.now?.kind` tells which is open.
import { createSheet } from '../../kit/sheet.ts';
import { log } from './app.ts';
import { el } from './elements.ts';
import { t } from './texts.ts';

export const sheet = createSheet(el('sheetwrap'), { t, log });

/** Closes the open sheet, and tells whether there was one. */
export function closeSheet(): boolean {
  const wasOpen = sheet.now !== null;
  sheet.close(true);
  return wasOpen;
}
