// Writes a workbook from rows of cells, with the few looks that the samples use.
import { type PackagePart, pack, RELATIONSHIPS, type Relationship, xml } from './package.ts';

/** Each look as places in the lists of `styles`. */
const LOOKS = {
  plain: {},
  title: { font: 2, align: 'horizontal="center" vertical="center"' },
  head: { font: 3, fill: 2, border: 1, align: 'horizontal="center" vertical="center" wrapText="1"' },
  text: { border: 1 },
  money: { border: 1, format: 4 },
  percent: { border: 1, format: 9 },
  date: { border: 1, format: 164 },
  total: { font: 1, fill: 3, border: 1, format: 4 },
  link: { font: 4 },
} satisfies Record<string, Look>;

/**
 * `font`, `fill` and `border` are positions, counted from 0, in the lists that `styles` writes.
 * `format` is a number format's id, and `align` goes into the tag as it stands. A missing number
 * means 0.
 */
interface Look {
  font?: number;
  fill?: number;
  border?: number;
  format?: number;
  align?: string;
}

export interface Cell {
  /** With a formula: its result. */
  value?: string | number;
  /**
   * Written without a leading equals sign.
   */
  formula?: string;
  look?: keyof typeof LOOKS;
  note?: string;
  /** An address outside, or a place in the workbook such as "Parts!A1". */
  link?: string;
}

export interface Sheet {
  name: string;
  rtl?: boolean;
  /** In characters; at most 26 columns. */
  widths: number[];
  /**
   * A cell's place follows from its position alone, so a gap needs an empty object `{}` and an
   * empty row needs `[]`.
   */
  rows: Cell[][];
  /**
   * Ranges such as "A1:F1". The covered cells are still written, which keeps their borders and
   * fills.
   */
  merges?: string[];
  frozen?: { rows: number; columns: number };
  /** Cells that take only one of these values. */
  choices?: { range: string; values: string[] };
  /** Cells that turn red above a number. */
  redAbove?: { range: string; limit: number };
  /** Printed one page wide, with this row on top of each page. */
  print?: { orientation: 'portrait' | 'landscape'; titleRow: number };
}

const NAMESPACES = `xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="${RELATIONSHIPS}"`;

/**
 * An empty list is left out altogether, since the format does not allow some of these elements to
 * be empty.
 */
const list = (tag: string, items: string[]) =>
  items.length ? `<${tag} count="${items.length}">${items.join('')}</${tag}>` : '';

/**
 * Both numbers count from 0: row 2, column 5 is F3. There is only one letter, hence the limit of
 * 26 columns.
 */
const nameOf = (row: number, column: number) => `${String.fromCharCode(65 + column)}${row + 1}`;

