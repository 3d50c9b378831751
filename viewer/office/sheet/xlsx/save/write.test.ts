/*
 * Edits small workbooks with the grid's own commands, saves them, and checks both the XML that was
 * written and what reading it gives back. Sources are either fragments of sheet XML or a sample
 * price list, and `opened` turns them into a workbook with a `save` that runs its own checks each
 * time. Edits gather in the workbook while the base stays as it was opened, so a second `save` in
 * a test writes all edits so far onto the first bytes. Cases without a base, or with options that
 * `save` lacks, call `writeXlsx` themselves.
 */
import { describe, expect, test } from 'vitest';
import { xlsx } from '../../../../../devapp/sample/office/xlsx.ts';
import { faultsOf, partsOf } from '../../../../../devapp/testing/workbook-faults.ts';
import { SPACES, type WorkbookSource, workbookFile } from '../../../../../devapp/testing/workbook-file.ts';
import { pictureOf, workAtRandom } from '../../../../../devapp/testing/workbook-work.ts';
import type { GridSheet } from '../../../../codoc/grid.ts';
import { recordOf } from '../../../../codoc/model/grid-sheets.ts';
import { parseRange } from '../../formulas/addresses.ts';
import { blankSheet } from '../../model/blank.ts';
import { setBorders } from '../../model/commands/borders.ts';
import { clearContents } from '../../model/commands/clearing.ts';
import { copy, cut, paste, pasteText } from '../../model/commands/clipboard.ts';
import { setNumberFormat, setStyle } from '../../model/commands/formats.ts';
import { freeze, hideLines, insertLines, sizeLines } from '../../model/commands/lines.ts';
import { unmergeCells } from '../../model/commands/merging.ts';
import { setLink, setNote } from '../../model/commands/notes.ts';
import { addSheet, moveSheet, removeSheet, renameSheet, showSheet } from '../../model/commands/sheets.ts';
import { typeInto } from '../../model/commands/typing.ts';
import { shownText } from '../../model/display-text.ts';
import { type BookEdit, tabOf } from '../../model/edits.ts';
import { Workbook } from '../../model/workbook.ts';
import { Package } from '../package.ts';
import { readXlsx } from '../read.ts';
import { formulaOut } from './formula.ts';
import { validNames } from './sheet-names.ts';
import { withoutUnchanged } from './unchanged-rows.ts';
import { writeXlsx } from './write.ts';

const [BOOK, SHEET, STYLES] = ['xl/workbook.xml', 'xl/worksheets/sheet1.xml', 'xl/styles.xml'];
const TYPES = '[Content_Types].xml';

/** Opens a file for editing. Every save is checked for faults, and against one that compares all rows. */
async function opened(source: WorkbookSource | Uint8Array, given = (sheet: GridSheet) => sheet) {
  const base = source instanceof Uint8Array ? source : await workbookFile(source);
  const { sheets, names } = await readXlsx(base);
  // `given` lets a test alter what the grid starts from while the base keeps its content. The same
  // `first` later serves as the opened state, so such a difference does not count as an edit.
  const first = sheets.map(given);
  const book = new Workbook(first, names);
  return {
    base,
    book,
    // The sheet is looked up at the time of the call, by its place among the grid's present
    // sheets. After a sheet is added, moved or removed the same number can mean another one.
    at: (address = 'A1', sheet = 0) => ({
      book,
      sheet: book.sheets()[sheet],
      ranges: [parseRange(address)!],
    }),
    run: (edits: BookEdit[]) => book.apply(edits, 'person'),
    async save(forPdf = false) {
      const whole = { base, sheets: book.sheets(), moves: book.lineMoves(), names: book.names, forPdf };
      // The clone does what posting to a worker does: it throws on a function and cuts the ties to
      // the grid's own objects.
      const bytes = await writeXlsx(structuredClone(withoutUnchanged(whole, { sheets: first, names })));
      // A row that was wrongly left out as unchanged shows up here as a difference. After moved
      // lines or a renamed or removed sheet, `withoutUnchanged` answers the workbook as it is, and
      // both saves then get the same content.
      expect(await partsOf(bytes)).toEqual(await partsOf(await writeXlsx(whole)));
      expect(await faultsOf(bytes)).toEqual([]);
      return { bytes, parts: await partsOf(bytes), ...(await readXlsx(bytes)) };
    },
  };
}

const row = (cells: string, r = 1) => `<row r="${r}">${cells}</row>`;
const data = (...rows: string[]) => `<sheetData>${rows.join('')}</sheetData>`;
/**
 * The text stands in the cell itself, so a source needs no shared strings for it.
 */
const text = (at: string, value: string) => `<c r="${at}" t="inlineStr"><is><t>${value}</t></is></c>`;
const oneSheet = (xml: string, rest: Partial<WorkbookSource> = {}) => ({ sheets: [{ xml }], ...rest });

/**
 * Part n stands in row n + 1. That puts the notes of the odd parts at B2 and B4, the link at B3,
 * and the results 2, 4, 6 and 8 in C2:C5, which add up to the 20 on the second sheet. Other tests
 * count on these places.
 */
