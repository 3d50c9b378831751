// What the tests of the outputs share: a drawing with odd pages, marks at known places, and how they look there.
import { randomUUID } from 'node:crypto';
import { degrees, PDFDocument, PDFName, rgb } from '@cantoo/pdf-lib';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { TeamMark } from '../../viewer/marks/record.ts';
import { lock } from '../sample/drawings/encryption.ts';
import type { CallRecord } from '../server/rooms.ts';
import { openContext } from './open.ts';

export const TITLE = 'Feeders';

/** Grey pages: one upright, one turned, one cropped and turned the other way, one that shares the first one's lists. */
export async function drawing({ locked = false } = {}): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  pdf.setTitle(TITLE);
  const pages = [1, 2, 3, 4].map((n) => {
    const page = pdf.addPage([595, 842]);
    if (n === 4) return page;
    page.drawRectangle({ width: 595, height: 842, color: rgb(0.8, 0.8, 0.8) });
    page.drawText(`FEEDER ${n}`, { x: 300, y: 400, size: 12 });
    return page;
  });
  const [first, turned, cropped, twin] = pages;
  turned.setRotation(degrees(90));
  cropped.setRotation(degrees(270));
  cropped.setCropBox(100, 100, 400, 600);
  const { context } = pdf;
  // The turned page ends at half its scale, with two drawing states left open.
  turned.node.addContentStream(context.register(context.flateStream('0.5 0 0 0.5 0 0 cm q q')));
  const link = context.obj({ Type: 'Annot', Subtype: 'Link', Rect: [0, 0, 9, 9], Border: [0, 0, 0] });
  first.node.set(PDFName.of('Annots'), context.obj([context.register(link)]));
  for (const name of ['Annots', 'Contents', 'Resources'].map(PDFName.of)) {
    const shared = context.register(first.node.lookup(name)!);
    first.node.set(name, shared);
    twin.node.set(name, shared);
  }
  if (locked) lock(pdf);
  return pdf.save();
}

/** The same marks on three pages. In the page's own units each has a box at 100, 150 and a pin that points to 300, 300. */
const RECTS = {
  1: { box: [100, 622, 200, 692], text: [250, 622, 350, 692], pin: [294, 536, 306, 548] },
  2: { box: [150, 100, 220, 200], text: [150, 250, 220, 350], pin: [294, 294, 306, 306] },
  3: { box: [280, 500, 350, 600], text: [280, 350, 350, 450], pin: [194, 394, 206, 406] },
};
const KINDS = { box: 'highlight', text: 'text_box', pin: 'comment' } as const;

export const marks = Object.entries(RECTS).flatMap(([page, rects]) =>
  Object.entries(rects).map(([tool, rect], i) => ({
    id: `${tool}${page}`,
    page: Number(page),
    page_label: page,
    tool,
    kind: KINDS[tool as keyof typeof KINDS],
    color: '#1e88e5',
    width: 2,
    text: tool === 'box' ? 'قاطع 160 A' : '',
    rect,
    points: [],
    created: `2026-12-26T08:00:0${i}`,
  })),
) as unknown as TeamMark[];

/** Places in page units: the edge of the box and beside it, its badge, a text's paper and beside it, the pin. */
export const PLACES = [
  [100, 185],
  [90, 185],
  [100, 145],
  [340, 210],
  [360, 210],
  [300, 293],
] as const;

/** What shows at those places: marks are blue, a text lies on white paper over the grey page. */
export const AS_ON_SCREEN = 'blue grey blue white grey blue';

export const looks = (pixels: readonly (readonly number[])[]): string =>
  pixels.map(([r, , b]) => (b - r > 90 ? 'blue' : r > 235 ? 'white' : 'grey')).join(' ');

export interface Opened {
  page: Page;
  /** An answered call of an action, the first unless told otherwise, and a byte value that came with it. */
  sent(action: string, file: string, nth?: number): Promise<{ call: CallRecord; bytes: Uint8Array }>;
}

/** Opens the submittal with this file. */
export async function submittal(pdf: Uint8Array, marked: readonly TeamMark[] = marks): Promise<Opened> {
  const room = randomUUID();
  const context = await openContext('tablet');
  await context.route('**/doc/**', (route) =>
    route.fulfill({ contentType: 'application/pdf', body: Buffer.from(pdf) }),
  );
  const page = await context.newPage();
  const open = () =>
    page.goto(`/viewer/submittal/index.html?${new URLSearchParams({ room, guides: 'off', who: 'Lina' })}`);
  await open();
  if (marked.length) {
    await page.evaluate((marks) => window.VaroBridge.call('gm_put', { marks }), marked);
    await open();
    await page.locator('.pdf-page').first().waitFor();
    await page.locator('.pill .badge').waitFor();
  }
  return {
    page,
    async sent(action, file, nth = 0) {
      const find = async () => {
        const calls = (await (await page.request.get(`/app/calls?room=${room}`)).json()) as CallRecord[];
        return calls.filter((call) => call.action === action && call.answer)[nth];
      };
      await expect.poll(find).toBeTruthy();
      const call = (await find())!;
      const bytes = await page.request.get(`/app/sent?room=${room}&call=${call.n}&file=${file}`);
      return { call, bytes: await bytes.body() };
    },
  };
}

export async function share(
  { page, sent }: Opened,
  nth = 0,
): Promise<{ call: CallRecord; bytes: Uint8Array }> {
  const pill = page.locator('[data-do="top-show"]');
  if (await pill.isVisible()) await pill.tap();
  await page.locator('[data-do="more"]').tap();
  await page.locator('.menu [data-do="share"]').tap();
  return sent('share', 'pdf', nth);
}
