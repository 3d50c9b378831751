// What a page's content leaves unbalanced. It should close all that it opens and restore no state that it did not save.
// Where it does not, whatever is drawn after it lands somewhere else, or is hidden, or is never reached.
import { isSpace, Tokens } from './syntax.ts';

export interface Imbalance {
  /** Offsets of the `Q` operators that have no state to restore. Some readers stop drawing at the first. */
  surplus: number[];
  /** The operators and brackets that close what is still open at the end. */
  closing: string;
  /** Readers may count differently: the end of an inline picture is a guess, and so are operators run together. */
  guessed: boolean;
}

/** Each opening token with its closing one, in the order of closing. */
const PAIRS = [
  [['['], ']'],
  [['<<'], '>>'],
  [['BT'], 'ET'],
  [['BMC', 'BDC'], 'EMC'],
  [['BX'], 'EX'],
  [['q'], 'Q'],
] as const;

const CLOSED_BY = new Map<string, string>(
  PAIRS.flatMap(([openings, closing]) => openings.map((opening) => [opening, closing])),
);

export function imbalanceOf(content: Uint8Array): Imbalance {
  const tokens = new Tokens(content);
  const open = new Map<string, number>(PAIRS.map(([, closing]) => [closing, 0]));
  const surplus: number[] = [];
  let guessed = false;
  for (let token = tokens.next(); token; token = tokens.next()) {
    const closing = CLOSED_BY.get(token);
    if (closing) open.set(closing, closing === 'ET' ? 1 : open.get(closing)! + 1);
    else if (open.get(token)) open.set(token, open.get(token)! - 1);
    else if (token === 'Q') surplus.push(tokens.at - 1);
    else if (token === 'BI') {
      guessed = true;
      skipInlinePicture(tokens);
    } else if (token.length > 1 && /^[a-z*]*q[a-z*]*$/i.test(token)) guessed = true;
  }
  const closing = [...open].flatMap(([token, count]) => Array<string>(count).fill(token));
  return { surplus, closing: [tokens.unclosed, ...closing].join(' ').trim(), guessed };
}

/** The picture's data tells no length. It ends at the first `EI` that is followed by text, not by more bytes. */
function skipInlinePicture(tokens: Tokens): void {
  const { bytes } = tokens;
  let isText = false;
  for (let token = tokens.next(); token && token !== 'ID'; token = tokens.next())
    isText ||= token === '/A85' || token === '/ASCII85Decode';
  // Data that is written as text has an end mark, and any of its lines may end in "EI".
  if (isText) tokens.at = tokens.find('~>');
  const endsAt = (at: number) =>
    at + 2 >= bytes.length || (isSpace(bytes[at + 2]) && /^[\0\s -~]*$/.test(tokens.text(at + 2, at + 12)));
  let at = tokens.find('EI');
  while (!endsAt(at)) at = tokens.find('EI', at + 1);
  tokens.at = at + 2;
}
