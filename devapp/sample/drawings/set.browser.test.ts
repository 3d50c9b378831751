/*
 * Checks the finished PDF from the reader's side: drawingSet makes the bytes, and read opens them
 * with pdf.js in a real browser page and brings back labels, turns, texts and links as plain data.
 * The tests share one reading of the ordinary set, and the last one compares the locked copy with
 * it.
 */
import { PDFDocument } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { openContext } from '../../testing/open.ts';
import { project } from '../index.ts';
import { drawingSet } from './set.ts';

interface ReadPage {
  label: string;
  rotate: number;
  texts: string[];
  links: { url?: string; found: boolean }[];
}

const LIBRARY = '/node_modules/pdfjs-dist/build';

/** Reads a document as the screens do. */
async function read(bytes: Uint8Array): Promise<ReadPage[]> {
  const page = await (await openContext()).newPage();
  const body = `<!doctype html><script type="module" src="${LIBRARY}/pdf.mjs"></script>`;
  // Answers for a page that exists only here and must be in place before goto. The module script
  // has run by the time goto returns, so pdfjsLib is then defined.
  await page.route('**/reader.html', (route) => route.fulfill({ contentType: 'text/html', body }));
  await page.goto('/reader.html');
  // This function runs in the browser and cannot see the variables of this module, so the bytes go
  // in as base64 text along with the path.
  return page.evaluate(
    async ([base64, library]) => {
      const { pdfjsLib: pdfjs } = globalThis as unknown as { pdfjsLib: typeof import('pdfjs-dist') };
      pdfjs.GlobalWorkerOptions.workerSrc = `${library}/pdf.worker.mjs`;
      const data = Uint8Array.from(atob(base64), (char) => char.charCodeAt(0));
      const doc = await pdfjs.getDocument({ data, useWorkerFetch: false, useSystemFonts: false }).promise;
      const labels = (await doc.getPageLabels())!;
      return Promise.all(
        labels.map(async (label, i) => {
          const sheet = await doc.getPage(i + 1);
          const { items } = await sheet.getTextContent();
          // A named target arrives as a string and must be looked up; a missing name gives null.
          // Web links have no dest, so found is false for them too.
          const links = (await sheet.getAnnotations()).map(async ({ url, dest }) => ({
            url,
            found: Boolean(typeof dest === 'string' ? await doc.getDestination(dest) : dest),
          }));
          return {
            label,
            rotate: sheet.rotate,
            texts: items.flatMap((item) => ('str' in item ? [item.str] : [])),
            links: await Promise.all(links),
          };
        }),
      );
    },
    [Buffer.from(bytes).toString('base64'), LIBRARY] as const,
  );
}

/**
 * Holds the promise rather than its result, so a test that asks early waits for the same reading.
 */
let once: Promise<ReadPage[]> | undefined;
/** The project's own set, read once for all tests. */
const readSet = () => (once ??= drawingSet(project).then(read));

test('the drawings show every device of the description', async () => {
  const pages = await readSet();
  for (const panel of project.panels) {
    // The slash keeps a panel whose name merely begins with another's from counting as that one. A
    // tag must come back as a text of its own to match.
    const texts = new Set(pages.filter((p) => p.label.startsWith(`${panel.loc}/`)).flatMap((p) => p.texts));
    expect(panel.devices.filter((d) => d.tag && !texts.has(d.tag)).map((d) => d.tag)).toEqual([]);
  }
});

test('the set has the pages, links and Arabic texts that screens have to cope with', async () => {
  const pages = await readSet();
  expect(pages.map((p) => p.label)).toEqual(
    expect.arrayContaining(['i', 'iii', 'MDB/1', 'MDB/10', 'MCC-2/1']),
  );
  expect(pages.filter((p) => p.rotate === 90).length).toBe(2);
  const links = pages.flatMap((p) => p.links);
  expect(links.filter((l) => l.url).length).toBe(1);
  // The one dead link is the deliberate one on the notes page.
  expect(links.filter((l) => !l.url && !l.found).length).toBe(1);
  // The title block links to the contents from every page, which alone equals the page count;
  // anything above that comes from the other links.
  expect(links.filter((l) => l.found).length).toBeGreaterThan(pages.length);
  expect(pages[0]!.texts).toContain(project.titleAr);
});

test('the locked copy opens without a password, and its bytes stay the same', async () => {
  const locked = await drawingSet(project, { locked: true });
  // Two separate builds are compared, so any random or clock value in the file would show.
  expect(Buffer.compare(locked, await drawingSet(project, { locked: true }))).toBe(0);
  await expect(PDFDocument.load(locked)).rejects.toThrow(/encrypted/);
  expect((await PDFDocument.load(locked, { password: '' })).getPageCount()).toBe((await readSet()).length);
  expect(await read(locked)).toEqual(await readSet());
});
