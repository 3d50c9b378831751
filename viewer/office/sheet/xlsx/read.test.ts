/*
 * Builds small workbooks from XML snippets, reads them and compares the result with the grid
 * records expected. Tests of cells and worksheets go through `sheetOf`, which adds the shared
 * style and string tables and keys the cells by name. Those on damaged or foreign files take a
 * finished package and alter its parts with `rewritten`. Two tests also save: they open the file,
 * change a worksheet, touch it and take the bytes, in that order. Style and string numbers in the
 * snippets are positions in the tables below, so the order of those tables matters throughout.
 */
import JSZip from 'jszip';
import { describe, expect, it } from 'vitest';
import { SPACES, type WorkbookSource, workbookFile } from '../../../../devapp/testing/workbook-file.ts';
import type { GridCell } from '../../../codoc/grid.ts';
import { createUnpacker, TooLarge } from '../../base/archive.ts';
import { cellName } from '../formulas/addresses.ts';
import { oedColorIn, oedTheme } from './colours.ts';
import { openXlsx, touchWorksheet } from './file.ts';
import { isDateFormat } from './number-formats.ts';
import { readXlsx } from './read.ts';
import { spellOutShared } from './rows.ts';
import { appendElement, decodeText, encodeText, parseXml } from './xml.ts';

/**
 * Positions of the `xf` elements in `cellXfs` below, where 0 is the bare first one. Insert a new
 * style at the end, or these numbers point at the wrong formats.
 */
const [DATE, TEXT, FIXED, BOLD, FILLED, BOXED, TIME, TURNED] = [1, 2, 3, 4, 5, 6, 7, 8];
/**
 * Several entries are here for what they must not give: the pattern "none" has a colour but no
 * background, `<i val="0"/>` is not italic, and the empty `<right/>` is no border side. The double
 * left side names no colour and is expected in black.
 */
const styles = `<numFmts><numFmt numFmtId="164" formatCode="dd/mm/yyyy"/></numFmts>
  <fonts><font><color rgb="FF000000"/></font>
    <font><b/><i val="0"/><u val="double"/><sz val="14"/><color theme="4" tint="-0.25"/><name val="Arial"/></font></fonts>
  <fills><fill><patternFill patternType="none"><fgColor indexed="2"/></patternFill></fill>
    <fill><patternFill patternType="solid"><fgColor rgb="FFFFFFFF"/></patternFill></fill></fills>
  <borders><border/><border><left style="double"/><right/><bottom style="thin"><color indexed="10"/></bottom></border></borders>
  <cellXfs><xf/><xf numFmtId="164"/><xf numFmtId="49"/><xf numFmtId="2"/><xf fontId="1"/><xf fillId="1"/><xf borderId="1"/>
    <xf numFmtId="20"/><xf><alignment horizontal="justify" vertical="center" wrapText="1" textRotation="135"/></xf></cellXfs>`;
/**
 * Cells refer to these by position, from 0. Number 2 checks that `_x000D_` becomes a carriage
 * return and that the phonetic text in `rPh` stays out of the value; number 3 has two runs, of
 * which only the second has a font of its own.
 */
const strings = `<si><t>لوحة</t></si><si/><si><t>a &amp; b_x000D_</t><rPh><t>sound</t></rPh></si>
  <si><r><t>x</t></r><r><rPr><i/><rFont val="Tahoma"/></rPr><t xml:space="preserve"> y</t></r></si>`;

const data = (rows: string) => `<sheetData>${rows}</sheetData>`;
/**
 * The source is spread last, so a test can bring its own styles or strings in place of the shared
 * ones.
 */
const read = async (source: WorkbookSource) => readXlsx(await workbookFile({ styles, strings, ...source }));

/**
 * Gives the first sheet only. A `sheets` in `more` replaces the one made from `xml`, which is how
 * a test adds relationships to its worksheet.
 */
