// The server's converter runs in English: dates that follow the reader's region come from it month first. Here they get
// their own formats back, so that they read as in any other file and are saved as they were.
import { optionalXml } from './file.ts';
import { REGIONAL_DATES } from './number-formats.ts';
import { Package } from './package.ts';
import { styleEntries } from './styles.ts';
import { attr, numberAttr } from './xml.ts';

/** By their numbers as `REGIONAL_DATES` has them: what the converter writes for them, without its backslashes. */
const ENGLISH_DATES: Readonly<Record<string, RegExp>> = {
  14: /^(?:\[\$-409\])?m\/d\/yyyy$/,
  22: /^(?:\[\$-409\])?m\/d\/yyyy h:mm$/,
};
/** Of an .ods file also these. In others somebody has chosen them. */
const ENGLISH_ODS_DATES: typeof ENGLISH_DATES = {
  14: /^(?:m\/d\/yy|mm\/dd\/yy(?:yy)?)$/,
  22: /^mm\/dd\/yy(?:yy)? hh:mm AM\/PM$/,
};

/** The formats that the converter makes workbooks of. */
export type OldFormat = 'xls' | 'ods';

/** The number of the region's format for which a file of that format got this month first code. */
export function regionalDate(code: string, from: OldFormat): string | undefined {
  const plain = code.replaceAll('\\', '');
  return Object.keys(REGIONAL_DATES).find(
    (id) => ENGLISH_DATES[id].test(plain) || (from === 'ods' && ENGLISH_ODS_DATES[id].test(plain)),
  );
}

/** The converted workbook with the formats of its region; the same bytes when there are none. */
export async function withRegionalDates(bytes: Uint8Array, from: OldFormat): Promise<Uint8Array> {
  const parts = await Package.open(bytes);
  const [book = ''] = await parts.related('', 'officeDocument');
  const [path] = await parts.related(book, 'styles');
  const root = await optionalXml(parts, path);
  let isChanged = false;
  for (const entry of styleEntries(root, 'numFmts')) {
    const id = regionalDate(attr(entry, 'formatCode'), from);
    if (!id) continue;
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
