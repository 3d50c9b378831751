// Moves an opened file by the rows and columns that were inserted and deleted in the grid, so that all it holds stays
// with its cells, and it reads as the grid's sheets do.
import type { LineMove } from '../../../codoc/grid.ts';
import { shiftRange } from '../../../codoc/model/lines.ts';
import { cellName, MAX_COLUMNS, parseRange, rangeName } from '../formulas/addresses.ts';
import { sameName } from '../formulas/references.ts';
import { shiftFormula } from '../formulas/rewrite.ts';
import { frozenAt, frozenCounts, movedFrozen } from '../model/moves.ts';
import { lostTableParts, type Table } from '../model/names.ts';
import { rangeOf } from '../model/ranges.ts';
import { tabName, touchWorksheet, type Worksheet, type XlsxFile } from './file.ts';
import {
  changePart,
  changePivotSources,
  changeVml,
  rewriteAttribute,
  rewriteFormulas,
} from './formula-places.ts';
import { moveAnchors, movedVml } from './move-drawings.ts';
import { keepChildren, moveRanges } from './move-ranges.ts';
import { moveTables } from './move-tables.ts';
import { columnSpans } from './read-sheet.ts';
import { isEmptyRow, parseRow, type Row, spellOutShared } from './rows.ts';
import { type Direction, Shift } from './shift.ts';
import {
  attr,
  child,
  children,
  cloneElement,
  descendants,
  type Element,
  numberAttr,
  printXml,
  removeElement,
} from './xml.ts';

/** The range of an array formula or data table, and the cells that a data table puts its values in. */
function moveFormulaRanges(f: Element, shift: Shift): void {
  rewriteAttribute(f, 'ref', (ref) => shift.ranges(ref) || ref);
  for (const input of ['1', '2']) {
    if (attr(f, `r${input}`) && !shift.ranges(attr(f, `r${input}`))) f.setAttribute(`del${input}`, 1);
    rewriteAttribute(f, `r${input}`, (ref) => shift.ranges(ref) || ref);
  }
}

function movedRow(row: Row, shift: Shift): Row[] {
  const r = shift.line('r', row.r);
  if (r === null) return [];
  const sideways = shift.along.c.length > 0;
  // A row without its number follows the one before, which may have gone.
  if (r === row.r && !sideways && /^[^>]*\sr\s*=/.test(row.text) && !/\sref\s*=/.test(row.text)) return [row];
  if (isEmptyRow(row) && row.text.startsWith('<row r="'))
    return [{ r, text: row.text.replace(/"\d*"/, `"${r + 1}"`) }];
  const { element, cells } = parseRow(row);
  element.setAttribute('r', r + 1);
  if (sideways && element.hasAttribute('spans')) element.removeAttribute('spans');
  for (const cell of cells) {
    const c = shift.line('c', cell.c);
    const f = child(cell.element, 'f');
    if (c === null) removeElement(cell.element);
    else cell.element.setAttribute('r', cellName(r, c));
    if (f) moveFormulaRanges(f, shift);
  }
  return [{ r, text: printXml(element) }];
}

type Run = [first: number, last: number];

/** Inserted columns have no settings, so they cut a run of equal columns in two. */
function movedRuns(run: Run, shift: Shift): Run[] {
  let runs = [run];
  for (const { at, n } of shift.along.c) {
    const pieces = runs.flatMap(([first, last]): Run[] =>
      n > 0 && first < at && at <= last
        ? [
            [first, at - 1],
            [at, last],
          ]
        : [[first, last]],
    );
    runs = pieces.flatMap((piece): Run[] => {
      const moved = shiftRange(piece, at, n);
      return moved && moved[0] < MAX_COLUMNS ? [[moved[0], Math.min(moved[1], MAX_COLUMNS - 1)]] : [];
    });
  }
  return runs;
}

function moveColumns(root: Element, shift: Shift): void {
  for (const { first, last, element } of columnSpans(root)) {
    for (const run of movedRuns([first, last], shift)) {
      const copy = cloneElement(element);
      copy.setAttribute('min', run[0] + 1);
      copy.setAttribute('max', run[1] + 1);
      (element.parentNode as Element).insertBefore(copy, element);
    }
    removeElement(element);
  }
  for (const list of children(root, 'cols')) if (list.children.length === 0) removeElement(list);
}

/** A page break lies before the line that its `id` counts from 0. */
function moveBreaks(list: Element | undefined, d: Direction, shift: Shift): void {
  if (!list) return;
  const stays = keepChildren(list, (element) => {
    const line = shift.line(d, numberAttr(element, 'id') ?? 0);
    if (line) element.setAttribute('id', line);
    return !!line;
  });
  const manual = list.children.filter((element) => /^(1|true)$/.test(attr(element, 'man')));
  if (!stays) removeElement(list);
  else if (list.hasAttribute('manualBreakCount')) list.setAttribute('manualBreakCount', manual.length);
}

