// Moves the selection for the keys and the gestures. While a formula waits for a reference, it is that which moves.
import { extentAt } from '../../model/merges.ts';
import { nextCell, type Spot } from '../../model/navigation.ts';
import { AXIS, rangeOf } from '../../model/ranges.ts';
import { activeRange, type Grid, select } from '../state.ts';
import type { Selection } from '../view/selection.ts';
import {
  cycled,
  isOneCell,
  only,
  type Step,
  stretched,
  type Way,
  wholeLines,
  withLast,
} from './next-selection.ts';
import { pointAt } from './typing.ts';

/** The selection, or the cells that are being pointed at. */
export const chosen = (grid: Grid): Selection => grid.typing?.pointed?.selection ?? grid.selection;

export function choose(grid: Grid, selection: Selection): void {
  grid.typingLost = false;
  if (grid.typing) pointAt(grid, selection);
  else select(grid, selection.ranges, selection.active);
}

/** To a cell, or with `extending` from the active cell to it. */
export function moveTo(grid: Grid, to: Spot, extending = false): void {
  const { active } = chosen(grid);
  choose(grid, extending ? withLast(chosen(grid), rangeOf(active.r, active.c, to.r, to.c)) : only(to));
  grid.view.reveal(extentAt(grid.book.active, to.r, to.c));
}

/** One cell on. A sheet that is being edited offers another line at its end. */
export const oneStep =
  ({ book, editable }: Grid, { d, by }: Way): Step =>
  (from) => {
    const sheet = book.active;
    if (editable && by > 0 && !nextCell(book, sheet, from, d, by))
      book.offer(sheet, sheet.row + Number(d === 'r'), sheet.column + Number(d === 'c'));
    return nextCell(book, sheet, from, d, by);
  };

export function moveBy(grid: Grid, way: Way, step: Step, extending: boolean): void {
  const before = chosen(grid);
  if (!extending) {
    moveTo(grid, step(before.active) ?? before.active);
    return;
  }
  const after = stretched(grid.book.active, before, way, step);
  const [was, now] = [before, after].map(({ ranges }) => ranges.at(-1)![AXIS[way.d]]);
  if (after === before) return;
  const [front, back] = way.by > 0 ? [1, 0] : [0, 1];
  const edge = now[front] === was[front] ? now[back] : now[front];
  choose(grid, after);
  // Whole lines, so that the view scrolls only along the way.
  grid.view.reveal(wholeLines(grid.book.active, way.d, edge, edge));
}

/** Enter and Tab. After a run of Tab keys Enter goes to the start of the next row, as when a table is typed in. */
export function advance(grid: Grid, way: Way): void {
  const { selection, tabbedFrom } = grid;
  if (isOneCell(grid.book.active, selection)) {
    const from = { ...selection.active, ...(way.d === 'r' && tabbedFrom !== null && { c: tabbedFrom }) };
    moveTo(grid, oneStep(grid, way)(from) ?? from);
    if (way.d === 'c') grid.tabbedFrom = tabbedFrom ?? selection.active.c;
  } else {
    choose(grid, cycled(grid.book, selection, way));
    grid.view.reveal(activeRange(grid));
  }
}
