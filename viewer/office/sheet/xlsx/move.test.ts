// A file moved by inserted and deleted lines, or after sheets were renamed and removed: beside the grid's own workbook,
// and in the places that the grid does not show.
import { describe, expect, it } from 'vitest';
import { SPACES, workbookFile } from '../../../../devapp/testing/workbook-file.ts';
import type { GridSheet, LineMove } from '../../../codoc/grid.ts';
import { oedLsCells } from '../model/cells.ts';
import { Workbook } from '../model/workbook.ts';
import { openXlsx, type XlsxFile } from './file.ts';
import { followSheets } from './formula-places.ts';
import { moveFile } from './move.ts';
import { readXlsx } from './read.ts';

/**
 * Both offsets are 5 and not 0, so a `to` marker reaches into its line instead of ending at the
 * edge of it.
 */
const marker = (name: string, c: number, r: number) =>
  `<${name}><col>${c}</col><colOff>5</colOff><row>${r}</row><rowOff>5</rowOff></${name}>`;
const picture = (editAs: string) =>
  `<twoCellAnchor editAs="${editAs}">${marker('from', 0, 1)}${marker('to', 2, 4)}</twoCellAnchor>`;

/**
 * Some rows and cells have no `r`, so their place follows from what stands before them. The last
 * `col` runs to column 16384, the limit of a sheet, and has to be cut when columns are inserted.
 * The merge D2:D3 becomes a single cell when row 2 is deleted, and the validation on B2 and the
 * sparkline in E2 then lose their whole range.
 */
const DATA = `<sheetViews><sheetView><pane xSplit="1" ySplit="2" state="frozen"/></sheetView></sheetViews>
<cols><col min="1" max="2" width="20"/><col min="3" max="16384" width="5"/></cols>
<sheetData>
<row r="1"><c r="A1" t="inlineStr"><is><t>a</t></is></c><c t="inlineStr"><is><t>b</t></is></c></row>
<row ht="30"><c><v>1</v></c><c><v>2</v></c><c><f t="shared" si="0" ref="C2:C4">A2*$B$2</f><v>2</v></c></row>
<row hidden="1"><c><v>3</v></c><c><v>4</v></c><c><f t="shared" si="0"/><v>6</v></c></row>
<row r="4"><c r="A4"><v>5</v></c><c r="C4"><f t="shared" si="0"/><v>10</v></c></row>
<row r="8"><c r="F8"><f t="array" ref="F8:F9">A2:A3&amp;"A2"</f><v>1</v></c></row>
</sheetData>
<autoFilter ref="A1:C4"><filterColumn colId="2"/></autoFilter>
<mergeCells count="2"><mergeCell ref="D2:D3"/><mergeCell ref="A6:C6"/></mergeCells>
<conditionalFormatting sqref="A2:A4 C2"><cfRule><formula>A2&gt;$B$4</formula></cfRule></conditionalFormatting>
<dataValidations count="1"><dataValidation sqref="B2"><formula1>$A$2:$A$4</formula1></dataValidation></dataValidations>
<hyperlinks><hyperlink ref="A4" r:id="link"/></hyperlinks>
<rowBreaks count="1" manualBreakCount="1"><brk id="5" man="1"/></rowBreaks>
<tableParts count="1"><tablePart r:id="table"/></tableParts>
<extLst><ext><sparklineGroups><sparklineGroup><colorSeries/><sparklines>
<sparkline><f>Data!A2:B2</f><sqref>E2</sqref></sparkline></sparklines></sparklineGroup></sparklineGroups></ext></extLst>`;

/**
 * `Data!A1+B4` mixes a cell of the moved sheet with one of its own: when Data moves, only the
 * first may change. A2 shares the formula and stands for `Data!A2+B5`.
 */
const OTHER = `<sheetData><row r="1"><c r="A1"><f t="shared" si="0" ref="A1:A2">Data!A1+B4</f><v>0</v></c>
<c r="B1"><f>SUM(List[b],Data!B:B)</f><v>0</v></c></row><row r="2"><c r="A2"><f t="shared" si="0"/><v>0</v></c></row>
</sheetData><hyperlinks><hyperlink ref="A1" location="Data!A1"/></hyperlinks>`;

/**
 * Each key serves as relationship id, as type and as file name. The two note shapes, at row 1,
 * column 1 and row 3, column 0 counted from 0, belong to the comments on B2 and A4.
 */
