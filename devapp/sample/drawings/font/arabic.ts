/**
 * Arabic letters change their shape with their neighbours. Programs that draw text do this themselves; a PDF
 * needs the finished shapes, from left to right.
 */

/** Letters from U+0621 on, each with its first shape and how many it has: alone, end (, start, middle). */
const LETTERS = new Map<number, readonly [first: number, shapes: number]>();
{
  const two = new Set([...'آأؤإاةدذرزوى'].map((c) => c.charCodeAt(0)));
  let shape = 0xfe80;
  for (let code = 0x621; code <= 0x64a; code++) {
    if (code > 0x63a && code < 0x641) continue;
    const shapes = code === 0x621 ? 1 : two.has(code) ? 2 : 4;
    LETTERS.set(code, [shape, shapes]);
    shape += shapes;
  }
}

const LAM = 0x644;
/** Lam and one of these alefs become one shape. */
const LAM_ALEF: Record<number, number> = { 1570: 0xfef5, 1571: 0xfef7, 1573: 0xfef9, 1575: 0xfefb };

export interface Shape {
  /** The code point of the finished shape. */
  code: number;
  /** The letters it stands for, the left one first: readers turn the whole text round. */
  text: string;
}

export const isArabic = (char: string) => /[\u0600-\u06ff]/.test(char);

/** The shapes of an Arabic text, the leftmost first. */
export function shapes(text: string): Shape[] {
  const out: Shape[] = [];
  const codes = [...text].map((c) => c.codePointAt(0)!);
  const joinsOn = (code: number | undefined) => (code ? (LETTERS.get(code)?.[1] ?? 0) === 4 : false);
  const joinsBack = (code: number | undefined) => (code ? (LETTERS.get(code)?.[1] ?? 0) > 1 : false);
  for (let i = 0; i < codes.length; i++) {
    const code = codes[i]!;
    const letter = LETTERS.get(code);
    if (!letter) {
      out.unshift({ code, text: String.fromCodePoint(code) });
      continue;
    }
    const before = joinsOn(codes[i - 1]) && letter[1] > 1;
    const pair = code === LAM ? LAM_ALEF[codes[i + 1]!] : undefined;
    if (pair) {
      out.unshift({ code: pair + Number(before), text: String.fromCodePoint(codes[++i]!, code) });
      continue;
    }
    const after = letter[1] === 4 && joinsBack(codes[i + 1]);
    out.unshift({ code: letter[0] + Number(before) + 2 * Number(after), text: String.fromCodePoint(code) });
  }
  return out;
}
