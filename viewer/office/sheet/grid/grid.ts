// Puts a grid together from its workbook, view, input and bars, behind the `SheetGrid` that the screen knows.
import type { Change, GridSheet, SheetGrid, WorkbookNames } from '../../../codoc/grid.ts';
import type { Place } from '../model/history.ts';
import { Workbook } from '../model/workbook.ts';
import { freshGrid, goTo } from './state.ts';
import './grid.css';

export { makesDirty } from '../model/workbook.ts';

export interface GridOptions {
  editable: boolean;
  names?: WorkbookNames;
  zoom?: number;
  gridlines?: boolean;
  /** The person zoomed with two fingers. */
  onZoom?(zoom: number): void;
}

/** The grid fills `container`, which must be positioned. Its first cells are painted when this returns. */
export function createGrid(
  container: HTMLElement,
  sheets: readonly GridSheet[],
  options: GridOptions,
): SheetGrid & { readonly book: Workbook } {
  const book = new Workbook(sheets, options.names);
  const grid = freshGrid(book, options.editable);
  const { view, events } = grid;
  const listeners = new Set<(change: Change | 'sel') => void>();
  const tell = (change: Change | 'sel') => {
    for (const listener of [...listeners]) listener(change);
  };
  events.on('changed', tell);
  events.on('selected', () => tell('sel'));
  view.events.on('pinched', (zoom) => options.onZoom?.(zoom));
  const show = (place: Place | null) => void (place && goTo(grid, place.sheet, place.range));

  const sheetGrid: SheetGrid & { book: Workbook } = {
    book,
    layer: view.layer,
    sheets: () => book.sheets(),
    lineMoves: () => book.lineMoves(),
    selection: () => ({ sheet: grid.shown, ranges: grid.selection.ranges }),
    select: (sheet, range) => goTo(grid, sheet, range),
    apply: (edits, by) => book.apply(edits, by),
    undo: () => show(book.undo()),
    redo: () => show(book.redo()),
    commit: async () => {},
    open: () => {},
    back: () => false,
    view({ zoom, gridlines, editable }) {
      if (zoom !== undefined && zoom !== view.zoom) view.setZoom(zoom);
      if (gridlines !== undefined) view.setGridlines(gridlines);
      if (editable === undefined || editable === grid.editable) return;
      grid.editable = editable;
      events.emit('modeChanged');
    },
    boxOf: (range) => view.boxOf(range),
    listen(to) {
      listeners.add(to);
      return () => listeners.delete(to);
    },
    destroy() {
      grid.life.abort();
      view.destroy();
      grid.root.remove();
    },
  };

  try {
    container.append(grid.root);
    sheetGrid.view(options);
    view.paintNow();
  } catch (error) {
    sheetGrid.destroy();
    throw error;
  }
  return sheetGrid;
}
