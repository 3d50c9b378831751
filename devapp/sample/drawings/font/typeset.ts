import { readFileSync } from 'node:fs';
import { StandardFontEmbedder, StandardFonts } from '@cantoo/pdf-lib';
import { isArabic, shapes } from './arabic.ts';
import { readFace } from './truetype.ts';

/** A stretch of text in one font, written from left to right. */
export type Run =
  | { font: 'plain' | 'bold'; x: number; width: number; codes: number[] }
  | { font: 'arabic'; x: number; width: number; glyphs: { glyph: number; text: string }[] };

/** Where the runs of a text stand, in thousandths of the text size, in reading order. */
export interface Line {
  runs: Run[];
  width: number;
}

export const arabicFace = readFace(readFileSync(new URL('./NotoSansArabic-Drawings.ttf', import.meta.url)));

/** Signs that the PDF's own fonts have outside Latin-1. */
const EXTRA: Record<string, number> = {
  '€': 0x80,
  '…': 0x85,
  '‘': 0x91,
  '’': 0x92,
  '“': 0x93,
  '”': 0x94,
  '•': 0x95,
  '–': 0x96,
  '—': 0x97,
  '™': 0x99,
};

const codeOf = (char: string): number | undefined => {
  const code = char.charCodeAt(0);
  return (code >= 0x20 && code < 0x7f) || (code >= 0xa0 && code < 0x100) ? code : EXTRA[char];
};

const WIDTHS = Object.fromEntries(
  (['plain', 'bold'] as const).map((font) => {
    const name = font === 'bold' ? StandardFonts.HelveticaBold : StandardFonts.Helvetica;
    const face = StandardFontEmbedder.for(name as unknown as Parameters<typeof StandardFontEmbedder.for>[0]);
    const widths = new Uint16Array(256);
    const chars = Array.from({ length: 256 }, (_, i) => String.fromCharCode(i)).concat(Object.keys(EXTRA));
    for (const char of chars) {
      const code = codeOf(char);
      if (code) widths[code] = Math.round(face.widthOfTextAtSize(char, 1000));
    }
    return [font, widths];
  }),
) as Record<'plain' | 'bold', Uint16Array>;

/** Lays a text out. Letters that no font has keep their place as a blank box and can still be found. */
export function typeset(text: string, bold = false): Line {
  const font = bold ? 'bold' : 'plain';
  const parts = split(text);
  const runs = parts.map(({ text, arabic }): Run => {
    if (!arabic) {
      const codes = Array.from(text, (char) => codeOf(char)!);
      return { font, x: 0, width: codes.reduce((sum, code) => sum + WIDTHS[font][code]!, 0), codes };
    }
    const glyphs = shapes(text).map((s) => ({ glyph: arabicFace.glyph(s.code), text: s.text }));
    return {
      font: 'arabic',
      x: 0,
      width: glyphs.reduce((sum, g) => sum + arabicFace.width(g.glyph), 0),
      glyphs,
    };
  });
  let x = 0;
  for (const run of isArabic(text) ? [...runs].reverse() : runs) {
    run.x = x;
    x += run.width;
  }
  return { runs, width: x };
}

/** Cuts a text where it changes between the PDF's own fonts and the embedded one. */
function split(text: string): { text: string; arabic: boolean }[] {
  const parts: { text: string; arabic: boolean }[] = [];
  const chars = [...text];
  const mixed = isArabic(text);
  chars.forEach((char, i) => {
    const either = mixed && !WORD.test(char) && arabicFace.glyph(char.codePointAt(0)!) > 0;
    const arabic = codeOf(char) === undefined || (either && !insideLatin(chars, i));
    const last = parts.at(-1);
    if (last?.arabic === arabic) last.text += char;
    else parts.push({ text: char, arabic });
  });
  return parts;
}

const WORD = /[\p{L}\p{N}]/u;

/** In an Arabic text, blanks and signs run with it unless Latin letters stand on both sides. A tag keeps its hyphen. */
function insideLatin(chars: readonly string[], i: number): boolean {
  const latin = (step: 1 | -1) => {
    let k = i + step;
    while (k >= 0 && k < chars.length && !WORD.test(chars[k]!)) k += step;
    return chars[k] !== undefined && !isArabic(chars[k]!);
  };
  return latin(1) && (latin(-1) || (chars[i] === '-' && WORD.test(chars[i + 1] ?? '')));
}
