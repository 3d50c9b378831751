// The page that each tab of the window shows.
import { sheetPages } from '../drawing/exports.ts';
import { type SheetPage, viewPage } from '../pages/page.ts';
import { f4CovView } from '../primitives/covers.ts';
import type { ShellState } from './state.ts';

/** Several for the sheets; none while nothing is drawn. */
export function pageOf(S: ShellState, tab: string): SheetPage | SheetPage[] | null {
  const { view, lib } = S;
  if (!view) return null;
  if (tab === 'sheets') return sheetPages({ ...S, view });
  const { front, inside } = view.views;
  if (tab === 'sld') return viewPage(S.sld, lib);
  if (tab === 'inside_cov') return viewPage(f4CovView(view) ?? inside, lib);
  return viewPage(tab === 'inside' ? inside : front, lib);
}
