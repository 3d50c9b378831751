// Pages as programs of other makers write them into a PDF.
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { htmlToFile } from '../server/office/converter/formats.ts';
import { hasConverter } from '../server/office/converter/program.ts';
import { sharedBrowser } from './open.ts';

async function browserPrints(html: string): Promise<Uint8Array> {
  const page = await (await sharedBrowser()).newPage();
  await page.setContent(`<html dir="rtl">${html}</html>`);
  const pdf = await page.pdf({ format: 'A4' });
  await page.close();
  return pdf;
}

const python = '/usr/bin/python3';
const QT = `
import sys
from PyQt6.QtGui import QGuiApplication, QPageSize, QPdfWriter, QTextDocument
app = QGuiApplication(["-", "-platform", "offscreen"])
writer = QPdfWriter(sys.argv[2])
writer.setPageSize(QPageSize(QPageSize.PageSizeId.A4))
text = QTextDocument()
text.setHtml(open(sys.argv[1], encoding="utf8").read())
text.print(writer)
`;

/** Qt, with which many drawing programs are made. */
function qtPrints(html: string): Uint8Array {
  const folder = mkdtempSync(join(tmpdir(), 'printed-'));
  try {
    const [page, pdf] = ['page.html', 'page.pdf'].map((name) => join(folder, name));
    writeFileSync(page, `<html dir="rtl">${html}</html>`);
    execFileSync(python, ['-c', QT, page, pdf], { stdio: ['ignore', 'ignore', 'pipe'] });
    return readFileSync(pdf);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** One PDF from each program that is here: a browser, and where they are installed Qt and LibreOffice. */
export async function printedByOthers(html: string): Promise<Uint8Array[]> {
  const hasQt = spawnSync(python, ['-c', 'import PyQt6.QtGui']).status === 0;
  return [
    await browserPrints(html),
    ...(hasQt ? [qtPrints(html)] : []),
    ...(hasConverter() ? [await htmlToFile({ html, dir: 'rtl', lang: 'ar' }, 'pdf')] : []),
  ];
}