const priceList = () =>
  xlsx([
    {
      name: 'List',
      widths: [6, 30, 12],
      rows: [
        [{ value: 'Prices', look: 'title' }],
        ...[1, 2, 3, 4].map((n) => [
          { value: n, look: 'text' as const },
          {
            value: `Part ${n}`,
            note: n % 2 ? 'Ask first' : undefined,
            link: n === 2 ? 'https://example.com/2' : undefined,
          },
          { formula: `A${n + 1}*2`, value: n * 2, look: 'money' as const },
        ]),
      ],
      merges: ['A1:C1'],
      frozen: { rows: 1, columns: 0 },
      choices: { range: 'A2:A5', values: ['1', '2'] },
      redAbove: { range: 'C2:C5', limit: 5 },
      print: { orientation: 'portrait', titleRow: 1 },
    },
    { name: 'Sum', widths: [], rows: [[{ formula: 'SUM(List!C2:C5)', value: 20, look: 'total' }]] },
  ]);

async function changedParts(base: Uint8Array, parts: Record<string, string>) {
  const before = await partsOf(base);
  // Going through the keys of both sides also finds a part that was added or dropped, as it is
  // undefined on one of them.
  return Object.keys({ ...before, ...parts }).filter((path) => before[path] !== parts[path]);
}

describe('what was not changed', () => {
  test('keeps its bytes; the view and the order to recalculate are always written', async () => {
    const { base, at, run, save } = await opened(await priceList());
    const untouched = (await save()).parts;
    // The workbook part differs even without an edit, because the active tab and the wish to
    // recalculate on loading are written there.
    expect(await changedParts(base, untouched)).toEqual([BOOK]);
    expect(untouched[BOOK]).toMatch(/activeTab="0".*fullCalcOnLoad="1"/);
    run(typeInto(at('A3'), '7'));
    const { parts } = await save();
    expect(await changedParts(base, parts)).toEqual([BOOK, SHEET]);
    // With the old 2 put back in A3 the sheet must equal the untouched one, so nothing else in it
    // may have moved, not even the stored result of A3*2 in C3. Quotes are evened out first, since
    // a rewritten part may spell them as an entity.
    expect(parts[SHEET].replace('<v>7</v>', '<v>2</v>').replaceAll('&quot;', '"')).toBe(untouched[SHEET]);
  });

  test('includes the noise in last digits and the text format on a text', async () => {
    const third = '<c r="C1"><f>1/3</f><v>0.3333333333333</v></c>';
    const { base, run, save } = await opened(
      oneSheet(data(row(`<c r="A1"><v>0.3</v></c>${text('B1', 'x')}${third}`))),
    );
    // The sum is 0.30000000000000004 against the file's 0.3, and a third differs from the stored
    // result after its thirteenth digit. Neither may count as a change, nor may a text format on
    // what is a text anyway.
    const cells = [
      { r: 0, c: 0, v: { v: 0.1 + 0.2 } },
      { r: 0, c: 1, v: { v: 'x', ct: { fa: '@' } } },
      { r: 0, c: 2, v: { v: 1 / 3, f: '=1/3' } },
    ];
    run([{ kind: 'cells', sheet: 'x1', cells }]);
    expect(await changedParts(base, (await save()).parts)).toEqual([BOOK]);
  });
});

test('the last digit of a bar code is saved, and so is the text format of a column for codes', async () => {
  const { at, run, save } = await opened(oneSheet(data(row('<c r="A1"><v>6281234567890</v></c>'))));
  // The two codes share their first twelve digits and differ in the thirteenth. A comparison that
  // is too forgiving about noise would lose this edit.
  run(typeInto(at('A1'), '6281234567891'));
  // The format has to be there before the typing, or 007 would be taken as the number 7.
  run(setNumberFormat(at('B1:B2'), '@'));
  run(typeInto(at('B1'), '007'));
  // B2 was never typed into, yet it comes back without a value because its format was saved.
  expect((await save()).sheets[0].celldata!.map(({ v }) => [v.v, v.ct?.fa])).toEqual([
    [6281234567891, 'General'],
    ['007', '@'],
    [undefined, '@'],
  ]);
});

test.each(Array.from({ length: 12 }, (_, seed) => seed))(
  'random work %i reads back as the grid has it',
  async (seed) => {
    const { book, save } = await opened(await priceList());
    // The seed is part of the test's name, so one failing run can be started alone.
    workAtRandom(book, seed, 80, seed % 2 ? ['insert', 'delete', 'rename', 'tab'] : []);
    expect(pictureOf((await save()).sheets)).toEqual(pictureOf(book.sheets()));
    // Without a base nothing can be carried over from a file, so this save has to write everything
    // from the grid's sheets. Both ways must read back as the same picture.
    const fresh = await writeXlsx({ base: null, sheets: book.sheets() });
    expect(await faultsOf(fresh)).toEqual([]);
    expect(pictureOf((await readXlsx(fresh)).sheets)).toEqual(pictureOf(book.sheets()));
  },
);

test('lists of relationships come and go with their types in a file that types each by itself', async () => {
  const parts = await Package.open(await priceList());
  // The first group is the whole element that gives a type to all parts ending in rels, the second
  // is the type itself.
  const [, usual, type] = /(<Default Extension="rels" ContentType="(.*?)"\/>)/.exec(await parts.text(TYPES))!;
  parts.put(TYPES, (await parts.text(TYPES)).replace(usual, ''));
  // With the default gone, each list of relationships needs an entry under its own path. A list
  // that is added later gets no type unless the save sees to it.
  for (const path of parts.paths()) if (path.endsWith('.rels')) await parts.setContentType(path, type);
  const { at, run, save } = await opened(await parts.bytes());
  // The second sheet has neither notes nor links so far, so this note brings new relationships. It
  // has to come before the removal, after which place 1 no longer exists.
  run(setNote(at('A1', 1), 'New'));
  run(removeSheet(at()));
  // The sheet with the note has moved up to the first place. That the lists and their types agree
  // is checked within `save`.
  expect((await save()).sheets[0].celldata![0].v.ps?.value).toBe('New');
});

