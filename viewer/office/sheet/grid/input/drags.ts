// What a drag does: selecting cells or lines, moving a handle, filling, sizing lines. And scrolling at the view's edges.
import type { Range } from '../../../../codoc/grid.ts';
import { clamp, type Point } from '../../../../kit/geometry.ts';
import { cellAt, hasContent } from '../../model/cells.ts';
import { fill } from '../../model/commands/fill.ts';
import { sizeLines } from '../../model/commands/lines.ts';
import { linesIn, spansAll, sparedRows, type Target } from '../../model/commands/target.ts';
import type { BookEdit } from '../../model/edits.ts';
import { AXIS, rangeOf } from '../../model/ranges.ts';
import { type Grid, lastRange } from '../state.ts';
import type { Selection } from '../view/selection.ts';
import { perform, targetOf } from './actions.ts';
import { fillReach, wholeLines, withLast } from './next-selection.ts';
import { choose, chosen } from './selection-moves.ts';

export interface Drag {
  /** The directions in which the view scrolls when the pointer is at its edge. */
  scrolls: readonly ('r' | 'c')[];
  move(to: Point): void;
  /** `done` is false when the drag was broken off. */
  end(done: boolean): void;
}

/** The view scrolls when the pointer comes so near to its right or lower edge. */
const EDGE_PX = 16;
/** Pixels per ms for each pixel beyond the edge, and the most. */
const [SPEED, MOST_SPEED] = [0.02, 2.5];
const LEAST_LINE_PX = 8;

/** The direction in which a range consists of whole lines. */
export function wholeIn({ book }: Grid, range: Range): 'r' | 'c' | null {
  const [allRows, allColumns] = [spansAll(book.active, range, 'r'), spansAll(book.active, range, 'c')];
  return allRows === allColumns ? null : allRows ? 'c' : 'r';
}

/** Stretches the last range of `start` from a fixed cell to the pointer; with `d` as whole lines. */
export function selecting(
  grid: Grid,
  start: Selection,
  fixed: Selection['active'],
  d: 'r' | 'c' | null,
  offset: Point = { x: 0, y: 0 },
): Drag {
  let last = '';
  return {
    scrolls: d ? [d] : ['r', 'c'],
    move({ x, y }) {
      const to = grid.view.cellNear({ x: x + offset.x, y: y + offset.y });
      const range = d
        ? wholeLines(grid.book.active, d, fixed[d], to[d])
        : rangeOf(fixed.r, fixed.c, to.r, to.c);
      if (JSON.stringify(range) !== last) choose(grid, withLast(start, range));
      last = JSON.stringify(range);
    },
    end: (done) => void (done && !grid.typing && grid.events.emit('picked')),
  };
}

/** From the finger to the middle of the corner's cell: a handle is held beside its corner. */
function offsetTo({ view }: Grid, { row, column }: Range, corner: 0 | 1, finger: Point): Point {
  const { left, top, width, height } = view.clientBoxOf(rangeOf(row[corner], column[corner]));
  const inside = (from: number, size: number) =>
    corner ? from + size - Math.min(size / 2, 24) : from + Math.min(size / 2, 24);
  return { x: inside(left, width) - finger.x, y: inside(top, height) - finger.y };
}

export function movingHandle(grid: Grid, corner: 0 | 1, from: Point): Drag {
  const start = chosen(grid);
  const range = start.ranges.at(-1)!;
  const fixed = { r: range.row[1 - corner], c: range.column[1 - corner] };
  return selecting(grid, start, fixed, wholeIn(grid, range), offsetTo(grid, range, corner, from));
}

const fillTo = (grid: Grid, range: Range) =>
  perform(grid, (target) => ({ edits: fill(target, range), range }));

export function filling(grid: Grid, from: Point): Drag {
  const source = lastRange(grid);
  const offset = grid.pointer === 'finger' ? offsetTo(grid, source, 1, from) : { x: 0, y: 0 };
  const preview = grid.view.outline('cells-copied');
  let reach = source;
  return {
    scrolls: ['r', 'c'],
    move({ x, y }) {
      reach = fillReach(source, grid.view.cellNear({ x: x + offset.x, y: y + offset.y }));
      preview.show(reach);
    },
    end(done) {
      preview.remove();
      if (done && reach !== source) fillTo(grid, reach);
    },
  };
}

