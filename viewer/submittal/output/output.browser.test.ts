/*
 * Takes marks through the running screen and judges what comes out: the marked PDF, the pictures
 * sent with a request, and the fallbacks when the PDF cannot be written. Most checks come down to
 * reading the colours at fixed places of a page, once from the screen's canvas and once from
 * pdftoppm, and comparing them with one expected string. The marked copies of the standard drawing
 * are shared between tests. Other tests patch the writer script on its way to the browser to
 * provoke failures.
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { PDFArray, PDFDict, PDFDocument, PDFHexString, PDFName } from '@cantoo/pdf-lib';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { handMadePdf, stream } from '../../../devapp/testing/hand-made-pdf.ts';
import { fileForOthers } from '../../../devapp/testing/pdf-programs.ts';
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

declare global {
  // Filled inside the browser by watchReleases and read back by the test of the pictures.
  interface Window {
    released: number[];
  }
}

const copies = new Map<boolean, Promise<Uint8Array>>();
/** The marked copy of the drawing, made once for all tests. */
function markedCopy(locked: boolean): Promise<Uint8Array> {
  // The promise is stored before it settles, so a second caller waits for the same copy instead of
  // driving the screen again.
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

/**
 * The writer stores the words of an annotation as hex strings, which need decoding to show Arabic.
 * A missing entry comes out as "undefined".
 */
const said = (value: unknown) => (value instanceof PDFHexString ? value.decodeText() : String(value));

test.each([false, true])('marks are drawn and listed in the copy (locked: %s)', async (locked) => {
  const copy = await markedCopy(locked);

  // Loaded without a password or a wish to ignore encryption, so a copy that was still locked
  // would fail here.
  const pdf = await PDFDocument.load(copy);
  expect(pdf.getTitle()).toBe(TITLE);
  const notes = pdf.getPages().map(({ node }) =>
    (node.lookup(PDFName.of('Annots'), PDFArray)?.asArray() ?? []).map((ref) => {
      const note = pdf.context.lookup(ref, PDFDict);
      return ['Subtype', 'T', 'Contents'].map((key) => said(note.lookup(PDFName.of(key)))).join(' ');
    }),
  );
  // Numbers run on through the document, three marks to a page: on(4) expects 4, 5 and 6.
  const on = (n: number) => [
    `/Square Lina ${n}. Box: قاطع 160 A`,
    `/FreeText Lina ${n + 1}. Text`,
    `/Line Lina ${n + 2}. Comment`,
  ];
  // The drawing's own links have neither author nor contents. They come first in the list because
  // new annotations are added behind those already there.
  const link = '/Link undefined undefined';
  expect(notes).toEqual([[link, ...on(1)], on(4), on(7), [link]]);

  // Opened without marks of its own, so whatever shows at the places must come from the file.
  const { page } = await submittal(copy, []);
  for (const n of [1, 2, 3]) await expect.poll(() => onScreen(page, n)).toBe(AS_ON_SCREEN);
});

/** What the screen's own drawing of a page shows at those places. */
async function onScreen(page: Page, n: number): Promise<string> {
  const sheet = page.locator(`.pdf-page[data-n="${n}"]`);
  await sheet.scrollIntoViewIfNeeded();
  const pixels = await sheet.evaluate((element, places) => {
    // An empty answer while there is no drawn canvas keeps the caller's poll going.
    const canvas = [...element.querySelectorAll('canvas')].at(-1);
    if (!canvas?.width) return [];
    const width = element.querySelector('.marks')!.getAttribute('viewBox')!.split(' ')[2];
    // Places are in units of the marks' viewBox. With a viewBox 600 wide and a canvas of 1200
    // pixels, k is 2 and x 100 is read at pixel 200.
    const k = canvas.width / Number(width);
    return places.map(([x, y]) => [...canvas.getContext('2d')!.getImageData(x * k, y * k, 1, 1).data]);
  }, PLACES);
  return looks(pixels);
}

/** What another program shows at those places. It knows no user unit, so that is given as a resolution. */
function inPoppler(
  file: string,
  page: number,
  userUnit = 1,
  places: readonly (readonly [x: number, y: number])[] = PLACES,
): string {
  const words = ['-r', `${72 * userUnit}`, '-cropbox', '-f', `${page}`, '-l', `${page}`, file];
  // A page of 595 by 842 pixels takes about 1.5 million bytes, more than the default buffer of one
  // mebibyte.
  const picture = execFileSync('pdftoppm', words, { maxBuffer: 2 ** 24 });
  const [head, width] = /^P6\s+(\d+)\s+\d+\s+255\s/.exec(picture.toString('latin1', 0, 40))!;
  // Three bytes a pixel, row after row, behind the text header.
  const pixel = (x: number, y: number) => picture.subarray(head.length + 3 * (y * Number(width) + x));
  return looks(places.map(([x, y]) => [...pixel(x, y).subarray(0, 3)]));
}

test('other programs find the copies sound, with the drawing and the marks in place', async (test) => {
  const file = fileForOthers(test);
  for (const locked of [false, true]) {
    writeFileSync(file, await markedCopy(locked));
    // qpdf ends with an error code when it finds damage, and execFileSync throws on that, so this
    // line checks more than the words.
    expect(execFileSync('qpdf', ['--check', file], { encoding: 'utf8' })).toContain('File is not encrypted');
    expect(execFileSync('pdftotext', [file, '-'], { encoding: 'utf8' })).toMatch(
      /FEEDER 1.*FEEDER 2.*FEEDER 3/s,
    );
    expect([1, 2, 3].map((page) => inPoppler(file, page))).toEqual(Array(3).fill(AS_ON_SCREEN));
  }
});

/** Grey that covers a page. Over the page's content it hides the white paper of a text, and nothing else of a mark. */
const GREY = '0.8 g 0 0 595 842 re f';
/**
 * The annotation over a stamp or a signature carries the opaque part of a mark without the paper,
 * so the grey shows where the paper would be.
 */
const WITHOUT_PAPER = AS_ON_SCREEN.replace('white', 'grey');
/**
 * Object 3 is the grey form in the file built below; flag 4 has the annotation printed.
 */
const covering = (kind: string) => `/Annots [<< ${kind} /F 4 /Rect [0 0 595 842] /AP << /N 3 0 R >> >>]`;

/**
 * One page for each fault. In the first, 298 by 421 at scale 2 covers the whole page. In the last,
 * 148.75 by 210.5 with a user unit of 4 is again 595 by 842, so the same places can be compared.
 */
const ODD_PAGES = [
  // Were the scale undone at the surplus Q, the grey would end before the marks.
  { content: `2 0 0 2 0 0 cm ${'Q '.repeat(500)} 0.8 g 0 0 298 421 re f`, shows: AS_ON_SCREEN },
  { content: `${GREY} q BT (never closed`, shows: AS_ON_SCREEN },
  { content: '', entries: covering('/Subtype /Stamp'), shows: WITHOUT_PAPER },
  { content: '', entries: covering('/Subtype /Widget /FT /Sig /T (Signed)'), shows: WITHOUT_PAPER },
  { content: GREY, entries: '/UserUnit 4 /MediaBox [0 0 148.75 210.5]', unit: 4, shows: AS_ON_SCREEN },
];

test('marks show after faulty content, over stamps and signatures, and in their size with a user unit', async (test) => {
  // Page i is object 4 + 2i and its content 5 + 2i, so the first page takes 4 and 5 and the fifth
  // 12 and 13. The size is inherited from the page tree unless a page has its own.
  const odd = handMadePdf({
    '1 0': '<< /Type /Catalog /Pages 2 0 R >>',
    '2 0': `<< /Type /Pages /MediaBox [0 0 595 842] /Count ${ODD_PAGES.length}
      /Kids [${ODD_PAGES.map((_, i) => `${4 + 2 * i} 0 R`).join(' ')}] >>`,
    '3 0': stream(GREY, '/Subtype /Form /BBox [0 0 595 842]'),
    ...Object.fromEntries(
      ODD_PAGES.flatMap(({ content, entries = '' }, i) => [
        [`${4 + 2 * i} 0`, `<< /Type /Page /Parent 2 0 R /Contents ${5 + 2 * i} 0 R ${entries} >>`],
        [`${5 + 2 * i} 0`, stream(content)],
      ]),
    ),
  });
  const marked = ODD_PAGES.flatMap(({ unit = 1 }, i) =>
    marks
      .filter((mark) => mark.page === 1)
      .map((mark) => {
        // A rectangle counts in the page's own units: at a user unit of 4, x 250 becomes 62.5 and
        // shows at the same spot.
        const rect = mark.rect.map((value) => value / unit) as typeof mark.rect;
        // The marks of page 1 are repeated on the odd pages, and the suffix keeps their ids apart.
        return { ...mark, id: `${mark.id}-${i}`, page: i + 1, rect };
      }),
  );
  const { bytes } = await share(await submittal(Buffer.from(odd), marked));

  const { page } = await submittal(bytes, []);
  for (const [i, { shows }] of ODD_PAGES.entries())
    await expect.poll(() => onScreen(page, i + 1)).toBe(shows);
  const file = fileForOthers(test);
  writeFileSync(file, bytes);
  expect(ODD_PAGES.map(({ unit }, i) => inPoppler(file, i + 1, unit))).toEqual(
    ODD_PAGES.map(({ shows }) => shows),
  );
});

test('a text that was changed while it was saved covers its older words in the next file', async (test) => {
  const file = fileForOthers(test);
  const text = marks[1];
  // Inside the text's dashed outline, beside the badge.
  const inside = Array.from(
    { length: 80 * 60 },
    (_, i) => [265 + (i % 80), 157 + Math.floor(i / 80)] as const,
  );
  // Each round opens the file that the last one saved, with the same mark id. The older words are
  // then part of the page, and the new annotation has to bring its paper to hide them. The empty
  // text in the second round proves that: any blue left would be from the first.
  let bytes = await drawing();
  for (const [words, shows] of [
    ['MMMMMM\nMMMMMM', 'blue'],
    ['', 'no blue'],
    ['MMMMMM', 'blue'],
  ]) {
    ({ bytes } = await share(await submittal(bytes, [{ ...text, text: words }])));
    writeFileSync(file, bytes);
    // The 4800 places run from 265 to 344 across and from 157 to 216 down, so a single blue pixel
    // of an older letter is enough to fail the second round.
    expect(inPoppler(file, 1, 1, inside).includes('blue') ? 'blue' : 'no blue').toBe(shows);
  }
  expect(execFileSync('qpdf', ['--check', file], { encoding: 'utf8' })).toContain('No syntax or stream');
});

test('a copy that does not read back is not saved', async () => {
  const { page } = await submittal(await drawing());
  await page.route(/pdf-lib/, async (route) => {
    const answer = await route.fetch();
    // A writer that misspells a key: the file is sound, but its pages have no annotations.
    const fault = `PDFLib.PDFName.Annots = PDFLib.PDFName.of('Notes')`;
    // The fault is appended, so it runs after the library has defined its names. The annotations
    // then land under another key, and checkCopy misses their headings in the copy.
    await route.fulfill({ response: answer, body: `${await answer.text()}\n${fault}` });
  });
  await page.locator('[data-do="save"]').tap();
  await page.locator('.sheet footer .main').tap();
  await page.getByRole('alert').getByText('The marks could not be written into this PDF.').waitFor();
  // The failed save leaves the three marks of page 1 on the screen.
  expect(await page.locator('.pdf-page[data-n="1"] [data-mk]').count()).toBe(3);
});

/** Notes the numbers of the pages whose content the renderer's worker is told to forget. */
function watchReleases() {
  // A clean-up is matched to its page by the proxy id, so the page number is noted earlier, when
  // the page's operators are requested. The function runs inside the browser and can use nothing
  // from this module.
  const numbers = new Map<string, number>();
  const { postMessage } = Worker.prototype;
  window.released = [];
  // A plain function rather than an arrow, because `this` has to be the worker that the message
  // goes to.
  Worker.prototype.postMessage = function (message, transfer) {
    const { action, data } = message ?? {};
    if (action === 'GetOperatorList') numbers.set(data.pageProxyId, data.pageIndex + 1);
    if (action === 'CleanupPage') window.released.push(numbers.get(data.pageProxyId)!);
    return postMessage.call(this, message, transfer as StructuredSerializeOptions);
  };
}

test('pictures of the marked pages go along with a request, in page order', async () => {
  // Marks on pages 1 and 3, handed over in reverse, so page order cannot come from the order of
  // the marks.
  const { page, sent } = await submittal(await drawing(), marks.filter((mark) => mark.page !== 2).reverse());
  // An init script takes effect at the next load, hence the reload. It must be in place before the
  // renderer sends its first message.
  await page.addInitScript(watchReleases);
  await page.reload();
  await page.locator('.pdf-page.drawn').first().waitFor();
  await page.locator('.pill .badge').waitFor();
  await page.locator('[data-do="rework"]').tap();
  await page.getByRole('button', { name: 'Send to the EPLAN engineer' }).tap();
  const { call, bytes } = await sent('rework', 'file1');
  // A phone has no room for the content of forty scans. That of the page in view may be needed at any moment.
  const released = await page.evaluate(() => window.released);
  // Page 3 was read just for its picture and is let go; page 1 is in view and must stay.
  expect(released).toContain(3);
  expect(released).not.toContain(1);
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
      // The picture has three pixels to a page unit, so the places are scaled by 3.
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
  // The writer cannot load at all here. Neither the marked copy nor a file of pictures can be
  // made, and the document goes out byte for byte as it came.
  await page.route(script, (route) => route.abort());
  const first = await share(opened);
  await page.getByText('The marks could not be written into this PDF.').waitFor();
  expect(first.call.ask).toEqual({ name: expect.not.stringContaining('(marked)') });
  expect(Buffer.compare(first.bytes, plain)).toBe(0);

  // The aborting route has to go first. The second share succeeds only if the failed load was not
  // kept for good.
  await page.unroute(script);
  // A file that the writer cannot draw in.
  await page.route(script, async (route) => {
    const answer = await route.fetch();
    const refuse = 'PDFLib.StandardFontEmbedder.for = () => { throw new Error("odd file") }';
    await route.fulfill({ response: answer, body: `${await answer.text()}\n${refuse}` });
  });
  const { call, bytes } = await share(opened, 1);
  expect(call.ask).toEqual({ name: expect.stringContaining('(marked)') });
  // The file made of pictures keeps a page for each page of the drawing, in its size; rounding
  // allows for fractions of a point.
  const sizes = (await PDFDocument.load(bytes)).getPages().map((sheet) => sheet.getSize());
  expect(sizes.map(({ width, height }) => [width, height].map(Math.round))).toEqual([
    [595, 842],
    [842, 595],
    [842, 561],
  ]);
});
