/*
 * Builds small XLSX files with a filtered price list, opens them in a `Workbook`, edits them as a
 * user would and checks both the grid and the written file. `listFile` makes the bytes, `opened`
 * wraps them with helpers, and its `save` writes against those same bytes, checks the result for
 * faults and opens it again. So a test can compare three things: the rows that the grid shows, the
 * XML in the parts, and what reading that XML gives back. Row numbers in the XML and in addresses
 * count from 1, those in the grid's `rowhidden` and ranges from 0.
 */
import JSZip from 'jszip';
import { describe, expect, it, test, vi } from 'vitest';
import { convertFile } from '../../../../devapp/server/office/converter/formats.ts';
import { needConverter } from '../../../../devapp/testing/converter.ts';
import { CONVERTER_PATIENCE } from '../../../../devapp/testing/timeouts.ts';
import { faultsOf, partsOf } from '../../../../devapp/testing/workbook-faults.ts';
import { SPACES, workbookFile } from '../../../../devapp/testing/workbook-file.ts';
import { workAtRandom } from '../../../../devapp/testing/workbook-work.ts';
import type { GridSheet } from '../../../codoc/grid.ts';
import { lsSheetOf, recordOf } from '../../../codoc/model/grid-sheets.ts';
import { cellName, parseRange } from '../formulas/addresses.ts';
import { cellAt } from '../model/cells.ts';
import { autoSum } from '../model/commands/autosum.ts';
import { clearContents } from '../model/commands/clearing.ts';
import { chooseValues, clearFileFilters, filterValues } from '../model/commands/filter.ts';
import { deleteLines, insertLines } from '../model/commands/lines.ts';
import { typeInto } from '../model/commands/typing.ts';
import type { BookEdit } from '../model/edits.ts';
import { makesDirty, Workbook } from '../model/workbook.ts';
import { readXlsx } from './read.ts';
import { writeXlsx } from './save/write.ts';

// Applies to all tests here, since the last one has a whole workbook converted by another program.
vi.setConfig({ testTimeout: CONVERTER_PATIENCE });

/** A make, a price and a day for each row; the days are 5 December 2026, 6 December and 5 January 2027. */
const ROWS: [make: string, price: number, day: number, style?: number][] = [
  ['ABB', 10, 46361, 2],
  ['Hager', 20, 46362],
  ['ABB', 30, 46392, 2],
  ['', 40, 46361],
  ['abb', 50.5, 46362, 2],
];
/**
 * The list's last row in the file: the header is row 1 and the five articles are rows 2 to 6, so
 * this is 6.
 */
const LAST = ROWS.length + 1;
const HEADER = ['Make', 'Price', 'Day'];
/**
 * The tests rely on the positions in `cellXfs`: 1 is the date format, which gives ticks such as
 * "05/12/2026", and 2 is the yellow fill. `dxf` 0 has the same yellow, so a `colorFilter` with
 * `dxfId="0"` fits exactly the articles with style 2, which are the "ABB" and "abb" rows.
 */
const STYLES = `<numFmts count="1"><numFmt numFmtId="170" formatCode="dd/mm/yyyy"/></numFmts>
  <fonts count="1"><font><sz val="11"/></font></fonts>
  <fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill>
  <fill><patternFill patternType="solid"><fgColor rgb="FFFFFF00"/></patternFill></fill></fills>
  <borders count="1"><border/></borders><cellStyleXfs count="1"><xf/></cellStyleXfs>
  <cellXfs count="3"><xf/><xf numFmtId="170" applyNumberFormat="1"/><xf fillId="2" applyFill="1"/></cellXfs>
  <dxfs count="1"><dxf><fill><patternFill><bgColor rgb="FFFFFF00"/></patternFill></fill></dxf></dxfs>`;

/**
 * What varies between the test files. `hidden` has to agree with `criteria` by hand, because
 * `listFile` writes both as given and works out neither from the other.
 */
