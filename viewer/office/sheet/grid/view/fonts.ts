// The fonts of cells: what stands in for one that the device lacks, and how wide a text is in it.
import type { TextRun } from '../../../../codoc/grid.ts';
import { clamp } from '../../../../kit/geometry.ts';
import { oedFontName } from '../../model/style.ts';

export type Measure = (font: string, text: string) => number;

export interface Font {
  /** For CSS and for a canvas, at 100 %. */
  css: string;
  /** The size that the cell asks for, in pixels. */
  size: number;
  width(text: string): number;
}

const ARABIC = '"IBM Plex Sans Arabic"';
const SANS = `${ARABIC}, Arial, "Liberation Sans", sans-serif`;
const SERIF = `"Times New Roman", "Liberation Serif", ${ARABIC}, serif`;
const MONO = `"Courier New", "Liberation Mono", ${ARABIC}, monospace`;

/**
 * The width of a digit, in em. Columns are sized to the author's font, so a wider stand-in is drawn smaller: else
 * numbers that fit on the desk would be "###" on the phone.
 */
const DIGIT_WIDTHS: [name: RegExp, em: number][] = [
  [/narrow|condensed/i, 0.48],
  [/calibri|carlito/i, 0.507],
  [/times|arabic|garamond/i, 0.5],
  [/segoe|aptos|tahoma/i, 0.54],
  [/verdana|courier|georgia/i, 0.64],
  [/./, 0.56],
];
const MOST_WIDTHS = 20_000;

function familyOf(name: string): string {
  const own = `"${name.replace(/[\\\p{Cc}]/gu, '')}"`;
  if (/calibri/i.test(name)) return `${own}, Carlito, ${SANS}`;
  if (/courier|consol|mono/i.test(name)) return `${own}, ${MONO}`;
  const hasSerifs = /times|cambria|georgia|garamond|antiqua|bookman|palatino|(^|[^s][ -])serif/i.test(name);
  return `${own}, ${hasSerifs ? SERIF : SANS}`;
}

export class Fonts {
  private readonly fonts = new Map<string, Font>();

  constructor(private readonly measure: Measure) {}

  of({ ff, fs, bl, it }: Omit<TextRun, 'v'>): Font {
    const key = `${ff}|${fs}|${bl}|${it}`;
    let font = this.fonts.get(key);
    if (!font) {
      const shape = `${Number(it) ? 'italic ' : ''}${Number(bl) ? 'bold ' : ''}`;
      font = this.create(oedFontName(ff) || 'Calibri', (clamp(Number(fs) || 11, 1, 409) * 4) / 3, shape);
      this.fonts.set(key, font);
    }
    return font;
  }

  private create(name: string, size: number, shape: string): Font {
    const family = familyOf(name);
    const digit = DIGIT_WIDTHS.find(([names]) => names.test(name))?.[1] ?? 1;
    const shrink = clamp((digit * 100) / this.measure(`100px ${family}`, '0'), 0.8, 1);
    const css = `${shape}${(size * shrink).toFixed(2)}px ${family}`;
    const widths = new Map<string, number>();
    const width = (text: string) => {
      let known = widths.get(text);
      if (known === undefined) {
        if (widths.size >= MOST_WIDTHS) widths.clear();
        known = this.measure(css, text);
        widths.set(text, known);
      }
      return known;
    };
    return { css, size, width };
  }
}

export function canvasMeasure(): Measure {
  const context = document.createElement('canvas').getContext('2d')!;
  let current = '';
  return (font, text) => {
    if (font !== current) context.font = current = font;
    return context.measureText(text).width;
  };
}
