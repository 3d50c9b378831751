// The phone layer. It knows the drawing window only by its markup and rearranges that: the foot's lesser buttons move
// into a More sheet, handles get grips the size of a finger, and a hint tells the gestures once.
import { html, nothing, render } from '../../kit/markup.ts';
import { recallSwitch, rememberSwitch } from '../../kit/storage.ts';
import type { DocWindow } from '../base/host.ts';
import { createLayer, removeLayer, runLogged, showSheet } from './layers.ts';
import { t, texts } from './texts.ts';

/** The commands that stay in the foot. */
const KEEP = ['save', 'publish', 'saveback'];

const GRIP_RADIUS = 22;
const HINT_KEY = 'pdh-hint';
const HINT_MS = 15_000;

let root: HTMLElement | null = null;
let moreSheet: HTMLElement | null = null;
let frame = 0;

export function attach(win: DocWindow | undefined, lang: string): void {
  texts.speak(lang === 'ar' ? 'ar' : 'en');
  if (!win?.el) return;
  root = win.el;
  root.classList.add('pdr-phone', 'pdh-phone');
  const observer = new MutationObserver((changes) => {
    if (!frame && changes.some(needsTick)) frame = requestAnimationFrame(tick);
  });
  observer.observe(root, { childList: true, subtree: true, attributeFilter: ['disabled', 'title'] });
  tick();
  hintOnce();
}

/** A tick searches the whole window, drawing included. Each frame of a drag changes the editor, and adds no handle. */
function needsTick({ target }: MutationRecord): boolean {
  const changed = target as Element;
  return !changed.closest('.pde-host') || (changed.matches('.pde-ov') && !!changed.querySelector('[data-h]'));
}

function tick(): void {
  frame = 0;
  runLogged('phone layer', () => {
    foot();
    grips();
  });
}

const movedButtons = () =>
  [...root!.querySelectorAll<HTMLButtonElement>('.pdr-foot [data-pd]')].filter(
    ({ dataset }) => !KEEP.includes(dataset.pd!),
  );

function foot(): void {
  const footer = root!.querySelector('.pdr-foot');
  const more = footer?.querySelector('.pdh-more');
  if (!movedButtons().length) more?.remove();
  else if (!more) footer?.prepend(moreButton());
  paintMore();
}

function moreButton(): Element {
  const holder = document.createElement('div');
  const tip = t('Show the other drawing actions');
  const button = html`<button class="key plain pdh-more" title=${tip} @click=${openMore}><span aria-hidden="true">⋯</span> ${t('More')}</button>`;
  render(button, holder);
  return holder.firstElementChild!;
}

function openMore(): void {
  closeMore();
  const sheet = html`<div class="sheet" role="dialog" aria-modal="true" aria-label=${t('More actions')}>
    <header><h2>${t('More actions')}</h2></header>
    <div class="pdh-list"></div>
    <footer><button class="key plain" @click=${closeMore}>${t('Close')}</button></footer>
  </div>`;
  moreSheet = showSheet(sheet, closeMore);
  paintMore();
}

/** True when the sheet was open. */
export function closeMore(): boolean {
  const wasOpen = moreSheet !== null;
  if (moreSheet) removeLayer(moreSheet);
  moreSheet = null;
  return wasOpen;
}

function press(command?: string): void {
  const button = movedButtons().find(({ dataset }) => dataset.pd === command);
  if (!button || button.disabled) return;
  closeMore();
  button.click();
}

/** A button's tip says what it does and, after a line break, why it is greyed. */
function moreRow(button: HTMLButtonElement) {
  const [what, ...why] = button.title.split('\n');
  const second = (button.disabled && why.join(' ')) || what;
  const { pd } = button.dataset;
  return html`<button data-more=${pd} ?disabled=${button.disabled} @click=${() => press(pd)}>
    ${button.querySelector('svg')?.cloneNode(true)}${button.textContent?.trim()}${second ? html`<small>${second}</small>` : nothing}
  </button>`;
}

function paintMore(): void {
  const list = moreSheet?.querySelector<HTMLElement>('.pdh-list');
  if (list) render(movedButtons().map(moreRow), list);
}

function centreOf(handle: Element): number[] {
  const read = (name: string) => Number.parseFloat(handle.getAttribute(name) ?? '');
  if (handle.localName === 'circle') return [read('cx'), read('cy')];
  return [read('x') + (read('width') || 0) / 2, read('y') + (read('height') || 0) / 2];
}

/** Adding a grip asks for one more frame, which finds nothing to add. */
function grips(): void {
  for (const handle of root!.querySelectorAll<SVGElement>('.pde-ov [data-h]:not(.pdh-hit)')) {
    const before = handle.previousElementSibling;
    if (before?.classList.contains('pdh-hit') && before.getAttribute('data-h') === handle.dataset.h) continue;
    const [cx, cy] = centreOf(handle);
    if (!Number.isFinite(cx + cy)) continue;
    const grip = document.createElementNS('http://www.w3.org/2000/svg', 'circle');
    for (const [name, value] of Object.entries({
      class: 'pdh-hit',
      'data-h': handle.dataset.h,
      cx,
      cy,
      r: GRIP_RADIUS,
    }))
      grip.setAttribute(name, String(value));
    handle.before(grip);
  }
}

function hintOnce(): void {
  if (recallSwitch(HINT_KEY, false)) return;
  const understood = () => {
    rememberSwitch(HINT_KEY, true);
    hint.remove();
  };
  const hint = createLayer(
    'div',
    'pdh-hint',
    html`<p>${t('Tap a part to select it · drag it to move · two fingers: zoom and move the drawing · long-press: more for that part')}</p>
      <button class="key slim" @click=${understood}>${t('Got it')}</button>`,
  );
  // In the window, so that menus, sheets and later windows lie over it.
  root!.append(hint);
  setTimeout(() => hint.remove(), HINT_MS);
}
