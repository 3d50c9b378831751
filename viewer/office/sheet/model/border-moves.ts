// A file with borders has an entry for each cell. Moved anew for each gap that deleting filtered rows leaves, they would
// keep the page busy for a minute: here they are set aside until all lines of a step have moved.
import type { BorderEntry, GridSheet, LineMove } from '../../../codoc/grid.ts';
import { rcCfg } from '../../../codoc/model/lines.ts';
import type { BookEdit } from './edits.ts';
import { linesAfter } from './moves.ts';

function movedBorders(entries: readonly BorderEntry[], moves: readonly LineMove[]): BorderEntry[] {
  const lineAfter = linesAfter(moves);
  return entries.flatMap((entry) => {
    if (entry?.rangeType !== 'cell' || !entry.value) {
      const config = { borderInfo: [entry] };
      for (const { d, at, n } of moves) rcCfg(config, d, at, n);
      return config.borderInfo;
    }
    const { row_index, col_index } = entry.value;
    const [r, c] = [lineAfter('r', row_index), lineAfter('c', col_index)];
    if (r === row_index && c === col_index) return [entry];
    return r === null || c === null
      ? []
      : [{ ...entry, value: { ...entry.value, row_index: r, col_index: c } }];
  });
}

/** The borders of one sheet, for the edits of one step. */
export class BorderMoves {
  private readonly sheet: GridSheet | undefined;
  private borders: BorderEntry[] | undefined;
  private moves: LineMove[] = [];
  private isKept = false;

  constructor(sheet: GridSheet | undefined) {
    this.sheet = sheet;
  }

  /** Asked before each edit. */
  before(edit: BookEdit): void {
    if (edit.kind === 'settings' ? edit.config : edit.kind !== 'lines' && edit.kind !== 'cells') this.end();
    if (edit.kind !== 'lines' || edit.sheet !== this.sheet?.index) return;
    // What takes the first deletion back restores the settings as they were: they must be whole.
    if (edit.n < 0 && !this.isKept) {
      this.end();
      this.isKept = true;
      return;
    }
    if (!this.borders && this.sheet.config?.borderInfo) {
      const { borderInfo, ...config } = this.sheet.config;
      this.borders = borderInfo;
      this.sheet.config = config;
    }
    this.moves.push(edit);
  }

  /** Puts them back where they belong now. */
  end(): void {
    if (this.borders)
      this.sheet!.config = { ...this.sheet!.config, borderInfo: movedBorders(this.borders, this.moves) };
    this.borders = undefined;
    this.moves = [];
  }
}