function moveFrozenPanes(view: Element, shift: Shift): void {
  const pane = child(view, 'pane');
  if (!pane || !attr(pane, 'state').startsWith('frozen')) return;
  const [rows, columns] = [numberAttr(pane, 'ySplit') ?? 0, numberAttr(pane, 'xSplit') ?? 0];
  const { r, c } = frozenCounts(
    shift.moves.reduce((frozen, move) => frozen && movedFrozen(frozen, move), frozenAt(rows, columns)),
  );
  if (r === rows && c === columns) return;
  // The selections belong to panes that may be no more.
  for (const selection of children(view, 'selection')) removeElement(selection);
  if (!r && !c) removeElement(pane);
  if (rows) pane.setAttribute('ySplit', r);
  if (columns) pane.setAttribute('xSplit', c);
  pane.setAttribute('topLeftCell', cellName(r, c));
  pane.setAttribute('activePane', `${r ? 'bottom' : 'top'}${c ? 'Right' : 'Left'}`);
}

/** A pivot table is laid out by its program: it moves as a whole. */
function movePivot(root: Element, shift: Shift): boolean {
  const location = child(root, 'location');
  return (
    !!location &&
    rewriteAttribute(location, 'ref', (ref) => {
      const range = parseRange(ref);
      if (!range) return ref;
      const [[top, bottom], [left, right]] = [range.row, range.column];
      const [r, c] = [shift.nearest('r', top), shift.nearest('c', left)];
      return rangeName(rangeOf(r, c, r + bottom - top, c + right - left));
    })
  );
}

/** Moves the notes of a part, and answers whether one has moved or gone. */
function moveNotes(root: Element, shift: Shift): boolean {
  const notes = [...descendants(root, 'comment'), ...descendants(root, 'threadedComment')];
  if (notes.every((note) => shift.ranges(attr(note, 'ref')) === attr(note, 'ref'))) return false;
  moveRanges(root, shift);
  return true;
}

/** All but its formulas and tables. */
async function moveWorksheet(worksheet: Worksheet, shift: Shift): Promise<void> {
  const { file, root, path } = worksheet;
  spellOutShared(worksheet.rows);
  worksheet.rows = worksheet.rows.flatMap((row) => movedRow(row, shift));
  if (shift.along.c.length > 0) moveColumns(root, shift);
  moveBreaks(child(root, 'rowBreaks'), 'r', shift);
  moveBreaks(child(root, 'colBreaks'), 'c', shift);
  for (const view of children(child(root, 'sheetViews'), 'sheetView')) moveFrozenPanes(view, shift);
  moveRanges(root, shift);
  moveAnchors(root, shift);
  touchWorksheet(worksheet);

  const movers = {
    drawing: moveAnchors,
    comments: moveNotes,
    threadedComment: moveNotes,
    pivotTable: movePivot,
  };
  for (const [kind, move] of Object.entries(movers))
    for (const part of await file.package.related(path, kind))
      await changePart(file, part, (element) => move(element, shift));
  await changeVml(worksheet, (text) => movedVml(text, shift));
  await changePivotSources(
    file,
    (source) =>
      sameName(attr(source, 'sheet'), tabName(worksheet.tab)) &&
      rewriteAttribute(source, 'ref', (ref) => shift.ranges(ref) || ref),
  );
}

/** Moves of sheets that the file does not have are passed over. The tabs must still have the file's own names. */
export async function moveFile(file: XlsxFile, moves: readonly LineMove[]): Promise<void> {
  const shifts = file.worksheets
    .map((worksheet) => ({
      worksheet,
      name: tabName(worksheet.tab),
      shift: new Shift(moves.filter(({ sheet }) => sheet === worksheet.index)),
    }))
    .filter(({ shift }) => shift.moves.length > 0);
  if (shifts.length === 0) return;
  const [before, after]: Table[][] = [[], []];
  for (const { worksheet, shift } of shifts) {
    await moveWorksheet(worksheet, shift);
    const tables = await moveTables(worksheet, shift);
    before.push(...tables.before);
    after.push(...tables.after);
  }
  const breakLost = lostTableParts(before, after);
  await rewriteFormulas(
    file,
    (formula, home) =>
      breakLost(
        shifts.reduce((text, { name, shift }) => shiftFormula(text, home, name, shift.moves), formula),
      ),
    shifts.map(({ worksheet }) => worksheet),
  );
}
