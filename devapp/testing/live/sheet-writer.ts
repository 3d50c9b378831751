// Somebody who changes a workbook at random. Rows and columns are labelled in their first cells ("R7", "C3"), and each
// typed text names those beside which it was typed: "w12@R7@C3". A formula also names the row whose label it reads.

import type { GridSheet, Range } from '../../../viewer/codoc/grid.ts';
import { blankSheet } from '../../../viewer/office/sheet/model/blank.ts';
import {
  type CellChange,
  cellAt,
  eachCell,
  eachCellIn,
  hasContent,
} from '../../../viewer/office/sheet/model/cells.ts';
import { toggleStyle } from '../../../viewer/office/sheet/model/commands/formats.ts';
import {
  deleteLines,
  hideLines,
  insertLines,
  showLines,
  sizeLines,
} from '../../../viewer/office/sheet/model/commands/lines.ts';
import { mergeCells, unmergeCells } from '../../../viewer/office/sheet/model/commands/merging.ts';
import {
  addSheet,
  colourSheet,
  hideSheet,
  moveSheet,
  removeSheet,
  renameSheet,
  showSheet,
} from '../../../viewer/office/sheet/model/commands/sheets.ts';
import { sortRows } from '../../../viewer/office/sheet/model/commands/sort.ts';
import { Refusal, type Target } from '../../../viewer/office/sheet/model/commands/target.ts';
import { typeInto } from '../../../viewer/office/sheet/model/commands/typing.ts';
import type { BookEdit } from '../../../viewer/office/sheet/model/edits.ts';
import { extentAt, withWholeMerges } from '../../../viewer/office/sheet/model/merges.ts';
import type { Spot } from '../../../viewer/office/sheet/model/navigation.ts';
import { rangeOf } from '../../../viewer/office/sheet/model/ranges.ts';
import type { Workbook } from '../../../viewer/office/sheet/model/workbook.ts';
import type { PlainGrid } from './grid.ts';
import type { Hands } from './person.ts';

const label = /^[RC]\d+$/;
const textOf = (sheet: GridSheet, r: number, c: number) => String(cellAt(sheet, r, c)?.v ?? '');

/** Computes the formulas that these people type, a moment after each change. */
export function calculate(book: Workbook, wait: (ms: number, work: () => void) => void): void {
  const result = (sheet: GridSheet, formula: string) => {
    const [, text, row] = /^="(.*)"&A(\d+)$/.exec(formula) ?? [];
    return row ? text + textOf(sheet, Number(row) - 1, 0) : '#REF!';
  };
  const compute = () => {
    const edits = book.sheets().flatMap((sheet): BookEdit[] => {
      const cells: CellChange[] = [];
      eachCell(sheet, (cell, r, c) => {
        const v = cell.f && result(sheet, cell.f);
        if (v !== undefined && v !== cell.v) cells.push({ r, c, v: { ...cell, v } });
      });
      return cells.length > 0 ? [{ kind: 'cells', sheet: sheet.index, cells }] : [];
    });
    if (edits.length > 0) book.apply(edits, 'formulas');
  };
  let isDue = false;
  book.listen(({ by }) => {
    if (by === 'formulas' || isDue) return;
    isDue = true;
    wait(30, () => {
      isDue = false;
      compute();
    });
  });
}

/** The labelled rows or columns by their index. */
export function labelsOf(sheet: GridSheet, d: 'r' | 'c'): Map<number, string> {
  const labels = new Map<number, string>();
  eachCell(sheet, (cell, r, c) => {
    const text = String(cell.v ?? '');
    if (label.test(text) && text[0] === d.toUpperCase()) labels.set(d === 'r' ? r : c, text);
  });
  return labels;
}

let labelled = 0;
const newLabel = (d: 'r' | 'c') => `${d.toUpperCase()}${++labelled}`;

/** The sheets as a file has them, for the first state of a live workbook. */
export function firstSheets(): GridSheet[] {
  labelled = 0;
  return ['Prices', 'Panels'].map((name, order) => {
    const sheet = blankSheet(name, `x${order + 1}`, order);
    sheet.status = order === 0 ? 1 : 0;
    sheet.celldata = [];
    for (let r = 1; r < 9; r++) sheet.celldata.push({ r, c: 0, v: { v: newLabel('r') } });
    for (let c = 1; c < 6; c++) sheet.celldata.push({ r: 0, c, v: { v: newLabel('c') } });
    return sheet;
  });
}