async function sheetOf(xml: string, more: Partial<WorkbookSource> = {}) {
  const [sheet] = (await read({ sheets: [{ xml }], ...more })).sheets;
  const cells: Record<string, GridCell> = Object.fromEntries(
    sheet.celldata!.map(({ r, c, v }) => [cellName(r, c), v]),
  );
  return { ...sheet, cells };
}

/** The file with the text of each entry changed, and its name too. */
async function rewritten(
  bytes: Uint8Array,
  text: (xml: string, name: string) => string | Uint8Array,
  path = (name: string) => name,
) {
  // Entries are decoded as text before `text` sees them, so this suits packages whose parts are
  // XML. `text` gets the old name of an entry, even where `path` gives it a new one.
  const copy = new JSZip();
  for (const entry of Object.values((await JSZip.loadAsync(bytes)).files))
    if (!entry.dir) copy.file(path(entry.name), text(await entry.async('string'), entry.name));
  return copy.generateAsync({ type: 'uint8array' });
}

describe('a cell', () => {
  const ct = (t: string, fa = 'General') => ({ ct: { fa, t } });
  // What the BOLD style gives. The tint of -0.25 keeps three quarters of the lightness of theme
  // colour 4, and a double underline counts as a plain one.
  const font = { ff: 'Arial', fs: 14, bl: 1, un: 1, fc: '#2f5597' };
  // The first item continues an open `<c r="A1"` tag, so it starts with an attribute or with `>`.
  // Undefined means that the grid gets no cell: an empty cell with only borders is one, since
  // borders go to the sheet's `borderInfo`. Style 999 does not exist and falls back to style 0.
  // The ISO date 1970-01-01 at noon becomes day 25569.5, and takes a date format because its own,
  // `0.00`, is none.
  it.each<[string, object | undefined]>([
    ['><v>1.5</v>', { v: 1.5, ...ct('n') }],
    [' t="s"><v>0</v>', { v: 'لوحة', m: 'لوحة', ...ct('g') }],
    [` s="${TEXT}" t="s"><v>2</v>`, { v: 'a & b\r', m: 'a & b\r', ...ct('s', '@') }],
    [' t="inlineStr"><is><t>own</t></is>', { v: 'own', m: 'own', ...ct('g') }],
    [' t="b"><v>0</v>', { v: false, m: 'FALSE', ...ct('b') }],
    [` s="${FIXED}" t="e"><v>#N/A</v>`, { v: '#N/A', ...ct('e') }],
    [` s="${DATE}"><v>46000.5</v>`, { v: 46000.5, ...ct('d', 'dd/mm/yyyy') }],
    [` s="${FIXED}" t="d"><v>1970-01-01T12:00:00</v>`, { v: 25569.5, ...ct('d', 'yyyy-mm-dd') }],
    [` s="${FIXED}" t="b"><f>1&gt;0</f><v>1</v>`, { f: '=1>0', v: true, ...ct('b') }],
    ['><f>_xlfn._xlws.SORT(B1)&amp;"_xlfn."</f>', { f: '=SORT(B1)&"_xlfn."', ...ct('n') }],
    [' t="str"><f>""</f><v></v>', { f: '=""', v: '', ...ct('g') }],
    ['><f t="shared" si="9"/><v>4</v>', { v: 4, ...ct('n') }],
    [
      ` s="${BOLD}" t="s"><v>3</v>`,
      {
        ...font,
        ct: {
          fa: 'General',
          t: 'inlineStr',
          s: [
            { v: 'x', ...font },
            { v: ' y', it: 1, ff: 'Tahoma' },
          ],
        },
      },
    ],
    ['>', undefined],
    [` s="${BOXED}">`, undefined],
    [` s="${BOLD}">`, font],
    [` s="${FIXED}">`, ct('n', '0.00')],
    [` s="${FILLED}">`, { bg: '#ffffff' }],
    [` s="${TURNED}">`, { ht: '1', vt: '0', tb: '2', tr: '2' }],
    [' s="999"><v>NaN</v>', { v: 'NaN', m: 'NaN', ...ct('g') }],
  ])('%s', async (rest, expected) => {
    // The blank sends the second row through the XML parser, which must agree with the short way.
    const { cells } = await sheetOf(
      data(`<row r="1"><c r="A1"${rest}</c></row><row r="2"> <c r="A2"${rest}</c></row>`),
    );
    // `toEqual` takes a property that is undefined for one that is absent, so a leftover undefined
    // key in a cell does not fail here.
    expect([cells.A1, cells.A2]).toEqual([expected, expected]);
  });

  it('of a file that counts from 1904 has its days, but not its times, counted from 1900', async () => {
    // Neither the row nor its cells have an address, so their places come from their order. Day 0
    // of 1904 is day 1462 counted from 1900; the half day under a time format and the plain 7 must
    // not be shifted by that.
    const row = `<row><c s="${DATE}"><v>0</v></c><c s="${TIME}"><v>0.5</v></c><c><v>7</v></c></row>`;
    const { celldata } = await sheetOf(data(row), { before: '<workbookPr date1904="true"/>' });
    expect(celldata!.map(({ v }) => v.v)).toEqual([1462, 0.5, 7]);
  });

  it('tells date formats from others', () => {
    // Only the first two are dates, and the check below relies on that order. The others have date
    // letters where they do not count: in a colour name, in quotes, after a backslash or in an
    // exponent.
    const formats = ['hh:mm', '[$-401]d mmm', '[Red]0.00', '0 "days"', '0\\h', '0.00E+00', 'General', '@'];
    expect(formats.filter(isDateFormat)).toEqual(formats.slice(0, 2));
  });
});