interface List {
  /** The children of `autoFilter`; null for an advanced filter, which has no such element. */
  criteria: string | null;
  /** The rows of the file, counted from 1, that are hidden. */
  hidden: number[];
  /**
   * Puts the filter into a table part instead of the worksheet, and leaves out the
   * `_FilterDatabase` name.
   */
  asTable?: boolean;
  /**
   * Finished `row` elements, as `rowBelow` makes them, which go straight after the list; their
   * numbers must start above `LAST`.
   */
  below?: string;
  /** The last row that the filter covers. */
  last?: number;
}

/** A row below the list. A text that begins with "=" is a formula. */
const rowBelow = (r: number, ...cells: (string | number)[]) =>
  `<row r="${r}">${cells
    .map((one, c) => {
      const isText = typeof one === 'string' && !one.startsWith('=');
      const content = isText
        ? `<is><t>${one}</t></is>`
        : typeof one === 'string'
          ? `<f>${one.slice(1)}</f><v>1</v>`
          : `<v>${one}</v>`;
      return `<c r="${cellName(r - 1, c)}"${isText ? ' t="inlineStr"' : ''}>${content}</c>`;
    })
    .join('')}</row>`;

/**
 * The filter's range ends at `last`, but the table and `_FilterDatabase` always end at `LAST`, so
 * a test can give a filter that covers fewer rows than there are articles.
 */
function listFile({ criteria, hidden, asTable, below = '', last = LAST }: List): Promise<Uint8Array> {
  // An empty value writes no cell at all, so the article without a make has a true blank in column
  // A, not an empty text.
  const text = (at: string, value: string, style = 0) =>
    value ? `<c r="${at}" s="${style}" t="inlineStr"><is><t>${value}</t></is></c>` : '';
  const row = (r: number, cells: string) => `<row r="${r}" hidden="${hidden.includes(r)}">${cells}</row>`;
  // Index 0 becomes row 2, below the header. Only the make takes the article's own style; the day
  // always has style 1, without which it would show as a bare number.
  const rows = ROWS.map(([make, price, day, style], i) => {
    const r = i + 2;
    return row(
      r,
      `${text(`A${r}`, make, style)}<c r="B${r}"><v>${price}</v></c><c r="C${r}" s="1"><v>${day}</v></c>`,
    );
  });
  const header = row(1, HEADER.map((name, c) => text(cellName(0, c), name)).join(''));
  // For null criteria this text holds the word "null", but the worksheet then takes the empty
  // string in its place.
  const filter = `<autoFilter ref="A1:C${last}">${criteria}</autoFilter>`;
  const columns = HEADER.map((name, i) => `<tableColumn id="${i + 1}" name="${name}"/>`).join('');
  const table = `<table ${SPACES} id="1" name="Prices" displayName="Prices" ref="A1:C${LAST}">${filter}<tableColumns count="3">${columns}</tableColumns></table>`;
  const related = asTable ? [{ id: 't', type: 'table', target: '../tables/table1.xml' }] : [];
  return workbookFile({
    styles: STYLES,
    sheets: [
      {
        name: 'Price list',
        related,
        xml: `<sheetPr filterMode="1"/><sheetData>${header}${rows.join('')}${below}</sheetData>${
          asTable
            ? '<tableParts count="1"><tablePart r:id="t"/></tableParts>'
            : criteria === null
              ? ''
              : filter
        }`,
      },
    ],
    after: asTable
      ? ''
      : `<definedNames><definedName name="_xlnm._FilterDatabase" localSheetId="0" hidden="1">'Price list'!$A$1:$C$${LAST}</definedName></definedNames>`,
    parts: asTable ? [{ path: 'xl/tables/table1.xml', type: 'spreadsheetml.table', content: table }] : [],
  });
}

/**
 * The entry to nearly every test. `sheet` is the tab that was active on opening, and the helpers
 * read from it at each call, so they show the state after the latest edit or undo.
 */
