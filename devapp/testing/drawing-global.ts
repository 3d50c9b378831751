// Lets tests and measurements reach the drawing window's state, as the page's global `drawing`.
import type { ShellState } from '../../viewer/pdraw/window/state.ts';

declare global {
  /** In a page opened by `openDrawingPage`: the window's state, as in `page.evaluate(() => drawing.moves)`. */
  var drawing: ShellState;
}

/** Runs in the page before its own scripts. */
export function watchOpening(extra: object) {
  // The blank page that follows the last window's closing has no storage.
  if (location.protocol === 'about:') return;
  localStorage.setItem('pdh-hint', '1');
  Object.defineProperty(window, 'VaroPanelDraw', {
    configurable: true,
    set(PD) {
      Object.defineProperty(window, 'VaroPanelDraw', { value: PD });
      const { open } = PD;
      PD.open = (host: object, options: object) => {
        const opened = open(host, { ...options, ...extra });
        window.drawing = opened.state;
        return opened;
      };
    },
  });
}
