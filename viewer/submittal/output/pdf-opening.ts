// Opens a PDF for the writer.
import type { PDFDocument } from '@cantoo/pdf-lib';
import type { PdfWriter } from '../../kit/pdf-writer.ts';

/**
 * Opens a document for the writer. A file that anybody may read but nobody may change is unlocked: what is saved from it
 * is plain. Fails when reading takes a password.
 */
export async function openPlain(
  { PDFDocument, PDFName, PDFParser, PDFRawStream, PDFRef, ParseSpeeds }: PdfWriter,
  bytes: Uint8Array,
): Promise<PDFDocument> {
  const parseSpeed = ParseSpeeds.Fast;
  // The empty password is the reader's. Without one the writer would take locked pages for plain ones and spoil them.
  const doc = await PDFDocument.load(bytes, { updateMetadata: false, password: '', parseSpeed });
  const { context } = doc;

  // A file's frame, which tells where its parts lie, is never locked. Unlocked all the same it cannot be read, so it is
  // taken from the file as it lies there.
  const file = context.isDecrypted
    ? await PDFParser.forBytesWithOptions(bytes, parseSpeed).parseDocument()
    : context;
  const { Root, Info, ID, Encrypt } = file.trailerInfo;
  Object.assign(context.trailerInfo, { Root, Info, ID });

  // The writer would copy the old frame into the new file. There it would be dead weight, and the next time the writer
  // would find the old lock described in it and "unlock" plain pages.
  if (Encrypt instanceof PDFRef) context.delete(Encrypt);
  for (const [ref, object] of file.enumerateIndirectObjects()) {
    const type = object instanceof PDFRawStream && object.dict.get(PDFName.of('Type'));
    if (type === PDFName.of('XRef') || type === PDFName.of('ObjStm')) context.delete(ref);
  }
  return doc;
}