async function opened(base: Uint8Array) {
  const { sheets, names } = await readXlsx(base);
  const book = new Workbook(sheets, names);
  const sheet = book.active;
  // A function and not a value, because an edit may put another filter object in the list; a test
  // that kept the first one could pass outdated choices to the next command.
  const filter = () => sheet.filters![0];
  return {
    book,
    sheets,
    sheet,
    filter,
    // Makes the target that commands take. "A2:A6" is a block of cells, and "2:6" stands for whole
    // rows.
    at: (address: string) => ({ book, sheet, ranges: [parseRange(address)!] }),
    run: (edits: BookEdit[]) => book.apply(edits, 'person'),
    /** The rows that are shown below the header, by their prices. */
    prices: () =>
      (sheet.data ?? []).flatMap((_, r) =>
        r === 0 || sheet.config?.rowhidden?.[r] === 0 ? [] : [cellAt(sheet, r, 1)?.v],
      ),
    // Writes each value as "+" or "-" and its text, so a blank that is not ticked is just "-".
    // `column` is counted in the sheet, not within the filter.
    ticks: (column: number) =>
      filterValues(sheet, filter(), column).map(({ text, chosen }) => `${chosen ? '+' : '-'}${text}`),
    // Can be called repeatedly: each call starts from the same `base` and hands over all line
    // moves made since opening, and the open workbook goes on from where it was.
    async save() {
      const bytes = await writeXlsx({
        base,
        sheets: book.sheets(),
        moves: book.lineMoves(),
        names: book.names,
      });
      expect(await faultsOf(bytes)).toEqual([]);
      const parts = await partsOf(bytes);
      // The helpers of the reopened file are spread in, so `saved.prices()` and `saved.sheet` tell
      // what was written, while the plain `prices()` still tells what the open grid has.
      return { bytes, parts, xml: parts['xl/worksheets/sheet1.xml'], ...(await opened(bytes)) };
    },
  };
}

/**
 * `colId` counts from the filter's own first column, so it stays 0 for the makes even where the
 * list starts in column B.
 */
const column = (id: number, criterion: string) => `<filterColumn colId="${id}">${criterion}</filterColumn>`;
const makes = (...names: string[]) =>
  `<filters>${names.map((name) => `<filter val="${name}"/>`).join('')}</filters>`;

