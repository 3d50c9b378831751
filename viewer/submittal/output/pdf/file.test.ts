// Files that are opened and written again, read back by the writer's own parser.
import * as writer from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { lock } from '../../../../devapp/sample/drawings/encryption.ts';
import { handMadePdf, stream } from '../../../../devapp/testing/hand-made-pdf.ts';
import { openFile, writeFile } from './file.ts';
import { pagesOf } from './pages.ts';
import { entry, unpack } from './syntax.ts';

const { PDFDocument, PDFHexString, PDFName, PDFRawStream, PDFString } = writer;

const rewritten = async (bytes: Uint8Array) =>
  PDFDocument.load(await writeFile(await openFile(writer, bytes)), { updateMetadata: false });

const contents = (pdf: writer.PDFDocument) =>
  pdf.getPages().map(({ node }) => {
    const content = node.Contents();
    return content instanceof PDFRawStream ? Buffer.from(unpack(writer, content)).toString() : '';
  });

const ONE_PAGE = {
  '1 0': '<< /Type /Catalog /Pages 2 0 R >>',
  '2 0': '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
  '3 0': '<< /Type /Page /Parent 2 0 R /Contents 4 0 R >>',
  '4 0': stream('old'),
};
const NEXT_GENERATION = { '3 0': '<< /Type /Page /Parent 2 0 R /Contents 4 1 R >>', '4 1': stream('new') };
const ATTACHED = handMadePdf({ ...ONE_PAGE, '4 0': stream('attached') });

test.each([
  ['an update', handMadePdf(ONE_PAGE, { '4 0': stream('new') }), 'new'],
  ['an object in two generations', handMadePdf(ONE_PAGE, NEXT_GENERATION), 'new'],
  ['an object that an update has freed', handMadePdf(ONE_PAGE, { '4 0': null }), ''],
  ['an object that no section lists', `${handMadePdf(ONE_PAGE)}4 0 obj ${stream('stray')} endobj`, 'old'],
  ['bytes before the header', `junk\n${handMadePdf(ONE_PAGE)}`, 'old'],
  ['wrong offsets', handMadePdf(ONE_PAGE, NEXT_GENERATION).replace('\n', '\n% a long remark\n'), 'new'],
  ['a wrong length', handMadePdf(ONE_PAGE).replace('/Length 3', '/Length 1'), 'old'],
  [
    'a length in another object',
    handMadePdf({
      ...ONE_PAGE,
      '4 0': '<< /Length 5 0 R >> stream\r\nupstream endstream\nendstream',
      '5 0': '18',
    }),
    'upstream endstream',
  ],
  [
    'no cross-reference and an attached PDF',
    handMadePdf({ ...ONE_PAGE, '5 0': stream(ATTACHED) }).replace(/startxref\n\d+\n%%EOF\n$/, ''),
    'old',
  ],
])('a file with %s keeps its page', async (_, file, content) => {
  expect(contents(await rewritten(Buffer.from(file, 'latin1')))).toEqual([content]);
});

test('a huge real stays a real', async () => {
  const side = '340282346638528859811704183484516925440.0';
  const file = handMadePdf({ ...ONE_PAGE, '4 0': stream('', `/BBox [0 0 ${side} -.5]`) });
  const written = await writeFile(await openFile(writer, Buffer.from(file)));
  expect(Buffer.from(written).toString()).toContain(`0 0 ${side} -0.5`);
});

test('pages are counted as readers count them', async () => {
  const file = handMadePdf({
    '1 0': '<< /Pages 2 0 R >>',
    '2 0': '<< /Kids [<< /Kids [] >> 3 0 R 9 0 R 2 0 R << /Kids [<< /N 2 >>] >>] >>',
    '3 0': '<< /N 1 >>',
  });
  const pages = pagesOf(await openFile(writer, Buffer.from(file)));
  expect(pages.map(({ dict }) => String(entry(writer, dict, 'N')))).toEqual(['1', '2']);
});

test.each([false, true])('a locked file keeps its strings (object streams: %s)', async (useObjectStreams) => {
  // In UTF-16 these letters end in the bytes of ")", "(" and "\\".
  const label = 'لوحة ب \u065c';
  const pdf = await PDFDocument.create();
  const page = pdf.addPage();
  lock(pdf);
  // The writer encrypts only streams, and never puts a page into one.
  const encrypt = pdf.context.security!.getEncryptFn(page.ref.objectNumber, 0);
  const secret = Buffer.from(encrypt(PDFHexString.fromText(label).asBytes())).toString('latin1');
  page.node.set(PDFName.of('Label'), PDFString.of(secret.replace(/[()\\]/g, '\\$&')));

  const plain = await rewritten(await pdf.save({ useObjectStreams }));
  expect(plain.getPage(0).node.lookup(PDFName.of('Label'), PDFHexString).decodeText()).toBe(label);
});

test('rows of a stream are predicted from their neighbours', () => {
  const rows = [1, 10, 5, 2, 1, 1, 3, 4, 4, 4, 1, 255];
  const packed = writer.PDFContext.create().flateStream(Uint8Array.from(rows), {
    DecodeParms: { Predictor: 12, Columns: 2 },
  });
  expect([...unpack(writer, packed)]).toEqual([10, 15, 11, 16, 9, 16, 10, 15]);
});
