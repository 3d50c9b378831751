// Brings the view onto a place of the document.
import { type Box, clamp } from '../../kit/geometry.ts';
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

/** Px of the reading area's height that the keyboard leaves free. */
function heightAboveKeyboard(): number {
  const { top, height } = ui.viewer.getBoundingClientRect();
  return clamp(window.innerHeight - (window.__varoKbPx || 0) - top, 0, height);
}

/**
 * Scrolls a rectangle in page units into the middle of what can be seen, a little above half height; a mark given by
 * its id blinks.
 */
export function scrollToRect(page: ViewerPage, [left, top, right, bottom]: Box, id = ''): void {
  stopMomentum();
  const middle = { x: ((left + right) / 2) * page.scale, y: ((top + bottom) / 2) * page.scale };
  const { x, y } = contentOfEl(page, S.rot, middle);
  ui.viewer.scrollTo(x - ui.viewer.clientWidth / 2, y - 0.42 * heightAboveKeyboard());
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
