// The server's converter runs in English: dates that follow the reader's region come from it month first. Here they get
// their own formats back, so that they read as in any other file and are saved as they were.
import { optionalXml } from './file.ts';
import { REGIONAL_DATES } from './number-formats.ts';
import { Package } from './package.ts';
import { styleEntries } from './styles.ts';
import { attr, numberAttr } from './xml.ts';

/** A month first code that the grid would else take as written. */
export const isEnglishDate = (code: string, regional: string): boolean =>
  code.replaceAll('\\', '') === regional.replace('d/m', 'm/d');

/** The converted workbook with the formats of its region; the same bytes when there are none. */
export async function withRegionalDates(bytes: Uint8Array): Promise<Uint8Array> {
  const parts = await Package.open(bytes);
  const [book = ''] = await parts.related('', 'officeDocument');
  const [path] = await parts.related(book, 'styles');
  const root = await optionalXml(parts, path);
  let isChanged = false;
  for (const entry of styleEntries(root, 'numFmts'))
    for (const [id, regional] of Object.entries(REGIONAL_DATES)) {
      if (!isEnglishDate(attr(entry, 'formatCode'), regional)) continue;
      for (const xf of ['cellStyleXfs', 'cellXfs'].flatMap((list) => styleEntries(root, list)))
        if (numberAttr(xf, 'numFmtId') === numberAttr(entry, 'numFmtId')) {
          xf.setAttribute('numFmtId', id);
          isChanged = true;
        }
    }
  if (!isChanged) return bytes;
  parts.touch(path);
  return parts.bytes();
}
