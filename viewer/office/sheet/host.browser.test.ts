/*
 * Drives the office page through Playwright and checks what a person would see: the zoom figure,
 * the warnings, the failure text and whether a grid is there. Each case opens its own page, and
 * none hands state on to another. The failure texts checked here are raised in host.ts and
 * loading.ts and read back from the message box.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openOfficePage, untilSettled } from '../../../devapp/testing/office-page.ts';
import { workbookFile } from '../../../devapp/testing/workbook-file.ts';

const tap = (page: Page, command: string) => page.locator(`[data-a=${command}]`).first().tap();
/**
 * Matches only a message box that is shown, and textContent() waits for one, so a case can call
 * this right after opening.
 */
const failure = (page: Page) => page.locator('#msg:not([hidden]) b').textContent();

it('opens a workbook, zooms it, and keeps its grid from View to Edit and back', async () => {
  const bytes = await workbookFile({
    sheets: [{ xml: '<sheetData><row><c><v>1</v></c></row></sheetData><conditionalFormatting/>' }],
    parts: [{ path: 'xl/vbaProject.bin', content: '' }],
  });
  const { page, errors } = await openOfficePage({ file: { name: 'Macros.xlsm', bytes } });
  // A handle stays bound to this very element, whereas a locator would look again and accept a
  // rebuilt grid too.
  const grid = (await page.locator('.sheet-grid').elementHandle())!;
  const zoom = () => page.locator('#pct').textContent();

  await tap(page, 'lzin');
  expect(await zoom()).toBe('120%');
  // Eight divisions of 1.2 by ZOOM_STEP come to about 0.28, which lsZoom raises to its least
  // value, 0.3.
  for (let i = 0; i < 8; i++) await tap(page, 'lzout');
  expect(await zoom()).toBe('30%');
  await tap(page, 'lz100');
  expect(await zoom()).toBe('100%');

  await tap(page, 'edit');
  await page.locator('[data-a=xtools]').waitFor();
  const warnings = await page.locator('#warn').textContent();
  expect(warnings).toMatch(/Macros cannot be kept.*kept but not shown here/s);
  // For .xlsm, warnOf takes macros out of the listed losses, so they are not announced twice.
  expect(warnings).not.toContain('saving drops them');
  await tap(page, 'view');
  await page.locator('[data-a=xtools]').waitFor({ state: 'detached' });
  expect(await grid.evaluate((element) => element.isConnected)).toBe(true);
  expect(errors).toEqual([]);
});

it.each([
  ['\ucfd0EncryptedPackage', 'This workbook is password-protected — open it with another app.'],
  ['no archive', 'This spreadsheet could not be read. Open it with another app.'],
])('tells why a file does not open (%#)', async (content, text) => {
  const { page } = await openOfficePage({
    file: { name: 'Mailed.xlsx', bytes: Buffer.from(content, 'utf16le') },
  });
  expect(await failure(page)).toBe(text);
});

it('tells why the server did not convert an old format', async () => {
  const file = { name: 'Old.xls', bytes: Uint8Array.of(1) };
  const { page, release } = await openOfficePage({
    file,
    held: ['caps', 'convert'],
    query: { converter: 'fails' },
  });
  // convertedToXlsx awaits needView() before it calls convert, so the answers are released in this
  // order.
  await release('caps', { convert: true });
  await release('convert', { ok: false, error: 'Too old' });
  await untilSettled(page);
  expect(await failure(page)).toBe('The workbook could not be read: Too old');
});

it('does not show a grid that failed to start as ready', async () => {
  const { page } = await openOfficePage({
    doc: 'csv',
    // An init script runs before the page's own scripts, so the grid already meets the throwing
    // getContext.
    prepare: (page) =>
      page.addInitScript(() => {
        HTMLCanvasElement.prototype.getContext = () => {
          throw new Error('no canvas');
        };
      }),
  });
  expect(await failure(page)).toBe('The editor could not be loaded.');
  // lsStart removes its new container when createGrid throws, so no half-made grid may be left.
  expect(await page.locator('.sheet-host, #bar:not([hidden])').count()).toBe(0);
});
