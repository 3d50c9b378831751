// The worker's side: holds a copy of the workbook, computes what is asked, and decides where a stored result stays.
import type { Value } from '../model/cells.ts';
import { isError, type Reply, type Request, type Result } from './contents.ts';
import { type Formula, Readers } from './dependents.ts';
import { Engine } from './engine.ts';

/** Formulas in one slice of the full run: an edit waits for one slice at most. */
const SLICE = 250;
/** How often the formulas behind a kept result are computed again before all that fail keep theirs. */
const MOST_ROUNDS = 4;
/** They tell of the file or the computer that they were computed on. */
const OF_ELSEWHERE = ['CELL', 'INFO'];

/** Two programs round the last digits differently. */
const isSame = (a: Value | undefined, b: Value) =>
  a === b || (typeof a === 'number' && typeof b === 'number' && Math.abs(a - b) <= Math.abs(a) * 1e-13);

const hasGoodValue = ({ v, text }: Formula) => v !== undefined && !isError(v) && !text.includes('#REF!');

export class Calculator {
  private readers!: Readers;
  private engine!: Engine;

  /** The first request brings the workbook. One at a time. */
  async answer({ book, cells, hiddenRows, task }: Request): Promise<Reply> {
    if (book) {
      this.engine?.dispose();
      this.engine = new Engine(book);
      this.readers = new Readers(book);
    }
    for (const cell of cells) {
      this.readers.set(cell, cell.content);
      this.engine.set(cell, cell.content);
    }
    if (hiddenRows) this.engine.hide(hiddenRows);
    if ('from' in task) return this.slice(task.from);
    return { results: await this.compute(this.readers.due(task.due), ({ kept }) => kept) };
  }

  /** Computes some formulas from the stored results of the others; what differs is followed up like an edit. */
  private async slice(from: number): Promise<Reply> {
    const next = from + SLICE;
    const slice = [...this.readers.formulas].filter(({ turn }) => turn >= from && turn < next);
    const results = await this.compute(slice, () => true);
    const behind = this.readers.behind(results.filter(({ kept }) => !kept));
    results.push(...(await this.compute([...behind], () => true)));
    return { results, ...(next < this.readers.turns && { next }) };
  }

  private isForeign(formula: Formula): boolean {
    if (formula.external) return formula.v !== undefined;
    const unknown = (name: string) => !this.engine.knows(name) || OF_ELSEWHERE.includes(name);
    return hasGoodValue(formula) && formula.functions.some(unknown);
  }

  /** A cell of an array formula is computed with the formula itself, and stays when that does. */
  private computable(formulas: readonly Formula[]): Formula[] {
    const all = new Set<Formula>();
    for (const formula of formulas) {
      const { sheet, array } = formula;
      const first = array ? this.readers.at({ sheet, r: array.row[0], c: array.column[0] }) : formula;
      if (first && !this.isForeign(first)) all.add(first).add(formula);
    }
    return [...all];
  }

  /** Where `mayKeep` allows it, a good value is not given up for an error, and its readers get the value. */
  private async compute(due: readonly Formula[], mayKeep: (formula: Formula) => boolean): Promise<Result[]> {
    const results: Result[] = [];
    const record = (formula: Formula, v: Value, kept: boolean) => {
      if (isSame(formula.v, v) && formula.kept === kept) return;
      const { sheet, r, c } = Object.assign(formula, { v, kept });
      this.engine.set(formula, { f: formula.text, v });
      results.push({ sheet, r, c, v, kept });
    };
    let open = this.computable(due);
    for (let round = 1; open.length > 0; round++) {
      const values = await this.engine.compute(open);
      const failed = new Set(
        open.filter((one) => isError(values.get(one)) && hasGoodValue(one) && mayKeep(one)),
      );
      const again = round < MOST_ROUNDS ? this.readers.behind(failed) : new Set();
      for (const formula of open) {
        if (again.has(formula) && !(formula.array && failed.has(formula))) continue;
        again.delete(formula);
        record(formula, failed.has(formula) ? formula.v! : values.get(formula)!, failed.has(formula));
      }
      open = open.filter((formula) => again.has(formula));
    }
    return results;
  }
}
