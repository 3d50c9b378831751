// Keeps a copy of a workbook's values and formulas, to tell of each edit what it means for the results: a new colour
// means nothing, nor does a formula that was only rewritten because rows moved.
import type { Change, Edit, GridSheet, LineMove } from '../../../codoc/grid.ts';
import { isAtWork } from '../model/filters.ts';
import { linesOf, movedRange, moveItems, WHOLE_SHEET } from '../model/moves.ts';
import { rangeOf } from '../model/ranges.ts';
import type { Workbook } from '../model/workbook.ts';
import {
  type BookContents,
  type Content,
  contentOf,
  type FormulaContent,
  type HiddenRows,
  isFormula,
  noCauses,
  type Request,
  type Result,
  type Rows,
  rowsOf,
  type Spot,
} from './contents.ts';

const tabsOf = (book: Workbook) => JSON.stringify(book.sheets().map(({ index, name }) => [index, name]));

export class Changes {
  causes = noCauses();
  /** Counts the changes that matter: an answer to an earlier count is late. */
  count = 0;
  private readonly book: Workbook;
  private readonly rows = new Map<string, Rows>();
  private tabs: string;
  private names: Workbook['names'];
  private hiders: unknown[];
  /** The cells that the worker has yet to hear of; null when it needs the whole workbook. */
  private unsent: Spot[] | null = null;

  constructor(book: Workbook) {
    this.book = book;
    this.tabs = tabsOf(book);
    this.names = book.names;
    this.hiders = this.currentHiders();
    for (const sheet of book.sheets()) this.rows.set(sheet.index, rowsOf(sheet));
  }

  someFormula(test: (content: FormulaContent) => boolean): boolean {
    const isOne = (content: Content) => isFormula(content) && test(content);
    return [...this.rows.values()].some((rows) => rows.some((row) => row?.some(isOne)));
  }

  /** Answers whether a result may have become wrong. */
  note({ edits, by }: Change): boolean {
    const before = this.count;
    const tabs = tabsOf(this.book);
    const layout =
      tabs !== this.tabs || this.names !== this.book.names || edits.some(({ kind }) => kind === 'lines');
    const rewriting = edits.some(({ kind }) => kind === 'lines' || kind === 'tab');
    if (layout) {
      this.tabs = tabs;
      this.names = this.book.names;
      this.causes.layout = true;
      this.forgetWorker();
      this.count++;
    }
    for (const edit of edits) this.noteEdit(edit, layout && rewriting);
    if (this.count > before && by === 'person') this.causes.volatile = true;
    return this.noteHiding() || this.count > before;
  }

  /** Answers whether other rows are hidden than before. */
  noteHiding(): boolean {
    const [before, now] = [this.hiders, (this.hiders = this.currentHiders())];
    if (now.every((hider, i) => hider === before[i])) return false;
    this.causes.hiding = true;
    this.count++;
    return true;
  }

  private currentHiders(): unknown[] {
    return this.book
      .sheets()
      .flatMap(({ index, config, filters }) => [config?.rowhidden, this.book.filter(index)?.hidden, filters]);
  }

  private noteEdit(edit: Edit, rewriting: boolean): void {
    const { sheet } = edit;
    if (edit.kind === 'remove') this.rows.delete(sheet);
    else if (edit.kind === 'lines') this.move(edit);
    else if (edit.kind === 'add') {
      this.rows.set(sheet, rowsOf(edit.record));
      this.causes.areas.push({ sheet, range: WHOLE_SHEET });
    } else if (edit.kind === 'cells')
      for (const { r, c, v } of edit.cells) this.noteCell({ sheet, r, c }, contentOf(v), rewriting);
  }

  private noteCell(spot: Spot, content: Content, rewriting: boolean): void {
    const row = (this.rows.get(spot.sheet)![spot.r] ??= []);
    const old = row[spot.c];
    if (isFormula(old) && isFormula(content) && old.v === content.v && (rewriting || old.f === content.f))
      old.f = content.f;
    else if (old !== content) {
      row[spot.c] = content;
      this.unsent?.push(spot);
      this.causes.areas.push({ sheet: spot.sheet, range: rangeOf(spot.r, spot.c) });
      this.count++;
    }
  }

  private move(move: LineMove): void {
    const { sheet, at, n } = move;
    const rows = this.rows.get(sheet)!;
    if (move.d === 'r') moveItems(rows, move);
    else for (const row of rows) if (row) moveItems(row, move);
    this.causes.areas = this.causes.areas.flatMap((area) => {
      const range = area.sheet === sheet ? movedRange(area.range, move) : area.range;
      return range ? [{ ...area, range }] : [];
    });
    // A range that has lost lines touches the place where they were.
    this.causes.areas.push({
      sheet,
      range: linesOf(n > 0 ? move : { ...move, at: Math.max(at - 1, 0), n: 2 }),
    });
  }

  /** Takes a result into the copy. */
  accept({ sheet, r, c, v, kept }: Result): void {
    const row = (this.rows.get(sheet)![r] ??= []);
    const old = row[c];
    row[c] = isFormula(old) ? { f: old.f, v, kept } : v;
  }

  /** The worker has to take back results that were not accepted. */
  reject(results: readonly Result[]): void {
    for (const { sheet, r, c } of results) this.unsent?.push({ sheet, r, c });
  }

  forgetWorker(): void {
    this.unsent = null;
  }

  contents(): BookContents {
    const sheets = this.book
      .sheets()
      .map(({ index, name, row, column }) => ({ index, name, row, column, rows: this.rows.get(index)! }));
    return { sheets, names: this.names };
  }

  /** What the worker has yet to hear; from now on it counts as told. */
  news(): Omit<Request, 'task'> {
    const { unsent } = this;
    this.unsent = [];
    const hiddenRows = !unsent || this.causes.hiding ? this.hiddenRows() : undefined;
    if (!unsent) return { book: this.contents(), cells: [], hiddenRows };
    const cells = unsent.map((spot) => ({ ...spot, content: this.rows.get(spot.sheet)![spot.r]?.[spot.c] }));
    return { cells, hiddenRows };
  }

  private hiddenRows(): HiddenRows {
    const of = ({ index, config, filters, fromSharedState }: GridSheet) => {
      const hidden = Object.keys(config?.rowhidden ?? {}).map(Number);
      const filtered = [...(this.book.filter(index)?.hidden ?? [])];
      // Where a filter of the file is at work, every SUBTOTAL passes over all hidden rows. The shared state does not tell it.
      const isFiltering = fromSharedState || filters?.some(isAtWork);
      return { hidden, filtered: isFiltering ? [...filtered, ...hidden] : filtered };
    };
    return Object.fromEntries(this.book.sheets().map((sheet) => [sheet.index, of(sheet)]));
  }
}
