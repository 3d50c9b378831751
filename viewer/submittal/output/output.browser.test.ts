import { execFileSync, spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PDFArray, PDFDict, PDFDocument, PDFHexString, PDFName } from '@cantoo/pdf-lib';
import { expect, onTestFinished, test } from 'vitest';
import {
  AS_ON_SCREEN,
  drawing,
  looks,
  marks,
  PLACES,
  share,
  submittal,
  TITLE,
} from '../../../devapp/testing/submittal-output.ts';

const copies = new Map<boolean, Promise<Uint8Array>>();
/** The marked copy of the drawing, made once for all tests. */
function markedCopy(locked: boolean): Promise<Uint8Array> {
  if (!copies.has(locked))
    copies.set(
      locked,
      drawing({ locked })
        .then(submittal)
        .then(share)
        .then(({ bytes }) => bytes),
    );
  return copies.get(locked)!;
}

const said = (value: unknown) => (value instanceof PDFHexString ? value.decodeText() : String(value));

test.each([false, true])('marks are drawn and listed in the copy (locked: %s)', async (locked) => {
  const copy = await markedCopy(locked);

  const pdf = await PDFDocument.load(copy);
  expect(pdf.getTitle()).toBe(TITLE);
  const notes = pdf.getPages().map(({ node }) =>
    (node.lookup(PDFName.of('Annots'), PDFArray)?.asArray() ?? []).map((ref) => {
      const note = pdf.context.lookup(ref, PDFDict);
      return ['Subtype', 'T', 'Contents'].map((key) => said(note.lookup(PDFName.of(key)))).join(' ');
    }),
  );
  const on = (n: number) => [
    `/Square Lina ${n}. Box: قاطع 160 A`,
    `/FreeText Lina ${n + 1}. Text`,
    `/Line Lina ${n + 2}. Comment`,
  ];
  const link = '/Link undefined undefined';
  expect(notes).toEqual([[link, ...on(1)], on(4), on(7), [link]]);

  const { page } = await submittal(copy, []);
  for (const n of [1, 2, 3]) {
    const sheet = page.locator(`.pdf-page[data-n="${n}"]`);
    await sheet.scrollIntoViewIfNeeded();
    const pixels = () =>
      sheet.evaluate((element, places) => {
        const canvas = [...element.querySelectorAll('canvas')].at(-1);
        const width = element.querySelector('.marks')!.getAttribute('viewBox')!.split(' ')[2];
        const k = (canvas?.width ?? 0) / Number(width);
        return places.map(([x, y]) => [...canvas!.getContext('2d')!.getImageData(x * k, y * k, 1, 1).data]);
      }, PLACES);
    await expect.poll(async () => looks(await pixels())).toEqual(AS_ON_SCREEN);
  }
});

/** The page's pixels at these places, as another program draws it: one pixel per point. */
function pixelsOf(file: string, page: number): number[][] {
  const words = ['-r', '72', '-cropbox', '-f', `${page}`, '-l', `${page}`, file];
  const picture = execFileSync('pdftoppm', words, { maxBuffer: 2 ** 24 });
  const [head, width] = /^P6\s+(\d+)\s+\d+\s+255\s/.exec(picture.toString('latin1', 0, 40))!;
  return PLACES.map(([x, y]) => [
    ...picture.subarray(head.length + 3 * (y * Number(width) + x)).subarray(0, 3),
  ]);
}

test('other programs find the copies sound, with the drawing and the marks in place', async (test) => {
  const missing = ['qpdf', 'pdftotext', 'pdftoppm'].some((name) => spawnSync(name, ['--version']).error);
  if (missing)
    test.skip('other PDF programs are missing here: install the Debian packages qpdf and poppler-utils');
  const folder = mkdtempSync(join(tmpdir(), 'marked-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'copy.pdf');
  for (const locked of [false, true]) {
    writeFileSync(file, await markedCopy(locked));
    expect(execFileSync('qpdf', ['--check', file], { encoding: 'utf8' })).toContain('File is not encrypted');
    expect(execFileSync('pdftotext', [file, '-'], { encoding: 'utf8' })).toMatch(
      /FEEDER 1.*FEEDER 2.*FEEDER 3/s,
    );
    expect([1, 2, 3].map((page) => looks(pixelsOf(file, page)))).toEqual(Array(3).fill(AS_ON_SCREEN));
  }
});

test('pictures of the marked pages go along with a request, in page order', async () => {
  const { page, sent } = await submittal(await drawing(), marks.filter((mark) => mark.page !== 2).reverse());
  await page.locator('[data-do="rework"]').tap();
  await page.getByRole('button', { name: 'Send to the EPLAN engineer' }).tap();
  const { call, bytes } = await sent('rework', 'file1');
  expect(call.ask).toMatchObject({
    files: [
      { slot: 'file0', name: 'Marked page 1.png', page: 1 },
      { slot: 'file1', name: 'Marked page 3.png', page: 3 },
    ],
    text: expect.stringMatching(/^Marks on the drawing:\n1\. .+ — Page 1/),
  });
  const { width, height, pixels } = await page.evaluate(
    async ([base64, places]) => {
      const picture = new Image();
      picture.src = `data:image/png;base64,${base64}`;
      await picture.decode();
      const canvas = new OffscreenCanvas(picture.width, picture.height);
      const surface = canvas.getContext('2d')!;
      surface.drawImage(picture, 0, 0);
      const pixels = places.map(([x, y]) => [...surface.getImageData(3 * x, 3 * y, 1, 1).data]);
      return { width: picture.width, height: picture.height, pixels };
    },
    [Buffer.from(bytes).toString('base64'), PLACES] as const,
  );
  // Small pages are drawn at three times their size.
  expect([width, height, looks(pixels)]).toEqual([1800, 1200, AS_ON_SCREEN]);
});

test('without a marked copy the pictures go out, without them the plain file, and the next try loads the writer again', async () => {
  const plain = await drawing();
  const opened = await submittal(plain);
  const { page } = opened;
  const script = /pdf-lib/;
  await page.route(script, (route) => route.abort());
  const first = await share(opened);
  await page.getByText('The marks could not be written into this PDF.').waitFor();
  expect(first.call.ask).toEqual({ name: expect.not.stringContaining('(marked)') });
  expect(Buffer.compare(first.bytes, plain)).toBe(0);

  await page.unroute(script);
  // A file that the writer cannot open.
  await page.route(script, async (route) => {
    const answer = await route.fetch();
    const refuse = 'PDFLib.PDFDocument.load = () => Promise.reject(new Error("odd file"))';
    await route.fulfill({ response: answer, body: `${await answer.text()}\n${refuse}` });
  });
  const { call, bytes } = await share(opened, 1);
  expect(call.ask).toEqual({ name: expect.stringContaining('(marked)') });
  const sizes = (await PDFDocument.load(bytes)).getPages().map((sheet) => sheet.getSize());
  expect(sizes.map(({ width, height }) => [width, height].map(Math.round))).toEqual([
    [595, 842],
    [842, 595],
    [842, 561],
  ]);
});
