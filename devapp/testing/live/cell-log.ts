// Follows a live workbook as the server changes it, and tells the texts that somebody took out on purpose. Whoever gives a
// cell another look sends its text with it, but replaces nothing.
import { cellText } from '../../../viewer/codoc/model/compare.ts';
import { Sheet } from '../../../viewer/codoc/model/sheet.ts';
import { clone } from '../../../viewer/codoc/model/stable.ts';
import type { Pushed, SheetOp, SheetState } from '../../../viewer/codoc/records.ts';
import type { Words } from './words.ts';

export class CellLog {
  readonly #state: SheetState;
  /** By sender and number of a cell's op, whether it changes the look only. */
  readonly #looks = new Map<string, boolean>();
  /** By cell, the texts that such ops have left out: the next one who writes there takes them out. */
  readonly #leftOut = new Map<string, string>();

  constructor(
    first: SheetState,
    private readonly words: Words,
  ) {
    this.#state = clone(first);
  }

  /** `known` is the workbook as its sender knows it. */
  pushed(sender: string, ops: readonly Pushed<SheetOp>[], known: SheetState): void {
    const isMoved = ops.some(({ o }) => o === 'rc');
    for (const op of ops) {
      const name = `${sender} ${op.c}`;
      if (op.o !== 'cell' || this.#looks.has(name)) continue;
      const before = Sheet.sheet(known, op.s)?.c[op.k];
      this.#looks.set(name, !isMoved && cellText(before) === cellText(op.v));
    }
  }

  taken(sender: string, op: Pushed<SheetOp>): void {
    if (op.o !== 'cell') {
      const before = JSON.stringify(this.#state.s);
      Sheet.apply(this.#state, op, null);
      this.words.tookOut(before, JSON.stringify(this.#state.s));
      return;
    }
    const cell = `${op.s} ${op.k}`;
    const result = Sheet.apply(this.#state, op, null);
    const before = `${this.#leftOut.get(cell) ?? ''} ${cellText(result.ok && result.prev)}`;
    this.#leftOut.delete(cell);
    if (this.#looks.get(`${sender} ${op.c}`)) this.#leftOut.set(cell, before);
    else this.words.tookOut(before, cellText(op.v));
  }
}