/** A double click on the fill handle: down as far as the column beside it goes, but over nothing. */
export function fillDown(grid: Grid): void {
  const { row, column } = lastRange(grid);
  const isFilled = (r: number, c: number) => hasContent(cellAt(grid.book.active, r, c));
  const spared = sparedRows(targetOf(grid));
  const goesOn = (r: number) =>
    (isFilled(r, column[0] - 1) || isFilled(r, column[1] + 1)) &&
    !linesIn(column).some((c) => isFilled(r, c));
  let last = row[1];
  for (let r = last + 1; spared.has(r) || goesOn(r); r++) if (!spared.has(r)) last = r;
  if (last > row[1]) fillTo(grid, { row: [row[0], last], column });
}

/** The selected lines when this is one of them; else it alone. */
function linesWith(grid: Grid, d: 'r' | 'c', line: number): Range[] {
  const whole = grid.selection.ranges.filter((range) =>
    spansAll(grid.book.active, range, d === 'r' ? 'c' : 'r'),
  );
  const isAmong = whole.some((range) => line >= range[AXIS[d]][0] && line <= range[AXIS[d]][1]);
  return isAmong ? whole : [wholeLines(grid.book.active, d, line, line)];
}

export function sizing(grid: Grid, d: 'r' | 'c', line: number, from: Point): Drag {
  const { view } = grid;
  const guide = Object.assign(document.createElement('div'), { className: `size-guide ${AXIS[d]}` });
  const [side, axis] = d === 'r' ? (['top', 'y'] as const) : (['left', 'x'] as const);
  const start = view.clientBoxOf(rangeOf(line, line))[side] - view.element.getBoundingClientRect()[side];
  const before = view.sizeOf(d, line);
  let size = before;
  return {
    scrolls: [],
    move(to) {
      size = Math.max(LEAST_LINE_PX, Math.round(before + (to[axis] - from[axis]) / view.zoom));
      guide.style[side] = `${start + size * view.zoom}px`;
      guide.dataset.size = `${size} px`;
      view.element.append(guide);
    },
    end(done) {
      guide.remove();
      if (done && size !== before)
        perform(grid, (target) => sizeLines({ ...target, ranges: linesWith(grid, d, line) }, d, size));
    },
  };
}

/** Makes columns as wide as their texts. Rows follow their texts by themselves once they have no height of their own. */
export function fitLines(grid: Grid, d: 'r' | 'c', line: number): void {
  const ranges = linesWith(grid, d, line);
  const fitColumns = (target: Target): BookEdit[] => {
    let { sheet } = target;
    let edits: BookEdit[] = [];
    for (const c of ranges.flatMap(({ column }) => linesIn(column))) {
      const [edit] = sizeLines(
        { ...target, sheet, ranges: [rangeOf(0, c)] },
        d,
        grid.view.widthToFit(c) || null,
      );
      // Each edit replaces the sheet's settings as a whole, so the next builds on it.
      if (edit?.kind === 'settings') [sheet, edits] = [{ ...sheet, config: edit.config }, [edit]];
    }
    return edits;
  };
  perform(grid, (target) => (d === 'r' ? sizeLines({ ...target, ranges }, d, null) : fitColumns(target)));
}

/** The same drag, with the view scrolling while the pointer rests at its edge. */
export function withScrolling({ view }: Grid, drag: Drag, from: Point): Drag {
  let [at, frame, time] = [from, 0, 0];
  /** A drag within the frozen lines leaves the rest where it is. */
  const wasInside = { x: false, y: false };

  function speed(axis: 'x' | 'y', start: number, length: number): number {
    wasInside[axis] ||= Math.max(at[axis], from[axis]) >= start;
    if (!drag.scrolls.includes(axis === 'x' ? 'c' : 'r') || !wasInside[axis]) return 0;
    // A handle that is taken at the edge does not scroll until it is pulled outwards.
    const end = Math.max(start + length - EDGE_PX, Math.min(from[axis], start + length));
    return clamp((at[axis] - clamp(at[axis], start, end)) * SPEED, -MOST_SPEED, MOST_SPEED);
  }

  function scroll(now: number): void {
    const { left, top, width, height } = view.scrolledBox();
    const [x, y] = [speed('x', left, width), speed('y', top, height)];
    const ms = frame && time ? clamp(now - time, 0, 50) : 16;
    [frame, time] = x || y ? [requestAnimationFrame(scroll), now] : [0, 0];
    if (!frame) return;
    view.scrollBy(x * ms, y * ms);
    drag.move(at);
  }

  return {
    scrolls: drag.scrolls,
    move(to) {
      at = to;
      drag.move(to);
      frame ||= requestAnimationFrame(scroll);
    },
    end(done) {
      cancelAnimationFrame(frame);
      drag.end(done);
    },
  };
}
