// Marks that lie close together on a large sheet, worked on as the drawing opens: nobody zooms in first.
import { randomUUID } from 'node:crypto';
import { PDFDocument, StandardFonts } from '@cantoo/pdf-lib';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { choose, done, marking, marks } from '../../../devapp/testing/submittal-marking.ts';
import { doubleTap, swipe } from '../../../devapp/testing/touch.ts';

type Place = readonly [x: number, y: number];

/** A sheet of A3 across with the numbers of a row of contacts. */
async function sheet(): Promise<Buffer> {
  const pdf = await PDFDocument.create();
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  const page = pdf.addPage([1190, 842]);
  for (const [i, text] of ['13', '14', '21', '22'].entries())
    page.drawText(text, { x: 600 + 60 * i, y: 400, size: 18, font });
  return Buffer.from(await pdf.save());
}

/** What a person does with the drawing, by places in px from the sheet's top left corner. */
async function hand(page: Page, by: string) {
  const { x: left, y: top, width } = (await page.locator('.pdf-page').boundingBox())!;
  const on = ([x, y]: Place): [number, number] => [left + x, top + y];
  return {
    /** Px per point of the sheet. */
    scale: width / 1190,
    tap: (x: number, y: number) =>
      by === 'mouse' ? page.mouse.click(...on([x, y])) : page.touchscreen.tap(...on([x, y])),
    tapTwice: (x: number, y: number) => doubleTap(page, on([x, y]), 300),
    async draw(...places: Place[]) {
      if (by !== 'mouse') return swipe(page, places.map(on), 1);
      await page.mouse.move(...on(places[0]));
      await page.mouse.down();
      for (const place of places.slice(1)) await page.mouse.move(...on(place), { steps: 5 });
      await page.mouse.up();
    },
  };
}

const open = async (tool: string, by = 'finger', room?: string, role?: string) => {
  const page = await marking(tool, room, role, { size: 'small', file: await sheet() });
  return { page, ...(await hand(page, by)) };
};

test.each(['finger', 'mouse'])('boxes and strokes leave those beside them as they are, by %s', async (by) => {
  const { page, draw, scale } = await open('box', by);
  const places: Place[] = [
    [200, 60],
    [249, 60],
    [200, 99],
  ];
  for (const [x, y] of places) {
    await draw([x, y], [x + 40, y + 30]);
    await page.locator('.sheet').waitFor();
    await page.evaluate(() => window.__varoBack!());
    await page.locator('.sheet').waitFor({ state: 'hidden' });
  }
  // A click that follows the mouse's release too soon belongs to the drawing.
  const tool = () => page.locator('.viewer').getAttribute('data-tool');
  await expect.poll(() => choose(page, 'ink').then(tool)).toBe('ink');
  const strokes: Place[][] = [
    // 14K
    [
      [100, 60],
      [100, 84],
    ],
    [
      [118, 60],
      [108, 76],
      [124, 76],
    ],
    [
      [118, 66],
      [118, 84],
    ],
    [
      [130, 60],
      [130, 84],
    ],
    [
      [144, 60],
      [132, 72],
      [144, 84],
    ],
  ];
  for (const stroke of strokes) await draw(...stroke);

  const px = (value: number) => Math.round(value * scale);
  const all = await marks(page);
  expect(all.slice(0, 3).map(({ rect: [x1, y1, x2, y2] }) => [x1, 842 - y2, x2, 842 - y1].map(px))).toEqual(
    places.map(([x, y]) => [x, y, x + 40, y + 30]),
  );
  expect(all.slice(3).map(({ points: [[x, y]] }) => [px(x), px(842 - y)])).toEqual(
    strokes.map(([start]) => start),
  );
});

test('comments of two people stand beside each other; the eraser takes those that it touches', async () => {
  const room = randomUUID();
  const { page, tap, tapTwice, draw } = await open('pin', 'finger', room, 'engineer');
  const other = await open('pin', 'finger', room, 'technician');
  const names = Array.from({ length: 10 }, (_, i) => `no. ${i}`);
  const placeOf = (i: number) => [60 + 14 * (i % 5), 80 + 14 * Math.floor(i / 5)] as const;
  const texts = async (of: Page) => (await marks(of)).map(({ text }) => text).sort();
  const without = (...gone: number[]) => names.filter((_, i) => !gone.includes(i));
  async function comment(by: Pick<typeof other, 'page' | 'tap'>, i: number) {
    await by.tap(...placeOf(i));
    await by.page.locator('.sheet textarea').fill(names[i]);
    await done(by.page);
  }

  for (const i of [1, 5, 7]) await comment(other, i);
  await expect.poll(() => texts(page)).toEqual([names[1], names[5], names[7]]);
  for (const i of [0, 2, 3, 4, 6, 8, 9]) await comment({ page, tap }, i);
  expect(await texts(page)).toEqual(names);

  await choose(page, 'eraser');
  const [x, y] = placeOf(6);
  await tapTwice(x, y - 6);
  expect(await texts(page)).toEqual(without(6));
  // Over the heads of two comments between one move and the next.
  await draw([66, 72], [96, 72]);
  expect(await texts(page)).toEqual(without(1, 2, 6));
  await expect.poll(() => texts(other.page)).toEqual(without(1, 2, 6));

  // One of those that are left is moved from between its neighbours.
  await choose(page, 'none');
  const before = await marks(page);
  const [left, top] = placeOf(8);
  await tap(left, top - 8);
  await draw([left, top - 8], [left, top + 52]);
  const moved = (await marks(page)).filter(({ rect }, i) => rect[1] !== before[i].rect[1]);
  expect(moved.map(({ text }) => text)).toEqual([names[8]]);
});

test('numbers in a row each get a new one', async () => {
  const { page, tap, scale } = await open('renum');
  for (const [i, next] of ['33', '34', '41', '42'].entries()) {
    await tap((610 + 60 * i) * scale, (842 - 406) * scale);
    await page.locator('.sheet[data-kind="rn"] [name="to"]').fill(next);
    await page.keyboard.press('Enter');
    await page.locator('.sheet').waitFor({ state: 'hidden' });
  }
  expect((await marks(page)).map(({ rn }) => [rn!.from, rn!.to])).toEqual([
    ['13', '33'],
    ['14', '34'],
    ['21', '41'],
    ['22', '42'],
  ]);
});
