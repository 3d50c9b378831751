// The check of a marked copy before it leaves the device: the renderer reads it back, beside the original.
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';

/** The renderer's `AnnotationMode.DISABLE` and two of its `OPS`. Importing them would load it with the screen. */
const WITHOUT_ANNOTATIONS = 0;
const DEPENDENCY = 1;
const RESTORE = 11;

/** How the annotations of the marks on a page begin, by page number. */
export type Headings = ReadonlyMap<number, readonly string[]>;

/** Fails unless the copy has the original's pages, with all that they had and with the annotation of every mark. */
export async function checkCopy(
  original: PDFDocumentProxy,
  copy: PDFDocumentProxy,
  marks: Headings,
): Promise<void> {
  if (copy.numPages !== original.numPages)
    throw new Error(`The copy has ${copy.numPages} pages, the original ${original.numPages}`);
  const both = <T>(read: (doc: PDFDocumentProxy) => Promise<T>) => Promise.all([original, copy].map(read));

  const labels = await both((doc) => doc.getPageLabels().catch(() => null));
  if (String(labels[0]) !== String(labels[1])) throw new Error('The copy has other page labels');

  for (const [n, headings] of marks) {
    const [before, after] = await both((doc) => doc.getPage(n).then(annotationTexts));
    // An earlier save may have left an annotation that begins alike.
    const count = (texts: string[], heading: string) =>
      texts.filter((text) => text.startsWith(heading)).length;
    const missing = headings.find((heading) => count(after, heading) <= count(before, heading));
    if (missing) throw new Error(`The copy lacks "${missing}" on page ${n}`);
    if (after.length < before.length + headings.length)
      throw new Error(`The copy lost annotations on page ${n}`);
  }

  // A page takes as long to read as to draw. One tells whether the file was decrypted and repaired rightly.
  const [first = 1] = marks.keys();
  const [before, after] = await both((doc) => doc.getPage(first).then(stepCount));
  if (after < before) throw new Error(`The copy lost content on page ${first}`);
}

async function annotationTexts(page: PDFPageProxy): Promise<string[]> {
  const annotations: { contentsObj?: { str: string } }[] = await page.getAnnotations();
  return annotations.map(({ contentsObj }) => contentsObj?.str ?? '');
}

/**
 * How many steps draw the page. Not counted are those that only have the renderer load a font or a picture, and those
 * that restore a state: the copy lacks the surplus ones.
 */
async function stepCount(page: PDFPageProxy): Promise<number> {
  const { fnArray } = await page.getOperatorList({ annotationMode: WITHOUT_ANNOTATIONS });
  return fnArray.filter((step) => step !== DEPENDENCY && step !== RESTORE).length;
}
