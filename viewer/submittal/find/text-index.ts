import { getPdfPage } from '../pages/reading.ts';
import type { ViewerPage } from '../state.ts';
import { type FoldedText, findIndex } from './match.ts';
import type { Run } from './places.ts';

/** The text of a page, ready to be searched. */
export interface PageText {
  ix: FoldedText;
  items: Run[];
}

/** A page's texts live as long as the page: until another document is opened. */
const read = new WeakMap<ViewerPage, PageText>();

/** The text index of a page, built at the first search that comes to it. */
export async function textIndex(page: ViewerPage): Promise<PageText> {
  const known = read.get(page);
  if (known) return known;
  const pdf = await getPdfPage(page);
  const { items } = await pdf.getTextContent();
  // Line ends come as pieces with an empty text, and count; marked content has none at all.
  const pieces = items.flatMap((item) => ('str' in item ? item : []));
  const text = {
    ix: findIndex(pieces),
    items: pieces.map(({ str, transform, width, dir }) => ({
      len: str.length,
      tr: transform,
      w: width,
      rtl: dir === 'rtl',
    })),
  };
  read.set(page, text);
  return text;
}
