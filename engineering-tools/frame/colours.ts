// The colours a drawing is made with, read at the moment of drawing.
import { type ColourName, themeColour } from './themes.ts';

/** The current theme's value of a named colour. */
export function colour(name: ColourName): string {
  return themeColour(document.documentElement.dataset.theme ?? '', name);
}

/** Drawing colours under short names, for pages whose diagrams lie on `diagram-bg`. */
export function diagramPalette() {
  return {
    bg: colour('diagram-bg'),
    line: colour('primary'),
    text: colour('text'),
    border: colour('border'),
    grid: colour('chart-grid'),
    accent: colour('accent'),
    success: colour('success'),
    danger: colour('danger'),
    warn: colour('warning'),
    box: colour('card'),
    wire: colour('primary'),
  };
}

/** The smaller set, for pages whose diagrams lie on `result-bg`. */
export function smallPalette() {
  return {
    bg: colour('result-bg'),
    primary: colour('primary'),
    text: colour('text'),
    border: colour('border'),
    grid: colour('chart-grid'),
  };
}
