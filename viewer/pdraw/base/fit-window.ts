// Keeps a window that a host has just opened on the screen.
import type { DocWindow } from './host.ts';

const MARGIN = 4;

export function fitWin(win?: Pick<DocWindow, 'el'> | null): void {
  const el = win?.el;
  if (!el) return;
  const [screenW, screenH] = [document.documentElement.clientWidth || innerWidth, innerHeight];
  let box = el.getBoundingClientRect();
  // The app's windows are pinned to the screen's edges and follow its turns and its keyboard; a height would end that.
  const inSight = box.top >= 0 && box.bottom <= screenH + 1;
  if (inSight && box.left === 0 && Math.round(box.width) === screenW) return;
  if (box.height > screenH - 2 * MARGIN) {
    el.style.height = `${screenH - 2 * MARGIN}px`;
    box = el.getBoundingClientRect();
  }
  if (box.bottom > screenH - MARGIN) el.style.top = `${Math.max(MARGIN, screenH - box.height - MARGIN)}px`;
  if (box.right > screenW - MARGIN) el.style.left = `${Math.max(0, screenW - box.width - MARGIN)}px`;
  if (box.left < 0) el.style.left = '0';
}
