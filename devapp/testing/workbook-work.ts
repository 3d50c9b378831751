// Random work on a workbook by the grid's own commands, and what a person then sees of it, for comparing.
import type { GridSheet } from '../../viewer/codoc/grid.ts';
import { cellName } from '../../viewer/office/sheet/formulas/addresses.ts';
import { oedLsBorders } from '../../viewer/office/sheet/model/borders.ts';
import { eachCell, hasContent } from '../../viewer/office/sheet/model/cells.ts';
import { setBorders } from '../../viewer/office/sheet/model/commands/borders.ts';
import { clearContents, clearFormats } from '../../viewer/office/sheet/model/commands/clearing.ts';
import { copy, cut, paste } from '../../viewer/office/sheet/model/commands/clipboard.ts';
import { fillFromFirst } from '../../viewer/office/sheet/model/commands/fill.ts';
import { setNumberFormat, setStyle, toggleStyle } from '../../viewer/office/sheet/model/commands/formats.ts';
import * as lines from '../../viewer/office/sheet/model/commands/lines.ts';
import { mergeCells, unmergeCells } from '../../viewer/office/sheet/model/commands/merging.ts';
import { setLink, setNote } from '../../viewer/office/sheet/model/commands/notes.ts';
import * as tabs from '../../viewer/office/sheet/model/commands/sheets.ts';
import { sortRows } from '../../viewer/office/sheet/model/commands/sort.ts';
import { Refusal, type Target } from '../../viewer/office/sheet/model/commands/target.ts';
import { typeInto } from '../../viewer/office/sheet/model/commands/typing.ts';
import type { BookEdit } from '../../viewer/office/sheet/model/edits.ts';
import { frozenCounts } from '../../viewer/office/sheet/model/moves.ts';
import { placeOfKey, rangeOf } from '../../viewer/office/sheet/model/ranges.ts';
import type { Workbook } from '../../viewer/office/sheet/model/workbook.ts';
import { oedBorderSig, oedSig } from '../../viewer/office/sheet/xlsx/save/signature.ts';

/**
 * Among these are texts that XML easily changes: markup characters, spaces at the edges, a line
 * break, and one that looks like an _xHHHH_ escape of the XLSX format.
 */
const TYPED = [
  '12.5',
  '-3',
  'لوحة <A&B>',
  ' two\nlines ',
  'TRUE',
  '2026-03-04',
  '15%',
  '_x0041_',
  '=SUM(A1:B4)',
  '=IFNA(C3,"")',
  '',
];
const STYLES = [
  { bg: '#ffee00' },
  { bg: undefined },
  { fc: '#c00000' },
  { fs: 14 },
  { ff: 'Arial' },
  { ht: '2' },
  { vt: '1' },
  { tr: '2' },
];

