// A table on paper: wraps its cells, finds how many rows a sheet takes, and draws them.
import type { Primitive } from '../base/primitive.ts';
import { MEAN_WIDTH, widthOf } from '../base/text-width.ts';
import { clamp, head, r2 } from '../base/values.ts';
import { penOf } from '../layout/pen.ts';

export interface TableStyle {
  widths: number[];
  header: string[];
  /** The height of a row of one line. */
  rowH: number;
  textSize: number;
}

const MOST_LINES = 4;
/** Lines of a cell stand this many text sizes apart. */
const LEADING = 1.25;
/** Between a cell's sides and its text. */
const PADDING = 1.2;
/** Rows are lowered to this height before one is carried to the next sheet. */
const LOWEST_ROW = 5;

const pen = penOf('table');

/** The lines of a cell. A word longer than a line is cut; "…" ends a cell that has more lines than are shown. */
function wrap(text: string, width: number, textSize: number): string[] {
  const capacity = Math.max(4, Math.floor(width / (textSize * MEAN_WIDTH)));
  const lines: string[] = [];
  for (const word of text.split(/\s+/).filter(Boolean)) {
    const last = lines.length - 1;
    if (last >= 0 && lines[last].length + 1 + word.length <= capacity) lines[last] += ` ${word}`;
    else if (lines.length < MOST_LINES) lines.push(head(word, capacity));
    else return [...lines.slice(0, last), `${head(lines[last], capacity - 1)}…`];
  }
  return lines;
}

/** The row's cells as lines, and the height that its further lines add. */
function wrapRow(row: readonly string[], { widths, textSize }: TableStyle) {
  const cells = widths.map((width, i) => wrap(row[i], width, textSize));
  const lines = Math.max(1, ...cells.map((cell) => cell.length));
  return { cells, added: (lines - 1) * textSize * LEADING };
}

/** How many of the rows go under the header within the height `room`, and at which row height. `least` always go. */
export function fitRows(style: TableStyle, rows: readonly string[][], room: number, least: number) {
  let count = 0;
  let left = room - wrapRow(style.header, style).added;
  for (const row of rows) {
    const { added } = wrapRow(row, style);
    if (count >= least && (left - added) / (count + 2) < LOWEST_ROW) break;
    left -= added;
    count++;
  }
  // A hair less, or the sum of the rows could come out a hair more than the room.
  return { count, rowH: clamp(left / (count + 1) - 1e-9, LOWEST_ROW, style.rowH) };
}

/** Adds the table to `prims`, and answers the y under its last row. */
export function drawTable(
  prims: Primitive[],
  x: number,
  top: number,
  style: TableStyle,
  rows: readonly string[][],
) {
  const { widths, header, rowH, textSize } = style;
  let y = top;
  for (const row of [header, ...rows]) {
    const { cells, added } = wrapRow(row, style);
    const h = rowH + added;
    const bold = row === header ? 1 : 0;
    if (bold) prims.push(pen.rect({ x, y, w: widths.reduce((sum, w) => sum + w), h }, { f: '#eef3fb' }));
    let left = x;
    for (const [column, lines] of cells.entries()) {
      const w = widths[column];
      const size = sizeWithin(lines, w, textSize);
      prims.push(pen.rect({ x: left, y, w, h }));
      for (const [i, line] of lines.entries())
        prims.push(
          pen.text(left + PADDING, y + textSize + 1 + i * textSize * LEADING, size, line, { b: bold }),
        );
      left += w;
    }
    y += h;
  }
  return y;
}

/** Capitals are wider than wrapping reckons: a cell that would run into its neighbour gets smaller type. */
function sizeWithin(lines: string[], width: number, textSize: number): number {
  const longest = Math.max(0, ...lines.map(widthOf));
  return longest * textSize > width - PADDING ? r2((width - 2 * PADDING) / longest) : textSize;
}
