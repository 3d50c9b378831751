// The top bar, and the pill that stands for it while it is hidden.
import { html, nothing } from '../../kit/markup.ts';
import { titleOf } from '../base/config.ts';
import { subtitle } from '../base/subtitle.ts';
import { ic, t } from '../base/texts.ts';
import { F } from '../find/find.ts';
import { bars, cfg, S } from '../state.ts';

/** The page being read and how many there are; a dash for each while there is no document. */
const pageOfPages = () =>
  html`<span class="ltr"><b>${bars.page || '–'}</b> / ${bars.page ? S.numPages : '–'}</span>`;

const count = (where: string) =>
  S.marks.length ? html`<span class="badge ${where}">${S.marks.length}</span>` : nothing;

/** Close first, the title takes the room, what is rare comes last. */
export function topBar() {
  const minimise = t('Minimize to a bubble — take it to any screen and tap the bubble to come back');
  const hide = t('Hide the top bar to see more of the drawing');
  return html`<header class="bar top head" ?hidden=${!bars.top}>
    <button class="key bare icon-only" data-do="close" aria-label=${t('Close')}>${ic('close')}</button>
    <button class="key bare icon-only" data-do="min" aria-label=${minimise} title=${minimise}>${ic('min')}</button>
    <div class="title"><b class="cut" dir="auto">${titleOf(cfg) || t('Document')}</b>${subtitle}</div>
    <button class="key bare page-key" data-do="page" aria-label=${t('Go to page')}>${pageOfPages()}</button>
    <button class="key bare icon-only" data-do="find" aria-label=${t('Find in document')} aria-pressed=${F.open}>${ic('search')}</button>
    ${
      cfg.can.markup
        ? html`<button class="key bare icon-only" data-do="marks" aria-label=${t('Marks')}>${ic('list')}${count('on-key')}</button>`
        : nothing
    }
    <button class="key bare icon-only" data-do="more" aria-label=${t('More')} aria-haspopup="menu" aria-expanded=${bars.menu}>${ic('more')}</button>
    <button class="key bare icon-only" data-do="top-hide" aria-label=${hide} title=${hide}>${ic('up')}</button>
  </header>`;
}

/** What is left of the top bar while it is hidden. */
export function pill() {
  const label = t('Show the top bar: close, page, find, marks and more');
  return html`<button class="pill" data-do="top-show" aria-label=${label} title=${label} ?hidden=${bars.top}>
    ${ic('down', 20)}${pageOfPages()}${count('')}
  </button>`;
}
