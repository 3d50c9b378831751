// The marks layer of each page: found words below, the marks, and the stroke being drawn on top.
import './marks.css';
import { drawn } from '../../kit/markup.ts';
import { rnLabel } from '../../marks/renumber.ts';
import { markSvg, type Paper } from '../../marks/svg.ts';
import { t } from '../base/texts.ts';
import { input } from '../gestures/state.ts';
import { cfg, pages, S, type ViewerPage } from '../state.ts';
import { isRead, numbers, type ReadPage } from './marks.ts';
import { resizable, shownOn } from './state.ts';

/** What others draw under the marks of a page, as markup; '' for nothing. */
let under: (page: ViewerPage) => string = () => '';

/** Find's frames lie in the marks layer, under the marks. Called once, at start. */
export function drawUnderMarks(draw: (page: ViewerPage) => string): void {
  under = draw;
}

const paper = (page: ReadPage): Paper => ({
  view: page.vp,
  scale: page.scale,
  names: cfg.mode !== 'guest',
  selected: S.sel,
  blinking: S.flash,
  resizable: S.marks.some(resizable),
  label: (change) => rnLabel(change, t),
});

/** Paints the marks layer of a page, if it shows something else than before. */
export function paintPage(page: ViewerPage, number = numbers()): void {
  if (!isRead(page)) return;
  const on = paper(page);
  const marks = shownOn(page).map((mark) => markSvg(mark, number.get(mark.id)!, on));
  const html = under(page) + drawn`${marks}`;
  if (html === page.html) return;
  page.html = html;
  // An empty layer is not displayed, and most pages keep theirs empty.
  if (!html && !page.svg.firstChild) return;
  page.svg.innerHTML = html;
  const { G } = input;
  if (G?.kind === 'draw' && G.page === page) paintStroke(page, G.svg);
}

/** Paints every page that shows, or showed, more than an empty layer. */
export function paintMarked(): void {
  const number = numbers();
  const marked = new Set(S.marks.map((mark) => mark.page));
  for (const page of pages)
    if (marked.has(page.n) || page.svg.firstChild || under(page)) paintPage(page, number);
}

/** Shows the preview of a stroke, '' for none; the rest of the layer stays as it is. */
export function paintStroke(page: ViewerPage, svg: string): void {
  if (page.html === null) paintPage(page);
  page.svg.querySelector(':scope > .mk-stroke')?.remove();
  if (svg) page.svg.insertAdjacentHTML('beforeend', `<g class="mk-stroke" pointer-events="none">${svg}</g>`);
}
