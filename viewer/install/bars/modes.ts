// Which layout a window gets.
import type { LayoutMode } from '../state.ts';

/** What the window's size gives by itself. */
export function autoMode(w: number, h: number): LayoutMode {
  if (w >= 1100 || (w >= 640 && w > h)) return 'wide';
  return w >= 600 && h >= 700 ? 'mid' : 'narrow';
}

/** The mode under the user's stored choice, "both" (Split) or "tabs", and whether head and bar are compact. */
export function layoutOf(w: number, h: number, choice: unknown): { mode: LayoutMode; cmp: boolean } {
  let mode = choice === 'tabs' ? 'narrow' : autoMode(w, h);
  if (choice === 'both' && mode === 'narrow') mode = w > h ? 'wide' : 'mid';
  return { mode, cmp: mode === 'narrow' || h < 560 || w < 900 };
}