// A positive tint moves the lightness towards white: with 0.5, black goes from 0 to 127.5, rounded
// to 128, or 80 in hex. A negative one scales it down: white with -0.05 is 255 × 0.95 = 242, or
// f2. A theme number out of range gives way to `indexed`, the first two digits of `rgb` are
// dropped, and text that is no hex colour gives an empty string.
it.each([
  ['theme="4" tint="0.8"', '#dae3f3'],
  ['theme="4" tint="0.6"', '#b4c7e7'],
  ['theme="0" tint="-0.05"', '#f2f2f2'],
  ['theme="1" tint="0.5"', '#808080'],
  ['theme="5"', '#123abc'],
  ['theme="40" indexed="65"', '#ffffff'],
  ['indexed="0"', '#0a0b0c'],
  ['rgb="00ABCDEF"', '#abcdef'],
  ['rgb="red;top"', ''],
  ['auto="1"', ''],
])('reads the colour %s', (attributes, expected) => {
  // This theme defines only its second accent and the first palette colour. The rows for themes 0,
  // 1 and 4 therefore check the colours used when a file does not name them.
  const theme = oedTheme(
    parseXml(
      '<a:theme><a:clrScheme><a:accent2><a:sysClr lastClr="123abc"/></a:accent2></a:clrScheme></a:theme>',
    ),
    parseXml(
      '<styleSheet><colors><indexedColors><rgbColor rgb="000A0B0C"/></indexedColors></colors></styleSheet>',
    ),
  );
  expect(oedColorIn(parseXml(`<color ${attributes}/>`), theme)).toBe(expected);
});