test('the checks find a broken file', async () => {
  // The merges are counted as two but are one, they stand before the sheet's data, and the drawing
  // names a relationship that does not exist. The loose part is given no type, and nothing refers
  // to it. Every `save` trusts the checks to find such things, so they must be seen to fail.
  const xml = `<mergeCells count="2"><mergeCell ref="A1:B1"/></mergeCells>${data()}<drawing r:id="none"/>`;
  const parts = [{ path: 'xl/loose.bin', content: '' }];
  expect(await faultsOf(await workbookFile(oneSheet(xml, { parts })))).toHaveLength(5);
});

describe('a changed cell', () => {
  // The second cell format combines a double underline, raised letters, theme colours with a tint,
  // a pattern, a diagonal line, turned text and an unlocked cell. A style that was built from the
  // grid's values alone would lose such details.
  const styles = `<fonts><font><sz val="11"/><name val="Calibri"/></font>
    <font><u val="double"/><vertAlign val="superscript"/><sz val="9"/><color theme="4" tint="0.4"/><name val="Arial"/></font></fonts>
    <fills><fill/><fill/><fill><patternFill patternType="darkUp"><fgColor theme="5"/><bgColor theme="6"/></patternFill></fill></fills>
    <borders><border/><border diagonalUp="1"><left style="thin"><color theme="7"/></left><diagonal style="hair"/></border></borders>
    <cellXfs><xf/><xf fontId="1" fillId="2" borderId="1"><alignment horizontal="justify" textRotation="30" indent="2"/><protection locked="0"/></xf></cellXfs>`;

  test('keeps what the grid cannot show, and its neighbour keeps its style', async () => {
    const { at, run, save } = await opened(
      oneSheet(data(row('<c r="A1" s="1"><v>1</v></c><c r="B1" s="1"/>')), { styles }),
    );
    run(setStyle(at(), { fs: 20, bg: '#ff0000', tb: '2' }));
    run(setBorders(at(), 'border-top'));
    const { parts } = await save();
    // The edited cell gets a new format at the end of the list. Changing format 1 in place would
    // have changed B1 as well, which shares it.
    expect(parts[SHEET]).toContain('<c r="A1" s="2"><v>1</v></c><c r="B1" s="1"/>');
    // New values take the place of the old ones within the elements: the size goes from 9 to 20
    // and the pattern's foreground becomes red, while its kind and background stay. The order of
    // the children matters too, as the schema fixes it: the new top border has to stand between
    // right and bottom.
    for (const kept of [
      '<u val="double"/><vertAlign val="superscript"/><sz val="20"/><color theme="4" tint="0.4"/><name val="Arial"/>',
      '<patternFill patternType="darkUp"><fgColor rgb="FFFF0000"/><bgColor theme="6"/>',
      '<left style="thin"><color theme="7"/></left><right/><top style="thin"><color rgb="FF000000"/></top><bottom/><diagonal style="hair"/>',
      '<alignment horizontal="justify" textRotation="30" wrapText="1" indent="2"/><protection locked="0"/>',
    ])
      expect(parts[STYLES]).toContain(kept);
  });

  test('of rich text keeps its raised figure, also in another place', async () => {
    const strings = '<si><r><t>mm</t></r><r><rPr><vertAlign val="superscript"/></rPr><t>2</t></r></si>';
    const { at, run, save } = await opened(oneSheet(data(row('<c r="A1" t="s"><v>0</v></c>')), { strings }));
    run(setStyle(at(), { bl: 1 }));
    // Bold is added to the run's properties in front of the raised position that was already
    // there.
    expect((await save()).parts[SHEET]).toContain('<rPr><b/><vertAlign val="superscript"/></rPr><t>2</t>');
    // B5 has no text of its own in the file, so the save finds the old runs by their wording, "mm"
    // and "2", among the shared strings.
    run(paste(at('B5'), cut(at())).edits);
    expect((await save()).parts[SHEET]).toMatch(/r="B5".*<vertAlign val="superscript"\/><\/rPr><t>2</);
  });

  test('of a text with a raised figure that was edited keeps it, also in another place', async () => {
    const raised = '<rPr><vertAlign val="superscript"/></rPr>';
    const strings = `<si><r><t>Cable 4 mm</t></r><r>${raised}<t>2</t></r><r><t xml:space="preserve"> Cu</t></r></si>`;
    const { at, run, save } = await opened(
      oneSheet(data(row('<c r="A1" t="s"><v>0</v></c><c r="B1" t="s"><v>0</v></c>')), { strings }),
    );
    // Gives the texts of a cell's runs as a fresh save writes them, with ^ before a raised one.
    const runs = async (cell: string) => {
      const xml = new RegExp(`<c r="${cell}".*?</c>`).exec((await save()).parts[SHEET])![0];
      return [...xml.matchAll(/(<vertAlign [^>]*>.*?)?<t[^>]*>([^<]*)/g)].map(([, up, v]) =>
        up ? `^${v}` : v,
      );
    };
    // A run takes the properties of the old piece that its middle letter came from. "Cable 16 mm"
    // has 11 letters, so letter 5, counted from 0, decides and leads to the first piece. The 2 is
    // letter 11 and leads to the raised piece.
    run(typeInto(at('A1'), 'Cable 16 mm2 Cu'));
    expect(await runs('A1')).toEqual(['Cable 16 mm', '^2', ' Cu']);
    // The second edit starts from runs that the first one made, while the save still compares with
    // the text in the file.
    run(typeInto(at('A1'), 'Flat cable 16 mm2 Al'));
    expect(await runs('A1')).toEqual(['Flat cable 16 mm', '^2', ' Al']);
    run(paste(at('C7'), cut(at('B1'))).edits);
    // C7 is empty in the file and the wording fits no shared string any more, so the most similar
    // rich text is taken. The 3 takes the place of the raised 2 and stays raised.
    run(typeInto(at('C7'), 'Cable 4 mm3 Cu, red'));
    expect(await runs('C7')).toEqual(['Cable 4 mm', '^3', ' Cu, red']);
    // Too little of the old text is left in this one, so no run keeps anything of it.
    run(typeInto(at('C7'), 'Lamp'));
    expect(await runs('C7')).toEqual(['Lamp']);
  });

  test('spells out shared formulas, and a new result leaves an array formula one', async () => {
    // B1 has just the number of the shared formula. The formula was written for A1 as A2, so one
    // column further it means B2.
    const cells = `<c r="A1"><f t="shared" si="0" ref="A1:B1">A2</f><v>1</v></c><c r="B1"><f t="shared" si="0"/><v>2</v></c><c r="C1" cm="1"><f t="array" ref="C1">_xlfn.UNIQUE(A2)</f><v>3</v></c>`;
    const { book, save } = await opened(oneSheet(data(row(cells))));
    // This comes as a result of calculation and not as a person's edit: the formula is the same
    // and the value alone is new.
    book.apply(
      [{ kind: 'cells', sheet: 'x1', cells: [{ r: 0, c: 2, v: { f: '=UNIQUE(A2)', v: '#DIV/0!' } }] }],
      'formulas',
    );
    // An error that a formula gives is stored with the type e. The array's range, the prefix of
    // the function and the mark for spilling must all survive the new value.
    expect((await save()).parts[SHEET]).toContain(
      '<c r="B1"><f>B2</f><v>2</v></c><c r="C1" cm="1" t="e"><f t="array" ref="C1">_xlfn.UNIQUE(A2)</f><v>#DIV/0!</v>',
    );
  });

  test('counts its days from 1904 where the file does', async () => {
    const { at, run, save } = await opened(
      oneSheet(data(row('<c r="A1"><v>46000</v></c>')), { before: '<workbookPr date1904="1"/>' }),
    );
    run(setNumberFormat(at(), 'yyyy-mm-dd'));
    run(typeInto(at('B1'), '1904-01-11'));
    // Day 0 of such a file is day 1462 of the grid. The 46000 was a plain number until it got a
    // date format, so it is now saved as 46000 - 1462 = 44538. The typed date is day 1472 in the
    // grid and becomes 10.
    expect((await save()).parts[SHEET].match(/<v>\d+/g)).toEqual(['<v>44538', '<v>10']);
  });

  test('comes out from under a merge without what the file hid there', async () => {
    // B1 has a text that the merge covers. The grid never gets to see it, so it must not turn up
    // once the merge is gone.
    const xml = `${data(row(text('A1', 'a') + text('B1', 'hidden')))}<mergeCells count="1"><mergeCell ref="A1:B2"/></mergeCells>`;
    const { at, run, save } = await opened(oneSheet(xml));
    run(unmergeCells(at('A1:B2')));
    run(typeInto(at('B2'), '5'));
    // B1 is missing from the list, which means that the save emptied it although no edit mentions
    // it.
    expect((await save()).sheets[0].celldata!.map(({ v }) => v.v)).toEqual(['a', 5]);
  });

  test('takes the prefix of a file that has one', async () => {
    const parts = await Package.open(
      await workbookFile(oneSheet(data(row('<c r="A1"><v>1</v></c>')), { styles })),
    );
    // Element names get the prefix in opening and closing tags, while the XML declaration is
    // passed over because a question mark follows its bracket. The first namespace declaration is
    // then bound to the prefix, or the names would belong to nothing.
    for (const path of [BOOK, SHEET, STYLES])
      parts.put(
        path,
        (await parts.text(path)).replace(/<(\/?)(?=\w)/g, '<$1x:').replace('xmlns=', 'xmlns:x='),
      );
    const { book, save } = await opened(await parts.bytes());
    workAtRandom(book, 3, 80);
    const saved = (await save()).parts;
    // An element without the prefix would be outside the namespace, and readers would not know it.
    // The random work makes the save create many kinds of elements.
    for (const path of [BOOK, SHEET, STYLES]) expect(saved[path]).not.toMatch(/<(?!x:)\w/);
  });
});