const EDITS = {
  type: 50,
  overwrite: 8,
  'insert rows': 8,
  'insert columns': 4,
  'delete rows': 5,
  'delete columns': 2,
  merge: 3,
  unmerge: 2,
  size: 3,
  hide: 2,
  show: 2,
  'open the editor': 12,
  format: 4,
  'format what was just typed': 8,
  'empty what was just typed': 2,
  sort: 0,
  'add a sheet': 1,
  'remove a sheet': 0.5,
  'rename a sheet': 1,
  'colour a sheet': 1,
  'move a sheet': 1,
  'hide a sheet': 1,
  'show a sheet': 1,
  undo: 4,
  redo: 2,
};

export interface Habits {
  /** The share of formulas among what is typed. */
  formulas: number;
  sorts: boolean;
}

export class SheetWriter {
  /** What went wrong under the person's hands. */
  readonly faults: string[] = [];
  #edits = EDITS;
  /** The word that was typed last. */
  #last = '';
  /** How often the editor was opened. */
  #opened = 0;

  constructor(
    private readonly grid: PlainGrid,
    private readonly hands: Hands,
    private readonly habits: Habits,
  ) {
    // A sheet that is brought back is as its remover had it: references may have moved on meanwhile.
    if (habits.formulas > 0) this.#edits = { ...EDITS, 'remove a sheet': 0 };
    if (habits.sorts) this.#edits = { ...EDITS, sort: 8 };
  }

  text(): string {
    const texts = [this.grid.typed() ?? ''];
    for (const sheet of this.grid.sheets())
      eachCell(sheet, (cell) => texts.push(String(cell.f ?? cell.v ?? '')));
    return texts.join(' ');
  }

  /** Makes one change, and tells which. Null when the person could not do it. */
  act(): string | null {
    const { grid } = this;
    if (!grid.editable || grid.editor) return null;
    const { chance } = this.hands;
    const edit = chance.weighted(this.#edits);
    if (edit === 'undo' || edit === 'redo') {
      grid[edit]();
      return edit;
    }
    const sheet = chance.one(grid.sheets());
    const r = 1 + chance.below(Math.max(2, ...labelsOf(sheet, 'r').keys()));
    const c = 1 + chance.below(Math.max(2, ...labelsOf(sheet, 'c').keys()));
    const range = rangeOf(r, c, r + chance.below(3), c + chance.below(2));
    const target: Target = { book: grid.book, sheet, ranges: [range] };
    try {
      if (edit === 'open the editor') return this.#openEditor(target, { r, c });
      const edits = this.#editsFor(edit, target, r, c);
      if (edits.length === 0) return null;
      grid.apply(edits as Parameters<PlainGrid['apply']>[0], 'person');
      this.#label(edits, target);
      return `${edit} on ${sheet.index}: ${JSON.stringify(edits).slice(0, 300)}`;
    } catch (failure) {
      if (failure instanceof Refusal) return null;
      throw failure;
    }
  }

  #editsFor(
    edit: Exclude<keyof typeof EDITS, 'undo' | 'redo' | 'open the editor'>,
    target: Target,
    r: number,
    c: number,
  ): BookEdit[] {
    const { sheet } = target;
    const { chance } = this.hands;
    switch (edit) {
      case 'type':
      case 'overwrite':
        return this.#typing(target, { r, c }, edit === 'overwrite');
      case 'insert rows':
        return insertLines(target, 'r', chance.happens(0.5) ? 'before' : 'after');
      case 'insert columns':
        return insertLines(target, 'c', chance.happens(0.5) ? 'before' : 'after');
      case 'delete rows':
        return labelsOf(sheet, 'r').size > 4 ? deleteLines(target, 'r') : [];
      case 'delete columns':
        return labelsOf(sheet, 'c').size > 3 ? deleteLines(target, 'c') : [];
      case 'merge':
        return this.#isEmpty(sheet, withWholeMerges(sheet, target.ranges[0])) ? mergeCells(target) : [];
      case 'unmerge':
        return unmergeCells(target);
      case 'size':
        return sizeLines(
          target,
          chance.happens(0.5) ? 'r' : 'c',
          chance.happens(0.1) ? 666 : 20 + chance.below(60),
        );
      case 'hide':
        return hideLines(target, chance.happens(0.5) ? 'r' : 'c');
      case 'show':
        return showLines(target, chance.happens(0.5) ? 'r' : 'c');
      case 'format': {
        const [{ row, column }] = target.ranges as [Range];
        const isLabelled = labelsOf(sheet, 'r').has(row[1]) && labelsOf(sheet, 'c').has(column[1]);
        return isLabelled && this.#placeFor(sheet, { r, c })
          ? toggleStyle(target, chance.one(['bl', 'it', 'tb']))
          : [];
      }
      case 'format what was just typed':
      case 'empty what was just typed': {
        const typed = this.#justTyped(target);
        if (!typed) return [];
        return edit.startsWith('format') ? toggleStyle(typed, chance.one(['bl', 'it'])) : typeInto(typed, '');
      }
      case 'sort': {
        const [rows, columns] = [labelsOf(sheet, 'r'), labelsOf(sheet, 'c')];
        const list = rangeOf(1, 0, Math.max(...rows.keys()), Math.max(...columns.keys()));
        return sortRows(
          { ...target, ranges: [list] },
          { header: false, column: c, descending: chance.happens(0.5) },
        );
      }
      case 'add a sheet':
        return this.grid.sheets().length < 5 ? addSheet(target, `n${chance.below(1e9)}`) : [];
      case 'remove a sheet':
        return this.grid.sheets().length > 2 ? removeSheet(target) : [];
      case 'rename a sheet':
        return renameSheet(target, `Sheet ${chance.below(1000)}`);
      case 'colour a sheet':
        return colourSheet(target, chance.one(['#ff0000', '#00ff00', undefined]));
      case 'move a sheet':
        return moveSheet(target, chance.below(this.grid.sheets().length));
      case 'hide a sheet':
        return hideSheet(target);
      case 'show a sheet':
        return showSheet(target);
    }
  }

