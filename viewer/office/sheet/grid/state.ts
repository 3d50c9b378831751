// The record of one grid, which its input and its bars share, with its events and the ways to change its selection.
import type { Change, Range } from '../../../codoc/grid.ts';
import { createEmitter, type Emitter } from '../../../kit/events.ts';
import { clamp, type Point } from '../../../kit/geometry.ts';
import type { Clip } from '../model/commands/clipboard.ts';
import { extentAt, withWholeMerges } from '../model/merges.ts';
import { movedPlace, movedRange } from '../model/moves.ts';
import type { OpenEditor } from '../model/open-editor.ts';
import { holds, rangeOf } from '../model/ranges.ts';
import type { Workbook } from '../model/workbook.ts';
import type { Hit } from './view/hits.ts';
import type { Selection } from './view/selection.ts';
import { SheetView } from './view/view.ts';

export interface GridEvents {
  /** The selection changed, or another sheet is shown. */
  selected: () => void;
  /** Another sheet is shown; "selected" follows. */
  sheetShown: () => void;
  /** The workbook changed. The view and the selection have followed. */
  changed: (change: Change) => void;
  /** `editable` changed. */
  modeChanged: () => void;
  /** The editor opened or closed, or its text or its cell changed. */
  typed: () => void;
  /** `copied` changed. */
  copied: () => void;
  /** `pointer` or `filling` changed. */
  handlesChanged: () => void;
  /** A long press, a right click or the menu key, at a point of the window. What was hit is selected. Also in View. */
  menuAsked: (at: Point, hit: Hit) => void;
  /** The filter's button in this header cell was pressed. */
  filterAsked: (r: number, c: number) => void;
  /** By a key or by the screen's tools. */
  dialogAsked: (what: 'find' | 'replace' | 'link' | 'note' | 'filter') => void;
  /** The person has finished selecting, by a tap or a drag on the cells. */
  picked: () => void;
}

/** What is being typed into a cell. */
export interface Typing extends OpenEditor {
  /** The selected part of the text. */
  caret: [from: number, to: number];
  /** Begun by typing over the cell: the arrows then leave it. Otherwise they move the caret. */
  overwriting: boolean;
  /** The reference that was put in by pointing at cells, which further pointing replaces. It ends at the caret. */
  pointed: { from: number; selection: Selection } | null;
  /** Why the cell did not take the text. */
  mistake: string;
}

export interface Copied {
  clip: Clip;
  /** Its cells have the dashed outline. */
  outlined: boolean;
  /** Nothing else can have been copied since. */
  latest: boolean;
  /** They went out with their mark, not as text alone. */
  marked: boolean;
}

/** A menu or dialog of the grid. */
export interface Popup {
  /** Also takes it out of `popups`. */
  close(): void;
  /** While it is open the cells take no keys. */
  modal: boolean;
}

export interface Grid {
  /** A flex column: bars go before and after `view.element`. */
  root: HTMLElement;
  book: Workbook;
  view: SheetView;
  /** On the active sheet. Replaced, never changed: by `select`. */
  selection: Selection;
  /** The sheet that `selection` belongs to, and how the others were left. */
  shown: string;
  selections: Map<string, Selection>;
  editable: boolean;
  typing: Typing | null;
  /** Somebody has deleted or moved the cell that was being typed in, and the person has not chosen another yet. */
  typingLost: boolean;
  copied: Copied | null;
  /** The open menus and dialogs. Back and Escape close the last. */
  popups: Popup[];
  /** What the cells were last touched with; a pen counts as a mouse. */
  pointer: 'finger' | 'mouse';
  /** The finger's handle fills cells, in place of selecting them. */
  filling: boolean;
  /** The column in which a run of Tab keys began: Enter goes back to it. */
  tabbedFrom: number | null;
  events: Emitter<GridEvents>;
  /** Aborted when the grid is destroyed: for listeners outside `root`. */
  life: AbortController;
}