test.each([
  ['=SUM(A1:A3)&"IFS("', 'SUM(A1:A3)&"IFS("'],
  [
    '=IFNA(XLOOKUP(A1,B:B,C:C),SORT(D1#))',
    '_xlfn.IFNA(_xlfn.XLOOKUP(A1,B:B,C:C),_xlfn._xlws.SORT(_xlfn.ANCHORARRAY(D1)))',
  ],
  ['=LET(net,Price,net*Rate)', '_xlfn.LET(_xlpm.net,Price,_xlpm.net*Rate)'],
  ['=LET(_xlpm.a,1,_xlpm.a)', '_xlfn.LET(_xlpm.a,1,_xlpm.a)'],
  ['=[@Qty]*Other[@[Unit price]]+@A1:A9', 'Parts[[#This Row],[Qty]]*Other[[#This Row],[Unit price]]+A1:A9'],
  ["=[1]Data!A1+'a@b'!#REF!+[1]!Rate", "[1]Data!A1+'a@b'!#REF!+[1]!Rate"],
])('%s is spelt as a file must', (typed, saved) => expect(formulaOut(typed, 'Parts')).toBe(saved));

test('the last note and the last link take their parts along', async () => {
  const { at, run, save } = await opened(await priceList());
  // These are the list's two notes, so the parts with the comments and their drawing have no more
  // use after this.
  for (const address of ['B2', 'B4']) run(setNote(at(address), ''));
  run(setLink(at('B3'), ''));
  const { parts } = await save();
  expect(Object.keys(parts).join()).not.toMatch(/comments|vml/);
  // An entry that stayed would point to a part that is gone or to the address of the removed link.
  expect(parts['xl/worksheets/_rels/sheet1.xml.rels']).not.toContain('Target');
});

