/*
 * Runs spreadsheets of other programs through the converter and the XLSX reader and compares the
 * text that the grid shows for each cell. One .xls is unpacked from the text below, one .ods is
 * zipped here from hand-written XML, and both go through the same test body. The old format's name
 * travels with the bytes, first to the converter and then to `readXlsx`, which uses it to give
 * regional dates their formats back. Since the cells of the .ods file hold one and the same
 * moment, the differences between their texts come from the formats alone.
 */
import { inflateSync } from 'node:zlib';
import JSZip from 'jszip';
import { test, vi } from 'vitest';
import { convertFile } from '../../../../devapp/server/office/converter/formats.ts';
import { needConverter } from '../../../../devapp/testing/converter.ts';
import { CONVERTER_PATIENCE } from '../../../../devapp/testing/timeouts.ts';
import { shownText } from '../model/display-text.ts';
import { readXlsx } from './read.ts';
import type { OldFormat } from './regional-dates.ts';

vi.setConfig({ testTimeout: CONVERTER_PATIENCE });

/**
 * By the Python library xlwt, deflated: 5 December 2026, 13:30, as the region's date and date with time, and in the chosen
 * formats "[$-409]mm/dd/yy" and "m/d/yy;@".
 */
const XLS = [
  'eNrtWE1oE0EU/mazaZLSpElNC60QQtFaa6X+HRRpN4rak6V6UdSirclBalMJXuLFas1REDwpXopV8FL14g960JsHoaIHQRASBS+e',
  'BAUPNet7L7uSrTk0oAXrfMu8efPNvPlh3vzsvJqPFWfud5SwCAPwoWyH0FDFKQohNxEF5ds2q24cpGBr/FMIBWkiG/x4En4Z4Dnk',
  '+S7BwD3zOUngA4VjOIOhyWwmuYzYLX0YVdyHfpIKN4iJoF161SLypMhVIu9KyaciU8JcFtlPZYvqCOatoZ7tjhcfNjolLwKu96HY',
  'vBNmM1rxgr34/BVVKevHrtyp0dMrPiNhNmEW5AKDmWwmx+k4bqEZOLpm47ZNO0YmJvrS6b58PmGGcZtXOqUpuTNVRJycZhbf7CTw',
  '1d0dniU1v7y8AvHfvXyAXLwWH0RbTT5EU16Lb6QpX8xfNUxgCvYJWZwFsk2bFY/asyAnQQWNfGbIHhP17DFhWXtNJNPkZazHZAVG',
  'yXbhzpfX+8eGrePCTDm1sb+u5UZh4wJbkHHkVw7AOT1isUHkRal1tegdIuPk7BR3Dbc6yr5pKXNJcruona2CN9a6Kr2b9MLnA48S',
  'hY/WetLnBkvn4nNvrRl08qDJnr9p9Kpedf0a47HlxsrZqd6LbP9t1woaUafvtnPENsPnjComcsvNT6kKw3V5GYNq8TI+GqPLDBgt',
  'eMCN0H4Iz3xoaGhoaGhoaGj8v1Byj+SbY+UG7Xfu5wHnXecHhbJ+JlmxOIhJ+s7Sz91eZCnOIV+X/7TBr9y61BJt3PdCxiFqPYdx',
  'jEk/xuv2X/q/UtXjWbJh9M8toXrbL9fTz7/c/k+Sw95g',
].join('');

/** The same day in the region's formats as LibreOffice writes them in Britain, and with the month's name. */
const ODS_FORMATS = ['dd/mm/yyyy', 'dd/mm/yy', 'd/m/yy', 'd/m/yy HH:MM', 'd mmm yyyy'];
/**
 * Case matters in the keys: `mm` is the month and `MM` the minutes. A new code in `ODS_FORMATS`
 * needs an entry here, or its element would be named `undefined`.
 */
const PARTS: Record<string, string> = {
  d: 'day',
  dd: 'day number:style="long"',
  m: 'month',
  mm: 'month number:style="long"',
  mmm: 'month number:textual="true"',
  yy: 'year',
  yyyy: 'year number:style="long"',
  HH: 'hours number:style="long"',
  MM: 'minutes number:style="long"',
};

async function odsFile(): Promise<Uint8Array> {
  const styles = ODS_FORMATS.map((format, i) => {
    // Runs of letters become elements and any other character a text of its own: `d/m/yy HH:MM`
    // gives day, "/", month, "/", year, " ", hours, ":", minutes.
    const parts = format.replace(/(\w+)|\W/g, (text, part) =>
      part ? `<number:${PARTS[part]}/>` : `<number:text>${text}</number:text>`,
    );
    // True for `d/m/yy` and `d/m/yy HH:MM` only; `dd/mm/yyyy` begins with `dd` and goes without
    // the attribute.
    const source = format.startsWith('d/') ? 'number:format-source="language"' : '';
    return `<number:date-style style:name="N${i}" number:automatic-order="true" ${source}>${parts}</number:date-style>
      <style:style style:name="c${i}" style:family="table-cell" style:data-style-name="N${i}"/>`;
  });
  const cells = ODS_FORMATS.map(
    (_, i) =>
      `<table:table-cell table:style-name="c${i}" office:value-type="date" office:date-value="2026-12-05T13:30:00"/>`,
  );
  const space = 'urn:oasis:names:tc:opendocument:xmlns';
  const type = 'application/vnd.oasis.opendocument.spreadsheet';
  const zip = new JSZip();
  // An OpenDocument package wants this entry first and uncompressed, which is how JSZip stores
  // entries by default.
  zip.file('mimetype', type);
  zip.file(
    'META-INF/manifest.xml',
    `<m:manifest xmlns:m="${space}:manifest:1.0">
      <m:file-entry m:full-path="/" m:media-type="${type}"/><m:file-entry m:full-path="content.xml" m:media-type="text/xml"/>
    </m:manifest>`,
  );
  zip.file(
    'content.xml',
    `<office:document-content xmlns:office="${space}:office:1.0" xmlns:style="${space}:style:1.0"
      xmlns:table="${space}:table:1.0" xmlns:number="${space}:datastyle:1.0" office:version="1.3">
      <office:automatic-styles>${styles.join('')}</office:automatic-styles>
      <office:body><office:spreadsheet><table:table table:name="S">
        <table:table-row>${cells.join('')}</table:table-row>
      </table:table></office:spreadsheet></office:body>
    </office:document-content>`,
  );
  return zip.generateAsync({ type: 'uint8array' });
}

// In the .ods case the three numeric dates all end as the region's date, the fourth keeps its
// time, and the one with the month's name is no regional date. In the .xls case `mm/dd/yy` counts
// as chosen, so it stays month first.
test.for<[OldFormat, () => Uint8Array | Promise<Uint8Array>, shown: string[]]>([
  [
    'xls',
    () => inflateSync(Buffer.from(XLS, 'base64')),
    ['5/12/2026', '5/12/2026 13:30', '12/05/26', '12/5/26'],
  ],
  ['ods', odsFile, ['5/12/2026', '5/12/2026', '5/12/2026', '5/12/2026 13:30', 'Dec 5, 2026']],
])(
  "another program's .%s file shows the region's dates day first, and chosen formats as they are",
  async ([from, file, shown], context) => {
    needConverter(context);
    const { sheets } = await readXlsx(await convertFile(await file(), from, 'xlsx'), from);
    context.expect(sheets[0].celldata!.map(({ v }) => shownText(v))).toEqual(shown);
  },
);