const PARTS = {
  table: `<table ${SPACES} displayName="List" ref="A1:B4"><autoFilter ref="A1:B4"/><tableColumns count="2"><tableColumn id="1" name="a"/><tableColumn id="2" name="b"><calculatedColumnFormula>Data!A2</calculatedColumnFormula></tableColumn></tableColumns></table>`,
  drawing: `<wsDr>${picture('twoCell')}${picture('oneCell')}${picture('absolute')}</wsDr>`,
  comments: `<comments ${SPACES}><commentList><comment ref="B2"><text><t>2</t></text></comment><comment ref="A4"><text><t>4</t></text></comment></commentList></comments>`,
  vmlDrawing: `<xml>${[1, 3].map((r) => `<v:shape id="n${r}"><br><x:ClientData ObjectType="Note"><x:Anchor>2, 0, ${r}, 0, 4, 0, 9, 0</x:Anchor><x:Row>${r}</x:Row><x:Column>${r === 1 ? 1 : 0}</x:Column></x:ClientData></v:shape>`).join('')}</xml>`,
  pivotTable: '<pivotTableDefinition><location ref="H3:I9"/></pivotTableDefinition>',
};

const source = workbookFile({
  sheets: [
    {
      name: 'Data',
      xml: DATA,
      related: [
        { id: 'link', type: 'hyperlink', target: 'https://example.com/' },
        ...Object.keys(PARTS).map((type) => ({ id: type, type, target: `../${type}.xml` })),
      ],
    },
    { name: 'Other', xml: OTHER },
    { name: 'Apart', xml: `<sheetData><row><c><f t='shared' si='0'>B4</f></c></row></sheetData>` },
  ],
  after: `<definedNames><definedName name="_xlnm.Print_Area" localSheetId="0">Data!$A$1:$C$4</definedName><definedName name="_xlnm.Print_Titles" localSheetId="0">Data!$4:$4</definedName></definedNames>`,
  parts: [
    ...Object.entries(PARTS).map(([name, content]) => ({ path: `xl/${name}.xml`, content })),
    { path: 'xl/charts/chart1.xml', content: '<c:chartSpace><c:f>Data!$A$2:$A$4</c:f></c:chartSpace>' },
    {
      path: 'xl/cache.xml',
      content:
        '<pivotCacheDefinition><cacheSource><worksheetSource ref="A1:B4" sheet="Data"/></cacheSource></pivotCacheDefinition>',
    },
  ],
});

/**
 * Moving and renaming change the opened file in place, so each use needs a newly opened one.
 */
async function open(): Promise<XlsxFile> {
  const file = await openXlsx(await source);
  await file.package.addRelationship(file.path, 'x/pivotCacheDefinition', 'xl/cache.xml');
  return file;
}

/** The text of all parts as they are saved. */
async function saved(file: XlsxFile): Promise<string> {
  // Goes through the saved bytes and opens them again, so a change that was made in memory but not
  // written out is noticed.
  const parts = (await openXlsx(await file.package.bytes())).package;
  return (await Promise.all(parts.paths().map((path) => parts.text(path)))).join('\n');
}

/**
 * `at` counts from 0 in the sheet as the earlier moves left it. A positive `n` inserts that many
 * lines before `at`, a negative one deletes from `at` on: `move('r', 1, -1)` takes out row 2. `x1`
 * is Data and `x2` is Other.
 */
const move = (d: 'r' | 'c', at: number, n: number, sheet = 'x1'): LineMove => ({ sheet, d, at, n });