test('one column of a run is sized or hidden, and frozen panes leave the view as it was', async () => {
  const view = '<sheetViews><sheetView rightToLeft="1" zoomScale="80" workbookViewId="0"/></sheetViews>';
  const { at, run, save } = await opened(
    oneSheet(`${view}<cols><col min="1" max="5" width="20" outlineLevel="1"/></cols>${data()}`),
  );
  // A width of 75 in the grid is 10 in the file: (75 - 5) / 7, with 5 for padding and 7 for a
  // digit.
  run(sizeLines(at('B:B'), 'c', 75));
  run(hideLines(at('G:G'), 'c'));
  run(freeze(at(), 1, 0));
  const xml = (await save()).parts[SHEET];
  // The run 1 to 5 is split into 1, 2 and 3 to 5, and each piece keeps the outline level. G lies
  // outside the run and gets an element of its own, while F between them needs none.
  expect(xml.match(/<col .*?>/g)).toEqual([
    '<col min="1" max="1" width="20" outlineLevel="1"/>',
    '<col min="2" max="2" width="10" outlineLevel="1" customWidth="1"/>',
    '<col min="3" max="5" width="20" outlineLevel="1"/>',
    '<col min="7" max="7" hidden="1" width="8.43"/>',
  ]);
  // The pane goes into the view that exists, whose direction and zoom stay. One frozen row makes
  // A2 the first cell that scrolls.
  expect(xml).toMatch(/rightToLeft="1" zoomScale="80" workbookViewId="0"><pane ySplit="1" topLeftCell="A2"/);
});

test('rules and names follow inserted rows, and names follow a cut', async () => {
  const after = '<definedNames><definedName name="Rate">Sheet1!$A$1</definedName></definedNames>';
  const xml = `${data(row('<c r="A1"><v>1</v></c>'))}<dataValidations><dataValidation sqref="B1:B3"/></dataValidations>`;
  const { at, run, save } = await opened(oneSheet(xml, { after }));
  run(insertLines(at(), 'r', 'before', 2));
  // The two new rows have moved the named cell from A1 to A3, so it has to be cut from there.
  run(paste(at('D9'), cut(at('A3'))).edits);
  const { parts } = await save();
  // B1:B3 moves down by the two inserted rows. The name has also followed the cut, from A3 to D9.
  expect(parts[SHEET]).toContain('sqref="B3:B5"');
  expect(parts[BOOK]).toContain('>Sheet1!$D$9<');
});

test("a joiner's save keeps the links and frozen panes that it does not know", async () => {
  // Takes the links and the frozen panes out of what the grid starts with, while the file keeps
  // them.
  const { at, run, save } = await opened(
    await priceList(),
    ({ hyperlink: _, frozen: __, ...sheet }) => sheet,
  );
  run(setLink(at('B5'), 'example.com/new'));
  const [sheet] = (await save()).sheets;
  // Keys are row and column counted from 0: 2_1 is the file's own link at B3, and 4_1 the new one
  // at B5. Taking the grid's links for the full list would have removed the first.
  expect([Object.keys(sheet.hyperlink!), sheet.frozen?.type]).toEqual([['2_1', '4_1'], 'rangeRow']);
  // Clearing the cell has to remove the file's link as well, though the grid had no link to remove
  // there.
  run(clearContents(at('B3')));
  expect(Object.keys((await save()).sheets[0].hyperlink!)).toEqual(['4_1']);
});

