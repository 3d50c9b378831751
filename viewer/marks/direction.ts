// Whether words are read from the right or from the left, and what keeps Latin words in order among Arabic ones.

/** Letters that are read from right to left, with the marks and signs among them; for a class of a pattern. */
export const RTL_LETTERS = '\\u0590-\\u065f\\u066a-\\u06ef\\u06fa-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc';

const FROM_RIGHT = new RegExp(`[${RTL_LETTERS}\\u200f]`);

export const hasRtlLetters = (text: string): boolean => FROM_RIGHT.test(text);

/** Whether a paragraph is read from right to left. Its first letter tells, as in a text field. */
export const isRtlText = (text: string): boolean =>
  hasRtlLetters(/[\p{L}\u200e\u200f]/u.exec(text)?.[0] ?? '');

/** An invisible letter that is read from left to right. */
const LRM = '\u200e';

const SIGN = '[-+−–=±~≈≤≥<>#⌀]';
const LETTER = `(?:(?![${RTL_LETTERS}])\\p{L})`;
const WORD = `${SIGN}*(?:${LETTER}|\\d)(?:[^\\s${RTL_LETTERS}]*(?:${LETTER}|[\\d%°²³+−-]))?`;
/** A unit, or another word without digits. */
const UNIT = `(?:[%°]|${LETTER}+[²³]?(?!${LETTER}|\\d))`;
/** 160 A, 800 × 1700, 13 → 14 */
const PIECES = new RegExp(`${WORD}(?:(?: *[×→–-] *(?=\\d)| +(?=${UNIT}))(?:${WORD}|[%°]${LETTER}?))*`, 'gu');
/**
 * A number alone keeps its order by itself, also as "1-" before a point of a list; numbers that are listed follow each
 * other as the words do.
 */
const PLAIN = /^\d+(?:[.,:/]\d+)*[+−-]?$/;

/**
 * A text as it is painted: among Arabic words its tags, sizes and chains of numbers become pieces that run from left to
 * right, by invisible signs. Else -K1 would show as K1-, and 800×1700 as 1700×800. A line needs to know its paragraph.
 */
export const withLtrPieces = (text: string, paragraph = text): string =>
  hasRtlLetters(paragraph)
    ? text.replace(PIECES, (piece) => (PLAIN.test(piece) ? piece : LRM + piece + LRM))
    : text;

/** Arabic digits on both sides would turn an arrow round: it has to point from the old number to the new one. */
export const withLtrArrows = (text: string): string =>
  /[\u0590-\u08ff]/.test(text) ? text.replaceAll('→', `${LRM}→${LRM}`) : text;
