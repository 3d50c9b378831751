import { markChoice } from './dom.ts';
import type { ThemeName } from './themes.ts';

/** The only thing a calculator keeps: the theme chosen last, shared by the pages that store it. */
const KEY = 'clv-theme';

/** Puts a theme on the page and marks its dot. A name that is no theme shows the light colours, no dot marked. */
function apply(theme: string): void {
  document.documentElement.dataset.theme = theme;
  markChoice('themes', theme);
}

/** The stored theme; null when there is none or the browser keeps nothing for this page. */
function stored(): string | null {
  try {
    return localStorage.getItem(KEY);
  } catch {
    return null;
  }
}

/** Applies the theme chosen last. With nothing stored the page keeps the theme it was laid out in. */
export function applyStoredTheme(): void {
  const theme = stored();
  if (theme !== null) apply(theme);
}

/**
 * The page's `setTheme`. `redraw` draws the diagrams again from the page's last result, if it has one;
 * it runs at once or after `delay` ms.
 */
export function themeSetter({
  stores,
  redraw,
  delay,
}: {
  stores: boolean;
  redraw: () => void;
  delay?: number;
}) {
  return (theme: ThemeName): void => {
    apply(theme);
    if (stores) {
      try {
        localStorage.setItem(KEY, theme);
      } catch {
        // Private windows and some web views keep nothing: the theme then lasts as long as the page.
      }
    }
    if (delay === undefined) redraw();
    else setTimeout(redraw, delay);
  };
}
