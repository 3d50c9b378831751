import { ui } from '../ui.ts';
import type { Hands } from './hands.ts';
import { onDown, onMove, onUp } from './pointers.ts';
import { ghostClicks } from './state.ts';
import { onTouchEnd, onTouchMove, onTouchStart } from './touches.ts';

/** Listens to fingers, pen and mouse on the reading area. Called once, when the screen has been built. */
export function bindGestures(hands: Hands): void {
  const { viewer } = ui;
  const cancel = (event: Event) => event.preventDefault();
  viewer.addEventListener('pointerdown', (event) => onDown(event, hands));
  viewer.addEventListener('pointermove', (event) => onMove(event, hands));
  for (const end of ['pointerup', 'pointercancel', 'lostpointercapture'] as const)
    viewer.addEventListener(end, (event) => onUp(event, hands));
  viewer.addEventListener('touchstart', onTouchStart, { passive: true });
  viewer.addEventListener('touchmove', onTouchMove, { passive: false });
  viewer.addEventListener('touchend', onTouchEnd, { passive: true });
  viewer.addEventListener('touchcancel', onTouchEnd, { passive: true });
  viewer.addEventListener('contextmenu', cancel);
  viewer.addEventListener('dragstart', cancel);
  ghostClicks.watch(viewer);
}

const block = (event: TouchEvent) => {
  if (event.cancelable) event.preventDefault();
};

/**
 * In markup mode every touch is for the tools and none scrolls by itself. Off again while reading: a blocking listener
 * would make each scroll wait for the page.
 */
export function setTouchBlock(on: boolean): void {
  const { viewer } = ui;
  viewer.classList.toggle('marking', on);
  for (const name of ['touchstart', 'touchend'] as const) {
    if (on) viewer.addEventListener(name, block, { passive: false });
    else viewer.removeEventListener(name, block);
  }
}
