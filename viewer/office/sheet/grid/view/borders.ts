// Paints the borders of cells, in their thirteen styles.

import { type BorderLine, borderLookup } from '../../model/borders.ts';
import { cellAt } from '../../model/cells.ts';
import type { Span } from './axis.ts';
import type { Brush } from './brush.ts';
import { hairline, type Scene } from './scene.ts';

/** By style number: the thickness, and the lengths of dashes and gaps, in pixels at 100 %. */
const STYLES: Record<number, [weight: number, dashes?: number[]]> = {
  1: [1],
  2: [1, [1, 1]],
  3: [1, [2, 2]],
  4: [1, [4, 2]],
  5: [1, [8, 3, 3, 3]],
  6: [1, [8, 3, 3, 3, 3, 3]],
  7: [3],
  8: [2],
  9: [2, [9, 3]],
  10: [2, [9, 3, 3, 3]],
  11: [2, [9, 3, 3, 3, 3, 3]],
  12: [2, [11, 1, 5, 1]],
  13: [3],
};
const DOUBLE = 7;

const styleOf = (line: BorderLine) => STYLES[line.style] ?? STYLES[1];

/** Of the two that neighbours give their common edge. */
const heavier = (a?: BorderLine, b?: BorderLine) => (a && b && styleOf(b)[0] > styleOf(a)[0] ? b : (a ?? b));

type Run = [line: BorderLine, first: number, last: number];

/** Equal borders that follow each other are painted in one stroke. */
function runsOf(lines: (BorderLine | undefined)[]): Run[] {
  const runs: Run[] = [];
  for (const [i, line] of lines.entries()) {
    if (!line) continue;
    if (lines[i - 1]?.style === line.style && lines[i - 1]?.color === line.color)
      runs[runs.length - 1][2] = i;
    else runs.push([line, i, i]);
  }
  return runs;
}

/** `edge` is where the next cell begins; the gridline lies just before it, and the border is centred on that. */
function paintLine(
  brush: Brush,
  scene: Scene,
  line: BorderLine,
  upright: boolean,
  edge: number,
  [from, to]: Span,
): void {
  const [weight, dashes] = styleOf(line);
  const hair = hairline(scene);
  const unit = Math.max(hair, Math.floor(scene.density * Math.min(scene.zoom, 1.5)));
  const side = Math.max(0, edge - hair - Math.floor((weight * unit - hair) / 2));
  const bar = (start: number, end: number, at: number, thickness: number) => {
    const [along, across]: Span[] = [
      [start, end],
      [at, at + thickness],
    ];
    brush.fill(upright ? { x: across, y: along } : { x: along, y: across }, line.color);
  };
  const start = from - hair - Math.floor((weight * unit - hair) / 2);
  const end = to - hair + Math.ceil((weight * unit + hair) / 2);
  if (line.style === DOUBLE) {
    bar(from - hair, to, side, unit);
    bar(from - hair, to, side + 2 * unit, unit);
  } else if (!dashes) bar(start, end, side, weight * unit);
  else {
    // The pattern counts from the sheet's edge, so it runs on from cell to cell.
    const period = dashes.reduce((sum, length) => sum + length) * unit;
    for (let at = from - (from % period), i = 0; at < to; at += dashes[i++ % dashes.length] * unit) {
      const stop = Math.min(to, at + dashes[i % dashes.length] * unit);
      if (i % 2 === 0 && stop > from) bar(Math.max(at, from), stop, side, weight * unit);
    }
  }
}

/** The four edges of each of these cells. `isCrossed` tells where a text runs over a cell's left edge. */
export function paintBorders(
  brush: Brush,
  scene: Scene,
  rows: number[],
  columns: number[],
  isCrossed: (r: number, c: number) => boolean,
): void {
  const { sheet, x, y } = scene;
  if (!sheet.config?.borderInfo?.length) return;
  const borders = borderLookup(sheet);
  const own = rows.map((r) => columns.map((c) => borders(r, c)));
  const areMerged = (r: number, c: number, r2: number, c2: number) => {
    const [a, b] = [cellAt(sheet, r, c)?.mc, cellAt(sheet, r2, c2)?.mc];
    return !!a && a.r === b?.r && a.c === b.c;
  };
  const lineAfter = (lines: number[], i: number) => lines[i] ?? lines[i - 1] + 1;

  for (let j = 0; j <= columns.length; j++) {
    const c = lineAfter(columns, j);
    const lines = rows.map((r, i) => {
      const line = heavier(own[i][j]?.l, own[i][j - 1]?.r);
      return line && !areMerged(r, c, r, columns[j - 1] ?? c - 1) && !isCrossed(r, c) ? line : undefined;
    });
    for (const [line, first, last] of runsOf(lines))
      paintLine(brush, scene, line, true, x.edge(c), y.spanOf([rows[first], rows[last]]));
  }
  for (let i = 0; i <= rows.length; i++) {
    const r = lineAfter(rows, i);
    const lines = columns.map((c, j) => {
      const line = heavier(own[i]?.[j]?.t, own[i - 1]?.[j]?.b);
      return line && !areMerged(r, c, rows[i - 1] ?? r - 1, c) ? line : undefined;
    });
    for (const [line, first, last] of runsOf(lines))
      paintLine(brush, scene, line, false, y.edge(r), x.spanOf([columns[first], columns[last]]));
  }
}
