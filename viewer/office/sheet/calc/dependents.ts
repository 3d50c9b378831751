// Who reads which cell, and so which formulas are due after a change.
import type { Range } from '../../../codoc/grid.ts';
import { cellName } from '../formulas/addresses.ts';
import type { Value } from '../model/cells.ts';
import { areaOf, holds, overlaps, rangeOf, widthOf } from '../model/ranges.ts';
import {
  type Area,
  type BookContents,
  type Causes,
  type Content,
  eachContent,
  isError,
  isFormula,
  type Spot,
  valueIn,
} from './contents.ts';
import { FormulaExpander, type PlainFormula } from './plain-formula.ts';

/** A computed cell. Each further cell of an array formula is one too, and reads the first. */
export interface Formula extends Spot, PlainFormula {
  v: Value | undefined;
  kept: boolean;
  /** Counts from 0 in the order in which the cells came: its place in the full run. */
  turn: number;
  /** The cells of the array formula that it belongs to. */
  array: Range | undefined;
}

const using = (names: string) => {
  const set = new Set(names.split(' '));
  return ({ functions }: Formula) => functions.some((name) => set.has(name));
};
const isVolatile = using('NOW TODAY RAND RANDBETWEEN RANDARRAY');
const makesAddresses = using('INDIRECT OFFSET');
const readsPlaces = using('ROW COLUMN CELL SHEET SHEETS FORMULATEXT');
const skipsHiddenRows = using('SUBTOTAL AGGREGATE');

/** It may be due although no cell that it names has changed. */
const isRestless = (formula: Formula) =>
  formula.v === undefined || formula.spanning || isVolatile(formula) || makesAddresses(formula);

const MOST_ARRAY_CELLS = 100_000;

/** Ranges are filed by column and by block of rows; one that spans too many of either is filed under ANY. */
const BLOCK = 32;
const MOST_FILED = 16;
const ANY = -1;
const shelfKey = (block: number, column: number) => (block + 1) * 20_000 + column + 1;
const cellKey = (r: number, c: number) => r * 20_000 + c;

/** A range with the formulas that read it, or once did. */
interface Read {
  range: Range;
  readers: Formula[];
}

interface SheetIndex {
  formulas: Map<number, Formula>;
  arrays: Map<number, Range>;
  shelves: Map<number, Read[]>;
  /** By their corners: thousands of look-ups share one. */
  tallReads: Map<string, Read>;
}

function file({ shelves, tallReads }: SheetIndex, range: Range, reader: Formula): void {
  let [top, bottom] = [Math.floor(range.row[0] / BLOCK), Math.floor(range.row[1] / BLOCK)];
  const [left, right] = widthOf(range) > MOST_FILED ? [ANY, ANY] : range.column;
  const read = { range, readers: [reader] };
  if (bottom - top > 1) {
    const key = `${range.row},${range.column}`;
    if (tallReads.get(key)?.readers.push(reader)) return;
    tallReads.set(key, read);
    [top, bottom] = [ANY, ANY];
  }
  for (let block = top; block <= bottom; block++)
    for (let column = left; column <= right; column++) {
      const key = shelfKey(block, column);
      if (!shelves.get(key)?.push(read)) shelves.set(key, [read]);
    }
}

export class Readers {
  /** The next free turn. */
  turns = 0;
  readonly formulas = new Set<Formula>();
  /** Spares an ordinary edit the look at every formula. */
  private readonly restless = new Set<Formula>();
  private readonly sheets = new Map<string, SheetIndex>();
  private readonly expander: FormulaExpander;

  constructor(book: BookContents) {
    this.expander = new FormulaExpander(book);
    for (const { index } of book.sheets)
      this.sheets.set(index, {
        formulas: new Map(),
        arrays: new Map(),
        shelves: new Map(),
        tallReads: new Map(),
      });
    for (const { index: sheet, rows } of book.sheets) {
      const members: Spot[] = [];
      for (const { range } of book.names.arrays.filter((array) => array.sheet === sheet)) {
        if (areaOf(range) > MOST_ARRAY_CELLS || !isFormula(rows[range.row[0]]?.[range.column[0]])) continue;
        for (let r = range.row[0]; r <= range.row[1]; r++)
          for (let c = range.column[0]; c <= range.column[1]; c++) {
            this.sheets.get(sheet)!.arrays.set(cellKey(r, c), range);
            if (!isFormula(rows[r]?.[c])) members.push({ sheet, r, c });
          }
      }
      eachContent(rows, (content, r, c) => {
        if (isFormula(content)) this.set({ sheet, r, c }, content);
      });
      for (const spot of members) this.set(spot, rows[spot.r]?.[spot.c]);
    }
  }

