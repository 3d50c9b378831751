import { on } from '../events.ts';
import { drawUnderMarks, paintPage } from '../marking/paint.ts';
import { ui } from '../ui.ts';
import { onEnter, onType, startFind } from './actions.ts';
import { findField, paintFindUi } from './bar.ts';
import { highlights } from './highlights.ts';
import { dropHits, runFind } from './search.ts';
import { F } from './state.ts';

/** Joins find to the screen. Called once, when the screen has been built; the marks come first. */
export function bindFind(): void {
  drawUnderMarks(highlights);
  paintFindUi();
  ui.find.addEventListener('input', onType);
  ui.find.addEventListener('keydown', onEnter);
  /** The current hit when the last document was closed. */
  let was = 0;
  on('closed', () => {
    was = Math.max(0, F.cur);
    dropHits();
    paintFindUi();
  });
  on('pageRead', (page) => {
    if (F.byPage.has(page.n)) paintPage(page);
  });
  on('shown', (startPage, inPlace) => {
    if (inPlace) void runFind(findField().value, was);
    else startFind(startPage);
  });
}
