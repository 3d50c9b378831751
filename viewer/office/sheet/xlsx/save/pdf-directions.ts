// Aligns a workbook's texts for its PDF. The converter would else set each by the direction of its first letter.
import { touchWorksheet, type Worksheet, type XlsxFile } from '../file.ts';
import { type FileCell, readRow } from '../read-row.ts';
import { parseRow, type Row } from '../rows.ts';
import { attr, cloneElement, createElement, numberAttr, printXml } from '../xml.ts';
import { isRightToLeft } from './settings.ts';
import type { StyleList } from './style-list.ts';

/**
 * Text from the shared list, from a formula or in the cell itself. Empty text needs no alignment.
 */
const holdsText = ({ type, value }: FileCell) => ['s', 'str', 'inlineStr'].includes(type) && !!value;

function alignedRows({ root, rows }: Worksheet, styles: StyleList): Row[] {
  const rtl = isRightToLeft(root);
  // The new style number for each old one, so that a style is worked out once per sheet however
  // many cells use it.
  const aligned: number[] = [];
  const align = (number: number) => {
    const old = styles.style(number).alignment;
    // An alignment that was set on purpose stays. Only "general" leaves the side to the text.
    if (!['', 'general'].includes(attr(old, 'horizontal'))) return number;
    const alignment = old ? cloneElement(old) : createElement(styles.root, 'alignment');
    alignment.setAttribute('horizontal', rtl ? 'right' : 'left');
    // Missing or 0 means that the content decides, so it is replaced by 2 for right to left or 1
    // for left to right.
    if (!numberAttr(old, 'readingOrder')) alignment.setAttribute('readingOrder', rtl ? 2 : 1);
    return styles.changed(number, { alignment });
  };
  return rows.map((row) => {
    const read = readRow(row).cells;
    // Spares rows without text the parsing and printing.
    if (!read.some(holdsText)) return row;
    const { element, cells } = parseRow(row);
    read.forEach((cell, i) => {
      // Relies on `readRow` and `parseRow` giving the same cells in the same order.
      if (holdsText(cell)) cells[i].element.setAttribute('s', (aligned[cell.style] ??= align(cell.style)));
    });
    return { r: row.r, text: printXml(element) };
  });
}

export function pdfDirFix({ worksheets }: XlsxFile, styles: StyleList): void {
  let rows: Row[][];
  try {
    // All rows are worked out before any sheet gets its own, so a failure leaves every sheet's
    // rows as they were.
    rows = worksheets.map((worksheet) => alignedRows(worksheet, styles));
  } catch {
    // A PDF with its texts as they are is better than none.
    return;
  }
  worksheets.forEach((worksheet, i) => {
    worksheet.rows = rows[i];
    touchWorksheet(worksheet);
  });
}
