// Makes a formula as a person typed it into one that a file may hold.
import { parse, tokenize } from '@borgar/fx/xlsx';
import { piecesOf } from './references.ts';

/** Arabic and Persian digits, and the Arabic decimal, thousands and percent signs, as their Western forms. */
export const westernDigits = (text: string): string =>
  text
    .replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 15))
    .replace(/[٫٬٪]/g, (sign) => '.,%'['٫٬٪'.indexOf(sign)]);

/** Texts, quoted sheet names, table columns and arrays, which stay as typed. */
const LITERAL = /("[^"]*"|'[^']*'|\[[^\]]*\]|\{[^}]*\})/;

const SIGNS: Record<string, string> = { '،': ',', '؛': ',', ';': ',', '×': '*', '÷': '/', '−': '-' };

/** A phone's keyboard curls quote marks, and the Arabic one has its own digits and commas. */
function plainSigns(typed: string): string {
  const straight = typed.includes('"') ? typed : typed.replace(/[“”]/g, '"');
  const plain = (part: string) =>
    part
      // A sheet's or a defined name in Arabic letters keeps its digits.
      .replace(/[ء-ي][ء-ي٠-٩\w]*|[^ء-ي]+/g, (word) => (/^[ء-ي]/.test(word) ? word : westernDigits(word)))
      .replace(/[،؛;×÷−]/g, (sign) => SIGNS[sign])
      .replace(/[‘’]/g, "'");
  return straight
    .split(LITERAL)
    .map((part, i) => (i % 2 ? part : plain(part)))
    .join('');
}

function withCapitals(formula: string): string {
  let text = formula;
  for (const { kind, body, end } of piecesOf(formula)) {
    const word = formula.slice(body, end);
    if ((kind === 'range' || kind === 'function') && /^[A-Za-z$\d][\w$:.]*$/.test(word))
      text = text.slice(0, body) + word.toUpperCase() + text.slice(end);
  }
  return text;
}

/** With capitals and its last brackets closed. Null when it is no formula: a file that held it would not open. */
export function tidyFormula(typed: string): string | null {
  const text = plainSigns(typed.trim());
  let open = 0;
  for (const { value } of tokenize(text)) open += value === '(' ? 1 : value === ')' ? -1 : 0;
  const formula = withCapitals(text) + ')'.repeat(Math.max(open, 0));
  try {
    // The parser does not know a sheet's name before #REF!, which deleting lines leaves behind.
    parse(tokenize(formula.replaceAll('!#REF!', '!A1')));
    return formula;
  } catch {
    return null;
  }
}