describe('a worksheet', () => {
  it('has its sizes, hidden lines, borders, merges, frozen panes and tab colour', async () => {
    // The cell T70 sets the used range, 70 rows by 20 columns. The second merge shares B2 with the
    // first, and the third covers billions of cells, far over the limit on merge markers, so
    // neither is shown.
    const sheet = await sheetOf(`<sheetPr><tabColor rgb="FF00FF00"/></sheetPr>
      <sheetViews><sheetView><pane xSplit="2" ySplit="2" state="frozen"/></sheetView></sheetViews>
      <cols><col min="1" max="2" width="8.43"/><col min="3" max="3" width="0" hidden="1"/></cols>
      ${data(`<row r="1" ht="15"><c><v>1</v></c><c s="${BOXED}"><v>2</v></c></row><row r="70" ht="0" hidden="1"><c r="T70"><v>3</v></c></row>`)}
      <mergeCells><mergeCell ref="A1:B2"/><mergeCell ref="B2:C3"/><mergeCell ref="A9:XFD1048576"/></mergeCells>`);
    // 70 used rows offer 70 + 40 = 110, and 20 used columns offer 20 + 8 = 28. The usual width of
    // 8.43 characters is 8.43 × 7 + 5, rounded to 64 pixels.
    expect(sheet).toMatchObject({ index: 'x1', row: 110, column: 28, color: '#00ff00', defaultColWidth: 64 });
    // The focus is the last frozen line counted from 0, so a split after two lines gives 1.
    expect(sheet.frozen).toEqual({ type: 'rangeBoth', range: { row_focus: 1, column_focus: 1 } });
    const sides = { l: { style: 7, color: '#000000' }, b: { style: 1, color: '#ff0000' } };
    // Row 70 has a height of 0 and thus no entry in `rowlen`, while the column of width 0 still
    // gets 5 pixels from the fixed part of the formula. A hidden line is marked by its key; the
    // value is 0.
    expect(sheet.config).toEqual({
      merge: { '0_0': { r: 0, c: 0, rs: 2, cs: 2 } },
      borderInfo: [{ rangeType: 'cell', value: { row_index: 0, col_index: 1, ...sides } }],
      rowlen: { 0: 20 },
      rowhidden: { 69: 0 },
      columnlen: { 0: 64, 1: 64, 2: 5 },
      colhidden: { 2: 0 },
    });
    expect(sheet.cells.A1).toMatchObject({ v: 1, mc: { rs: 2, cs: 2 } });
    // B1 had the value 2, but a covered cell holds only the pointer to the first cell of its
    // merge. Its border stays in `borderInfo`.
    expect([sheet.cells.B1, sheet.cells.A2, sheet.cells.B2]).toEqual(Array(3).fill({ mc: { r: 0, c: 0 } }));
  });

  it('shows the format of whole rows and columns on the empty cells of the used range', async () => {
    // Without `customFormat` the reader ignores the style number of a row.
    const styledRow = (r: number) => `<row r="${r}" s="${FILLED}" customFormat="1"/>`;
    // B3 makes the used range three rows by two columns. Its 100 offered rows include the styled
    // row 30 but not row 200. D1 stays out because the file has a cell there with no format of its
    // own, which wins over the column's.
    const { cells } = await sheetOf(`<cols><col min="4" max="4" style="${FIXED}"/></cols>
      ${data(`<row r="1"><c r="D1"/></row><row r="3"><c r="B3"><v>1</v></c></row>${styledRow(30)}${styledRow(200)}`)}`);
    expect(Object.keys(cells)).toEqual(['D2', 'B3', 'D3', 'A30', 'B30', 'D30']);
    // Where a styled row crosses a styled column, both show: the fill of the row and the number
    // format of the column.
    expect(cells.D30).toEqual({ bg: '#ffffff', ct: { fa: '0.00', t: 'n' } });
  });

  it('keeps every link address, and the number under a link; notes show also where there is no cell', async () => {
    // The link on D1 has only a `location` inside the workbook, so it is left out. The one on
    // B1:C1 counts for its first cell, and its location is joined to the address after a `#`.
    const xml = `${data('<row><c><v>5</v></c></row>')}<hyperlinks><hyperlink ref="A1" r:id="js"/>
      <hyperlink ref="B1:C1" r:id="web" location="top"/><hyperlink ref="D1" location="Sheet1!A1"/></hyperlinks>`;
    // The target `../Comments1.xml` differs in case from the part `xl/comments1.xml` below, and
    // must still find it.
    const related = [
      { id: 'js', type: 'hyperlink', target: 'javascript:alert(1)' },
      { id: 'web', type: 'hyperlink', target: 'https://example.com/' },
      { id: 'notes', type: 'comments', target: '../Comments1.xml' },
    ];
    const note =
      '<comment ref="E5"><text><r><rPr><b/></rPr><t>Ali: </t></r><r><t>check</t></r></text></comment>';
    const parts = [
      {
        path: 'xl/comments1.xml',
        content: `<comments ${SPACES}><commentList>${note}</commentList></comments>`,
      },
    ];
    const { cells, hyperlink } = await sheetOf('', { sheets: [{ xml, related }], parts });
    expect(Object.values(hyperlink!).map((link) => link.linkAddress)).toEqual([
      'javascript:alert(1)',
      'https://example.com/#top',
    ]);
    // A1 has a cell and keeps its 5. B1 has none in the file, so one is made that shows the
    // address; E5 is made for the note, whose runs are joined into one text.
    expect([cells.A1.v, cells.B1.v, cells.E5.ps?.value]).toEqual([
      5,
      'https://example.com/#top',
      'Ali: check',
    ]);
  });

  it('gives each cell of a shared formula its own text, when read and when spelt out in the file', async () => {
    // B2 uses the formula before B3 defines it. Read from B3, `A3*$A$1` becomes A2 one row up and
    // B3 one column to the right, while `$A$1` stays put.
    const xml = data(`<row r="2"><c r="B2"><f t="shared" si="0"/></c></row>
      <row r="3"><c r="B3"><f t="shared" si="0" ref="B2:C3">A3*$A$1</f></c><c r="C3"><f t="shared" si="0"/></c></row>`);
    const bytes = await workbookFile({ sheets: [{ xml }] });
    const file = await openXlsx(bytes);
    spellOutShared(file.worksheets[0].rows);
    touchWorksheet(file.worksheets[0]);
    expect(await file.package.text(file.worksheets[0].path)).not.toContain('shared');
    // The untouched bytes test the reader alone, the saved ones the formulas written out in the
    // file. Both must give the same three.
    for (const one of [bytes, await file.package.bytes()]) {
      const [sheet] = (await readXlsx(one)).sheets;
      expect(sheet.celldata!.map(({ v }) => v.f)).toEqual(['=A2*$A$1', '=A3*$A$1', '=B3*$A$1']);
      expect(sheet.calcChain).toHaveLength(3);
    }
  });
});

