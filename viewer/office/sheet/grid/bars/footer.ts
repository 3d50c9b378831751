// The row below the last one: more rows, and the way back to the top.
import { html, nothing, render } from '../../../../kit/markup.ts';
import { t } from '../../../base/texts.ts';
import type { Grid } from '../state.ts';

const MORE_ROWS = 100;

export function connectFooter(grid: Grid): void {
  const { book, view } = grid;
  const addRows = () => book.offer(book.active, book.active.row + MORE_ROWS, book.active.column);
  const toTop = () => view.scrollBy(0, -view.scroller.scrollHeight);
  const keys = html`<div class="footer-keys">
    <button @click=${addRows}>${t('Add %n rows', { n: MORE_ROWS })}</button><button @click=${toTop}>${t('Back to top')}</button>
  </div>`;
  const paint = () => void render(grid.editable ? keys : nothing, view.footer);
  grid.events.on('modeChanged', paint);
  paint();
}
