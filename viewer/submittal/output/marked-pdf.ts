// The submittal's own PDF with marks in it: drawn on the pages for every eye, and as annotations beside the drawing for
// programs that list or read them. Nothing of the drawing itself changes.
import type { PDFPage } from '@cantoo/pdf-lib';
import { loadPdfWriter, type PdfWriter } from '../../kit/pdf-writer.ts';
import { COLORS } from '../../marks/colours.ts';
import type { TeamMark } from '../../marks/record.ts';
import { t } from '../base/texts.ts';
import { toolName } from '../marking/marks.ts';
import { closeStates } from './graphics-states.ts';
import { type BurnView, drawMark, type Entries, fractions } from './pdf-marks.ts';
import { openPlain } from './pdf-opening.ts';

export interface BurnOptions {
  author: string;
  /** Why the customer declines; becomes a note on the first page. */
  reason?: string;
}

/** Objects written without a pause: enough to be quick, few enough for the screen to stay alive. */
const PER_TICK = 500;

/**
 * Draws marks into a copy of the document; `views` holds the marked pages by number. The copy is never locked: a file
 * that anybody may read but nobody may change is opened as a reader opens it and written plain. Fails when the document
 * cannot be opened so.
 */
export async function sbmkBurn(
  bytes: Uint8Array,
  marks: readonly TeamMark[],
  numbers: ReadonlyMap<string, number>,
  views: ReadonlyMap<number, BurnView>,
  { author, reason }: BurnOptions,
): Promise<Uint8Array> {
  const writer = await loadPdfWriter();
  const doc = await openPlain(writer, bytes);
  const font = await doc.embedFont(writer.StandardFonts.HelveticaBold);
  const pages = doc.getPages();
  const own = new Set<PDFPage>();
  const open = (n: number): PDFPage | undefined => {
    const page = pages[n - 1];
    if (page && !own.has(page)) {
      ownLists(writer, page);
      closeStates(writer, page);
    }
    own.add(page);
    return page;
  };

  for (const mark of marks) {
    const view = views.get(mark.page);
    const page = view && open(mark.page);
    if (!page) continue;
    const number = String(numbers.get(mark.id) ?? '');
    const name = toolName(mark.tool);
    const drawn = await drawMark({ writer, page, font, view }, mark, number);
    annotate(writer, page, drawn, {
      Contents: `${number}. ${name}${mark.text && `: ${mark.text}`}`,
      T: mark.author || author,
      Subj: name,
      NM: mark.id,
    });
  }

  const first = reason && open(1);
  if (first) {
    const { x, y, height } = first.getMediaBox();
    const top = y + height;
    const rect = [x + 12, top - 34, x + 34, top - 12];
    annotate(
      writer,
      first,
      { Subtype: 'Text', Rect: rect, Name: 'Comment', Open: false, C: fractions(COLORS[0]) },
      { Contents: `${t('Declined by the customer')}: ${reason}`, T: author },
    );
  }
  doc.setModificationDate(new Date());
  return doc.save({ updateFieldAppearances: false, objectsPerTick: PER_TICK });
}

/** Pages may share their lists of contents and of annotations; what is added to one must not show on the others. */
function ownLists({ PDFArray, PDFName }: PdfWriter, { node }: PDFPage): void {
  for (const name of ['Contents', 'Annots'].map(PDFName.of)) {
    const list = node.lookup(name);
    if (list instanceof PDFArray) node.set(name, list.clone());
  }
}

/** Adds an annotation that is printed with the page. `texts` may hold any language. */
function annotate(
  { PDFHexString, PDFString }: PdfWriter,
  { doc: { context }, node }: PDFPage,
  entries: Entries,
  texts: Record<string, string>,
): void {
  const now = PDFString.fromDate(new Date());
  const said = Object.entries(texts).map(([key, text]) => [key, PDFHexString.fromText(text)]);
  const all = { Type: 'Annot', F: 4, M: now, CreationDate: now, ...entries, ...Object.fromEntries(said) };
  node.addAnnot(context.register(context.obj(all)));
}
