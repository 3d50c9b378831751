// The drawing page's files as other programs see them: the PDF beside the SVG's picture, and the JPG.
import { execFile, spawnSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { promisify } from 'node:util';
import { gunzipSync } from 'node:zlib';
import { loadImage } from '@napi-rs/canvas';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { feeder, incomer, panelRecord } from '../../../devapp/sample/offer/lines.ts';
import { samplePanel, samplePanels } from '../../../devapp/sample/offer/panels.ts';
import { drawPanel } from '../../../devapp/testing/drawing.ts';
import { openScreen } from '../../../devapp/testing/open.ts';
import { fileForOthers } from '../../../devapp/testing/pdf-programs.ts';
import type { PanelRecord } from '../base/record.ts';
import { sld } from '../layout/single-line.ts';
import { jpgPage } from '../pages/offer-picture.ts';
import type { SheetPage } from '../pages/page.ts';
import { sheets } from '../pages/sheets.ts';
import { rulesWith } from '../rules/overrides.ts';
import { pageNeedsRaster } from './pdf.ts';

/** What the page's first script has published. */
declare const VaroPanelDraw: typeof import('./pdf.ts') &
  typeof import('./raster.ts') &
  typeof import('./jpg.ts') &
  typeof import('../../kit/base64.ts');

/**
 * The path is relative to the directory that the tests are started in. The picture has to be a
 * data address, as the PDF embeds nothing from elsewhere.
 */
const LOGO = `data:image/jpeg;base64,${readFileSync('viewer/pdraw/varo-logo-drawing.jpg', 'base64')}`;

/** An A3 sheet at 5 pixels a millimetre. */
const [WIDTH, HEIGHT, DPI] = [2100, 1485, 127];
/** Stray pixels that two renderers may differ by. A missing dimension gives hundreds. */
const TOLERATED = 50;
/** Further sheets only continue the table of parts. */
const SHEETS_COMPARED = 4;

/**
 * The route must stand before the script tag asks for /writer.js, so that the installed library
 * answers. The script leaves `window.PDFLib`, which `writePdf` hands to the renderer.
 */
async function openDrawingPage(): Promise<Page> {
  const { page } = await openScreen('pdraw');
  await page.route('**/writer.js', (route) =>
    route.fulfill({ path: 'node_modules/@cantoo/pdf-lib/dist/pdf-lib.min.js' }),
  );
  await page.addScriptTag({ url: '/writer.js' });
  return page;
}

/**
 * The sheets and the offer picture come from one drawing of the panel, so both show the same model
 * and rules.
 */
function pagesOf(record: PanelRecord) {
  const { model, rules, lib, auto } = drawPanel(record);
  const { project_name: project, name: panel, client } = model.panel;
  const info = { project, panel, client, logo: LOGO };
  return {
    sheets: sheets(model, auto, sld(model, rules, lib), rules, lib, info),
    offer: jpgPage(model, auto, rules, lib, info),
  };
}

/** Pages go to the browser as text, which is many times faster than as objects. */
const packed = (pages: unknown) =>
  JSON.stringify(pages, (key, value) => (key === 'fits' ? undefined : value));

async function writePdf(page: Page, pages: SheetPage[], file: string): Promise<void> {
  // The file is made in the browser because `rasterPageJpeg` needs a canvas, and it comes back as
  // base64 text.
  const text = await page.evaluate(async (json) => {
    const { renderPDF, rasterPageJpeg, bytesToB64 } = VaroPanelDraw;
    return bytesToB64(await renderPDF(JSON.parse(json), window.PDFLib!, { raster: rasterPageJpeg }));
  }, packed(pages));
  writeFileSync(file, text, 'base64');
}

/** The sheet's SVG as the browser draws it, one byte of grey for each pixel. */
async function svgPicture(page: Page, sheet: SheetPage): Promise<Uint8Array> {
  const text = await page.evaluate(
    async ([json, width, height]) => {
      const canvas = await VaroPanelDraw.rasterize(JSON.parse(json), width, height);
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, width, height);
      const grey = new Uint8Array(width * height);
      // The weights add up to 256, so the shift by 8 bits divides by their sum and white stays
      // 255. Alpha is left out, as `rasterize` paints on white.
      for (let i = 0; i < grey.length; i++)
        grey[i] = (77 * data[4 * i] + 151 * data[4 * i + 1] + 28 * data[4 * i + 2]) >> 8;
      // 2100 × 1485 pixels are over three million bytes, so they leave the browser zipped.
      const zipped = new Response(new Blob([grey]).stream().pipeThrough(new CompressionStream('gzip')));
      return VaroPanelDraw.bytesToB64(new Uint8Array(await zipped.arrayBuffer()));
    },
    [packed(sheet), WIDTH, HEIGHT] as const,
  );
  return gunzipSync(Buffer.from(text, 'base64'));
}