test("a table's columns are named as their header cells, in formulas too", async () => {
  const columns = ['Part', 'Qty', 'Price'].map((name, i) => `<tableColumn id="${i + 1}" name="${name}"/>`);
  const head = text('A1', 'Part') + text('B1', 'Qty') + text('C1', 'Price');
  const { at, run, save } = await opened({
    sheets: [
      {
        xml: `${data(row(`${head}<c r="E1"><f>SUM(T[Qty])</f></c>`))}<tableParts count="1"><tablePart r:id="t"/></tableParts>`,
        related: [{ id: 't', type: 'table', target: '../table.xml' }],
      },
    ],
    parts: [
      {
        path: 'xl/table.xml',
        type: 'spreadsheetml.table',
        content: `<table ${SPACES} displayName="T" ref="A1:C3"><tableColumns count="3">${columns.join('')}</tableColumns></table>`,
      },
    ],
  });
  // A column's name is a text, so this header must come back as the text 2026 and not as a number.
  run(typeInto(at('A1'), '2026'));
  // Column names are compared without regard to case. As Price is already there, this one becomes
  // price2.
  run(typeInto(at('B1'), 'price'));
  // The new column lies inside the table and its header cell is empty, so the save has to make up
  // a name for it.
  run(insertLines(at('C1'), 'c', 'before', 1));
  const { sheets, names } = await save();
  expect(names.tables[0].columns).toEqual(['2026', 'price2', 'Column1', 'Price']);
  // The header cells are written with the corrected names too, since a file in which the two
  // differ counts as damaged. The formula follows from Qty to price2.
  expect(sheets[0].celldata!.map(({ v }) => v.f ?? v.v)).toEqual([
    ...names.tables[0].columns,
    '=SUM(T[price2])',
  ]);
});

describe('sheets', () => {
  // A sheet's name may have 31 letters at most.
  const long = 'x'.repeat(31);
  // Names that differ just in case count as the same, so "data" after "Data 3" and "Data" becomes
  // "data 4". Characters that are not allowed turn into spaces, outer quotes go, and a name of
  // which nothing is left is replaced. A number has to fit into the limit as well, so the long
  // name is cut to 28 letters before " 2" is added.
  test.each([
    [
      ['Data', 'data'],
      ['Data', 'data 2'],
    ],
    [
      ['Data 3', 'Data', 'data'],
      ['Data 3', 'Data', 'data 4'],
    ],
    [
      ['Q1/Q2', '?', "'a'"],
      ['Q1 Q2', 'Sheet2', 'a'],
    ],
    [
      [`${long}yy`, long],
      [long, `${long.slice(0, 28)} 2`],
    ],
  ])('%j are saved as %j', (names, saved) => expect(validNames(names)).toEqual(saved));

  test('a name that is made valid is written into formulas and names', async () => {
    const { at, run, save } = await opened(await priceList());
    // The grid goes on showing the name with the slash. The valid one is made during the save.
    run([{ ...tabOf(at().sheet), name: 'Q1/Q2' }]);
    run(typeInto(at('B1', 1), "='Q1/Q2'!A2"));
    const { sheets, names } = await save();
    // The space in the new name calls for quotes, also in the sum that had needed none around
    // List.
    expect(sheets[1].celldata!.map(({ v }) => v.f)).toEqual(["=SUM('Q1 Q2'!C2:C5)", "='Q1 Q2'!A2"]);
    expect(names.names[0].formula).toBe("'Q1 Q2'!$1:$1");
  });

  test('are removed, added and ordered around a chart sheet, with their own names', async () => {
    // The number is the sheet's place in the file's list from 0, with the chart sheet counted, so
    // the three names belong to Sheet1, Gone and Secret.
    const local = (id: number) => `<definedName name="Own${id}" localSheetId="${id}">1</definedName>`;
    const { book, at, run, save } = await opened({
      sheets: [
        { xml: `<sheetViews><sheetView tabSelected="1" workbookViewId="0"/></sheetViews>${data()}` },
        { xml: data(), name: 'Gone' },
        { xml: '', kind: 'chartsheet', name: 'Chart' },
        { xml: data(), name: 'Secret', state: 'veryHidden' },
        { xml: data(), name: 'Shown', state: 'veryHidden' },
      ],
      after: `<definedNames>${[0, 1, 3].map(local).join('')}</definedNames>`,
    });
    // The grid has no chart sheet among its sheets, so place 3 is Shown, the fifth in the file.
    run(showSheet(at('A1', 3)));
    run(removeSheet(at('A1', 1)));
    run(addSheet({ book }, 'new'));
    // The added sheet is the last one, again at place 3. Its name collides with that of the chart
    // sheet, which the grid does not list, so the save has to settle it.
    run(renameSheet(at('A1', 3), 'chart'));
    run(moveSheet(at('A1', 3), 0));
    book.activate('x5');
    const { parts, names } = await save();
    expect(
      [...parts[BOOK].matchAll(/<sheet name="(.*?)" sheetId="\d+"(?: state="(\w+)")?/g)].map((tab) =>
        tab.slice(1).join(),
      ),
    ).toEqual(['chart 1,', 'Chart,visible', 'Sheet1,visible', 'Secret,veryHidden', 'Shown,visible']);
    // Shown is the fifth tab once the chart sheet is counted. Its place among the grid's sheets
    // would give 3.
    expect(parts[BOOK]).toContain('activeTab="4"');
    // Own1 has gone with its sheet, and the other two still belong to their sheets although the
    // places have changed.
    expect(names.names.map(({ name, sheet }) => `${name} ${sheet}`)).toEqual(['Own0 x1', 'Own3 x4']);
  });

  test('none at all are no workbook', async () => {
    // The sheets of the base are not used as a substitute: an empty list means that all were
    // removed, and a workbook needs at least one.
    await expect(writeXlsx({ base: await priceList(), sheets: [] })).rejects.toThrow('no sheets');
  });
});

