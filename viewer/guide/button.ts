// The help button that shows a screen's guides again.
import { takeBack } from '../bridge/back.ts';
import { html, render } from '../kit/markup.ts';
import { guardOpening } from '../kit/second-taps.ts';
import { addLayer, type GuideTheme } from './layer.ts';
import { questionCard } from './question.ts';
import { shield } from './shield.ts';
import { t, texts } from './texts.ts';

const HOLD_MS = 550;
/** How far a finger may stray while it holds, in px across or down. */
const HOLD_SLOP = 10;

export interface ButtonHandlers {
  tap: () => void;
  hold: () => void;
}

/** The round ❓ button. It stands in the page until `remove` is called on it. */
export function makeButton({ tap, hold }: ButtonHandlers): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.className = 'vg-fab';
  button.textContent = '?';
  shield(button, (event) => event.type === 'contextmenu');
  onHold(button, hold);
  button.addEventListener('click', tap);
  document.body.append(button);
  return button;
}

/** Gives the button the runner's colours, words and side. */
export function dressButton(button: HTMLButtonElement, theme: GuideTheme): void {
  button.dataset.vgTheme = theme;
  button.dir = texts.language === 'ar' ? 'rtl' : 'ltr';
  button.ariaLabel = t('Show how the new features on this screen work');
  button.title = t('Show how the new features on this screen work — press and hold to hide this button');
}

function onHold(button: HTMLElement, hold: () => void): void {
  let timer = 0;
  let start: PointerEvent;
  const stop = () => clearTimeout(timer);

  button.addEventListener('pointerdown', (event) => {
    start = event;
    stop();
    timer = window.setTimeout(() => {
      swallowClick();
      navigator.vibrate?.(18);
      hold();
    }, HOLD_MS);
  });
  button.addEventListener('pointermove', ({ clientX, clientY }) => {
    const strayed = Math.max(Math.abs(clientX - start?.clientX), Math.abs(clientY - start?.clientY));
    if (strayed > HOLD_SLOP) stop();
  });
  for (const name of ['pointerup', 'pointercancel', 'pointerleave']) button.addEventListener(name, stop);
}

/** Takes away the click with which a long press ends: by then the question lies under the finger and would close. */
function swallowClick(): void {
  const over = new AbortController();
  const { signal } = over;
  addEventListener('click', (event) => event.stopImmediatePropagation(), {
    capture: true,
    once: true,
    signal,
  });
  for (const end of ['pointerup', 'pointercancel']) {
    addEventListener(end, () => setTimeout(() => over.abort(), 100), { capture: true, signal });
  }
}

/** Asks whether to hide the button on every screen; true for "Hide it". */
export function askToHide(theme: GuideTheme): Promise<boolean> {
  const layer = addLayer('vg-asking', theme);
  shield(layer);
  return new Promise((resolve) => {
    const answer = (hide: boolean) => {
      releaseBack();
      layer.remove();
      resolve(hide);
    };
    const releaseBack = takeBack(() => answer(false));
    const card = questionCard({
      title: t('Hide the ❓ button?'),
      text: t('The ❓ button shows how the new features work. Hide it on every screen?'),
      hint: `${t('It comes back by itself when a new feature is added for you.')} ${t('To show it again sooner: Settings → Appearance → Guide button (❓).')}`,
      answers: [
        {
          label: t('Keep it'),
          tip: t('Close this and keep the ❓ button'),
          look: 'plain',
          choose: () => answer(false),
        },
        {
          label: t('Hide it'),
          tip: t('Hide the ❓ button on every screen until a new feature is added for you'),
          look: 'primary',
          choose: () => answer(true),
        },
      ],
      beside: () => answer(false),
    });
    render(html`${card}`, layer);
    guardOpening(layer);
    layer.querySelector<HTMLElement>('.vg-primary')!.focus();
  });
}