/** What a program prints. It must end without an error, and without a complaint. */
async function run(program: string, ...args: (string | number)[]): Promise<Buffer> {
  // A failing exit code rejects here by itself; the check on stderr catches programs that only
  // complain. The output stays as bytes because pictures are binary, and 2 ** 26 bytes leave ample
  // room for one.
  const { stdout, stderr } = await promisify(execFile)(program, args.map(String), {
    encoding: 'buffer',
    maxBuffer: 2 ** 26,
  });
  expect(String(stderr)).toBe('');
  return stdout;
}

async function pdfPicture(file: string, number: number): Promise<Uint8Array> {
  // Without an output name the program prints the picture. 127 pixels an inch are 5 a millimetre,
  // so its pixels lie where those of `svgPicture` do.
  const picture = await run(
    'pdftoppm',
    '-gray',
    '-r',
    DPI,
    '-W',
    WIDTH,
    '-H',
    HEIGHT,
    '-f',
    number,
    '-l',
    number,
    file,
  );
  // A header comes before the pixels, which take one byte each. Counting from the end drops it,
  // whatever its length.
  return picture.subarray(-WIDTH * HEIGHT);
}

/** The sheet as the PDF means to show it: corners square, open lines unfilled. */
function simplified(sheet: SheetPage): SheetPage {
  // Such a page holds a picture made from the SVG itself, round corners included, so it is
  // compared as it is.
  if (pageNeedsRaster(sheet)) return sheet;
  const prims = sheet.prims.map((p) =>
    p.t === 'rect' ? { ...p, rx: 0 } : p.t === 'poly' && !p.closed ? { ...p, f: '' } : p,
  );
  return { ...sheet, prims };
}

/**
 * The 25 steps of a square of five by five. Step 0 comes first, so one look is enough where both
 * pictures agree.
 */
const NEARBY = [0, -1, 1, -2, 2].flatMap((dy, _, steps) => steps.map((dx) => dy * WIDTH + dx));

/** The dark pixels of either picture that have no ink within two pixels in the other. */
function strayPixels(a: Uint8Array, b: Uint8Array): number {
  // Ink is anything below 224, while a dark pixel is below 128. So a line at 100 is matched by a
  // blurred 200 nearby, but not by 230. A step beyond the array reads undefined, which is no ink.
  const hasInk = (picture: Uint8Array, at: number) => NEARBY.some((step) => picture[at + step] < 224);
  let count = 0;
  // Looking both ways counts what the PDF lacks as well as what it has too much.
  for (let at = 0; at < a.length; at++)
    if ((a[at] < 128 && !hasInk(b, at)) || (b[at] < 128 && !hasInk(a, at))) count++;
  return count;
}

/**
 * `number` counts the file's pages from 1.
 */
async function difference(page: Page, sheet: SheetPage, file: string, number: number): Promise<number> {
  const pictures = await Promise.all([svgPicture(page, simplified(sheet)), pdfPicture(file, number)]);
  return strayPixels(...pictures);
}

/**
 * The reader may set blanks and line ends differently from the drawing, so neither side keeps
 * them.
 */