test('a removed sheet takes its slicer along, with the cache and its name', async () => {
  const parts = await Package.open(
    await workbookFile({
      sheets: [
        { xml: data() },
        { xml: data(), related: [{ id: 'a', type: 'slicer', target: '../slicer.xml' }] },
      ],
      after: `<definedNames><definedName name="Slicer_Maker">#N/A</definedName></definedNames><extLst><ext><slicerCaches><slicerCache r:id="rId5"/></slicerCaches></ext></extLst>`,
      parts: [
        { path: 'xl/slicer.xml', content: '<slicers><slicer cache="Slicer_Maker"/></slicers>' },
        { path: 'xl/cache.xml', content: '<slicerCacheDefinition name="Slicer_Maker"/>' },
      ],
    }),
  );
  // The workbook's extension list above already names rId5, so the test makes sure that the new
  // relationship really has this id.
  expect(await parts.addRelationship(BOOK, 'http://example.com/slicerCache', 'xl/cache.xml')).toBe('rId5');
  const { at, run, save } = await opened(await parts.bytes());
  run(removeSheet(at('A1', 1)));
  // The search covers paths, types and relationships too. The extension list held nothing but the
  // cache and must not stay behind empty.
  expect(JSON.stringify((await save()).parts)).not.toMatch(/slicer|extLst/i);
});

test('macros and the order of calculation are dropped', async () => {
  const parts = await Package.open(await priceList());
  await parts.setContentType(BOOK, 'application/vnd.ms-excel.sheet.macroEnabled.main+xml');
  await parts.ensureDefaultType('bin', 'application/vnd.ms-office.vbaProject');
  // Both parts are hung on the workbook by relationships, whose types end in the part's name. The
  // save has to remove the entries along with the parts.
  for (const path of ['vbaProject.bin', 'calcChain.xml']) {
    parts.put(`xl/${path}`, '<x/>');
    await parts.addRelationship(BOOK, `http://example.com/${path.split('.')[0]}`, `xl/${path}`);
  }
  // No edit is needed for this: an otherwise unchanged save drops them too.
  const saved = await (await opened(await parts.bytes())).save();
  expect(JSON.stringify(saved.parts)).not.toMatch(/vbaProject|macroEnabled|calcChain/);
});

test('a fresh workbook writes only the fonts that cells have', async () => {
  // The first cell names a font and a size, the second has no style at all.
  const celldata = [{ v: 'a', ff: '1', fs: 11 }, { v: 'b' }].map((v, c) => ({ r: 0, c, v }));
  const parts = await partsOf(
    await writeXlsx({ base: null, sheets: [{ ...blankSheet(), celldata, defaultColWidth: 96 }] }),
  );
  // B1 has no style number, so it uses the default format. The sheet's width follows the same rule
  // as a column's: (96 - 5) / 7 = 13.
  expect(parts[SHEET]).toMatch(/defaultColWidth="13".*<c r="A1" s="1" .*<c r="B1" t=/s);
  expect(parts[STYLES]).toContain('<name val="Arial"/>');
});

test("for a PDF, texts without an alignment take their sheet's direction", async () => {
  const rows = [[{ value: 'Panel' }, { value: 3 }, { value: 'Title', look: 'title' as const }]];
  const { save } = await opened(
    await xlsx([true, false].map((rtl) => ({ name: `${rtl}`, rtl, widths: [], rows }))),
  );
  const alignments = ({ sheets }: { sheets: GridSheet[] }) =>
    sheets.map(({ celldata }) => celldata!.map(({ v }) => v.ht).join());
  const forPdf = await save(true);
  // In the grid 0 is centred, 1 left and 2 right. The number between the texts stays without an
  // alignment, and the title keeps the one it had.
  expect(alignments(forPdf)).toEqual(['2,,0', '1,,0']);
  expect(forPdf.parts[STYLES]).toContain('horizontal="right" readingOrder="2"');
  // A usual save must not have these alignments, or printing would change the workbook itself.
  expect(alignments(await save())).toEqual([',,0', ',,0']);
});

/** A styles part whose cell formats have these numbers. */
const stylesWith = (...formats: (string | number)[]) =>
  `<fonts><font><sz val="11"/><name val="Calibri"/></font></fonts><fills><fill><patternFill patternType="none"/></fill>
    <fill><patternFill patternType="gray125"/></fill></fills><borders><border/></borders>
    <cellXfs>${formats.map((id) => `<xf numFmtId="${id}" fontId="0" fillId="0" borderId="0"/>`).join('')}</cellXfs>`;

test("dates that follow the reader's region are day first in the grid and in a PDF, and stay such in the file", async () => {
  // Formats 14 and 22 are built in, a date and a date with time, and programs show them in the
  // order of the reader's region.
  const styles = stylesWith(0, 14, 22);
  // Day 46361 is 5 December 2026, and the half is noon.
  const cells = '<c r="A1" s="1"><v>46361</v></c><c r="B1" s="2"><v>46361.5</v></c>';
  const { at, book, run, save } = await opened(oneSheet(data(row(cells)), { styles }));
  const shown = () => book.sheets()[0].data![0]!.map((cell) => shownText(cell ?? undefined));
  expect(shown()).toEqual(['5/12/2026', '5/12/2026 12:00']);
  run(typeInto(at('A1'), '6/12/2026'));
  run(paste(at('C1'), copy(at('A1'))).edits);
  expect(shown()).toEqual(['6/12/2026', '5/12/2026 12:00', '6/12/2026']);
  const numbers = (xml: string) => [...xml.matchAll(/<xf [^>]*?numFmtId="(\d+)"/g)].map(([, id]) => id);
  const { parts } = await save();
  expect(parts[SHEET]).toContain('<c r="A1" s="1"><v>46362</v></c>');
  // The space in the searched text keeps the attribute numFmtId from matching. Typing and copying
  // must not turn the built-in formats into codes of their own, which would fix the order for all
  // readers.
  expect([parts[STYLES].includes('numFmt '), new Set(numbers(parts[STYLES]))]).toEqual([
    false,
    new Set(['0', '14', '22']),
  ]);
  // A PDF cannot adapt to its reader, so here the day first code is spelt out and the built-in
  // numbers are gone.
  const printed = (await save(true)).parts[STYLES];
  expect(printed).toContain('formatCode="d/m/yyyy"');
  expect(numbers(printed)).not.toContain('14');
  expect(numbers(printed)).not.toContain('22');
});

