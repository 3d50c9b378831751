// The submittal's own PDF with marks in it. Each mark is drawn on its page, and added as an annotation for programs that
// list or read marks. The annotation's appearance draws the opaque part once more: stamps lie over a page's content, and
// some readers give up on content with a fault in it before they come to the marks. The paper of a text is drawn once more
// only over its own older words.
import type { PDFRef } from '@cantoo/pdf-lib';
import { type Box, overlap } from '../../kit/geometry.ts';
import { loadPdfWriter } from '../../kit/pdf-writer.ts';
import { COLORS } from '../../marks/colours.ts';
import type { PageView } from '../../marks/geometry.ts';
import type { TeamMark } from '../../marks/record.ts';
import { t } from '../base/texts.ts';
import { toolName } from '../marking/marks.ts';
import { openFile, type PdfFile, writeFile } from './pdf/file.ts';
import {
  addAnnotations,
  addField,
  annotationIds,
  drawOver,
  mediaBoxOf,
  opaqueFieldsOf,
  type PdfPage,
  pagesOf,
} from './pdf/pages.ts';
import { drawMark, type Entries, fractions, type NumberFont } from './pdf-marks.ts';

export interface BurnOptions {
  author: string;
  /** Why the customer declines; becomes a note on the first page. */
  reason?: string;
}

/** How a mark's annotation begins: "3. Comment". */
export const headingOf = (mark: TeamMark, numbers: ReadonlyMap<string, number>): string =>
  `${numbers.get(mark.id) ?? ''}. ${toolName(mark.tool)}`;

/**
 * Draws marks into a copy of the document; `views` holds the marked pages at scale 1, by number. The copy is never
 * locked: a file that anybody may read but nobody may change is opened as a reader opens it and written plain. Fails
 * when the document cannot be opened so.
 */
export async function sbmkBurn(
  bytes: Uint8Array,
  marks: readonly TeamMark[],
  numbers: ReadonlyMap<string, number>,
  views: ReadonlyMap<number, PageView>,
  { author, reason }: BurnOptions,
): Promise<Uint8Array> {
  const file = await openFile(await loadPdfWriter(), bytes);
  const font = numberFont(file);
  const pages = pagesOf(file);

  for (const [n, view] of views) {
    const page = pages[n - 1];
    if (!page) continue;
    const fields = opaqueFieldsOf(page);
    const earlier = annotationIds(page);
    const forms: PDFRef[] = [];
    const annotations: PDFRef[] = [];
    for (const mark of marks.filter((mark) => mark.page === n)) {
      const drawn = await drawMark(file, font, view, mark, String(numbers.get(mark.id) ?? ''));
      // Somebody has changed this text while it was saved: its older words lie over the page, and would mix with the new ones.
      const isAgain = mark.tool === 'text' && earlier.has(mark.id);
      const look = isAgain ? drawn.whole : drawn.opaque;
      const entries = { ...drawn.entries, Rect: [...drawn.rect], AP: { N: look } };
      forms.push(drawn.whole);
      annotations.push(
        annotation(file, entries, {
          Contents: `${headingOf(mark, numbers)}${mark.text && `: ${mark.text}`}`,
          T: mark.author || author,
          Subj: toolName(mark.tool),
          NM: mark.id,
        }),
      );
      const hidden = fields.some((field) => drawn.inked.some((part) => overlap(field, part)));
      if (hidden) annotations.push(overFields(file, drawn.rect, look, mark));
    }
    drawOver(page, forms);
    addAnnotations(page, annotations);
  }

  if (reason && pages[0]) addAnnotations(pages[0], [declineNote(pages[0], reason, author)]);
  return writeFile(file);
}

function numberFont({ writer, context }: PdfFile): NumberFont {
  const metrics = writer.StandardFontEmbedder.for(writer.StandardFonts.HelveticaBold as never);
  return { metrics, ref: metrics.embedIntoContext(context) };
}

/** The annotation flag that has it printed with the page. */
const PRINT = 4;

/** A new annotation. `texts` may hold any language. */
function annotation({ writer, context }: PdfFile, entries: Entries, texts: Record<string, string>): PDFRef {
  const now = writer.PDFString.fromDate(new Date());
  const strings = Object.entries(texts).map(([key, text]) => [key, writer.PDFHexString.fromText(text)]);
  const all: Entries = {
    Type: 'Annot',
    F: PRINT,
    M: now,
    CreationDate: now,
    ...entries,
    ...Object.fromEntries(strings),
  };
  return context.register(context.obj(all));
}

/** The field flags of a push button that cannot be pressed. */
const READ_ONLY_BUTTON = 0x10001;

/**
 * Most readers draw form fields and signatures last, over all other annotations. Only another field can lie on top of
 * them: a button that does nothing and looks like the mark. It takes the taps of the fields under it, so a mark that
 * only goes around a field gets none.
 */
function overFields(file: PdfFile, rect: Box, look: PDFRef, mark: TeamMark): PDFRef {
  const entries = { Subtype: 'Widget', FT: 'Btn', Ff: READ_ONLY_BUTTON, Rect: [...rect], AP: { N: look } };
  const button = annotation(file, entries, { T: `Mark ${mark.id}` });
  addField(file, button);
  return button;
}

/** A sticky note of 22 points, 12 points from the page's top left corner. */
function declineNote(page: PdfPage, reason: string, author: string): PDFRef {
  const [left, , , top] = mediaBoxOf(page);
  const Rect = [left + 12, top - 34, left + 34, top - 12];
  return annotation(
    page.file,
    { Subtype: 'Text', Rect, Name: 'Comment', Open: false, C: [...fractions(COLORS[0])] },
    { Contents: `${t('Declined by the customer')}: ${reason}`, T: author },
  );
}