describe('moving a file', () => {
  it('reads as the workbook that made the same moves', async () => {
    const { sheets, names } = await readXlsx(await source);
    const picture = (sheet: GridSheet) => [oedLsCells(sheet), sheet.config, sheet.hyperlink, sheet.frozen];
    let seed = 7;
    // A fixed seed gives the same moves in each run, so a failure can be repeated. The first call
    // makes 7 * 48271 = 337897, which modulo 3 is 1, so the first round makes two moves. Adding or
    // reordering a call changes all moves after it.
    const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below;
    for (let round = 0; round < 30; round++) {
      const book = new Workbook(sheets, names);
      for (let step = random(3); step >= 0; step--) {
        const next = move(
          random(2) ? 'r' : 'c',
          random(4),
          [1, 2, -1, -2][random(4)],
          random(4) ? 'x1' : 'x2',
        );
        book.apply([{ kind: 'lines', ...next }], 'person');
      }
      const file = await open();
      await moveFile(file, book.lineMoves());
      const read = await readXlsx(await file.package.bytes());
      // Passed as the message of both checks, so a failing round shows which moves led to it.
      const log = JSON.stringify(book.lineMoves());
      expect(read.sheets.map(picture), log).toEqual(book.sheets().map(picture));
      // `filtered` is blanked on both sides and thus not compared; the other names must agree.
      expect({ ...read.names, filtered: undefined }, log).toEqual({ ...book.names, filtered: undefined });
    }
  });

  // `has` lists pieces that the saved text must contain, `lacks` those it must not. With two rows
  // inserted at 2, the note on row 3 goes to 5 and its box from 3 to 9 becomes 5 to 11; the
  // `twoCell` picture grows from 1 to 4 into 1 to 6, while the `oneCell` one keeps its size. The
  // move of the sheet `new`, which the file does not have, must do no harm. In the case of
  // inserted columns the second move counts after the first, so it falls between the table's two
  // columns.
  it.each([
    {
      what: 'two inserted rows',
      moves: [move('r', 2, 2), move('r', 0, 9, 'new')],
      has: [
        '<autoFilter ref="A1:C6">',
        'sqref="A2:A6 C2"><cfRule><formula>A2&gt;$B$6<',
        '<formula1>$A$2:$A$6<',
        '<brk id="7"',
        '>Data!$A$1:$C$6<',
        '>Data!$6:$6<',
        '<c:f>Data!$A$2:$A$6<',
        '<worksheetSource ref="A1:B6"',
        '<location ref="H5:I11"',
        `"twoCell">${marker('from', 0, 1)}${marker('to', 2, 6)}`,
        picture('oneCell'),
        '<x:Anchor>2, 0, 5, 0, 4, 0, 11, 0</x:Anchor><x:Row>5<',
        `<row><c><f t='shared' si='0'>B4</f>`,
      ],
      lacks: [],
    },
    {
      what: 'a deleted row, with all that stood only there',
      moves: [move('r', 1, -1)],
      has: [
        'sqref="A2:A3"><cfRule><formula>A2&gt;$B$3<',
        '<mergeCells count="1">',
        '<x:Row>2<',
        'Data!#REF!+B5',
      ],
      lacks: ['dataValidation', 'extLst', 'id="n1"', '<comment ref="B'],
    },
    {
      what: 'inserted columns',
      moves: [move('c', 0, 1), move('c', 2, 1)],
      has: [
        '<autoFilter ref="B1:E4"><filterColumn colId="3"',
        '<tableColumns count="3"><tableColumn id="1" name="a"/><tableColumn id="3" name="Column1"/>',
        '<calculatedColumnFormula>Data!B2<',
        '<f>Data!B2:D2</f><sqref>G2<',
        `"oneCell">${marker('from', 1, 1)}${marker('to', 3, 4)}`,
        picture('absolute'),
        '<x:Column>3<',
      ],
      lacks: ['max="16385"', 'max="16386"'],
    },
    {
      what: "a table's deleted header",
      moves: [move('r', 0, -1)],
      has: ['ref="A1:B3" headerRowCount="0"><tableColumns'],
      lacks: [],
    },
    {
      what: 'a deleted table',
      moves: [move('c', 0, -2)],
      has: ['SUM(#REF!,Data!#REF!)', '<filterColumn colId="0"'],
      lacks: ['tablePart', 'table.xml', 'displayName'],
    },
  ])('$what', async ({ moves, has, lacks }) => {
    const file = await open();
    await moveFile(file, moves);
    // Evens out how empty elements are printed, so the pieces match with or without a space before
    // the slash.
    const text = (await saved(file)).replaceAll(' />', '/>');
    // Comparing the filtered list with an empty one makes a failure name the pieces that are
    // missing.
    expect(has.filter((piece) => !text.includes(piece))).toEqual([]);
    expect(lacks.filter((piece) => text.includes(piece))).toEqual([]);
  });
});

it('all that names a sheet follows its new name, or breaks when it is removed', async () => {
  const [renamed, removed] = [await open(), await open()];
  // The second sheet takes the name that the first gives up. Done one after the other, the renames
  // could mix up references to the two, so the old names must all be read before new ones count.
  await followSheets(
    renamed,
    new Map([
      ['x1', 'Q1 Q2'],
      ['x2', 'Data'],
    ]),
  );
  const text = await saved(renamed);
  expect(text).not.toMatch(/Data!|sheet="Data"/);
  // The exact count catches a place that was passed over as well as one that was written twice.
  expect(text.match(/Q1 Q2/g)).toHaveLength(10);
  await followSheets(removed, new Map([['x1', null]]));
  // `List[b]` breaks along with `Data!B:B`, as the table stood on the removed sheet, while `B4` is
  // a cell of the formula's own sheet and stays. The `s` flag lets the pattern run across line
  // breaks.
  expect(await saved(removed)).toMatch(/<f>#REF!\+B4<.*<f>SUM\(#REF!,#REF!\)</s);
});
