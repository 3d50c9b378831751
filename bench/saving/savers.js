// Our save and the workbook library's, each on a price list that it has open and in which one quantity was changed.
import Library from '@protobi/exceljs';
import { Workbook } from '../../viewer/office/sheet/model/workbook.ts';
import { readXlsx } from '../../viewer/office/sheet/xlsx/read.ts';
import { withoutUnchanged } from '../../viewer/office/sheet/xlsx/save/unchanged-rows.ts';
import { writeXlsx } from '../../viewer/office/sheet/xlsx/save/write.ts';
import { MONEY, priceList, QUANTITY } from '../grids/contestant.ts';

const [ROW, CHANGED] = [5, 4242];
const THIN = { style: 'thin' };

async function priceFile(rows) {
  const book = new Library.Workbook();
  const sheet = book.addWorksheet('Prices');
  for (const [r, cells] of priceList(rows).entries())
    for (const [c, { v, f, look }] of cells.entries())
      Object.assign(sheet.getCell(r + 1, c + 1), {
        value: f ? { formula: f.slice(1), result: v } : v,
        border: { left: THIN, right: THIN, top: THIN, bottom: THIN },
        ...(look === 'money' && { numFmt: MONEY }),
      });
  return new Uint8Array(await book.xlsx.writeBuffer());
}

/** Each opens the file, changes the cell and answers its save. */
const OPENERS = {
  async ours(base) {
    const { sheets, names } = await readXlsx(base);
    const book = new Workbook(sheets, names);
    const [{ index, data }] = book.sheets();
    const v = { ...data[ROW][QUANTITY], v: CHANGED };
    book.apply([{ kind: 'cells', sheet: index, cells: [{ r: ROW, c: QUANTITY, v }] }], 'person');
    // The screen saves in a worker, which the browser does not slow: here it is the page's work, with the copy for it.
    return () =>
      writeXlsx(structuredClone(withoutUnchanged({ base, sheets: book.sheets(), names }, { sheets, names })));
  },
  async other(base) {
    const book = await new Library.Workbook().xlsx.load(base);
    book.worksheets[0].getCell(ROW + 1, QUANTITY + 1).value = CHANGED;
    return () => book.xlsx.writeBuffer();
  },
};

let [file, save, saved] = [];
window.saver = {
  async open(side, rows) {
    file ??= await priceFile(rows);
    save = await OPENERS[side](file);
  },
  async time() {
    const begun = performance.now();
    saved = await save();
    return performance.now() - begun;
  },
  async check() {
    const { sheets } = await readXlsx(new Uint8Array(saved));
    if (!sheets[0].celldata.some(({ r, c, v }) => r === ROW && c === QUANTITY && v.v === CHANGED))
      throw new Error('The change was not saved');
  },
};
