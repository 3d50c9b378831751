// Brings the view onto a place of the document.
import type { Box } from '../../kit/geometry.ts';
import { rectToVp } from '../../marks/geometry.ts';
import { ui } from '../base/elements.ts';
import { contentOfEl } from '../pages/column.ts';
import { stopMomentum } from '../pages/momentum.ts';
import { vpOf } from '../pages/pdf-pages.ts';
import { pages, S, type ViewerPage } from '../state.ts';
import { selectMark } from './changes.ts';
import { markById } from './marks.ts';
import { paintMarked } from './paint.ts';

const BLINK_MS = 1600;

/** Scrolls a rectangle in page units into the middle, a little above half height; a mark given by its id blinks. */
export function scrollToRect(page: ViewerPage, [left, top, right, bottom]: Box, id = ''): void {
  stopMomentum();
  const middle = { x: ((left + right) / 2) * page.scale, y: ((top + bottom) / 2) * page.scale };
  const { x, y } = contentOfEl(page, S.rot, middle);
  const { clientWidth, clientHeight } = ui.viewer;
  ui.viewer.scrollTo(x - clientWidth / 2, y - 0.42 * clientHeight);
  if (!id) return;
  S.flash = id;
  paintMarked();
  setTimeout(() => {
    if (S.flash !== id) return;
    S.flash = '';
    paintMarked();
  }, BLINK_MS);
}

/** Selects a mark and brings the view onto it. */
export async function goToMark(id: string): Promise<void> {
  const mark = markById(id);
  if (!mark) return;
  selectMark(id);
  const vp = await vpOf(mark.page).catch(() => null);
  if (vp) scrollToRect(pages[mark.page - 1], rectToVp(vp, mark.rect), id);
}
