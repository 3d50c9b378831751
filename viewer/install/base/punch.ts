// The hole that an item needs in its door or plate.
import type { InstallRow, Punch } from '../record.ts';
import { r1 } from './numbers.ts';
import { t } from './texts.ts';

/** The item's punch, if it is one that can be drawn. */
function punchOf({ punch }: InstallRow): Punch | null {
  const known = punch?.shape === 'circle' || punch?.shape === 'square';
  return known && punch.w > 0 && punch.h > 0 && punch.c ? punch : null;
}

/** '' for an item without one. */
export function punchText(row: InstallRow): string {
  const punch = punchOf(row);
  if (!punch) return '';
  return punch.shape === 'circle'
    ? t('Punch Ø%d mm', { d: r1(punch.d || punch.w) })
    : t('Cut-out %w × %h mm', { w: r1(punch.w), h: r1(punch.h) });
}
