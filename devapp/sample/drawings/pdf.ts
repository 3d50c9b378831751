import {
  PDFDocument,
  PDFHexString,
  PDFName,
  PDFNumber,
  type PDFRef,
  PDFString,
  StandardFonts,
} from '@cantoo/pdf-lib';
import { contentOf } from './content.ts';
import { embedLetters, Letters } from './font/letters.ts';
import type { Link, Page } from './pen.ts';

/** Points per millimetre. */
const PT = 72 / 25.4;

export interface DocumentInfo {
  title: string;
  author: string;
  date: Date;
}

export interface Labelled extends Page {
  /** The page's printed number, such as "MDB/4": a prefix that ends in "/" and counts from 1, or a Roman number. */
  label: string;
  /** Links find the page under this name. */
  name?: string;
}

/** Writes pages into a PDF, with their labels and links. The same pages always give the same document. */
export async function writePdf(pages: readonly Labelled[], info: DocumentInfo): Promise<PDFDocument> {
  const doc = await PDFDocument.create({ updateMetadata: false });
  doc.setTitle(info.title);
  doc.setAuthor(info.author);
  doc.setCreationDate(info.date);
  doc.setModificationDate(info.date);
  const letters = new Letters();
  const plain = doc.embedStandardFont(StandardFonts.Helvetica);
  const bold = doc.embedStandardFont(StandardFonts.HelveticaBold);
  const arabic = doc.context.nextRef();
  const resources = doc.context.register(
    doc.context.obj({ Font: { F1: plain.ref, F2: bold.ref, F3: arabic } }),
  );
  const sheets = pages.map((page) => {
    const turned = page.rotate === 90;
    const sheet = doc.addPage(turned ? [page.h * PT, page.w * PT] : [page.w * PT, page.h * PT]);
    const content = doc.context.flateStream(contentOf(page, PT, letters));
    sheet.node.set(PDFName.of('Contents'), doc.context.register(content));
    sheet.node.set(PDFName.of('Resources'), resources);
    if (turned) sheet.node.set(PDFName.of('Rotate'), PDFNumber.of(90));
    return sheet;
  });
  const refs = sheets.map((sheet) => sheet.ref);
  pages.forEach((page, i) => {
    if (!page.links.length) return;
    const notes = page.links.map((link) => doc.context.register(linkNote(doc, page, link, refs)));
    sheets[i]!.node.set(PDFName.of('Annots'), doc.context.obj(notes));
  });
  embedLetters(doc, arabic, letters);
  // Kept out of the catalog itself, whose texts a locked document would leave unlocked.
  doc.catalog.set(PDFName.of('PageLabels'), doc.context.register(pageLabels(doc, pages)));
  const named = pages.flatMap((page, i) => (page.name ? [[page.name, [refs[i]!, 'Fit']]] : []));
  doc.catalog.set(PDFName.of('Dests'), doc.context.register(doc.context.obj(Object.fromEntries(named))));
  return doc;
}

function linkNote(doc: PDFDocument, page: Page, { box: [x, y, w, h], to }: Link, refs: readonly PDFRef[]) {
  const corners = page.rotate ? [y, x, y + h, x + w] : [x, page.h - y - h, x + w, page.h - y];
  const target =
    'url' in to
      ? { A: { S: 'URI', URI: PDFString.of(to.url) } }
      : { Dest: 'name' in to ? to.name : [refs[to.page - 1]!, 'Fit'] };
  return doc.context.obj({
    Type: 'Annot',
    Subtype: 'Link',
    Rect: corners.map((v) => Math.round(v * PT * 100) / 100),
    Border: [0, 0, 0],
    ...target,
  });
}

/** One entry where a new way of numbering begins. */
function pageLabels(doc: PDFDocument, pages: readonly Labelled[]) {
  const nums: (number | object)[] = [];
  let last: string | undefined;
  pages.forEach(({ label }, i) => {
    const prefix = label.slice(0, label.lastIndexOf('/') + 1);
    if (prefix === last) return;
    last = prefix;
    nums.push(i, prefix ? { S: 'D', P: PDFHexString.fromText(prefix) } : { S: 'r' });
  });
  return doc.context.obj({ Nums: nums as never });
}