const withoutBlanks = (text: unknown) => String(text).replace(/\s/g, '');

/** Every text of a vector page can be read from the file; of a picture page none. */
async function expectTexts(sheet: SheetPage, file: string, number: number): Promise<void> {
  const read = withoutBlanks(await run('pdftotext', '-raw', '-f', number, '-l', number, file, '-'));
  const texts = sheet.prims.flatMap((prim) => (prim.t === 'text' ? withoutBlanks(prim.v) : []));
  if (pageNeedsRaster(sheet)) expect(read).toBe('');
  else expect(texts.filter((text) => !read.includes(text))).toEqual([]);
}

test('the PDF of every sample panel is sound, can be read, and shows what its SVG shows', async (test) => {
  const file = fileForOthers(test);
  // When `fc-match` itself is missing, its output is null, the pattern fails and the test is
  // skipped as well.
  if (!/Arial|Liberation|Arimo/.test(String(spawnSync('fc-match', ['Arial']).stdout)))
    test.skip('no font here has the widths of Arial: install the Debian package fonts-liberation');
  const page = await openDrawingPage();
  const inV3dStyle = { name: 'V3D style', record: { ...samplePanel('SMDB-1').record, engine: 'new' } };
  // All panels are written to the same file, so each turn must finish its checks before the next
  // one overwrites it.
  for (const { name, record } of [...samplePanels, inV3dStyle]) {
    const { sheets } = pagesOf(record);
    await writePdf(page, sheets, file);
    // Texts are looked up on every sheet, pixels only on the first four. A soft failure lets the
    // remaining sheets report too.
    const checks = sheets.map(async (sheet, i) => {
      await expectTexts(sheet, file, i + 1);
      if (i >= SHEETS_COMPARED) return;
      expect
        .soft(await difference(page, sheet, file, i + 1), `${name}, sheet ${i + 1}`)
        .toBeLessThanOrEqual(TOLERATED);
    });
    await Promise.all([run('qpdf', '--check', file), ...checks]);
  }
});

test('a sheet with Arabic is a picture with the Arabic in it, and a missing line or word would be noticed', async (test) => {
  const file = fileForOthers(test);
  const page = await openDrawingPage();
  const { sheets } = pagesOf(samplePanel('DB-GF').record);
  // The rest of the test relies on the third sheet being the picture and the first being vectors.
  expect(sheets.map(pageNeedsRaster)).toEqual([false, false, true]);
  await writePdf(page, sheets, file);
  // At the default of 200 pixels an inch, 420 mm give 3307 pixels and 297 mm give 2339.
  expect(String(await run('pdfimages', '-list', '-f', 3, file))).toMatch(/ 3307 +2339 .* jpeg /);

  // The file stays whole and the sheets are spoilt instead, which shows that the tolerance of 50
  // pixels does not hide a real loss.
  const [arrangement, , tables] = sheets;
  const noDimensions = { ...arrangement, prims: arrangement.prims.filter((prim) => !prim.ds) };
  const latin = tables.prims.map((p) =>
    p.t === 'text' ? { ...p, v: p.v.replace(/\p{Script=Arabic}/gu, '') } : p,
  );
  expect(await difference(page, noDimensions, file, 1)).toBeGreaterThan(TOLERATED);
  expect(await difference(page, { ...tables, prims: latin }, file, 3)).toBeGreaterThan(TOLERATED);
});

