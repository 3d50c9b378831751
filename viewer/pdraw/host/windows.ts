// The page's windows. Each fills the screen, but a narrow one over another window is a bottom sheet.
import { html, nothing } from '../../kit/markup.ts';
import { type DocWindow, unlessItThrows, type WindowOptions } from '../base/host.ts';
import { smallIcon } from '../base/icons.ts';
import { createLayer, removeLayer, runLogged, showLayer } from './layers.ts';
import { t } from './texts.ts';

const WIDEST_SHEET = 420;

export interface WindowStack {
  /** In the order of opening, which `front` does not change. */
  readonly list: readonly DocWindow[];
  open(options: WindowOptions): DocWindow;
}

export function createWindowStack(container: HTMLElement, onLastClosed: () => void): WindowStack {
  const list: DocWindow[] = [];
  let topPlace = 0;

  function open({
    icon = 'doc',
    title = '',
    body,
    footer,
    width,
    height,
    mayClose,
    onClose,
  }: WindowOptions): DocWindow {
    const isSheet = list.length > 0 && (width || Infinity) <= WIDEST_SHEET;
    const el = createLayer(
      'section',
      isSheet ? 'win as-sheet' : 'win',
      html`<header class="win-head">
          ${smallIcon(icon)}<h1 class="cut"></h1>
          <button class="key bare icon-only" title=${t('Close')} aria-label=${t('Close')} @click=${close}>✕</button>
        </header>
        <div class="win-body"></div>
        ${footer == null ? nothing : html`<footer class="win-foot"></footer>`}`,
    );
    const part = (selector: string) => el.querySelector<HTMLElement>(selector)!;
    // The window's owner changes these three, so none is bound by the template.
    part('h1').textContent = title;
    part('.win-body').innerHTML = body ?? '';
    if (footer != null) part('.win-foot').innerHTML = footer;
    if (isSheet) el.style.height = `min(62vh, ${Math.max(240, height || 420)}px, 100vh - var(--kb))`;

    function front() {
      el.style.zIndex = String(++topPlace);
      return true;
    }
    function close() {
      if (!list.includes(win) || unlessItThrows(() => mayClose?.()) === false) return;
      removeLayer(el);
      list.splice(list.indexOf(win), 1);
      // An `onClose` may close the windows that are left: the end is told once, by the one that was last.
      const wasLast = !list.length;
      runLogged('onClose', onClose);
      if (wasLast && !list.length) onLastClosed();
    }
    const win = { el, body: part('.win-body'), front, close };
    front();
    showLayer(el, container);
    list.push(win);
    return win;
  }

  return { list, open };
}
