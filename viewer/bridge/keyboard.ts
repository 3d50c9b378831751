// Keeps the page, and the field that is typed in, above the on-screen keyboard.
import { takesText } from './typing.ts';

/** Time for the page to lay itself out above the keyboard before the box is brought into sight. */
const SETTLE_MS = 80;

/**
 * Works out how much of the page the on-screen keyboard covers and publishes it as `__varoKbPx`, `--kb`, `kbon`
 * and the event `varokb`. On Android the page keeps its full height when the keyboard opens.
 */
export function followKeyboard(win: Window): void {
  const root = win.document.documentElement;
  let told = 0;
  let seen = 0;

  function update(): void {
    const inset = Math.max(told, seen);
    win.__varoKbPx = inset;
    root.style.setProperty('--kb', `${inset}px`);
    root.classList.toggle('kbon', inset > 0);
    win.dispatchEvent(new CustomEvent('varokb', { detail: inset }));
    const box = win.document.activeElement;
    if (inset > 0 && box && takesText(box)) {
      win.setTimeout(() => box.scrollIntoView({ block: 'nearest', inline: 'nearest' }), SETTLE_MS);
    }
  }

  win.__varoKbPx = 0;
  win.__varoKb = (px) => {
    told = Math.max(0, Number(px) || 0);
    update();
  };

  const viewport = win.visualViewport;
  if (viewport) {
    const measure = () => {
      seen = Math.max(0, Math.round(win.innerHeight - viewport.height - viewport.offsetTop));
      update();
    };
    viewport.addEventListener('resize', measure);
    viewport.addEventListener('scroll', measure);
  }

  win.document.addEventListener('focusin', () => {
    if (told > 0 || seen > 0) update();
  });
}
