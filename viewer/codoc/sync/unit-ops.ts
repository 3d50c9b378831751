// A person's ops on a workbook, of which each changes another unit: a cell, a setting, a tab. After a long list was sorted
// there are many thousands, so each is found without looking at the others.
import type { Pushed, SheetOp } from '../records.ts';
import { unitOf } from './sheet-ops.ts';

export class UnitOps implements Iterable<SheetOp> {
  readonly #byUnit = new Map<string, SheetOp>();
  /** Only pushed ops have a number. */
  readonly #byNumber = new Map<string, SheetOp>();

  constructor(ops: Iterable<SheetOp>) {
    for (const op of ops) this.add(op);
  }

  /** In the order made. */
  [Symbol.iterator](): Iterator<SheetOp> {
    return this.#byUnit.values();
  }

  add(op: SheetOp): void {
    this.#byUnit.set(unitOf(op)!, op);
    this.#byNumber.set((op as Pushed<SheetOp>).c, op);
  }

  remove(op: SheetOp): void {
    this.#byUnit.delete(unitOf(op)!);
    this.#byNumber.delete((op as Pushed<SheetOp>).c);
  }

  /** The op that changes the same unit. */
  like(op: SheetOp): SheetOp | undefined {
    return this.#byUnit.get(unitOf(op)!);
  }

  numbered(c: string): SheetOp | undefined {
    return this.#byNumber.get(c);
  }
}
