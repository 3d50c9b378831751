// A small window about the open panel, over the drawing window. It closes when another panel or drawing is loaded.
import type { DocWindow, WindowOptions } from '../base/host.ts';
import { directionOf } from '../base/texts.ts';
import type { Frame } from './state.ts';

interface PanelWindowOptions extends Pick<WindowOptions, 'icon' | 'title' | 'footer' | 'onClose'> {
  /** Of the empty root in its body. */
  className: string;
  width: number;
  height: number;
  /** The most of the page's height that it may take. */
  heightShare?: number;
}

export function openPanelWindow(
  { host, panelWindows }: Pick<Frame, 'host' | 'panelWindows'>,
  { className, width, height, heightShare = 0.86, onClose, ...options }: PanelWindowOptions,
): { win: DocWindow; root: HTMLElement } {
  const win = host.docWindow({
    ...options,
    width: Math.min(width, Math.round(innerWidth * 0.96)),
    height: Math.min(height, Math.round(innerHeight * heightShare)),
    body: `<div class="pdr-small-win ${className}" dir="${directionOf(host)}"></div>`,
    onClose() {
      panelWindows.delete(win);
      onClose?.();
    },
  });
  panelWindows.add(win);
  return { win, root: win.body.querySelector('.pdr-small-win')! };
}

export function closePanelWindows({ panelWindows }: Pick<Frame, 'panelWindows'>): void {
  for (const win of panelWindows) win.close();
}
