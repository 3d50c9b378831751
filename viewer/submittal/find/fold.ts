// Folding makes texts equal that people read as the same: case, accents, letter forms, vowel marks, digits.

/** Marks that belong to the letter before them, the stretching stroke of Arabic, and signs that show nothing. */
const DROPPED =
  /[\u0300-\u036f\u1ab0-\u1aff\u1dc0-\u1dff\u20d0-\u20ff\ufe20-\ufe2f\u0610-\u061a\u064b-\u065f\u0670\u06d6-\u06dc\u06df-\u06e8\u06ea-\u06ed\u0640\u200b-\u200f\u202a-\u202e\u2066-\u2069\u061c\ufeff\u00ad]/;

/** Arabic letters that are written for one another. */
const SAME: Record<string, string> = {
  '\u0622': '\u0627', // alef with madda, hamza or wasla: alef
  '\u0623': '\u0627',
  '\u0625': '\u0627',
  '\u0671': '\u0627',
  '\u0672': '\u0627',
  '\u0673': '\u0627',
  '\u0649': '\u064a', // alef maksura and Farsi yeh: yeh
  '\u06cc': '\u064a',
  '\u0629': '\u0647', // teh marbuta: heh
};

function foldUnit(unit: string): string {
  if (DROPPED.test(unit)) return '';
  if (/\s/.test(unit)) return ' ';
  const code = unit.charCodeAt(0);
  if (code >= 0x660 && code <= 0x669) return String(code - 0x660);
  if (code >= 0x6f0 && code <= 0x6f9) return String(code - 0x6f0);
  return SAME[unit] ?? unit;
}

const known = new Map<string, string>();

/** One source character (a code point) as find compares it: none, one or more characters. */
export function foldChar(char: string): string {
  if (char < '\u0080') return char <= '\r' && char >= '\t' ? ' ' : char.toLowerCase();
  let folded = known.get(char);
  if (folded === undefined) {
    // Taken apart, a ligature is its letters and an accented letter a letter and its mark.
    folded = char.normalize('NFKD').toLowerCase().split('').map(foldUnit).join('');
    known.set(char, folded);
  }
  return folded;
}

/** A whole text as find compares it. */
export const foldStr = (text: string): string => Array.from(text, foldChar).join('');
