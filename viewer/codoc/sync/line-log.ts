// How a live workbook's lines have moved since the file was read that a save writes onto, as the server placed them.
import type { LineMove } from '../grid.ts';
import { whole } from '../model/stable.ts';
import type { LinesOp, Sequenced, SheetOp } from '../records.ts';

export const moveOf = ({ s, d, at, n }: LinesOp): LineMove => ({
  sheet: String(s),
  d: d === 'c' ? 'c' : 'r',
  at: whole(at),
  n: whole(n),
});

export class LineLog {
  #moves: (LineMove & { rev: number })[];
  /** Those of the push that is out. */
  pushed: LineMove[] = [];

  /** `before`: what moved in the grid before the document was shared. */
  constructor(before: readonly LineMove[]) {
    this.#moves = before.map((move) => ({ ...move, rev: 0 }));
  }

  get moves(): LineMove[] {
    return [...this.#moves.map(({ sheet, d, at, n }) => ({ sheet, d, at, n })), ...this.pushed];
  }

  take(op: Sequenced<SheetOp>): void {
    if (op.o === 'rc') this.#add({ ...moveOf(op), rev: whole(op.rev) });
  }

  #add(move: LineMove & { rev: number }): void {
    const last = this.#moves.at(-1);
    // As many lines again where some were just deleted: that was undone, and the file's own lines stay.
    const isUndone =
      move.n > 0 &&
      last?.n === -move.n &&
      last.at === move.at &&
      last.d === move.d &&
      last.sheet === move.sheet;
    if (isUndone) this.#moves.pop();
    else if (move.n !== 0) this.#moves.push(move);
  }

  /** Nobody knows any more: a save compares the file as it lies. */
  clear(): void {
    this.#moves = [];
  }

  /** The file that was read holds the document up to this revision. */
  forgetThrough(rev: number): void {
    this.#moves = this.#moves.filter((move) => move.rev > rev);
  }
}
