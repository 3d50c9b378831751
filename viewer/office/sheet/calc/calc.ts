// Keeps the results of a workbook's formulas right: sends its changes to the worker and writes the answers back.
import type { CellKind, Edit, GridCell } from '../../../codoc/grid.ts';
import { type CellChange, cellAt, changed, formatOf, type Value } from '../model/cells.ts';
import { isDateCode } from '../model/display-text.ts';
import type { Workbook } from '../model/workbook.ts';
import { Changes } from './changes.ts';
import { isError, noCauses, type Reply, type Request, type Result } from './contents.ts';
import { Readers } from './dependents.ts';
import { type FormulaWorker, startWorker } from './worker-connection.ts';

/** Seconds that the worker may take for one answer. */
const PATIENCE = 40;

export interface Calc {
  /** Settles when no result is due any more: each is in, or taken away because it could not be computed. */
  settled(): Promise<void>;
  /** Computes every formula once, in slices behind the edits. Settles when that is done or given up. */
  computeAll(): Promise<void>;
  stop(): void;
}

function kindOf(v: Value | undefined, format: string): CellKind {
  if (typeof v === 'boolean') return 'b';
  if (typeof v === 'string') return isError(v) ? 'e' : 'g';
  return v !== undefined && isDateCode(format) ? 'd' : 'n';
}

function withResult(cell: GridCell | undefined, v: Value | undefined): GridCell | null {
  const fa = formatOf(cell);
  return changed(cell, { v, m: undefined, ct: { fa, t: kindOf(v, fa) } });
}

function editsFor(book: Workbook, results: readonly Result[]): Edit[] {
  return book.sheets().flatMap((sheet): Edit[] => {
    const cells: CellChange[] = [];
    for (const { sheet: index, r, c, v } of results)
      if (index === sheet.index && cellAt(sheet, r, c)?.v !== v)
        cells.push({ r, c, v: withResult(cellAt(sheet, r, c), v) });
    return cells.length > 0 ? [{ kind: 'cells', sheet: sheet.index, cells }] : [];
  });
}

/** Formulas that have no stored result are computed at once. The worker starts when it is first needed. */
export function connectCalc(book: Workbook, start: () => FormulaWorker = startWorker): Calc {
  const changes = new Changes(book);
  let worker: FormulaWorker | null = null;
  let giveUp = () => {};
  let working = false;
  let stopped = false;
  let due = false;
  let waiting: (() => void)[] = [];
  /** `from` counts the formulas that are done. */
  let fullRun: { from: number; done(): void } | null = null;
  let fullRunDone: Promise<void> | undefined;

  function endWorker(): void {
    worker?.end();
    worker = null;
    changes.forgetWorker();
  }

  /** Null when the worker failed or overran; the next request starts another. */
  async function ask(task: Request['task']): Promise<Reply | null> {
    let timer: ReturnType<typeof setInterval> | undefined;
    const reply = await new Promise<Reply | null>((resolve) => {
      giveUp = () => resolve(null);
      // Counted in ticks, so that time spent in the phone's background is not held against it.
      let seconds = 0;
      timer = setInterval(() => ++seconds >= PATIENCE && giveUp(), 1000);
      (worker ??= start()).ask({ ...changes.news(), task }).then(resolve, giveUp);
    }).catch(() => null);
    clearInterval(timer);
    if (!reply) endWorker();
    return reply;
  }

  function land(results: readonly Result[], by: 'formulas' | 'opening'): void {
    // The last word on a cell counts.
    const last = [
      ...new Map(results.map((result) => [`${result.sheet}!${result.r}_${result.c}`, result])).values(),
    ];
    for (const result of last) changes.accept(result);
    book.apply(editsFor(book, last), by);
  }

  /** A result that may be wrong is neither shown nor saved. The next edit tries again. */
  function unknownResults(): Result[] {
    const { areas, layout, hiding } = changes.causes;
    if (areas.length === 0 && !layout && !hiding) return [];
    return new Readers(changes.contents())
      .due({ areas, layout, hiding, volatile: false })
      .flatMap(({ sheet, r, c, kept, external }) => (kept || external ? [] : [{ sheet, r, c }]));
  }

  async function computeDue(): Promise<void> {
    const { count } = changes;
    const needed = worker !== null || changes.someFormula(() => true);
    const reply = needed ? await ask({ due: changes.causes }) : { results: [] };
    if (stopped) return;
    if (reply && changes.count !== count) return changes.reject(reply.results);
    const results = reply?.results ?? unknownResults();
    changes.causes = noCauses();
    due = false;
    land(results, 'formulas');
  }

  async function computeSlice(run: NonNullable<typeof fullRun>): Promise<void> {
    const { count } = changes;
    const reply = await ask({ from: run.from });
    if (stopped) return;
    if (reply && changes.count !== count) return changes.reject(reply.results);
    if (reply?.next) run.from = reply.next;
    else {
      fullRun = null;
      run.done();
    }
    land(reply?.results ?? [], 'opening');
  }

  function release(): void {
    for (const resolve of waiting) resolve();
    waiting = [];
  }

  async function work(): Promise<void> {
    if (working) return;
    working = true;
    // What is done in one go is computed in one go.
    await Promise.resolve();
    try {
      while (!stopped && (due || fullRun)) {
        await (due ? computeDue() : computeSlice(fullRun!));
        if (!due) release();
      }
    } finally {
      working = false;
      release();
    }
  }

  function makeDue(): void {
    due = true;
    // The worker counts its formulas anew when it gets the whole workbook again.
    if (fullRun && changes.causes.layout) fullRun.from = 0;
    void work();
  }

  const listeners = [
    book.listen(
      (change) => (change.by === 'person' || change.by === 'peer') && changes.note(change) && makeDue(),
    ),
    book.listenToView(() => changes.noteHiding() && makeDue()),
  ];
  if (changes.someFormula(({ v }) => v === undefined)) makeDue();

  return {
    settled: () => (due && !stopped ? new Promise((resolve) => waiting.push(resolve)) : Promise.resolve()),
    computeAll: () =>
      (fullRunDone ??= new Promise((done) => {
        if (stopped || !changes.someFormula(() => true)) return done();
        fullRun = { from: 0, done };
        void work();
      })),
    stop() {
      stopped = true;
      for (const unlisten of listeners) unlisten();
      giveUp();
      endWorker();
      fullRun?.done();
    },
  };
}
