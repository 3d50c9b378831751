/*
 * Prints the same Arabic lines to PDFs through other programs, joins the first page of each into
 * one set and searches that in the viewer's find bar. Each query must give as many hits as there
 * are PDFs, and two words of a line must lie in the right order on the page.
 */
import { PDFDocument } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { printedByOthers } from '../../../devapp/testing/other-programs.ts';
import { submittal } from '../../../devapp/testing/submittal-output.ts';
import { CONVERTER_PATIENCE } from '../../../devapp/testing/timeouts.ts';

const LINES = [
  'لوحة التوزيع الرئيسية MDB-1',
  'قاطع رئيسي 160 أمبير للأحمال والأبواب',
  'مَحَطَّة المياه لا تُفتح إلا ثلاث مرات',
  'الجهاز -K1 بمقاس 800×1700×400 مم',
];

/** Each program writes the letters of a line in an order of its own. */
test('Arabic is found in pages that other programs made', { timeout: CONVERTER_PATIENCE }, async () => {
  const made = await printedByOthers(LINES.map((line) => `<p>${line}</p>`).join(''));
  const set = await PDFDocument.create();
  for (const pdf of made) {
    const [page] = await set.copyPages(await PDFDocument.load(pdf), [0]);
    set.addPage(page);
  }
  const { page } = await submittal(await set.save(), []);
  await page.locator('.pdf-page.drawn').first().waitFor();
  await page.keyboard.press('Control+f');
  const field = page.locator('.find-bar input');
  const count = page.locator('.find-bar [role="status"]');
  // Gives the box of the current hit, told from the others by the fill that highlights keeps for
  // it.
  const find = async (query: string) => {
    // The count of the last search must not be taken for this one's. Enter could already mean the next hit.
    await field.fill('');
    await expect.poll(() => count.textContent()).not.toMatch(/\d/);
    await field.fill(query);
    const once = new RegExp(`1 / ${made.length}\\W*$`);
    await expect.poll(() => count.textContent(), { message: query }).toMatch(once);
    return (await page.locator('.marks rect[fill="#ff8a00"]').first().boundingBox())!;
  };
  // Some differ from the printed text: ابواب lacks the hamza, محطة المياه the vowel marks, so they
  // match only once both sides are folded.
  for (const query of [
    'التوزيع الرئيسية',
    'رئيسي 160',
    'ابواب',
    'محطة المياه',
    'ثلاث',
    '-K1',
    '800×1700×400',
  ])
    await find(query);
  // The line reads from the right, so its first word must begin beyond the right edge of the
  // second.
  const [first, second] = [await find('لوحة'), await find('التوزيع')];
  expect(first.x).toBeGreaterThan(second.x + second.width);
});
