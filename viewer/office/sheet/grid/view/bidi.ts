// Text of both directions. The canvas orders a text of one style by itself; a line of several styles is cut into
// phrases here, so that Arabic is drawn whole and from the right.

const ARABIC = '\\u0600-\\u06ff\\u0750-\\u077f\\u08a0-\\u08ff\\ufb50-\\ufdff\\ufe70-\\ufeff';
const LATIN = 'A-Za-z\\u00c0-\\u024f';

/** From a letter of one script to its last letter or digit before the next letter of the other. */
const phrase = (own: string, other: string) => new RegExp(`[${own}](?:[^${other}]*[${own}0-9])?`, 'g');
const lsBidi = phrase(ARABIC, LATIN);
const LATIN_PHRASE = phrase(`${LATIN}0-9`, ARABIC);

const RIGHT_TO_LEFT = new RegExp(`[\\u0590-\\u05ff\\u200f${ARABIC}]`);

/** By the first letter. */
export const isRightToLeft = (text: string): boolean =>
  RIGHT_TO_LEFT.test(text) && RIGHT_TO_LEFT.test(/[\p{L}\u200e\u200f]/u.exec(text)?.[0] ?? '');

export interface Phrase {
  from: number;
  to: number;
  rtl: boolean;
}

/** The phrases of a line whose own direction is `rtl`, from left to right. */
export function phrasesOf(line: string, rtl: boolean): Phrase[] {
  const phrases: Phrase[] = [];
  let from = 0;
  for (const { 0: found, index } of line.matchAll(rtl ? LATIN_PHRASE : lsBidi)) {
    phrases.push({ from, to: index, rtl }, { from: index, to: index + found.length, rtl: !rtl });
    from = index + found.length;
  }
  phrases.push({ from, to: line.length, rtl });
  return (rtl ? phrases.reverse() : phrases).filter(({ from, to }) => to > from);
}

const JOINED_PAIR = /^[ئبت-خس-هىي][آ-ي]$/;
const JOINER = '\u200d';

/** A part of a text, whose Arabic letters keep their joined forms where a word is cut. */
export function joinedSlice(text: string, from: number, to: number): string {
  const joiner = (at: number) => (at > 0 && JOINED_PAIR.test(text.slice(at - 1, at + 1)) ? JOINER : '');
  return joiner(from) + text.slice(from, to) + joiner(to);
}