function styles(): string {
  const font = (marks: string, size: number, colour: string) =>
    `<font>${marks}<sz val="${size}"/><color rgb="FF${colour}"/><name val="Calibri"/></font>`;
  const fill = (colour: string) =>
    `<fill><patternFill patternType="solid"><fgColor rgb="FF${colour}"/><bgColor indexed="64"/></patternFill></fill>`;
  const thin = ['left', 'right', 'top', 'bottom'].map(
    (side) => `<${side} style="thin"><color rgb="FF8EA9C1"/></${side}>`,
  );
  // The last piece either closes the tag at once or, with an alignment, adds it as a child element
  // and then closes.
  const xf = ({ font = 0, fill = 0, border = 0, format = 0, align }: Look) =>
    `<xf numFmtId="${format}" fontId="${font}" fillId="${fill}" borderId="${border}" xfId="0" applyNumberFormat="1" applyFont="1" applyFill="1" applyBorder="1"${align ? ` applyAlignment="1"><alignment ${align}/></xf>` : '/>'}`;
  // The format fixes the order of these lists, and other places count on the order inside them.
  // Spreadsheet programs reserve the first two fills, so the coloured ones start at 2. Format 164
  // is the first id free for own formats. `cellXfs` follows the order of `LOOKS`, with `plain`
  // first because cells without a style use entry 0. The single `dxf` is the red that `redAbove`
  // refers to.
  return `<styleSheet ${NAMESPACES}>${[
    list('numFmts', ['<numFmt numFmtId="164" formatCode="yyyy\\-mm\\-dd"/>']),
    list('fonts', [
      font('', 11, '000000'),
      font('<b/>', 11, '000000'),
      font('<b/>', 15, '1F4E79'),
      font('<b/>', 11, 'FFFFFF'),
      font('<u/>', 11, '0563C1'),
    ]),
    list('fills', [
      ...['none', 'gray125'].map((type) => `<fill><patternFill patternType="${type}"/></fill>`),
      fill('1F4E79'),
      fill('DEEAF6'),
    ]),
    list('borders', [
      '<border><left/><right/><top/><bottom/><diagonal/></border>',
      `<border>${thin.join('')}<diagonal/></border>`,
    ]),
    list('cellStyleXfs', ['<xf numFmtId="0" fontId="0" fillId="0" borderId="0"/>']),
    list('cellXfs', Object.values<Look>(LOOKS).map(xf)),
    list('cellStyles', ['<cellStyle name="Normal" xfId="0" builtinId="0"/>']),
    list('dxfs', [
      '<dxf><font><color rgb="FF9C0006"/></font><fill><patternFill><bgColor rgb="FFFFC7CE"/></patternFill></fill></dxf>',
    ]),
  ].join('')}</styleSheet>`;
}

/** `strings` gathers the workbook's texts, each with its number. */
function cellXml({ value, formula, look = 'plain' }: Cell, at: string, strings: Map<string, number>): string {
  // The style is the look's position in `LOOKS`, the same order in which `styles` writes them:
  // `money` is 4.
  const start = `<c r="${at}" s="${Object.keys(LOOKS).indexOf(look)}"`;
  // Formulas come before the tests on the value, because here the value is only the stored result.
  // A text result needs its own type mark, and a missing one is written as 0.
  if (formula)
    return `${start}${typeof value === 'string' ? ' t="str"' : ''}><f>${xml(formula)}</f><v>${xml(value ?? 0)}</v></c>`;
  // An empty cell is still written so that its look shows. The number 0 does not end up here.
  if (value === undefined) return `${start}/>`;
  if (typeof value === 'number') return `${start}><v>${value}</v></c>`;
  // The size before adding is the new text's number, so numbers run from 0 in the order of first
  // use. A text that comes again reuses its number.
  if (!strings.has(value)) strings.set(value, strings.size);
  return `${start} t="s"><v>${strings.get(value)}</v></c>`;
}

type PlacedCell = Cell & { row: number; column: number };

/** The notes' texts, and the hidden boxes without which a spreadsheet program does not show them. */
function noteParts(notes: PlacedCell[], n: number): PackagePart[] {
  const texts = notes.map(
    ({ row, column, note }) =>
      `<comment ref="${nameOf(row, column)}" authorId="0"><text><t>${xml(note!)}</t></text></comment>`,
  );
  // Shape ids must not repeat within the workbook, so each sheet has its own block of 1024,
  // matching the `idmap` below: sheet 1 starts at 1025, sheet 2 at 2049. The anchor opens the box
  // one column to the right of its cell, two columns wide and four rows high; for F3 it runs from
  // column 6 to 8, counted from 0.
  const boxes = notes.map(
    (
      { row, column },
      i,
    ) => `<v:shape id="_x0000_s${n * 1024 + i + 1}" type="#_x0000_t202" style="position:absolute;width:140pt;height:60pt;visibility:hidden" fillcolor="#ffffe1">
<v:textbox/><x:ClientData ObjectType="Note"><x:MoveWithCells/><x:SizeWithCells/><x:Anchor>${[column + 1, 15, row, 10, column + 3, 15, row + 4, 4].join(', ')}</x:Anchor>
<x:AutoFill>False</x:AutoFill><x:Row>${row}</x:Row><x:Column>${column}</x:Column></x:ClientData></v:shape>`,
  );
  const schemas = 'urn:schemas-microsoft-com';
  // The comments need a content type of their own, while the drawing gets its type from the
  // extension `vml`.
  return [
    {
      path: `xl/comments${n}.xml`,
      type: 'spreadsheetml.comments',
      content: `<comments ${NAMESPACES}><authors><author>Sales</author></authors><commentList>${texts.join('')}</commentList></comments>`,
    },
    {
      path: `xl/drawings/vmlDrawing${n}.vml`,
      content: `<xml xmlns:v="${schemas}:vml" xmlns:o="${schemas}:office:office" xmlns:x="${schemas}:office:excel">
<o:shapelayout v:ext="edit"><o:idmap v:ext="edit" data="${n}"/></o:shapelayout>
<v:shapetype id="_x0000_t202" coordsize="21600,21600" o:spt="202" path="m,l,21600r21600,l21600,xe"/>${boxes.join('')}</xml>`,
    },
  ];
}

