// The frame of the screen: everything around the pages, painted from the state.
import './screen.css';
import { html, nothing, render } from '../../kit/markup.ts';
import { changedUnderFinger } from '../../kit/second-taps.ts';
import { ui } from '../base/elements.ts';
import { chipsPlace, statePlace, toastPlace } from '../base/messages.ts';
import { sheetLayer } from '../base/sheet.ts';
import { writeSubtitle } from '../base/subtitle.ts';
import { ic, t } from '../base/texts.ts';
import { F } from '../find/find.ts';
import { pickColor } from '../marking/colours.ts';
import { GM, gmCanSave } from '../marking/state.ts';
import { setMarkup } from '../marking/tools.ts';
import { ACTS_LOOKS, bars, cfg, S } from '../state.ts';
import { WS } from '../wired/state.ts';
import { acts } from './action-bar.ts';
import { actsOf, type Offering } from './available-commands.ts';
import { menu } from './menu.ts';
import { tools } from './tool-strip.ts';
import { pill, topBar } from './top-bar.ts';

let root: HTMLElement;

const offering = (): Offering => ({
  can: cfg.can,
  decided: S.decided,
  canSave: gmCanSave(),
});

function wiredToggle() {
  const tip = t(
    'Wired: show the wires that are done in green on each page, and how many are done on each page (from Wire one by one) — click a green wire for who did it and when',
  );
  return html`<button class="at top-start pill wired ${WS.on ? 'on' : ''}" data-do="wired" aria-pressed=${WS.on} title=${tip}>
    ${ic('check', 20)}<span class="cut">${t('Wired')}</span>
  </button>`;
}

const screen =
  () => html`<div class="screen submittal ${cfg.wired ? 'with-wired' : ''} ${S.markup ? 'with-tools' : ''} ${F.open ? 'finding' : ''} ${bars.acts === 'rows' ? 'two-rows' : ''}">
  ${topBar()}
  <div class="under-head">${bars.menu ? menu(offering()) : nothing}</div>
  <div class="find-bar" hidden></div>
  <div class="wired-bar" hidden></div>
  <div class="desk">
    <div class="viewer"><div class="sizer"><div class="pages"></div></div></div>
    ${statePlace}
    <div class="at top">${pill()}${chipsPlace}</div>
    ${cfg.wired ? wiredToggle() : nothing}
    <div class="at top-end eye-place"></div>
    ${cfg.can.markup ? tools(GM.on, pickColor) : nothing}
  </div>
  ${acts(offering())}
  ${sheetLayer}${toastPlace}
</div>`;

/** Brings counts, enabled buttons and everything else around the pages up to date. */
export function paintSide(): void {
  render(screen(), root);
}

/** Builds the screen in place of the page's spinner. Called once, when the configuration is known. */
export function buildUi(): void {
  root = document.querySelector('#app')!;
  root.replaceChildren();
  paintSide();
  const find = (selector: string) => root.querySelector<HTMLElement>(selector)!;
  Object.assign(ui, {
    viewer: find('.viewer'),
    sizer: find('.sizer'),
    pages: find('.pages'),
    find: find('.find-bar'),
    wired: find('.wired-bar'),
    eye: find('.eye-place'),
  });
  paintStatus();
  fitActs();
  // Until now its words may have been measured in another font.
  void document.fonts.ready.then(fitActs);
}

/** The action bar offers something else than before. */
export function renderActs(): void {
  if (S.markup && !actsOf(offering()).includes('markup')) setMarkup(false);
  fitActs();
  changedUnderFinger();
}

/** Gives the action bar the first of its looks in which every word is whole. */
export function fitActs(): void {
  const cut = ({ scrollWidth, clientWidth }: Element) => scrollWidth > clientWidth + 1;
  for (const look of ACTS_LOOKS) {
    bars.acts = look;
    paintSide();
    if (![...root.querySelectorAll('.acts, .acts .word')].some(cut)) return;
  }
}

const KNOWN: Record<string, [look: 'go' | 'stop', text?: string]> = {
  approved: ['go', 'Approved'],
  declined: ['stop', 'Declined'],
  denied: ['stop'],
  rejected: ['stop'],
};

/** Writes the submittal's status under its title. */
export function paintStatus(): void {
  const status = S.status.trim();
  const key = status.toLowerCase();
  const [look, text] = Object.hasOwn(KNOWN, key) ? KNOWN[key] : [''];
  const icon = look ? ic(look === 'go' ? 'check' : 'close', 13) : nothing;
  const chip = html`<span class="chip ${look}">${icon}${text ? t(text) : status}</span>`;
  writeSubtitle('status', status ? chip : null);
}

// What opens over the bars, and the top bar itself.

function show(change: Partial<typeof bars>): void {
  if (Object.entries(change).every(([name, value]) => bars[name as keyof typeof bars] === value)) return;
  Object.assign(bars, change);
  paintSide();
}

/** Opens or closes the overflow menu. */
export const openMenu = (): void => show({ menu: !bars.menu, colour: false });
export const closeMenu = (): void => show({ menu: false });

/** Opens or closes the colour pop-up. */
export const openColor = (): void => show({ colour: !bars.colour, menu: false });
export const closeColor = (): void => show({ colour: false });

/** Every press on the drawing closes what is open over the bars. */
export const closePopups = (): void => show({ menu: false, colour: false });

/** Shows or hides the top bar; the pill stands for a hidden one. */
export function setTop(on: boolean): void {
  show({ top: on, menu: false });
}