test("the reader's dates that the converter wrote out month first follow the region again", async () => {
  // The first two codes are the ones to be mended. The third has the day first already and must
  // stay as it is.
  const codes = ['m/d/yyyy', 'm/d/yyyy\\ h:mm', 'd-mmm'].map(
    (code, i) => `<numFmt numFmtId="${165 + i}" formatCode="${code}"/>`,
  );
  const styles = `<numFmts>${codes.join('')}</numFmts>${stylesWith(0, 165, 166, 167)}`;
  const cells = [1, 2, 3].map((s, i) => `<c r="${'ABC'[i]}1" s="${s}"><v>46361.5</v></c>`);
  const base = await workbookFile(oneSheet(data(row(cells.join(''))), { styles }));
  const { sheets, mended } = await readXlsx(base, 'xls');
  expect(sheets[0].celldata!.map(({ v }) => shownText(v))).toEqual(['5/12/2026', '5/12/2026 12:00', '5-Dec']);
  // `mended` has the bytes of a corrected file, in which the styles are the one part that differs.
  expect(await changedParts(base, await partsOf(mended!))).toEqual([STYLES]);
  // Reading the corrected file finds nothing more to do, so mending happens once.
  expect((await readXlsx(mended!, 'xls')).mended).toBeUndefined();
});

test('a live workbook that was shared with month first codes leaves the dates of its file alone', async () => {
  const base = oneSheet(data(row('<c r="A1" s="1"><v>46361</v></c>')), { styles: stylesWith(0, 14) });
  // The grid starts with a fixed month first code where the file has the built-in date. Nobody
  // edited the cell, so the save must not take this difference for a change.
  const shared = ({ hyperlink: _, celldata, ...sheet }: GridSheet): GridSheet => ({
    ...sheet,
    celldata: celldata!.map((one) => ({ ...one, v: { ...one.v, ct: { fa: 'm/d/yyyy', t: 'd' } } })),
  });
  const { base: bytes, save } = await opened(base, shared);
  expect(await changedParts(bytes, (await save()).parts)).toEqual([BOOK]);
});

describe('a column with a format', () => {
  // The columns use the second and third of these: 49 is the text format and 4 has separators and
  // two decimals.
  const styles = stylesWith(0, 49, 4);
  // Row 2 is missing, so its new cells can take the formats of their columns. Row 3 has cells with
  // the default format, and a cell's own format goes before that of its column.
  const xml = `<cols><col min="1" max="1" width="9" style="1"/><col min="3" max="3" width="9" style="2"/></cols>
    ${data(row(text('A1', '0001')), row('<c r="A3"/><c r="C3" s="0"/>', 3))}`;

  test('gives it to the rows that are added under the list, without a new style', async () => {
    const { base, at, book, run, save } = await opened(oneSheet(xml, { styles }));
    run(pasteText(at('A2'), '0002\tCable\t1250').edits);
    run(pasteText(at('A3'), '0003\tOwn\t1250').edits);
    // The last comma in the first line belongs to 1,250.00. In row 3 the zeros of 0003 are lost
    // because A3 is not a text cell.
    expect(
      [1, 2].map((r) =>
        book
          .sheets()[0]
          .data![r]!.map((cell) => shownText(cell!))
          .join(),
      ),
    ).toEqual(['0002,Cable,1,250.00', '3,Own,1250']);
    const { parts } = await save();
    // The styles part is not among the changed ones, so the cells point to the formats that the
    // columns already use.
    expect(await changedParts(base, parts)).toEqual([BOOK, SHEET]);
    expect(parts[SHEET]).toMatch(/<c r="A2" s="1" t="inlineStr">.*<c r="C2" s="2"><v>1250/s);
    expect(parts[SHEET]).toMatch(/<c r="A3"><v>3<.*<c r="C3" s="0"><v>1250/s);
  });

  test('gives it also to what others type who do not know it, in a live workbook', async () => {
    const { base, book, at } = await opened(oneSheet(xml, { styles }));
    const { formats, ...rest } = at().sheet;
    // The formats of columns A and C are known to this grid alone: the record of the sheet is the
    // same with them and without them.
    expect([Object.keys(formats!.c), recordOf(at().sheet)]).toEqual([['0', '2'], recordOf(rest)]);
    // The other person's edit is a bare 5 at C9, with no word about a format.
    book.apply([{ kind: 'cells', sheet: at().sheet.index, cells: [{ r: 8, c: 2, v: { v: 5 } }] }], 'peer');
    // The save finds the column's format in the base, which is why the cell is written with style
    // 2.
    const saved = await writeXlsx({ base, sheets: book.sheets(), names: book.names, isLive: true });
    expect((await partsOf(saved))[SHEET]).toContain('<c r="C9" s="2"><v>5</v></c>');
  });
});