function view({ rtl, frozen }: Sheet, first: boolean): string {
  // The first cell that scrolls is the one just past the frozen part: 2 rows and 1 column give B3.
  // The active pane has to be one that exists, so it depends on whether columns are frozen.
  const splits = frozen && `${frozen.columns ? `xSplit="${frozen.columns}" ` : ''}ySplit="${frozen.rows}"`;
  const pane = frozen
    ? `<pane ${splits} topLeftCell="${nameOf(frozen.rows, frozen.columns)}" activePane="${frozen.columns ? 'bottomRight' : 'bottomLeft'}" state="frozen"/>`
    : '';
  return `<sheetViews><sheetView${rtl ? ' rightToLeft="1"' : ''}${first ? ' tabSelected="1"' : ''} workbookViewId="0">${pane}</sheetView></sheetViews>`;
}

function sheetParts(sheet: Sheet, n: number, strings: Map<string, number>): PackagePart[] {
  const { widths, rows, merges = [], choices, redAbove, print } = sheet;
  const cells = rows.flatMap((cells, row) => cells.map((cell, column) => ({ ...cell, row, column })));
  const notes = cells.filter(({ note }) => note);
  const related: Relationship[] = [];
  // `push` returns the new length, which equals the number just given to the entry, so the
  // returned id is the one stored.
  const relate = (type: string, target: string) =>
    `rId${related.push({ id: `rId${related.length + 1}`, type, target })}`;
  const links = cells
    .filter(({ link }) => link)
    .map(({ row, column, link = '' }) => {
      // An address outside has to go through a relationship, while a place in the workbook is
      // named directly. The `://` decides which it is.
      const target = link.includes('://') ? `r:id="${relate('hyperlink', link)}"` : `location="${xml(link)}"`;
      return `<hyperlink ref="${nameOf(row, column)}" ${target}/>`;
    });
  const rowXml = (cells: Cell[], row: number) =>
    `<row r="${row + 1}"${cells[0]?.look === 'title' ? ' ht="30" customHeight="1"' : ''}>${cells.map((cell, column) => cellXml(cell, nameOf(row, column), strings)).join('')}</row>`;
  // Nothing in the sheet's markup names this relationship, so its id is dropped; programs find the
  // comments by its type.
  if (notes.length) relate('comments', `../comments${n}.xml`);
  // The format prescribes the order of these elements, and a spreadsheet program may report the
  // file as damaged if it changes. Parts that do not apply are falsy, including a length of 0, and
  // are filtered out below.
  const elements = [
    print && '<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>',
    view(sheet, n === 1),
    '<sheetFormatPr defaultRowHeight="15"/>',
    widths.length &&
      `<cols>${widths.map((width, i) => `<col min="${i + 1}" max="${i + 1}" width="${width}" customWidth="1"/>`).join('')}</cols>`,
    `<sheetData>${rows.map(rowXml).join('')}</sheetData>`,
    list(
      'mergeCells',
      merges.map((range) => `<mergeCell ref="${range}"/>`),
    ),
    redAbove &&
      `<conditionalFormatting sqref="${redAbove.range}"><cfRule type="cellIs" dxfId="0" priority="1" operator="greaterThan"><formula>${redAbove.limit}</formula></cfRule></conditionalFormatting>`,
    choices &&
      list('dataValidations', [
        `<dataValidation type="list" allowBlank="1" showErrorMessage="1" sqref="${choices.range}"><formula1>"${xml(choices.values.join())}"</formula1></dataValidation>`,
      ]),
    links.length && `<hyperlinks>${links.join('')}</hyperlinks>`,
    '<pageMargins left="0.6" right="0.6" top="0.75" bottom="0.75" header="0.3" footer="0.3"/>',
    print &&
      `<pageSetup paperSize="9" fitToHeight="0" orientation="${print.orientation}"/><headerFooter><oddFooter>&amp;C&amp;P</oddFooter></headerFooter>`,
    notes.length && `<legacyDrawing r:id="${relate('vmlDrawing', `../drawings/vmlDrawing${n}.vml`)}"/>`,
  ];
  const content = `<worksheet ${NAMESPACES}>${elements.filter(Boolean).join('')}</worksheet>`;
  return [
    { path: `xl/worksheets/sheet${n}.xml`, type: 'spreadsheetml.worksheet', content, related },
    ...(notes.length ? noteParts(notes, n) : []),
  ];
}