describe('a filter of the file', () => {
  // Each case gives the criteria, the file rows they hide, the column to look at and its ticks.
  // For "a rule", over 10 and up to 40 lets 20, 30 and 40 through, so rows 2 and 6 are hidden. For
  // "an average", the prices add up to 150.5, and a fifth of that is the 30.1 in `val`, which
  // leaves 40 and 50.5.
  it.each<[string, string, number[], number, string]>([
    ['values', column(0, makes('ABB')), [3, 5], 0, '+abb +ABB -Hager -'],
    ['blanks', column(0, '<filters blank="1"/>'), [2, 3, 4, 6], 0, '-abb -ABB -Hager +'],
    [
      'a month',
      column(2, '<filters><dateGroupItem year="2026" month="12" dateTimeGrouping="month"/></filters>'),
      [4],
      2,
      '+05/12/2026 +06/12/2026 -05/01/2027',
    ],
    [
      'a rule',
      column(
        1,
        '<customFilters and="1"><customFilter operator="greaterThan" val="10"/><customFilter operator="lessThanOrEqual" val="40"/></customFilters>',
      ),
      [2, 6],
      1,
      '-10 +20 +30 +40 -50.5',
    ],
    [
      'a pattern',
      column(0, '<customFilters><customFilter val="a*"/></customFilters>'),
      [3, 5],
      0,
      '+abb +ABB -Hager -',
    ],
    ['a top ten', column(1, '<top10 val="2" filterVal="40"/>'), [2, 3, 4], 1, '-10 -20 -30 +40 +50.5'],
    [
      'an average',
      column(1, '<dynamicFilter type="aboveAverage" val="30.1"/>'),
      [2, 3, 4],
      1,
      '-10 -20 -30 +40 +50.5',
    ],
    ['a colour', column(0, '<colorFilter dxfId="0"/>'), [3, 5], 0, '+abb +ABB -Hager -'],
    ['an icon', column(1, '<iconFilter iconSet="3Arrows" iconId="0"/>'), [3, 5], 1, '+10 -20 +30 -40 +50.5'],
  ])('by %s shows what it lets through, and spares the rest', async (_, criteria, hidden, at, ticks) => {
    const file = await listFile({ criteria, hidden });
    const { run, at: target, ticks: ticksOf, prices, save, sheet } = await opened(file);
    // Both sides are sorted, so the order of the values is left open here.
    expect(ticksOf(at).sort()).toEqual(ticks.split(' ').sort());
    // The two edits cover hidden rows as well. Clearing comes first, so that a hidden row which
    // lost its make would still be there to show it after the deletion.
    run(clearContents(target(`A2:A${LAST}`)));
    run(deleteLines(target(`2:${LAST}`), 'r'));
    expect(prices()).toEqual([]);
    // Reads all rows below the header, hidden or not, with a blank make as an empty string to
    // match `ROWS`.
    const left = () => sheet.data!.slice(1).map((row) => [row?.[0]?.v ?? '', row?.[1]?.v]);
    const spared = hidden.map((r) => ROWS[r - 2].slice(0, 2));
    expect(left()).toEqual(spared);
    const saved = await save();
    expect(saved.xml).toContain(criteria);
    // The spared rows have closed up below the header and must still be hidden. With rows 3 and 5
    // hidden at first, they end at the grid's rows 1 and 2, so the keys are "1" and "2".
    expect(Object.keys(saved.sheet.config!.rowhidden!)).toEqual(spared.map((__, i) => String(i + 1)));
  });

  test('is chosen anew by an edit that can be undone, and the file gets rows and criteria', async () => {
    const { book, sheet, filter, run, prices, save } = await opened(
      await listFile({ criteria: column(0, makes('ABB')), hidden: [3, 5] }),
    );
    // Collects for each change whether it makes the workbook dirty, since choosing a filter's
    // values must count as something to save.
    const dirty: boolean[] = [];
    book.listen((change) => dirty.push(makesDirty(change)));
    // The empty string chooses the blanks. This lets through 20 and 40; the day chosen next fits
    // 20 and 50.5, so only 20 passes both columns.
    run(chooseValues(sheet, filter(), 0, ['Hager', '']));
    run(chooseValues(sheet, filter(), 2, ['06/12/2026']));
    expect([prices(), dirty]).toEqual([[20], [true, true]]);
    const saved = await save();
    expect(saved.prices()).toEqual([20]);
    // The blank is written as an attribute and not as a `filter` with an empty value, and the date
    // as a group that goes down to the day.
    expect(saved.xml).toContain(
      `${column(0, '<filters blank="1"><filter val="Hager"/></filters>')}${column(2, '<filters><dateGroupItem year="2026" month="12" day="6" dateTimeGrouping="day"/></filters>')}`,
    );
    // One undo for each of the two choices. The next save must then have the criteria as the file
    // first gave them.
    book.undo();
    book.undo();
    expect(prices()).toEqual([10, 30, 50.5]);
    expect((await save()).xml).toContain(column(0, makes('ABB')));

    // Cell J10 lies outside the list, yet its filter is cleared. The first call drops the criteria
    // and keeps an empty `autoFilter`; the second, below, takes away the filter itself and its
    // `_FilterDatabase` name.
    run(clearFileFilters(sheet, { r: 9, c: 9 }));
    const cleared = await save();
    expect(cleared.prices()).toEqual(ROWS.map(([, price]) => price));
    expect(cleared.xml).toMatch(/<sheetPr\/>.*<autoFilter ref="A1:C6"\/>/);
    run(clearFileFilters(sheet, { r: 9, c: 9 }));
    const { xml, parts } = await save();
    expect(xml + parts['xl/workbook.xml']).not.toMatch(/autoFilter|_FilterDatabase/);
    book.undo();
    book.undo();
    expect(prices()).toEqual([10, 30, 50.5]);
  });

  test('lets through what its shown rows were changed to, unless it hides that elsewhere', async () => {
    const { sheet, filter, at, run, prices, save, ticks } = await opened(
      await listFile({ criteria: column(0, makes('ABB')), hidden: [3, 5] }),
    );
    // Row 2 was let through by "ABB", so its new text joins the chosen values. Row 6 becomes
    // "Hager", which row 3 has hidden already, so that value stays unticked.
    run(typeInto(at('A2'), 'ABB\nAG'));
    run(typeInto(at('A6'), 'Hager'));
    expect(ticks(0)).toEqual(['+ABB', '+ABB\nAG', '-Hager', '-']);
    // A column offers just the values of rows that the other columns let through. 50.5 is gone
    // because its make is now "Hager".
    expect(ticks(1)).toEqual(['+10', '+30']);
    run(chooseValues(sheet, filter(), 1, ['10']));
    expect(prices()).toEqual([10]);
    // The line break within the value is written as `_x000a_`.
    expect((await save()).xml).toContain(column(0, makes('ABB_x000a_AG', 'ABB')));
  });

  test('keeps a colour while another column is chosen', async () => {
    const colour = column(0, '<colorFilter dxfId="0"/>');
    const { sheet, filter, run, prices, save, ticks } = await opened(
      await listFile({ criteria: colour + column(1, makes('10')), hidden: [3, 4, 5, 6] }),
    );
    // 20 and 40 are not offered, since their makes lack the colour; 30 and 50.5 have it and are
    // hidden only by the price.
    expect(ticks(1)).toEqual(['+10', '-30', '-50.5']);
    // 20 is chosen too but stays hidden, because the colour must still hold. Null, further down,
    // lifts the condition on the makes, and 20 appears.
    run(chooseValues(sheet, filter(), 1, ['20', '30', '50.5']));
    expect(prices()).toEqual([30, 50.5]);
    const saved = await save();
    expect(saved.xml).toContain(colour);
    run(chooseValues(sheet, filter(), 0, null));
    expect(prices()).toEqual([20, 30, 50.5]);
    expect((await save()).xml).not.toContain('colorFilter');
  });

  test('follows moved lines, and rows typed below join it but no total', async () => {
    const list = { criteria: column(0, makes('ABB')), hidden: [3, 5] };
    const { sheet, filter, run, at, prices, save } = await opened(await listFile(list));
    // One column and then two rows go in before the list, which moves it from A1:C6 to B3:D8. The
    // make typed into B9 lies directly below and extends it to row 9.
    run(insertLines(at('A1'), 'c', 'before'));
    run(insertLines(at('A1:A2'), 'r', 'before'));
    run(typeInto(at('B9'), 'Hager'));
    run(typeInto(at('C9'), '60'));
    // Sheet column 1 now holds the makes, so `prices()` answers makes from here on, with the
    // header among them as it is no longer in the first row.
    run(chooseValues(sheet, filter(), 1, ['Hager']));
    expect(prices()).toEqual(['Make', 'Hager', 'Hager']);
    const { xml, parts } = await save();
    expect(xml).toContain('<autoFilter ref="B3:D9">');
    expect(parts['xl/workbook.xml']).toContain('!$B$3:$D$9<');
    // Takes away the one column that had a choice, so nothing may stay hidden.
    run(deleteLines(at('B1'), 'c'));
    expect(sheet.config?.rowhidden).toEqual({});

    const total = await opened(
      await listFile({ ...list, below: '<row r="7"><c r="B7"><v>150</v></c></row>' }),
    );
    // 150 stands in row 7 without a make. It stays visible although it is not "Hager", so it was
    // not taken into the list.
    total.run(chooseValues(total.sheet, total.filter(), 0, ['Hager']));
    expect(total.prices()).toEqual([20, 150]);
    // Deleting the header's row removes the whole filter and shows the rows it had hidden.
    total.run(deleteLines(total.at('A1'), 'r'));
    expect([total.sheet.filters, total.sheet.config?.rowhidden]).toEqual([[], {}]);
    expect((await total.save()).xml).not.toContain('autoFilter');
  });

  test.each<[string, rows: (string | number)[][], shown: unknown[], last: number]>([
    [
      'a total and what follows from it',
      [
        ['Total', '=SUM(B2:B8)'],
        ['VAT', '=B9*0.15'],
      ],
      [1, 1],
      8,
    ],
    ['a total of another column', [['Total', 1, '=SUMPRODUCT(B2:B8)']], [1], 8],
    [
      'typed totals',
      [
        ['Total', 260.5],
        ['VAT', 39],
        ['Grand total', 299.5],
      ],
      [260.5, 39, 299.5],
      8,
    ],
    ['a total in Arabic, added up cell by cell', [['الإجمالي', '=B2+B3+B4+B5+B6+B7+B8']], [1], 8],
    ['notes', [['Prices without VAT'], ['', 260.5]], [undefined, 260.5], 8],
    ['a signature', [['Prepared by', 'Ali']], ['Ali'], 8],
  ])('takes in the articles that follow its list, and ends before %s', async (_, rows, shown, last) => {
    // The two articles land in rows 7 and 8, so what must stay outside starts at row 9 and `last`
    // is 8. Formula cells carry the stored value 1, hence the ones in `shown`.
    const articles = [['Hager', 60], ['ABB', 70], ...rows];
    const below = articles.map((cells, i) => rowBelow(LAST + 1 + i, ...cells)).join('');
    // That of a program which gave only the header is no other.
    for (const covered of [LAST, 1]) {
      // `covered` is 6 for a filter over the first articles, or 1 for one over the header alone;
      // both must grow to row 8.
      const list = { criteria: '', hidden: [], below, last: covered };
      const { sheet, filter, at, run, prices, save } = await opened(await listFile(list));
      run(chooseValues(sheet, filter(), 0, ['Hager']));
      expect(prices()).toEqual([20, 60, ...shown]);
      const saved = await save();
      expect(saved.xml).toContain(`<autoFilter ref="A1:C${last}">`);
      expect(saved.prices()).toEqual(prices());
      // Only the visible 20 and 60 are deleted. Clearing the filter then brings back the five
      // hidden articles, with the rows below them untouched.
      run(deleteLines(at(`2:${last}`), 'r'));
      run(clearFileFilters(sheet, { r: 0, c: 0 }));
      expect(prices()).toEqual([10, 30, 40, 50.5, 70, ...shown]);
    }
  });

  test('takes a running sum in every row for no total', async () => {
    // B7 adds up B2 to B6, B8 goes to B7 and B9 to B8. Taken alone, the last looks like a total,
    // but each row has such a sum, so row 9 belongs to the list.
    const below = [7, 8, 9].map((r) => rowBelow(r, 'ABB', `=SUM(B$2:B${r - 1})`)).join('');
    const { sheet, filter, run } = await opened(await listFile({ criteria: '', hidden: [], below, last: 8 }));
    run(chooseValues(sheet, filter(), 0, ['Hager']));
    // Counted from 0 with both ends included: the file's rows 1 to 9.
    expect(filter().range.row).toEqual([0, 8]);
  });

  test('leaves the total alone that was put below its list', async () => {
    const { sheet, filter, at, run, prices, save } = await opened(
      await listFile({ criteria: column(0, makes('ABB')), hidden: [3, 5] }),
    );
    // The sum goes into B7, directly below the list, where a typed article would have joined it.
    // It is a `SUBTOTAL` over the articles only.
    run(autoSum(at('B2:B6')));
    expect(cellAt(sheet, 6, 1)?.f).toBe('=SUBTOTAL(9,B2:B6)');
    run(chooseValues(sheet, filter(), 0, ['Hager']));
    // The total's row stays visible; its cell has a formula but no value here, hence undefined.
    expect(prices()).toEqual([20, undefined]);
    expect((await save()).xml).toContain('<autoFilter ref="A1:C6">');
  });

  test.each([true, false])('reads back after random work as the grid has it (table: %s)', async (asTable) => {
    for (let seed = 0; seed < 8; seed++) {
      const file = await listFile({ criteria: column(0, makes('ABB')), hidden: [3, 5], asTable });
      const { book, run, save } = await opened(file);
      for (let step = 0; step < 8; step++) {
        // The number is different for each step of each seed, from 0 to 63, so no two steps share
        // one.
        workAtRandom(book, seed * 8 + step, 6);
        const sheet = book.sheets().find(({ filters }) => filters?.length);
        const [filter] = sheet?.filters ?? [];
        // Random work may leave no filter, and then there is nothing more to choose for this seed.
        if (!filter) break;
        // The range holds its first and last column, so the steps take these two in turn.
        const c = filter.range.column[(seed + step) % 2];
        const texts = filterValues(sheet!, filter, c).map(({ text }) => text);
        // Steps 0 and 4 clear the filter; the others choose all values but the first.
        run(
          step % 4
            ? chooseValues(sheet!, filter, c, texts.slice(1))
            : clearFileFilters(sheet!, { r: 0, c: 0 }),
        );
      }
      // What must survive saving: the hidden rows, each filter's range and the columns that have
      // choices. The columns are sorted because a map keeps the order in which they were chosen.
      const picture = (sheets: readonly GridSheet[]) =>
        sheets.map(({ filters = [], config }) => [
          Object.keys(config?.rowhidden ?? {}),
          filters.map(({ range, choices }) => [range, [...choices.keys()].sort()]),
        ]);
      expect(picture((await save()).sheets), `seed ${seed}`).toEqual(picture(book.sheets()));
    }
  });

  test('gets criteria for the rows that others have hidden in a live workbook', async () => {
    // Saves a sheet whose rows were hidden without choosing values: `now` replaces the hidden rows
    // of the file, and the writer has to find criteria that fit. Answers the `autoFilter` element
    // as written.
    const joined = async (criteria: string, hidden: number[], now: number[], below = '') => {
      const base = await listFile({ criteria, hidden, below });
      const { book } = await opened(base);
      // "x1" is the index that reading gives to the tab with `sheetId` 1, by which the writer can
      // match the sheet to its part.
      const sheet = lsSheetOf(recordOf(book.active), 'x1');
      // `now` counts rows as the file does, and `rowhidden` from 0.
      const rowhidden = Object.fromEntries(now.map((r) => [r - 1, 0]));
      const shared = new Workbook([{ ...sheet, status: 1, config: { ...sheet.config, rowhidden } }]);
      const bytes = await writeXlsx({ base, sheets: shared.sheets(), moves: [], names: null });
      expect(await faultsOf(bytes)).toEqual([]);
      const saved = await opened(bytes);
      expect(Object.keys(saved.sheet.config!.rowhidden!)).toEqual(Object.keys(rowhidden));
      return (await partsOf(bytes))['xl/worksheets/sheet1.xml'].match(
        /<autoFilter[^>]*\/>|<autoFilter.*<\/autoFilter>/,
      )?.[0];
    };
    const abb = column(0, makes('ABB'));
    const filter = (criteria: string) => `<autoFilter ref="A1:C6">${criteria}</autoFilter>`;
    // With the same rows hidden the criteria stay as they are. With only row 3 left visible they
    // become "Hager", whether or not the file had any before, and with none hidden they go.
    expect(await joined(abb, [3, 5], [3, 5])).toBe(filter(abb));
    expect(await joined(abb, [3, 5], [2, 4, 5, 6])).toBe(filter(column(0, makes('Hager'))));
    expect(await joined('', [], [2, 4, 5, 6])).toBe(filter(column(0, makes('Hager'))));
    expect(await joined(abb, [3, 5], [])).toBe('<autoFilter ref="A1:C6"/>');
    const added = rowBelow(7, 'ABB', 60) + rowBelow(8, 'Hager', 70);
    // Rows 7 and 8 join the list, and the visible "Hager" in row 8 fits the same criteria, so only
    // the range grows, from C6 to C8.
    expect(await joined('', [], [2, 4, 5, 6, 7], added)).toBe(
      filter(column(0, makes('Hager'))).replace('C6', 'C8'),
    );
  });

  test('spares its rows also when its criteria stand in cells', async () => {
    const { sheet, filter, at, run, prices, save } = await opened(
      await listFile({ criteria: null, hidden: [3, 5] }),
    );
    run(clearContents(at('A2:C6')));
    // Rows 3 and 5 keep their prices: the hidden rows are known from `filterMode` and the
    // `_FilterDatabase` range, without an `autoFilter`.
    expect([3, 5].map((r) => cellAt(sheet, r - 1, 1)?.v)).toEqual([20, 40]);
    run(clearFileFilters(sheet, { r: 0, c: 0 }));
    const cleared = await save();
    // All five rows are visible again, with undefined for the cleared prices, and the saved file
    // has no filter left to read.
    expect([cleared.prices().length, cleared.sheet.filters]).toEqual([5, undefined]);
    expect(cleared.xml + cleared.parts['xl/workbook.xml']).not.toMatch(/filterMode|_FilterDatabase/);
    // The open grid still has its filter after clearing, so new values can be chosen, and these
    // are written as an ordinary `autoFilter`.
    run(chooseValues(sheet, filter(), 0, ['Hager']));
    expect(prices()).toEqual([20]);
    expect((await save()).xml).toContain(`<autoFilter ref="A1:C6">${column(0, makes('Hager'))}`);
  });

  test('may be that of a table', async () => {
    const { sheet, filter, run, prices, save } = await opened(
      await listFile({ criteria: column(0, makes('ABB')), hidden: [3, 5], asTable: true }),
    );
    run(chooseValues(sheet, filter(), 0, ['Hager']));
    expect(prices()).toEqual([20]);
    const { parts } = await save();
    // The criteria go into the table's part, where this filter came from, and not into the
    // worksheet.
    expect(parts['xl/tables/table1.xml']).toContain(`<autoFilter ref="A1:C6">${column(0, makes('Hager'))}<`);
    run(clearFileFilters(sheet, { r: 0, c: 0 }));
    const cleared = await save();
    expect([cleared.prices().length, cleared.parts['xl/tables/table1.xml'].includes('filterColumn')]).toEqual(
      [5, false],
    );
  });

  test('that was chosen anew is read by another program', async (context) => {
    // Runs first, so that no work is done where the converter is not at hand.
    needConverter(context);
    const { sheet, filter, at, run, save } = await opened(
      await listFile({ criteria: column(0, makes('ABB')), hidden: [3, 5] }),
    );
    // Clears the makes of rows 2, 4 and 6 only; the hidden "Hager" in row 3 is spared and can be
    // chosen next.
    run(clearContents(at('A2:A6')));
    run(chooseValues(sheet, filter(), 0, ['Hager']));
    const { bytes } = await save();
    const back = await JSZip.loadAsync(await convertFile(bytes, 'xlsx', 'ods'));
    const xml = await back.file('content.xml')!.async('string');
    const rows = xml.match(/<table:table-row.*?<\/table:table-row>/gs)!.slice(0, LAST);
    // Gives an empty string for a row that the converter marks as filtered, otherwise its first
    // word. A visible row without a make would give its price, so the empty strings prove that
    // those rows are hidden.
    expect(
      rows.map((row) =>
        row.includes('"filter"')
          ? ''
          : row
              .replace(/<[^>]+>/g, ' ')
              .trim()
              .split(/\s+/)[0],
      ),
    ).toEqual(['Make', '', 'Hager', '', '', '']);
    // The condition itself must have been understood too, not just the hidden rows.
    expect(xml).toMatch(/table:filter-condition[^>]*table:value="Hager"/);
  });
});
