// How a letter looks in the editor: in the fonts that the server prints it with, as wide as its template's body.
import type { LetterState } from '../state.ts';
import type { FontMenu } from '../word/edit/settings.ts';
import { LETTERLESS } from './directions.ts';

const LTR_TYPO = { latin: 1.15, arabic: 1.15 };

export const LETTER_FONTS: FontMenu = {
  'Times New Roman': 'serif',
  'Simplified Arabic': 'serif',
  'Traditional Arabic': 'serif',
  Arial: 'sans-serif',
  Calibri: 'sans-serif',
  Tahoma: 'sans-serif',
};

const SERIFS = ['Times New Roman', 'Simplified Arabic', 'Traditional Arabic'];

const liberation = (kind: string) =>
  ['Regular', 'Bold', 'Italic', 'BoldItalic'].map((face) => `Liberation${kind}-${face}`);

/** The files stand for regular, bold, italic and bold italic; a font without italics has two. */
const FACES = [
  { families: ['Arial', 'Calibri'], files: liberation('Sans'), range: '' },
  { families: ['Tahoma'], files: ['DejaVuSans', 'DejaVuSans-Bold'], range: '' },
  {
    families: SERIFS,
    files: liberation('Serif'),
    range: 'U+0000-05FF, U+0700-074F, U+0780-086F, U+0900-FB4F, U+FE00-FE6F, U+FF00-10FFFF',
  },
  {
    families: SERIFS,
    files: ['NotoNaskhArabic-Regular', 'NotoNaskhArabic-Bold'],
    range: 'U+0600-06FF, U+0750-077F, U+0870-08FF, U+FB50-FDFF, U+FE70-FEFF',
  },
];

const STYLES = [
  [400, 'normal'],
  [700, 'normal'],
  [400, 'italic'],
  [700, 'italic'],
];

export function ltrFontCss(): string {
  const rules = FACES.flatMap(({ families, files, range }) =>
    families.flatMap((family) =>
      STYLES.map(
        ([weight, slant], i) => `@font-face {
  font-family: "${family}"; font-weight: ${weight}; font-style: ${slant}; ${range && `unicode-range: ${range};`}
  src: url("${new URL(`vendor/fonts/${files[i % files.length]}.ttf`, location.href)}");
}`,
      ),
    ),
  );
  return rules.join('\n');
}

/** Size and margin of h1 to h6, in em. */
const HEADINGS = [
  [2, 0.67],
  [1.5, 0.83],
  [1.17, 1],
  [1, 1.33],
  [0.83, 1.67],
  [0.67, 2.33],
];

const TWIPS_PER_PX = 15;

/** The content's style when the editor holds the body alone. On a narrow screen the text runs across. */
export function ltrCss({ page, lang }: LetterState): string {
  const width = Math.round((page.w - page.left - page.right) / TWIPS_PER_PX);
  const size = lang === 'ar' ? `14pt/${LTR_TYPO.arabic}` : `12pt/${LTR_TYPO.latin}`;
  return `${ltrFontCss()}
html { background: #e3e6ea; }
body {
  box-sizing: content-box; width: ${width}px; min-height: ${Math.round(width * 0.9)}px; margin: 18px auto;
  padding: 28px 34px 60px; background: #fff; color: #000; box-shadow: 0 1px 6px rgb(0 0 0 / .25);
  font: ${size} "Times New Roman", serif; font-kerning: none;
}
p, div, li, dd, dt, address { margin-block: 0; }
[dir="auto"][${LETTERLESS}] { direction: inherit; }
ul, ol { margin: 0; padding-inline: 35.45pt 0; }
body blockquote { margin: 0 30pt; }
pre { margin: 0; font: 10pt/1.1328 "Courier New", monospace; white-space: pre-wrap; }
img { max-width: 100%; height: auto; }
table { border-collapse: collapse; }
body table td, body table th { padding: 1.4pt; vertical-align: middle; }
table[border]:not([border="0"]) > * > tr > * { border: .75pt solid #000; }
${HEADINGS.map(([em, margin], i) => `h${i + 1} { margin: ${margin}em 0; font: bold ${em}em/${LTR_TYPO.latin} "Times New Roman", serif; font-kerning: none; }`).join('\n')}
@media (max-width: ${width + 110}px) {
  html { background: #fff; }
  body { width: auto; min-height: 0; margin: 0; padding: 14px 12px 48px; box-shadow: none; }
  table { max-width: 100%; }
}`;
}