test('pasted control characters and halves of emojis stop no file', async (test) => {
  const file = fileForOthers(test);
  const page = await openDrawingPage();
  // The tag would end an SVG text early, and XML forbids the control characters. A lone half of an
  // emoji makes `encodeURIComponent` throw. Each emoji takes two units, so a cut by length can
  // leave another half.
  const pasted = `</text>\u0000\u000b\uffff\ud83d ${'😀'.repeat(150)}`;
  const fields = {
    function: pasted,
    designation: pasted,
    loads: [{ load_name: `x${pasted}`, cable_name: pasted }],
  };
  // The x moves every pair by one unit, so a cut that falls between two emojis in one field splits
  // one in the other.
  const facts = { type: 'DB', form: '😀', name: pasted, project_name: `x${pasted}`, client: pasted };
  const { sheets, offer } = pagesOf(
    panelRecord(facts, [incomer('MCB', 63, 4, fields), feeder('MCB', 16, 1, fields)]),
  );
  // Nothing is compared here: both files only have to be finished, and the PDF has to pass the
  // check.
  await writeJpg(page, offer);
  await writePdf(page, sheets.slice(1), file);
  await run('qpdf', '--check', file);
});

/**
 * `sheet` overrides single rules of the sheet. The raw bytes stay behind in the browser, since
 * `b64` carries the same content.
 */
function writeJpg(page: Page, offer: SheetPage, sheet = {}) {
  return page.evaluate(
    async ([json, rules]) => {
      const { bytes, ...result } = await VaroPanelDraw.renderJPG(JSON.parse(json), rules);
      return result;
    },
    [packed(offer), rulesWith({ sheet })] as const,
  );
}

/**
 * Decodes the file with a second library, so that the size does not rest on what `renderJPG`
 * claims. A JPEG begins with the bytes ffd8.
 */
async function jpegOf(text = '') {
  const bytes = Buffer.from(text, 'base64');
  const { width, height } = await loadImage(bytes);
  return [bytes.toString('hex', 0, 2), width, height, bytes.length];
}

test('the JPG of every sample panel keeps its size, and has its thumbnail', async () => {
  const page = await openDrawingPage();
  const checks = samplePanels.map(async ({ name, record }) => {
    const jpg = await writeJpg(page, pagesOf(record).offer);
    expect(jpg.size, name).toBeLessThanOrEqual(256_000);
    expect(await jpegOf(jpg.b64)).toEqual(['ffd8', 1600, 1200, jpg.size]);
    // The thumbnail keeps the proportions: 320 × 1200 / 1600 is 240.
    expect(await jpegOf(jpg.thumb_b64)).toEqual(['ffd8', 320, 240, jpg.thumb_size]);
  });
  await Promise.all(checks);
});

test('the JPG gives up quality for size, does without a thumbnail, and fails when it cannot be encoded', async () => {
  const page = await openDrawingPage();
  const { offer } = pagesOf(samplePanel('SMDB-1').record);
  // A thumbnail width of 50 is raised to the least one, 80, and the height follows as 80 × 1200 /
  // 1600 = 60.
  const best = await writeJpg(page, offer, { thumb_w: 50 });
  expect(best).toMatchObject({ q: 0.86, thumb_w: 80, thumb_h: 60 });
  // One byte less than the best file rules out the first quality, so the second is kept. With a
  // target of 1 byte none fits, and the last one stands.
  expect((await writeJpg(page, offer, { jpg_target: best.size - 1 })).q).toBe(0.78);
  expect((await writeJpg(page, offer, { jpg_target: 1 })).q).toBe(0.4);
  // With an empty list the first round is also the last, and the canvas uses its own quality.
  expect((await writeJpg(page, offer, { jpg_q: [] })).size).toBeGreaterThan(best.size);

  // From here on, canvases 320 pixels wide give null, as a canvas does when it cannot encode. The
  // change lasts as long as the page, so the cases above must come first.
  await page.evaluate(() => {
    const { toBlob } = HTMLCanvasElement.prototype;
    HTMLCanvasElement.prototype.toBlob = function (done, ...how) {
      return this.width === 320 ? done(null) : toBlob.call(this, done, ...how);
    };
  });
  // Only the thumbnail is 320 wide here, so its fields are missing and the picture survives.
  expect(Object.keys(await writeJpg(page, offer))).toEqual(['size', 'q', 'w', 'h', 'b64']);
  // Now the picture itself has that width, and its failure is passed on.
  await expect(writeJpg(page, offer, { jpg_w: 320 })).rejects.toThrow('could not be encoded');
});
