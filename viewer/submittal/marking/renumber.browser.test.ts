import { degrees, PDFDocument, StandardFonts } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { submittal } from '../../../devapp/testing/submittal-output.ts';

/** A drawing that lies across, as many programs store it: an upright page that is shown turned. */
async function turned(): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  const page = pdf.addPage([595, 842]);
  page.setRotation(degrees(90));
  for (const [text, across, down] of [
    ['-K1', 300, 260],
    ['13 14 21 22', 300, 300],
  ] as const)
    page.drawText(text, { x: down, y: across, size: 12, font, rotate: degrees(90) });
  return pdf.save();
}

test('a tap on a number of a turned page takes that number alone, with its device', async () => {
  const { page } = await submittal(await turned(), []);
  const sheet = page.locator('.pdf-page');
  await sheet.waitFor();
  await page.locator('[data-do="markup"]').tap();
  await page.locator('[data-do="tool"][data-tool="renum"]').tap();
  const { width } = (await sheet.boundingBox())!;
  const scale = width / 842;
  await sheet.tap({ position: { x: 325 * scale, y: 296 * scale } });
  await expect.poll(() => page.locator('.renumber [name="from"]').inputValue()).toBe('14');
  expect(await page.locator('.sheet .tag').textContent()).toBe('-K1');
});