describe('a workbook', () => {
  const [plain, hidden] = [{ xml: data('') }, { xml: data(''), state: 'veryHidden' }];
  const chart = { xml: '', kind: 'chartsheet' } as const;

  // `tab` counts from 0 over all sheets, chart sheets included, and so does the number after the
  // `x`, but from 1. A tab that is hidden, a chart or out of range gives way to a sheet that can
  // be shown; if all are hidden, the first opens. A book of charts alone still opens on a sheet,
  // `n1`.
  it.each([
    [[chart, plain, plain], 2, 'x3'],
    [[chart, hidden, plain], 0, 'x3'],
    [[hidden, plain, hidden], 2, 'x2'],
    [[hidden, hidden], 9, 'x1'],
    [[chart], 0, 'n1'],
  ])('opens on a sheet that can be shown (%#)', async (sheets, tab, index) => {
    const book = await read({ sheets, before: `<bookViews><workbookView activeTab="${tab}"/></bookViews>` });
    expect(book.sheets.filter(({ status }) => status).map((sheet) => sheet.index)).toEqual([index]);
  });

  it('gives its names, tables and array ranges', async () => {
    const xml = data('<row><c><f t="array" ref="A1:A2">B1:B2</f></c></row>');
    // The table does not say whether it has a header row, which means that it has one. Its range
    // of four rows includes the header and the totals row, and `_x000a_` in a column name is a
    // line break.
    const table =
      '<table displayName="Parts" ref="C1:C4" totalsRowCount="1"><tableColumns><tableColumn name="Unit_x000a_price"/></tableColumns></table>';
    // `localSheetId` counts the chart sheet too, so 1 is the worksheet `x2`.
    const { names } = await read({
      sheets: [chart, { xml, related: [{ id: 't', type: 'table', target: '/xl/t.xml' }] }],
      after:
        '<definedNames><definedName name="Vat">0.15</definedName><definedName name="Own" localSheetId="1">Sheet2!$A$1</definedName></definedNames>',
      parts: [{ path: 'xl/t.xml', content: table }],
    });
    expect(names).toEqual({
      names: [
        { name: 'Vat', sheet: null, formula: '0.15' },
        { name: 'Own', sheet: 'x2', formula: 'Sheet2!$A$1' },
      ],
      tables: [
        {
          name: 'Parts',
          sheet: 'x2',
          range: { row: [0, 3], column: [2, 2] },
          columns: ['Unit\nprice'],
          header: true,
          totals: true,
        },
      ],
      arrays: [{ sheet: 'x2', range: { row: [0, 1], column: [0, 0] } }],
    });
  });

  it.each([
    ['xl/charts/chart1.xml', [], false],
    ['xl/pivotTables/pivotTable1.xml', [], false],
    ['xl/media/image1.png', [], true],
    ['xl/vbaProject.bin', ['macros'], false],
  ])('with %s names only what a save really loses', async (path, losses, keeps) => {
    // An empty array matches only an empty one here, so a loss reported without need fails the
    // test.
    expect(await read({ sheets: [plain], parts: [{ path, content: '' }] })).toMatchObject({ losses, keeps });
  });
});

