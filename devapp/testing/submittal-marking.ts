// What the browser tests of marking share: one small page on a phone, and the fingers of the person who marks it.
import { randomUUID } from 'node:crypto';
import { PDFDocument, StandardFonts } from '@cantoo/pdf-lib';
import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import type { TeamMark } from '../../viewer/marks/record.ts';
import { errorsOf, openContext, type sizes } from './open.ts';

/** An upright A4 page with a device and the numbers of its contact. */
async function drawing(): Promise<Buffer> {
  const pdf = await PDFDocument.create();
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  const page = pdf.addPage([595, 842]);
  for (const [text, x, y] of [
    ['-K1', 200, 610],
    ['13', 240, 630],
    ['14', 240, 590],
  ] as const)
    page.drawText(text, { x, y, size: 12, font });
  return Buffer.from(await pdf.save());
}

/** Opens that page, or another file, with marking on and a tool chosen. No script may fail in it. */
export async function marking(
  tool: string,
  room: string = randomUUID(),
  role = 'manager',
  { size = 'phone', file }: { size?: keyof typeof sizes; file?: Buffer } = {},
): Promise<Page> {
  const context = await openContext(size);
  const body = file ?? (await drawing());
  await context.route('**/doc/**', (route) => route.fulfill({ contentType: 'application/pdf', body }));
  await context.addInitScript(() => localStorage.setItem('varo.marksVis', 'all'));
  const page = await context.newPage();
  const errors = errorsOf(page);
  onTestFinished(() => expect(errors).toEqual([]));
  await page.goto(`/viewer/submittal/index.html?${new URLSearchParams({ room, role, guides: 'off' })}`);
  await page.locator('.pdf-page').waitFor();
  await page.tap('[data-do="markup"]');
  await choose(page, tool);
  return page;
}

export const choose = (page: Page, tool: string) => page.tap(`[data-do="tool"][data-tool="${tool}"]`);

/** Closes the sheet of a mark. */
export async function done(page: Page) {
  await page.locator('.sheet footer [data-x]').tap();
  await page.locator('.sheet').waitFor({ state: 'hidden' });
}

/** The marks as this device keeps them. */
export const marks = (page: Page): Promise<TeamMark[]> =>
  page.evaluate(() => {
    const key = Object.keys(localStorage).find((name) => name.startsWith('varo_sbv_marks_'));
    return key ? JSON.parse(localStorage[key]).marks : [];
  });