/** The same seed does the same. Answers the names of the commands. */
export function workAtRandom(book: Workbook, seed: number, steps: number, leftOut: string[] = []): string[] {
  // The 1 keeps seed 0 from giving the state 0, which multiplication would never leave.
  let state = seed * 7919 + 1;
  // Each call moves the state on and answers a whole number from 0 to limit - 1. With seed 0 the
  // state goes from 1 to 48271, so below(10) answers 1. All choices draw on this one state:
  // adding, removing or reordering a draw changes everything after it.
  const below = (limit: number) => (state = (state * 48_271) % 2_147_483_647) % limit;
  const oneOf = <T>(list: readonly T[]) => list[below(list.length)];
  // Starts within the first 10 rows and 6 columns and spans up to 3 of each, on one of the first
  // three sheets. In so small an area commands often meet what earlier ones left.
  const somewhere = (): Target => {
    const [r, c] = [below(10), below(6)];
    return {
      book,
      sheet: oneOf(book.sheets().slice(0, 3)),
      ranges: [rangeOf(r, c, r + below(3), c + below(3))],
    };
  };
  const d = () => oneOf(['r', 'c'] as const);
  // Each answers the edits for `book.apply`, or undefined if it has acted on the book itself.
  // Typing stands here twice, so it is drawn twice as often as any other command.
  const commands: Record<string, (target: Target) => BookEdit[] | undefined> = {
    type: (target) => typeInto(target, oneOf(TYPED)),
    typeAgain: (target) => typeInto(target, oneOf(TYPED)),
    style: (target) => setStyle(target, oneOf(STYLES)),
    toggle: (target) => toggleStyle(target, oneOf(['bl', 'it', 'un', 'cl', 'tb'] as const)),
    format: (target) => setNumberFormat(target, oneOf(['0.00', 'dd/mm/yyyy', '#,##0 "ر.س"', 'General'])),
    border: (target) =>
      setBorders(target, oneOf(['border-all', 'border-outside', 'border-none'] as const), {
        style: 1 + below(13),
        color: '#123456',
      }),
    note: (target) => setNote(target, oneOf(['Check <this>', 'ملاحظة\nثانية', ''])),
    link: (target) => setLink(target, oneOf(['example.com/a?b=1&c=2', 'sales@example.com', ''])),
    clearContents,
    clearFormats,
    mergeCells,
    unmergeCells,
    // The target is the source; a second random place, perhaps on another sheet, takes the paste.
    copy: (target) => paste(somewhere(), copy(target)).edits,
    cut: (target) => paste(somewhere(), cut(target)).edits,
    fill: (target) => fillFromFirst(target, d()),
    sort: (target) => sortRows(target, { descending: true }),
    insert: (target) => lines.insertLines(target, d(), 'before'),
    delete: (target) => lines.deleteLines(target, d()),
    hide: (target) => oneOf([lines.hideLines, lines.showLines])(target, d()),
    size: (target) => lines.sizeLines(target, d(), oneOf([33, 120, null])),
    freeze: (target) => lines.freeze(target, below(3), below(3)),
    // The state has moved on since any earlier sheet was added, so the names differ, yet the same
    // seed gives them again.
    addSheet: (target) => tabs.addSheet(target, `n${state}`),
    rename: (target) => tabs.renameSheet(target, oneOf(['Prices', "Bob's & Co", 'الأسعار', 'A1'])),
    move: (target) => tabs.moveSheet(target, below(4)),
    tab: (target) => oneOf([tabs.hideSheet, tabs.showSheet, tabs.removeSheet])(target),
    colour: (target) => tabs.colourSheet(target, oneOf(['#00aa55', undefined])),
    activate: ({ sheet }) => void (sheet.hide !== 1 && book.activate(sheet.index)),
    undo: () => void book.undo(),
  };
  return Array.from({ length: steps }, () => {
    // Leaving out a command shortens the list, so the same seed then takes another course.
    const name = oneOf(Object.keys(commands).filter((one) => !leftOut.includes(one)));
    try {
      book.apply(commands[name](somewhere()) ?? [], 'person');
    } catch (failure) {
      // A refusal is a normal outcome, and the command's name still goes into the answer. Any
      // other error ends the run.
      if (!(failure instanceof Refusal)) throw failure;
    }
    return name;
  });
}

/** All that shows of the sheets, by a name for each thing. A cell without a font has Calibri 11. */
export function pictureOf(sheets: readonly GridSheet[]): Record<string, unknown> {
  // Keys begin with the sheet's position in the list, as in "0 B2 link", so sheets in another
  // order give another picture.
  const picture: Record<string, unknown> = {};
  // The signature of a plain cell. Only parts that differ from it enter the picture.
  const blank = oedSig({ ff: 'Calibri', fs: 11 });
  sheets.forEach((sheet, i) => {
    const { name, status, hide, color, config = {}, hyperlink = {} } = sheet;
    const put = (what: string, value: unknown) => (picture[`${i} ${what}`] = value);
    // `join` writes undefined and null as nothing, so a property that is missing equals one that
    // is set to either.
    put('tab', [name, status, hide, color, Object.values(frozenCounts(sheet.frozen))].join());
    eachCell(sheet, (cell, r, c) => {
      if (cell.mc && !cell.mc.rs) return;
      // The font of a cell without content does not show, so the default stands in for it.
      const font = hasContent(cell)
        ? { ff: cell.ff ?? 'Calibri', fs: cell.fs ?? 11 }
        : { ff: 'Calibri', fs: 11 };
      // Reading gives a boolean no format, and takes no empty cell for its rotation alone.
      const unread = {
        ...(typeof cell.v === 'boolean' && { ct: undefined }),
        ...(!hasContent(cell) && { tr: 0 }),
      };
      for (const [part, value] of Object.entries(oedSig({ ...cell, ...font, ...unread })))
        if (value !== blank[part as keyof typeof blank]) put(`${cellName(r, c)} ${part}`, value);
      if (hyperlink[`${r}_${c}`] && hasContent(cell))
        put(`${cellName(r, c)} link`, hyperlink[`${r}_${c}`].linkAddress);
    });
    // Borders come from the sheet's config and not from its cells, so they count even where no
    // cell is recorded.
    for (const [key, sides] of Object.entries(oedLsBorders(config.borderInfo)))
      put(`${cellName(...placeOfKey(key))} borders`, oedBorderSig(sides));
    for (const { r, c, rs, cs } of Object.values(config.merge ?? {}))
      put(`${cellName(r, c)} merge`, `${rs}x${cs}`);
    // A column set to the default width, 64 unless the sheet gives another, counts as one that was
    // never set. The other three maps enter in full.
    for (const map of ['rowlen', 'columnlen', 'rowhidden', 'colhidden'] as const)
      for (const [line, value] of Object.entries(config[map] ?? {}))
        if (map !== 'columnlen' || value !== (sheet.defaultColWidth ?? 64)) put(`${map} ${line}`, value);
  });
  return picture;
}
