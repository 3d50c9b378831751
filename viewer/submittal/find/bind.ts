import { drawUnderMarks, paintPage } from '../marking/paint.ts';
import { on } from '../moments.ts';
import { ui } from '../ui.ts';
import { onEnter, onType, startFind } from './actions.ts';
import { paintFindUi } from './bar.ts';
import { highlights } from './highlights.ts';
import { dropHits } from './search.ts';
import { F } from './state.ts';

/** Joins find to the screen. Called once, when the screen has been built; the marks come first. */
export function bindFind(): void {
  drawUnderMarks(highlights);
  paintFindUi();
  ui.find.addEventListener('input', onType);
  ui.find.addEventListener('keydown', onEnter);
  on('closed', () => {
    dropHits();
    paintFindUi();
  });
  on('pageRead', (page) => {
    if (F.byPage.has(page.n)) paintPage(page);
  });
  on('shown', startFind);
}