describe('a file of another program', () => {
  const made = () =>
    workbookFile({
      styles,
      strings,
      sheets: [{ xml: data('<row r="2"><c r="B2" t="s"><v>0</v></c></row>') }],
    });
  const only = (part: string, change: (xml: string) => string | Uint8Array) => (xml: string, name: string) =>
    name.includes(part) ? change(xml) : xml;
  // Puts `x:` on the tags and binds the first default namespace to that prefix. The XML
  // declaration and comments do not match, as no letter follows their `<`; relationship parts stay
  // as they are.
  const prefixed = (xml: string, name: string) =>
    name.endsWith('.rels') ? xml : xml.replace(/<(\/?)(\w)/g, '<$1x:$2').replace('xmlns=', 'xmlns:x=');

  // However the file is altered, the result must be the one text in B2. With no number on its row,
  // only the address of the cell still tells that it is in the second row.
  it.each<[string, Parameters<typeof rewritten>[1], Parameters<typeof rewritten>[2]?]>([
    ['prefixes', prefixed],
    [
      'the strict namespaces',
      (xml) =>
        xml.replaceAll(
          'schemas.openxmlformats.org/officeDocument/2006',
          'purl.oclc.org/ooxml/officeDocument',
        ),
    ],
    [
      'backslashes and capitals in its names',
      (xml) => xml,
      (name) => name.replaceAll('/', '\\').toUpperCase(),
    ],
    ['UTF-16', (xml) => Buffer.from(`\ufeff${xml}`, 'utf16le')],
    ['single quotes and line ends', (xml) => xml.replaceAll('"', "'").replaceAll('><', '>\r\n<')],
    ['no number on the row', only('sheet1', (xml) => xml.replace(' r="2"', ''))],
    [
      'a row in a comment',
      only('sheet1', (xml) => xml.replace('<row', '<!-- <row r="1"><c><v>1</v></c></row> --><row')),
    ],
    [
      'cells outside the worksheet',
      only('sheet1', (xml) =>
        xml.replace('</row>', '<c r="ZZZZ2"><v>1</v></c></row><row r="99999999999"><c><v>1</v></c></row>'),
      ),
    ],
    ['damaged styles', only('styles', (xml) => xml.slice(0, 300))],
  ])('opens with %s', async (_, text, path) => {
    const { sheets } = await readXlsx(await rewritten(await made(), text, path));
    // The lengths of the arrays must agree too, so a cell read from a comment or from beyond the
    // limits would fail this.
    expect(sheets[0].celldata).toMatchObject([{ r: 1, c: 1, v: { v: 'لوحة' } }]);
  });

  it('opens with 64-bit end records that its size does not need', async () => {
    const plain = Buffer.from(await made());
    // The end record of a ZIP file without a comment has 22 bytes. The new records go between it
    // and the directory, so the offsets already in the file stay right.
    const [entries, end] = [plain.subarray(0, -22), plain.subarray(-22)];
    // 56 bytes for the 64-bit end record and 20 for its locator. Only the low halves of the 64-bit
    // fields are written; the buffer is zeroed, so the high halves are 0.
    const records = Buffer.alloc(76);
    const [count, size, offset] = [end.readUInt16LE(10), end.readUInt32LE(12), end.readUInt32LE(16)];
    // Keys are byte positions. The record gives its own size without its first 12 bytes, hence 56
    // - 12 = 44, and the locator at 56 points to where the record starts, right after the entries.
    const fields = { 0: 0x06064b50, 4: 44, 24: count, 32: count, 40: size, 48: offset };
    const locator = { 56: 0x07064b50, 64: entries.length, 72: 1 };
    for (const [at, value] of Object.entries({ ...fields, ...locator })) records.writeUInt32LE(value, +at);
    const { sheets } = await readXlsx(Buffer.concat([entries, records, end]));
    expect(sheets[0].celldata).toMatchObject([{ r: 1, c: 1, v: { v: 'لوحة' } }]);
  });

  it('is refused when it is damaged, and as encrypted only when it is', async () => {
    // An encrypted workbook is a compound file, not a ZIP, and is known by the name of a stream in
    // it, written in UTF-16. The same start with another stream must not be called encrypted.
    const compound = (stream: string) =>
      Buffer.concat([Buffer.from([0xd0, 0xcf]), Buffer.from(stream, 'utf16le')]);
    await expect(readXlsx(compound('EncryptedPackage'))).rejects.toThrow(/encrypt/);
    const damaged = [
      compound('Workbook'),
      (await made()).subarray(0, 900),
      await rewritten(
        await made(),
        only('sheet1', (xml) => xml.slice(0, xml.indexOf('</row>'))),
      ),
      await rewritten(
        await made(),
        (xml) => xml,
        (name) => name.replace('sheet1', 'gone'),
      ),
      await rewritten(
        await made(),
        only('workbook.xml', () => '<document/>'),
      ),
    ];
    // The pattern matches only a message that mentions neither encryption nor a password, so a
    // damaged file does not lead to a question for one.
    for (const bytes of damaged) await expect(readXlsx(bytes)).rejects.toThrow(/^(?!.*(encrypt|password))/i);
  });

  it('is unpacked only as far as the limit, which all entries share', async () => {
    // Either entry fits the limit of 100,000 bytes alone, but both need 120,000. The second must
    // fail because the first has used up 60,000.
    const zip = new JSZip().file('a', new Uint8Array(60_000)).file('b', new Uint8Array(60_000));
    const { files } = await JSZip.loadAsync(
      await zip.generateAsync({ type: 'uint8array', compression: 'DEFLATE' }),
    );
    const unpack = createUnpacker(100_000);
    expect(await unpack(files.a)).toHaveLength(60_000);
    await expect(unpack(files.b)).rejects.toBeInstanceOf(TooLarge);
  });

  it('keeps its prefix and its other parts when a worksheet is changed', async () => {
    const bytes = await rewritten(await made(), prefixed);
    const file = await openXlsx(bytes);
    // A control character, a carriage return, text that looks like an escape and markup
    // characters: each would be lost or changed if it were written without encoding.
    const text = 'a\u0001\r_x0041_ <&>';
    appendElement(file.worksheets[0].root, 'note', {}, encodeText(text));
    touchWorksheet(file.worksheets[0]);
    // The source is opened afresh, since `file` has been changed by now and could not serve for
    // comparison.
    const [before, after] = [await openXlsx(bytes), await openXlsx(await file.package.bytes())];
    const note = after.worksheets[0].root.children.at(-1)!;
    // The element was added as `note`, so the prefix must come from the worksheet it was put in.
    expect([note.fullName, decodeText(note.textContent)]).toEqual(['x:note', text]);
    expect(after.worksheets[0].rows).toEqual(before.worksheets[0].rows);
    expect(await after.package.text('xl/styles.xml')).toBe(await before.package.text('xl/styles.xml'));
  });
});
