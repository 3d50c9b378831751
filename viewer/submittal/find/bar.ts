// The find bar under the top bar. It is painted from the state; what its keys and its field do is bound elsewhere.
import './find.css';
import { html, render } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { ic, t } from '../shell/texts.ts';
import { S } from '../state.ts';
import { ui } from '../ui.ts';
import { F } from './state.ts';

/** Which hit is shown, how far the search is, or that there is none. */
function count(): string {
  if (!F.q) return '';
  if (F.hits.length) return ltr(`${F.cur + 1} / ${F.hits.length}${F.scanning ? '+' : ''}`);
  return F.scanning ? `${t('Searching…')} ${ltr(`${F.scanned}/${S.numPages}`)}` : t('No matches');
}

/** Paints the find bar. */
export function paintFindUi(): void {
  const label = t('Find in document');
  const none = F.q !== '' && !F.scanning && F.hits.length === 0;
  const key = (deed: string, name: string, icon: 'up' | 'down' | 'close', off = false) =>
    html`<button class="key bare icon-only" data-do=${deed} aria-label=${t(name)} title=${t(name)} ?disabled=${off}>${ic(icon)}</button>`;
  ui.find.hidden = !F.open;
  render(
    html`<input class="search" type="search" dir="auto" placeholder=${label} aria-label=${label} autocomplete="off"
        autocapitalize="off" spellcheck="false" enterkeyhint="search">
      <span class="count ${none ? 'none' : ''}" role="status">${count()}</span>
      ${key('find-prev', 'Previous match', 'up', F.hits.length < 2)}${key('find-next', 'Next match', 'down', F.hits.length < 2)}
      ${key('find-close', 'Close', 'close')}`,
    ui.find,
  );
}

/** The field of the find bar. */
export const findField = (): HTMLInputElement => ui.find.querySelector('input')!;