  #justTyped(target: Target): Target | undefined {
    for (const sheet of this.grid.sheets()) {
      let found: Range | undefined;
      eachCell(sheet, (cell, r, c) => {
        if (this.#last && String(cell.f ?? cell.v).includes(`${this.#last}@`)) found = rangeOf(r, c);
      });
      if (found) return { ...target, sheet, ranges: [found] };
    }
    return undefined;
  }

  /** It stands open for a while, and what is typed there is meant for the item beside which it was opened. */
  #openEditor({ sheet }: Target, at: Spot): string | null {
    const { grid } = this;
    const { chance, later } = this.hands;
    const place = this.#placeFor(sheet, at);
    if (!place) return null;
    const { r, c, beside, below } = place;
    const type = () => grid.type(`${this.#word()}@${beside}@${below}`);
    grid.openEditor(sheet.index, r, c);
    const opened = ++this.#opened;
    if (chance.happens(0.7)) type();
    later(chance.below(12_000), () => {
      if (!grid.editor || opened !== this.#opened) return;
      if (!grid.typed()) type();
      if (chance.happens(0.1)) grid.undo();
      else this.#enter(beside, below);
    });
    return `opens the editor at ${r},${c} of ${sheet.index}: ${grid.editor?.text}`;
  }

  #enter(beside: string, below: string): void {
    const { editor, book } = this.grid;
    const sheet = editor && book.sheet(editor.sheet);
    if (!sheet) return;
    const [row, column] = [textOf(sheet, editor.r, 0), textOf(sheet, 0, editor.c)];
    if ((row && row !== beside) || (column && column !== below))
      this.faults.push(`${editor.text} was typed beside ${row} and below ${column}`);
    this.grid.enter();
  }

  #word(): string {
    const word = this.hands.word();
    this.#last = word.split(' ')[0]!;
    return word;
  }

  #isEmpty(sheet: GridSheet, range: Range): boolean {
    let filled = false;
    eachCellIn(sheet, range, (cell) => (filled ||= hasContent(cell)));
    return !filled;
  }

  /** A cell that has labels and is none. What is typed into a merge stands in its first cell. */
  #placeFor(sheet: GridSheet, at: Spot) {
    const { row, column } = extentAt(sheet, at.r, at.c);
    const [r, c] = [row[0], column[0]];
    const [beside, below] = [labelsOf(sheet, 'r').get(r), labelsOf(sheet, 'c').get(c)];
    const old = textOf(sheet, r, c);
    return beside && below && !label.test(old) ? { r, c, beside, below, old } : null;
  }

  #typing(target: Target, at: Spot, over: boolean): BookEdit[] {
    const { sheet } = target;
    const place = this.#placeFor(sheet, at);
    if (!place || !!place.old !== over) return [];
    const text = `${this.#word()}@${place.beside}@${place.below}`;
    if (!this.hands.chance.happens(this.habits.formulas)) return typeInto(target, text, place);
    const [line, read] = this.hands.chance.one([...labelsOf(sheet, 'r')]);
    return typeInto(target, `="${text}@${read}"&A${line + 1}`, place);
  }

  /** New rows and columns get their labels at once. */
  #label(edits: readonly BookEdit[], target: Target): void {
    for (const edit of edits) {
      if (edit.kind !== 'lines' || edit.n < 0) continue;
      for (let i = edit.at; i < edit.at + edit.n; i++) {
        const [r, c] = edit.d === 'r' ? [i, 0] : [0, i];
        const typed = typeInto({ ...target, ranges: [rangeOf(r, c)] }, newLabel(edit.d), { r, c });
        this.grid.apply(typed as Parameters<PlainGrid['apply']>[0], 'person');
      }
    }
  }
}
