/*
 * Makes one edit in a real browser page, from opening the document to replacing the file, and
 * reads the folder's file before and after. The two pictures are records by sheet, cell and
 * property, so comparing their keys shows what the save touched.
 */
import { expect, it } from 'vitest';
import { openOfficePage } from '../../../../../devapp/testing/office-page.ts';
import { faultsOf } from '../../../../../devapp/testing/workbook-faults.ts';
import { pictureOf } from '../../../../../devapp/testing/workbook-work.ts';
import { readXlsx } from '../read.ts';

it("saves a typed quantity, with the totals that follow from it, into the folder's file", async () => {
  const { page, folder, path, errors } = await openOfficePage({ doc: 'prices' });
  const inFolder = async () => pictureOf((await readXlsx((await folder.read(path))!)).sheets);
  const before = await inFolder();
  await page.locator('[data-a=edit]').first().tap();
  await page.locator('[data-a=xtools]').waitFor();
  await page.locator('.sheet-grid').tap({ position: { x: 60, y: 300 } });
  // The first cell outside the frozen panes is B3.
  for (const key of ['Control+Home', 'ArrowRight', 'ArrowRight', '7', '7', 'Enter'])
    await page.keyboard.press(key);
  await page.locator('[data-a=save]').first().tap();
  await page.getByRole('button', { name: 'Replace', exact: true }).tap();

  // The tap does not wait for the writing, so the file is read again until D3 holds the typed
  // number.
  await expect.poll(async () => (await inFolder())['0 D3 val']).toBe('N:77');
  const after = await inFolder();
  const changed = Object.keys({ ...before, ...after }).filter((key) => before[key] !== after[key]);
  expect(changed).toEqual(expect.arrayContaining(['0 F3 val', '1 B5 val']));
  // Styles, formulas and the rest must read as before: typing may change nothing but values.
  expect(changed.filter((key) => !key.endsWith(' val'))).toEqual([]);
  expect(await faultsOf((await folder.read(path))!)).toEqual([]);
  expect(errors).toEqual([]);
});
