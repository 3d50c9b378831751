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

/** Keeps the gaps of all paragraphs below `parent`. */
export function keepGaps(parent: XmlElement, isRtl: (paragraph: XmlElement) => boolean, make: Make): void {
  function settleParagraph(paragraph: XmlElement): void {
    const texts: XmlElement[] = [];
    const ltrMark = RTL_LETTER.test(paragraph.textContent ?? '') ? LTR_MARK : '';
    settle(paragraph, texts, GAP + (isRtl(paragraph) ? RTL_MARK : ltrMark));
    for (const [i, text] of texts.entries()) {
      const blank = startsBlank(texts[i + 1]) ? / (?= |$)/g : / (?= )/g;
      const keep = (words: string) => words.replace(blank, '\u00a0');
      rewriteText(text, (words) => (isPreserved(text) ? keep(words) : words.replace(/\S.*\S/s, keep)));
    }
  }
  function settle(within: XmlElement, texts: XmlElement[], gap: string): void {
    for (const element of elementsOf(within)) {
      const { localName: name } = element;
      if (name === 'p') settleParagraph(element);
      else if (name === 't') texts.push(element);
      // Those of the paragraph's properties are stops.
      else if (within.localName === 'r' && /^p?tab$/.test(name)) {
        insert(make(`<w:t>${gap}</w:t>`), element, within);
        remove(element);
      } else settle(element, texts, gap);
    }
  }
  settle(parent, [], GAP);
}