export function freshGrid(book: Workbook, editable: boolean): Grid {
  const view = new SheetView(book);
  const root = Object.assign(document.createElement('div'), {
    className: 'sheet-grid',
    dir: 'ltr',
  });
  root.append(view.element);
  const grid: Grid = {
    root,
    book,
    view,
    selection: { ranges: [rangeOf(0, 0)], active: { r: 0, c: 0 } },
    shown: book.active.index,
    selections: new Map(),
    editable,
    typing: null,
    typingLost: false,
    copied: null,
    popups: [],
    pointer: matchMedia('(pointer: coarse)').matches ? 'finger' : 'mouse',
    filling: false,
    tabbedFrom: null,
    events: createEmitter(),
    life: new AbortController(),
  };
  select(grid, grid.selection.ranges);
  book.listen((change) => followChange(grid, change));
  return grid;
}

/** The last range: the one with the handles. */
export const lastRange = ({ selection: { ranges } }: Grid): Range => ranges[ranges.length - 1];

/** The active cell, or its merge. */
export const activeRange = ({ book, selection: { active } }: Grid): Range =>
  extentAt(book.active, active.r, active.c);

/**
 * Selects ranges of the active sheet, without scrolling. They are kept on the sheet and grown to whole merges, except
 * for whole rows and columns. The active cell is the last range's first unless another inside them is given.
 */
export function select(grid: Grid, wanted: readonly Range[], active?: Selection['active']): void {
  const sheet = grid.book.active;
  const within = (lines: [number, number], count: number) =>
    lines.map((line) => clamp(line, 0, count - 1)) as [number, number];
  const isWhole = ([first, last]: [number, number], count: number) => first === 0 && last === count - 1;
  const ranges = wanted.map(({ row, column }) => {
    const range = { row: within(row, sheet.row), column: within(column, sheet.column) };
    return isWhole(range.row, sheet.row) || isWhole(range.column, sheet.column)
      ? range
      : withWholeMerges(sheet, range);
  });
  const last = ranges[ranges.length - 1];
  const isInside = active && ranges.some((range) => holds(range, active.r, active.c));
  const cell = isInside ? extentAt(sheet, active.r, active.c) : extentAt(sheet, last.row[0], last.column[0]);
  grid.selection = { ranges, active: { r: cell.row[0], c: cell.column[0] } };
  grid.tabbedFrom = null;
  grid.view.showSelection(grid.selection);
  grid.events.emit('selected');
}

/** Shows another sheet, scrolled and selected as it was left. */
export function showSheet(grid: Grid, index: string): void {
  grid.book.activate(index);
  if (grid.shown === grid.book.active.index) return;
  grid.selections.set(grid.shown, grid.selection);
  grid.shown = grid.book.active.index;
  grid.selection = grid.selections.get(grid.shown) ?? { ranges: [rangeOf(0, 0)], active: { r: 0, c: 0 } };
  grid.view.showActiveSheet();
  grid.events.emit('sheetShown');
  select(grid, grid.selection.ranges, grid.selection.active);
}

/** Shows a sheet that is not hidden, selects the range and scrolls there. */
export function goTo(grid: Grid, index: string, range: Range | null): void {
  const sheet = grid.book.sheet(index);
  if (!sheet || (sheet.hide === 1 && sheet !== grid.book.active)) return;
  showSheet(grid, index);
  if (!range) return;
  select(grid, [range]);
  grid.view.reveal(lastRange(grid));
}

/** The selection stays on its cells when somebody else moves lines, and in its place when the person does. */
function followChange(grid: Grid, change: Change): void {
  const own = change.edits.filter((edit) => edit.sheet === grid.shown);
  if (grid.shown !== grid.book.active.index) showSheet(grid, grid.book.active.index);
  else if (own.some((edit) => edit.kind === 'lines' || edit.kind === 'settings')) {
    let { ranges, active } = grid.selection;
    for (const edit of own) {
      if (edit.kind !== 'lines' || change.by !== 'peer') continue;
      ranges = ranges.map((range) => movedRange(range, edit) ?? range);
      const [r, c] = movedPlace(active.r, active.c, edit) ?? [active.r, active.c];
      active = { r, c };
    }
    select(grid, ranges, active);
  }
  grid.events.emit('changed', change);
}
