// Colours and font names, which files and other people's screens spell in several ways.
import { OED } from '../../base/components.ts';

const twoDigits = (number: string) => Number(number).toString(16).padStart(2, '0');

/** "FFRRGGBB", or an empty text for what is no colour. */
export function oedColorOut(colour: unknown): string {
  const text = String(colour ?? '').trim();
  const rgb = /^rgba?\s*\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)/i.exec(text);
  const hex = rgb
    ? `#${rgb.slice(1).map(twoDigits).join('')}`
    : text.replace(/^#(.)(.)(.)$/, '#$1$1$2$2$3$3');
  return /^#[0-9a-f]{6}$/i.test(hex) ? `FF${hex.slice(1).toUpperCase()}` : '';
}

/** "#rrggbb", or an empty text. */
export function oedNormHex(colour: unknown): string {
  const argb = oedColorOut(colour);
  return argb && `#${argb.slice(2).toLowerCase()}`;
}

/** The name of a cell's font; an empty text when it has none. */
export function oedFontName(font: string | number | null | undefined): string {
  const text = String(font ?? '');
  return /^\d+$/.test(text) ? (OED.fonts[Number(text)] ?? '') : text.replace(/["']/g, '');
}
