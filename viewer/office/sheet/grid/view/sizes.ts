// The rows and columns of one sheet as they are shown: sized, hidden, filtered, and grown to fit their text.
import type { GridSheet } from '../../../../codoc/grid.ts';
import { cellValue } from '../../model/cells.ts';
import { Lines, saneSize } from './lines.ts';
import type { Typesetter } from './text.ts';

/** The tallest that a row grows by itself, as in spreadsheet programs: 409 points. */
const TALLEST = 545;
/** A row does not grow for so little: fonts differ by as much from one device to the next. */
const SLACK = 2;
/** Of a sheet that names no sizes of its own: the shared state of a live workbook has none. */
const USUAL = { height: 19, width: 73 };
/** Rows are fitted so many at a time. */
const BATCH = 64;

function applyStored(sizes: Float64Array, stored: Record<string, number> = {}, hidden: object = {}): void {
  for (const line in stored) sizes[Number(line)] = saneSize(stored[line], sizes[Number(line)]);
  for (const line in hidden) sizes[Number(line)] = 0;
}

/**
 * Rows are fitted from the top down, as far as they have been looked at. So opening a long sheet measures little, and
 * nothing above the screen ever changes its height by scrolling.
 */
export class Sizes {
  rows!: Lines;
  columns!: Lines;
  /** The height that each row's text needs, for the rows fitted so far. */
  private needed: number[] = [];
  /** The settings that those heights depend on. */
  private measuredFor: unknown[] = [];

  constructor(
    readonly sheet: GridSheet,
    private readonly typesetter: Typesetter,
    private readonly filtered: () => Iterable<number>,
  ) {
    this.refresh();
  }

  private get usualHeight(): number {
    return saneSize(this.sheet.defaultRowHeight, 0) || USUAL.height;
  }

  /** After the settings or the filter changed, or lines `moved`. */
  refresh(moved = false): void {
    const { config = {}, column, defaultColWidth } = this.sheet;
    this.columns = new Lines(Math.max(column, 1), saneSize(defaultColWidth, 0) || USUAL.width, (sizes) =>
      applyStored(sizes, config.columnlen, config.colhidden),
    );
    const depends = [config.columnlen, config.colhidden, config.merge, config.rowlen];
    if (moved || depends.some((part, i) => part !== this.measuredFor[i]))
      this.needed = this.needed.map((_, r) => this.heightOf(r));
    this.measuredFor = depends;
    this.sumRows();
  }

  /** After cells of these rows changed. Answers whether a line's size or the number of lines did. */
  refit(rows: ReadonlySet<number>): boolean {
    let resized = false;
    for (const r of rows) {
      if (r >= this.needed.length || this.needed[r] === this.heightOf(r)) continue;
      this.needed[r] = this.heightOf(r);
      resized = true;
    }
    if (this.rows.count !== this.sheet.row || this.columns.count !== this.sheet.column) {
      this.refresh();
      return true;
    }
    if (resized) this.sumRows();
    return resized;
  }

  /** Fits the rows up to this one. Answers the first that grew. */
  fitThrough(row: number): number | null {
    const used = this.sheet.data?.length ?? 0;
    if (this.needed.length > row || this.needed.length >= used) return null;
    let grown: number | null = null;
    for (let r = this.needed.length, end = Math.min(row + BATCH, used); r < end; r++) {
      this.needed[r] = this.heightOf(r);
      if (this.needed[r] > 0) grown ??= r;
      // A merge is painted as a whole, so it is fitted as a whole.
      if (r === end - 1 && end < used && this.sheet.data?.[end]?.some((cell) => cell?.mc && cell.mc.r < end))
        end++;
    }
    if (grown !== null) this.sumRows();
    return grown;
  }

  /** 0 for a row that need not grow. */
  private heightOf(r: number): number {
    const cells = this.sheet.data?.[r];
    if (!cells || this.sheet.config?.rowlen?.[r] !== undefined) return 0;
    let most = 0;
    cells.forEach((cell, c) => {
      if (!cell || (cell.mc && cell.mc.rs !== 1) || cellValue(cell) === undefined) return;
      const width = this.columns.size(c, c + (cell.mc?.cs ?? 1) - 1);
      if (width > 0) most = Math.max(most, this.typesetter.heightFor(cell, width));
    });
    return most > this.usualHeight + SLACK ? Math.min(most, TALLEST) : 0;
  }

  private sumRows(): void {
    const { config = {}, row } = this.sheet;
    this.rows = new Lines(Math.max(row, 1), this.usualHeight, (sizes) => {
      this.needed.forEach((height, r) => {
        if (height > 0) sizes[r] = height;
      });
      applyStored(sizes, config.rowlen, config.rowhidden);
      for (const r of this.filtered()) sizes[r] = 0;
    });
  }
}
