// Tracked changes, accepted. Content controls go in the same way: their content stays.
import { elementsOf, find, insert, remove, unwrap, type XmlElement, type XmlNode } from './tree.ts';

/** Deleted text, how something looked before a change, and what a control says of itself. */
const GONE =
  /^(del|moveFrom|(rPr|pPr|sectPr|tblPr|tblPrEx|tblGrid|trPr|tcPr|numbering)Change|(move|customXml)\w+Range(Start|End)|(sdt|sdtEnd|customXml|smartTag)Pr)$/;
const WRAPPER = /^(ins|moveTo|sdt|sdtContent|customXml|smartTag)$/;

/** Accepts the changes below `parent`, and notes the paragraphs whose end was deleted. */
function acceptBelow(parent: XmlElement, endless: Set<XmlNode>): void {
  // The outline of a drawn shape begins with a "moveTo" of its own.
  if (parent.localName === 'path') return;
  for (const element of elementsOf(parent)) {
    const { localName: name } = element;
    const end = name === 'p' && find(element, 'pPr', 'rPr');
    if (end && (find(end, 'del') || find(end, 'moveFrom'))) endless.add(element);
    const isDeleted =
      (name === 'tr' && find(element, 'trPr', 'del')) || (name === 'tc' && find(element, 'tcPr', 'cellDel'));
    if (isDeleted || GONE.test(name)) {
      remove(element);
      continue;
    }
    acceptBelow(element, endless);
    if (WRAPPER.test(name)) unwrap(element);
    else if (name === 'tbl' && !find(element, 'tr')) remove(element);
  }
}

export const isEmpty = (paragraph: XmlElement): boolean =>
  !find(paragraph, 'pPr', 'sectPr') &&
  elementsOf(paragraph).every(
    (part) =>
      /^(pPr|proofErr|bookmark\w+)$/.test(part.localName) ||
      (part.localName === 'r' && elementsOf(part).every(({ localName }) => localName === 'rPr')),
  );

/** A paragraph whose end was deleted goes on in the next one, and looks like it. */
function joinParagraphs(parent: XmlNode, endless: ReadonlySet<XmlNode>): void {
  let open: XmlElement[] = [];
  for (const element of elementsOf(parent)) {
    if (element.localName === 'tbl') {
      open.filter(isEmpty).forEach(remove);
      open = [];
    }
    if (element.localName !== 'p') continue;
    if (endless.has(element) && !find(element, 'pPr', 'sectPr')) {
      open.push(element);
      continue;
    }
    const start = elementsOf(element).find(({ localName }) => localName !== 'pPr') ?? null;
    for (const paragraph of open) {
      for (const part of elementsOf(paragraph)) if (part.localName !== 'pPr') insert(part, start, element);
      remove(paragraph);
    }
    open = [];
  }
}

export function acceptChanges(part: XmlElement): void {
  const endless = new Set<XmlNode>();
  acceptBelow(part, endless);
  for (const parent of new Set([...endless].map(({ parentNode }) => parentNode)))
    if (parent) joinParagraphs(parent, endless);
}