  at({ sheet, r, c }: Spot): Formula | undefined {
    return this.sheets.get(sheet)?.formulas.get(cellKey(r, c));
  }

  set(spot: Spot, content: Content): void {
    const { sheet, r, c } = spot;
    const index = this.sheets.get(sheet)!;
    const key = cellKey(r, c);
    const old = index.formulas.get(key);
    if (old) this.formulas.delete(old);
    index.formulas.delete(key);

    let array = index.arrays.get(key);
    const first = array && { sheet, r: array.row[0], c: array.column[0] };
    let text = first && this.at(first) && `=${cellName(first.r, first.c)}`;
    if (isFormula(content)) {
      text = content.f;
      if (first?.r !== r || first.c !== c) array = undefined;
    }
    if (!text) return;
    const kept = isFormula(content) && !!content.kept;
    const plain = this.expander.expand(text, spot, !!array);
    const turn = old?.turn ?? this.turns++;
    const formula: Formula = Object.assign(plain, { sheet, r, c, v: valueIn(content), kept, turn, array });
    index.formulas.set(key, formula);
    this.formulas.add(formula);
    if (isRestless(formula)) this.restless.add(formula);
    for (const read of formula.reads) file(this.sheets.get(read.sheet)!, read.range, formula);
  }

  private readsOf({ sheet, range }: Area): Read[] {
    const shelves = this.sheets.get(sheet)?.shelves;
    if (!shelves) return [];
    if (areaOf(range) > 1) return [...shelves.values()].flat().filter((read) => overlaps(read.range, range));
    const [r, c] = [range.row[0], range.column[0]];
    const found: Read[] = [];
    for (const block of [Math.floor(r / BLOCK), ANY])
      for (const column of [c, ANY])
        for (const read of shelves.get(shelfKey(block, column)) ?? [])
          if (holds(read.range, r, c)) found.push(read);
    return found;
  }

  /** The formulas that read the areas or the cells, at first hand or through others. */
  behind(cells: Iterable<Spot>, areas: readonly Area[] = []): Set<Formula> {
    const found = new Set<Formula>();
    const followed = new Set<Read>();
    const follow = (area: Area) => {
      for (const read of this.readsOf(area)) {
        if (followed.has(read)) continue;
        followed.add(read);
        for (const reader of read.readers) if (this.formulas.has(reader)) found.add(reader);
      }
    };
    areas.forEach(follow);
    // `found` grows while it is walked.
    for (const list of [cells, found])
      for (const { sheet, r, c } of list) follow({ sheet, range: rangeOf(r, c) });
    return found;
  }

  /** The formulas whose results may be wrong after what has happened, and those that have none. */
  due({ areas, layout, hiding, volatile }: Causes): Formula[] {
    const first = new Set<Formula>();
    const wide = areas.filter(({ range }) => areaOf(range) > 1);
    for (const formula of this.restless)
      if (!this.formulas.has(formula) || !isRestless(formula)) this.restless.delete(formula);
    for (const formula of layout || hiding || wide.length > 0 ? this.formulas : this.restless) {
      const { sheet, r, c, v } = formula;
      if (
        v === undefined ||
        (volatile && isVolatile(formula)) ||
        ((areas.length > 0 || layout) && (formula.spanning || makesAddresses(formula))) ||
        (layout && (formula.placed || isError(v) || readsPlaces(formula))) ||
        (hiding && skipsHiddenRows(formula)) ||
        wide.some((area) => area.sheet === sheet && holds(area.range, r, c))
      )
        first.add(formula);
    }
    for (const { sheet, range } of areas) {
      const formula = this.at({ sheet, r: range.row[0], c: range.column[0] });
      if (formula) first.add(formula);
    }
    const all = [...new Set([...first, ...this.behind(first, areas)])];
    return volatile ? all : all.filter((formula) => formula.v === undefined || !isVolatile(formula));
  }
}
