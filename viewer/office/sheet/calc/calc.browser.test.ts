/*
 * Opens a generated workbook in the real page and reads the results off the canvas, where cell
 * texts exist only as drawing calls.
 */
import { expect, it } from 'vitest';
import { openOfficePage } from '../../../../devapp/testing/office-page.ts';
import { workbookFile } from '../../../../devapp/testing/workbook-file.ts';

it('the worker computes a missing result for viewing, and a stale one for editing', async () => {
  // With 21.25 in A1, B1 lacks its result of 42.5, and C1 stores 7.5 where 63.75 is right.
  const xml = `<sheetData><row><c><v>21.25</v></c><c><f>A1*2</f></c><c><f>A1*3</f><v>7.5</v></c></row></sheetData>`;
  const { page, errors } = await openOfficePage({
    file: { name: 'Generated.xlsx', bytes: await workbookFile({ sheets: [{ xml }] }) },
  });
  const painted = await page.evaluateHandle(() => {
    const texts: string[] = [];
    const { fillText } = CanvasRenderingContext2D.prototype;
    CanvasRenderingContext2D.prototype.fillText = function (...given) {
      texts.push(given[0]);
      fillText.apply(this, given);
    };
    // The handle refers to the live array, so each poll also sees texts painted after this call.
    return texts;
  });
  // Paints anew, in case the result is there already.
  await page.locator('[data-a=lzin]').first().tap();
  await expect.poll(() => painted.jsonValue()).toEqual(expect.arrayContaining(['42.5', '7.5']));
  await page.locator('[data-a=edit]').first().tap();
  await expect.poll(() => painted.jsonValue()).toContain('63.75');
  expect(errors).toEqual([]);
});
