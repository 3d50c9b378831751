// A workbook's colours as plain RGB: given directly, as a tinted colour of the theme, or by a number of the old palette.
import { attr, child, children, descendants, type Element, numberAttr } from './xml.ts';

/** The standard's default palette, then the system's text and background. */
const OED_INDEXED: readonly string[] = `
  000000 FFFFFF FF0000 00FF00 0000FF FFFF00 FF00FF 00FFFF 000000 FFFFFF FF0000 00FF00 0000FF FFFF00 FF00FF 00FFFF
  800000 008000 000080 808000 800080 008080 C0C0C0 808080 9999FF 993366 FFFFCC CCFFFF 660066 FF8080 0066CC CCCCFF
  000080 FF00FF FFFF00 00FFFF 800080 800000 008080 0000FF 00CCFF CCFFFF CCFFCC FFFF99 99CCFF FF99CC CC99FF FFCC99
  3366FF 33CCCC 99CC00 FFCC00 FF9900 FF6600 666699 969696 003366 339966 003300 333300 993300 993366 333399 333333
  000000 FFFFFF`
  .trim()
  .split(/\s+/);

/** In the order that cells count them by, which is not the theme part's own. */
const THEME_NAMES = 'lt1 dk1 lt2 dk2 accent1 accent2 accent3 accent4 accent5 accent6 hlink folHlink'.split(
  ' ',
);

const OED_THEME_DEF: readonly string[] =
  'FFFFFF 000000 E7E6E6 44546A 4472C4 ED7D31 A5A5A5 FFC000 5B9BD5 70AD47 0563C1 954F72'.split(' ');

const PALETTE_SIZE = 64;

/** The colours that a workbook names by number, as six upper-case hex digits. */
export interface Theme {
  scheme: readonly string[];
  indexed: readonly string[];
}

const rgbOf = (text: string) => /^#?(?:[0-9a-f]{2})?([0-9a-f]{6})$/i.exec(text)?.[1].toUpperCase();

/** From the roots of the theme and styles parts; the defaults for what they lack. */
export function oedTheme(theme?: Element, styles?: Element): Theme {
  const [scheme] = descendants(theme, 'clrScheme');
  const palette = children(child(child(styles, 'colors'), 'indexedColors'), 'rgbColor').slice(
    0,
    PALETTE_SIZE,
  );
  const themeColour = (name: string) => {
    const entry = child(scheme, name);
    return rgbOf(attr(child(entry, 'srgbClr'), 'val') || attr(child(entry, 'sysClr'), 'lastClr'));
  };
  return {
    scheme: THEME_NAMES.map((name, i) => themeColour(name) ?? OED_THEME_DEF[i]),
    indexed: OED_INDEXED.map((usual, i) => rgbOf(attr(palette[i], 'rgb')) ?? usual),
  };
}

function hslOf(hex: string): [hue: number, saturation: number, lightness: number] {
  const [r, g, b] = [0, 2, 4].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255);
  const [max, min] = [Math.max(r, g, b), Math.min(r, g, b)];
  const [l, d] = [(max + min) / 2, max - min];
  if (d === 0) return [0, 0, l];
  const s = l > 0.5 ? d / (2 - max - min) : d / (max + min);
  if (max === r) return [((g - b) / d + (g < b ? 6 : 0)) / 6, s, l];
  return [(max === g ? (b - r) / d + 2 : (r - g) / d + 4) / 6, s, l];
}

function channel(p: number, q: number, hue: number): number {
  const x = hue < 0 ? hue + 1 : hue > 1 ? hue - 1 : hue;
  if (x < 1 / 6) return p + (q - p) * 6 * x;
  if (x < 1 / 2) return q;
  return x < 2 / 3 ? p + (q - p) * (2 / 3 - x) * 6 : p;
}

/** Darker for a tint from −1 to 0, lighter from 0 to 1. */
function oedTint(hex: string, tint = 0): string {
  if (!tint) return hex;
  const [h, s, before] = hslOf(hex);
  const l = tint < 0 ? before * (1 + tint) : before * (1 - tint) + tint;
  const q = l < 0.5 ? l * (1 + s) : l + s - l * s;
  return [h + 1 / 3, h, h - 1 / 3]
    .map((hue) => Math.round(Math.min(1, Math.max(0, channel(2 * l - q, q, hue))) * 255))
    .map((value) => value.toString(16).padStart(2, '0').toUpperCase())
    .join('');
}

/** A colour element as "#rrggbb"; empty for none or automatic. */
export function oedColorIn(colour: Element | undefined, theme: Theme): string {
  const ofTheme = theme.scheme[numberAttr(colour, 'theme') ?? -1];
  const hex =
    rgbOf(attr(colour, 'rgb')) ??
    (ofTheme && oedTint(ofTheme, numberAttr(colour, 'tint'))) ??
    theme.indexed[numberAttr(colour, 'indexed') ?? -1];
  return hex ? `#${hex.toLowerCase()}` : '';
}