export function xlsx(sheets: Sheet[]): Promise<Uint8Array> {
  // One map serves all sheets. The sheets must be built before `texts` is read, because `cellXml`
  // fills the map on the way.
  const strings = new Map<string, number>();
  const parts = sheets.flatMap((sheet, i) => sheetParts(sheet, i + 1, strings));
  const tabs = sheets.map(
    ({ name }, i) => `<sheet name="${xml(name)}" sheetId="${i + 1}" r:id="rId${i + 1}"/>`,
  );
  // `localSheetId` counts sheets from 0, although `sheetId` above starts at 1.
  const titles = sheets
    .map(({ name, print }, i) =>
      print
        ? `<definedName name="_xlnm.Print_Titles" localSheetId="${i}">'${xml(name)}'!$${print.titleRow}:$${print.titleRow}</definedName>`
        : '',
    )
    .join('');
  // A map keeps the order of insertion, so each text stands at the position that its cells refer
  // to.
  const texts = [...strings.keys()].map((text) => `<si><t xml:space="preserve">${xml(text)}</t></si>`);
  // The sheets come first so that their ids match those in `tabs`: with two sheets, rId1 and rId2
  // are the sheets, rId3 the styles and rId4 the texts.
  const related = [
    ...sheets.map((_, i) => ({ type: 'worksheet', target: `worksheets/sheet${i + 1}.xml` })),
    ...['styles', 'sharedStrings'].map((type) => ({ type, target: `${type}.xml` })),
  ];
  // The workbook has to be the first part, because `pack` points the package's main relationship
  // at it.
  return pack([
    {
      path: 'xl/workbook.xml',
      type: 'spreadsheetml.sheet.main',
      content: `<workbook ${NAMESPACES}><bookViews><workbookView/></bookViews><sheets>${tabs.join('')}</sheets>${titles && `<definedNames>${titles}</definedNames>`}<calcPr calcId="0"/></workbook>`,
      related: related.map((one, i) => ({ id: `rId${i + 1}`, ...one })),
    },
    { path: 'xl/styles.xml', type: 'spreadsheetml.styles', content: styles() },
    {
      path: 'xl/sharedStrings.xml',
      type: 'spreadsheetml.sharedStrings',
      content: `<sst ${NAMESPACES}>${texts.join('')}</sst>`,
    },
    ...parts,
  ]);
}
