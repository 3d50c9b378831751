// The copy of the DOCX that is drawn: with its final text, and with right-to-left tables rewritten for a renderer that
// knows only physical sides.
import type JSZip from 'jszip';
import { toFinalText, type Xml } from '../final-text/document.ts';

/** WordprocessingML. Elements are matched by it, whatever prefix a file uses. */
const FVD_W = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';

type Sides = ReadonlyMap<string, string>;
const sides = (names: Record<string, string>): Sides => new Map(Object.entries(names));

/** Borders and alignment of a right-to-left table. */
const FVD_SWAP = sides({ left: 'right', right: 'left', start: 'end', end: 'start' });
/** Cell margins of a right-to-left table, and of any other. */
const FVD_MAR_RTL = sides({ left: 'right', right: 'left', start: 'right', end: 'left' });
const FVD_MAR_LTR = sides({ start: 'left', end: 'right' });

const REPAIRED_PART = /^word\/(document|styles|header\d*|footer\d*)\.xml$/i;
const MARGIN_TAG = /<(\/?)(?:[\w.-]+:)?(tblCellMar|tcMar|start|end)(?=[\s/>])/g;

function fvdWKids(parent: Element, name?: string): Element[] {
  return [...parent.children].filter(
    (kid) => kid.namespaceURI === FVD_W && (!name || kid.localName === name),
  );
}

function valueAttribute(element: Element): Attr | null {
  const namespaced = element.getAttributeNodeNS(FVD_W, 'val');
  return namespaced?.value ? namespaced : element.getAttributeNode('w:val');
}

const fvdWOn = (property?: Element) =>
  !!property && !/^(0|false|off)$/i.test(valueAttribute(property)?.value ?? '');

const elementLike = (model: Element, name: string) =>
  model.ownerDocument.createElementNS(FVD_W, model.prefix ? `${model.prefix}:${name}` : name);

/** Renames the side elements of a box; answers how many. */
function fvdWSides(box: Element, map: Sides): number {
  const found = fvdWKids(box).filter((side) => map.has(side.localName));
  for (const old of found) {
    const side = elementLike(old, map.get(old.localName)!);
    for (const { namespaceURI, name, value } of old.attributes)
      side.setAttributeNS(namespaceURI, name, value);
    side.append(...old.childNodes);
    old.replaceWith(side);
  }
  return found.length;
}

function repairBoxes(properties: Element, borders: string, margins: string, rtl: boolean): number {
  let n = 0;
  if (rtl) for (const box of fvdWKids(properties, borders)) n += fvdWSides(box, FVD_SWAP);
  for (const box of fvdWKids(properties, margins)) n += fvdWSides(box, rtl ? FVD_MAR_RTL : FVD_MAR_LTR);
  return n;
}

/** Repairs the properties of a table or a table style; `n` counts the changes. */
function fvdWTblPr(tblPr: Element): { n: number; rtl: boolean } {
  const rtl = fvdWOn(fvdWKids(tblPr, 'bidiVisual')[0]);
  let n = repairBoxes(tblPr, 'tblBorders', 'tblCellMar', rtl);
  if (!rtl) return { n, rtl };
  if (fvdWKids(tblPr, 'bidi').length === 0) {
    tblPr.prepend(elementLike(tblPr, 'bidi'));
    n++;
  }
  // Without an alignment such a table stands at its start, the right. The renderer would leave it at the left.
  if (fvdWKids(tblPr, 'jc').length === 0 && tblPr.parentElement?.localName === 'tbl')
    tblPr.appendChild(elementLike(tblPr, 'jc')).setAttributeNS(FVD_W, 'w:val', 'left');
  for (const alignment of fvdWKids(tblPr, 'jc').map(valueAttribute)) {
    if (!alignment || !FVD_SWAP.has(alignment.value)) continue;
    alignment.value = FVD_SWAP.get(alignment.value)!;
    n++;
  }
  return { n, rtl };
}

/** A table's cells, without those of the tables inside them. */
const ownCells = (parent: Element): Element[] =>
  [...parent.children].flatMap((kid) => {
    const name = kid.namespaceURI === FVD_W ? kid.localName : '';
    if (name === 'tbl') return [];
    return name === 'tc' ? [kid] : ownCells(kid);
  });

/** A cell-margin element holds a `start` or an `end`. One pass, since the text may be huge. */
function hasLogicalMargin(text: string): boolean {
  let inside = false;
  for (const [, closing, name] of text.matchAll(MARGIN_TAG)) {
    if (name.endsWith('Mar')) inside = !closing;
    else if (inside) return true;
  }
  return false;
}

const browserXml: Xml<Element> = {
  parse(text) {
    const part = new DOMParser().parseFromString(text.replace(/^\ufeff/, ''), 'application/xml');
    return part.querySelector('parsererror') ? null : part.documentElement;
  },
  print: (root) => new XMLSerializer().serializeToString(root),
};

/** The repaired text of one part, or '' when it stays as it is. */
function fvdBidiXml(text: string): string {
  if (!text.includes('bidiVisual') && !hasLogicalMargin(text)) return '';
  const part = browserXml.parse(text);
  if (!part) return '';
  let changes = 0;
  for (const tblPr of [...part.getElementsByTagNameNS(FVD_W, 'tblPr')]) {
    const { n, rtl } = fvdWTblPr(tblPr);
    changes += n;
    const table = tblPr.parentElement;
    if (table?.localName !== 'tbl' || table.namespaceURI !== FVD_W) continue;
    for (const tcPr of ownCells(table).flatMap((cell) => fvdWKids(cell, 'tcPr')))
      changes += repairBoxes(tcPr, 'tcBorders', 'tcMar', rtl);
  }
  return changes > 0 ? browserXml.print(part) : '';
}

/** The DOCX to draw: a repaired copy, or the same bytes when nothing needs repair or the repair fails. */
export async function fvdBidiPrep(Zip: JSZip, bytes: Uint8Array): Promise<Uint8Array> {
  try {
    const archive = await Zip.loadAsync(bytes);
    // The renderer shows the result of every field, and nothing else of it.
    let changed = await toFinalText(archive, browserXml, { isLive: () => false, drawsSigns: false });
    for (const entry of archive.file(REPAIRED_PART)) {
      const repaired = fvdBidiXml(await entry.async('string'));
      if (!repaired) continue;
      archive.file(entry.name, repaired);
      changed = true;
    }
    return changed ? await archive.generateAsync({ type: 'uint8array', compression: 'STORE' }) : bytes;
  } catch {
    return bytes;
  }
}

const MIRRORED = sides({ left: 'right', right: 'left' });

/**
 * After drawing: each paragraph gets its own direction, so that a table lends it none, and a right-to-left one has its
 * alignment mirrored. Answers how many were mirrored.
 */
export function fvdBidiFix(root: ParentNode): number {
  const tables = [...root.querySelectorAll('table')].filter((table) => table.style.direction === 'rtl');
  for (const table of tables) table.style.direction = 'ltr';
  const paragraphs = [...root.querySelectorAll('p')].map((element) => {
    const { direction, textAlign } = getComputedStyle(element);
    return { element, direction, mirrored: direction === 'rtl' ? MIRRORED.get(textAlign) : undefined };
  });
  for (const table of tables) table.style.direction = 'rtl';
  if (tables.length === 0 && paragraphs.every(({ direction }) => direction !== 'rtl')) return 0;
  for (const { element, direction, mirrored } of paragraphs) {
    element.style.direction = direction;
    if (mirrored) element.style.textAlign = mirrored;
  }
  return paragraphs.filter(({ mirrored }) => mirrored).length;
}
