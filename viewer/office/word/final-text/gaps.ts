// Gaps between words, which HTML closes: tabs, and blanks that stand together.
import { attribute, elementsOf, insert, type Make, remove, rewriteText, type XmlElement } from './tree.ts';

const GAP = '\u2003\u2003\u2003';
/** In a right-to-left paragraph it keeps columns of numbers and Latin words from turning round. */
export const RTL_MARK = '\u200f';
/** The same for Arabic and Hebrew columns in any other paragraph. */
const LTR_MARK = '\u200e';
export const RTL_LETTER = /[\u05d0-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

/** Else the blanks at its ends are none of the text. */
const isPreserved = (text: XmlElement): boolean => attribute(text, 'space') === 'preserve';

const startsBlank = (text: XmlElement | undefined): boolean =>
  !!text && isPreserved(text) && !!text.textContent?.startsWith(' ');

/** What a line shows beside its tabs. Blanks on both sides of a picture do not stand together. */
const PIECE = /^(t|drawing|pict|object|AlternateContent|footnoteRef|endnoteRef)$/;

/** The program itself writes a tab behind a note's number: kept, it would become one gap more at each save. */
const isNumber = (piece: XmlElement | undefined): boolean =>
  /^(foot|end)noteRef$/.test(piece?.localName ?? '');

/** Keeps the gaps of all paragraphs below `parent`. */
export function keepGaps(parent: XmlElement, isRtl: (paragraph: XmlElement) => boolean, make: Make): void {
  function settleParagraph(paragraph: XmlElement): void {
    const pieces: XmlElement[] = [];
    const ltrMark = RTL_LETTER.test(paragraph.textContent ?? '') ? LTR_MARK : '';
    settle(paragraph, pieces, GAP + (isRtl(paragraph) ? RTL_MARK : ltrMark));
    for (const [i, text] of pieces.entries()) {
      if (text.localName !== 't') continue;
      const blank = startsBlank(pieces[i + 1]) ? / (?= |$)/g : / (?= )/g;
      const keep = (words: string) => words.replace(blank, '\u00a0');
      rewriteText(text, (words) => (isPreserved(text) ? keep(words) : words.replace(/\S.*\S/s, keep)));
    }
  }
  function settle(within: XmlElement, pieces: XmlElement[], gap: string): void {
    for (const element of elementsOf(within)) {
      const { localName: name } = element;
      // Those of the paragraph's properties are stops.
      const isTab = within.localName === 'r' && /^p?tab$/.test(name);
      if (isTab && !isNumber(pieces.at(-1))) {
        insert(make(`<w:t>${gap}</w:t>`), element, within);
        remove(element);
      }
      if (isTab || PIECE.test(name)) pieces.push(element);
      if (name === 'p') settleParagraph(element);
      else settle(element, pieces, gap);
    }
  }
  settle(parent, [], GAP);
}
