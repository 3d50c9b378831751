// Where the lines and ranges of one worksheet end up after a list of inserted and deleted lines.
import type { LineMove } from '../../../codoc/grid.ts';
import { shiftIdx } from '../../../codoc/model/lines.ts';
import { MAX_COLUMNS, MAX_ROWS } from '../formulas/addresses.ts';
import { shiftFormula } from '../formulas/rewrite.ts';

export type Direction = LineMove['d'];

export class Shift {
  readonly moves: readonly LineMove[];
  readonly along: Record<Direction, readonly LineMove[]>;

  constructor(moves: readonly LineMove[]) {
    this.moves = moves;
    this.along = { r: moves.filter(({ d }) => d === 'r'), c: moves.filter(({ d }) => d === 'c') };
  }

  /** Null when the line was deleted or pushed off the sheet. */
  line(d: Direction, index: number): number | null {
    let line: number | null = index;
    for (const { at, n } of this.along[d]) if (line !== null) line = shiftIdx(line, at, n);
    return line !== null && line < (d === 'r' ? MAX_ROWS : MAX_COLUMNS) ? line : null;
  }

  /** For a deleted line, the one that took its place. */
  nearest(d: Direction, index: number): number {
    const line = this.along[d].reduce((one, { at, n }) => shiftIdx(one, at, n) ?? at, index);
    return Math.min(line, (d === 'r' ? MAX_ROWS : MAX_COLUMNS) - 1);
  }

  /** Where a line was before. */
  origin(d: Direction, index: number): number {
    return this.along[d].reduceRight((one, { at, n }) => shiftIdx(one, at, -n) ?? at, index);
  }

  /** Addresses with blanks between them, without those that are gone. */
  ranges(list: string): string {
    return list
      .trim()
      .split(/\s+/)
      .map((address) => shiftFormula(address, 'S', 'S', this.moves))
      .filter((address) => address !== '#REF!')
      .join(' ');
  }
}
