// Paints the cells of one tile, layer by layer: gridlines, fills, borders, texts, marks.

import type { GridCell, Merge, Range } from '../../../../codoc/grid.ts';
import { cellAt, cellValue } from '../../model/cells.ts';
import { isFiltering } from '../../model/filters.ts';
import { mergeAt } from '../../model/merges.ts';
import { keyOf, rangeOf, rangeOfMerge } from '../../model/ranges.ts';
import { oedNormHex } from '../../model/style.ts';
import { paintBorders } from './borders.ts';
import type { Brush } from './brush.ts';
import { filterAt, paintFilterButton, paintNoteMark } from './cell-marks.ts';
import { type PlacedText, placeText, stopsText, TextPainter } from './cell-text.ts';
import { type Area, areaOfRange, COLOURS, hairline, type Scene } from './scene.ts';
import { isSlanted } from './text.ts';

/** How far a border reaches beyond its cell, in CSS pixels. */
export const BORDER_REACH = 5;
/** From how many columns away a text may run into a tile, and a slanted one lean into it. */
const SPILL_COLUMNS = 256;
const SLANT_COLUMNS = 12;

/** A cell, or a merge with its first cell. */
interface Block {
  /**
   * For a merge, its first cell, or an empty object when the sheet holds no data there.
   */
  cell: GridCell;
  range: Range;
}

/**
 * A merge gives one block however many of its cells are met, and its first cell is fetched even if
 * that lies outside these rows and columns. The set compares by identity, so mergeAt must give the
 * same object for all cells of a merge.
 */
function blocksIn({ sheet }: Scene, rows: number[], columns: number[]): Block[] {
  const blocks: Block[] = [];
  const merges = new Set<Merge>();
  for (const r of rows)
    for (const c of columns) {
      const cell = cellAt(sheet, r, c);
      const merge = cell?.mc && mergeAt(sheet, r, c);
      // A cell marked as merged for which no merge is found is kept as a block of its own.
      if (merge) merges.add(merge);
      else if (cell) blocks.push({ cell, range: rangeOf(r, c) });
    }
  for (const merge of merges)
    blocks.push({ cell: cellAt(sheet, merge.r, merge.c) ?? {}, range: rangeOfMerge(merge) });
  return blocks;
}

/** The cells of a row beyond the column `from` whose texts may reach back to it. */
function blocksBeside({ sheet, x }: Scene, r: number, from: number, step: 1 | -1): Block[] {
  const blocks: Block[] = [];
  const cells = sheet.data?.[r] ?? [];
  // Open until the first cell that stops a text. That cell's own text may still run back to the
  // tile; beyond it only slanted ones are taken.
  let isOpen = true;
  // The limit is read anew at every step: a stopping cell 3 columns away leaves the search running
  // to 12, one 20 away ends it at once.
  for (let away = 1; away <= (isOpen ? SPILL_COLUMNS : SLANT_COLUMNS); away++) {
    const c = from + away * step;
    if (c < 0 || (step > 0 && c >= cells.length)) break;
    const cell = cells[c];
    // Hidden columns are passed without closing the way, even if their cells have content.
    if (!cell || !stopsText(cell) || x.lines.size(c) === 0) continue;
    // Numbers are left out unless slanted. A merged cell is never taken, yet it closes the way
    // like the others.
    if (!cell.mc && (isSlanted(cell) || (isOpen && typeof cell.v !== 'number')))
      blocks.push({ cell, range: rangeOf(r, c) });
    isOpen = false;
  }
  return blocks;
}

/** The cells, by "r_c", whose left edge a text runs over. */
function crossedEdges(texts: PlacedText[]): Set<string> {
  const crossed = new Set<string>();
  // The first column's left edge is not crossed: a text lying in columns 2 to 4 crosses those of 3
  // and 4.
  for (const { layout, row, columns } of texts)
    if (layout.spills) for (let c = columns[0] + 1; c <= columns[1]; c++) crossed.add(keyOf(row, c));
  return crossed;
}

function paintGridlines(
  brush: Brush,
  scene: Scene,
  rows: number[],
  columns: number[],
  texts: PlacedText[],
): void {
  const { x, y } = scene;
  const { tile } = brush;
  const hair = hairline(scene);
  const before = (edge: number): [number, number] => [edge - hair, edge];
  // The order matters: upright lines first, then paper over those that a text runs across, then
  // the level lines, which that paper would otherwise cut.
  for (const c of columns) brush.fill({ x: before(x.edge(c + 1)), y: tile.y }, COLOURS.gridline);
  for (const { layout, columns: lying, clip } of texts)
    if (layout.spills && lying[1] > lying[0])
      brush.fill({ x: [clip.x[0], clip.x[1] - hair], y: clip.y }, COLOURS.paper);
  for (const r of rows) brush.fill({ x: tile.x, y: before(y.edge(r + 1)) }, COLOURS.gridline);
}

/** A fill covers the gridlines around its cell; a merge without one, only those inside it. */
function paintFills(brush: Brush, scene: Scene, blocks: Block[]): void {
  const hair = hairline(scene);
  for (const { cell, range } of blocks) {
    if (!cell.mc || cell.bg) continue;
    const { x, y } = areaOfRange(scene, range);
    // The last hair on the right and at the bottom is spared, as the merge's own gridlines lie
    // there.
    brush.fill({ x: [x[0], x[1] - hair], y: [y[0], y[1] - hair] }, COLOURS.paper);
  }
  const colours = new Map<string, string>();
  for (const { cell, range } of blocks) {
    if (!cell.bg) continue;
    // A colour that normalises to nothing is painted as paper, which still hides the gridlines.
    if (!colours.has(cell.bg)) colours.set(cell.bg, oedNormHex(cell.bg) || COLOURS.paper);
    const { x, y } = areaOfRange(scene, range);
    // The gridline before a cell lies in its neighbour's last hair, so the fill starts one hair
    // early.
    brush.fill({ x: [x[0] - hair, x[1]], y: [y[0] - hair, y[1]] }, colours.get(cell.bg)!);
  }
}

function paintMarks(brush: Brush, scene: Scene, blocks: Block[], columns: number[]): void {
  for (const { cell, range } of blocks) if (cell.ps) paintNoteMark(brush, scene, areaOfRange(scene, range));
  // Buttons are sought by the filters' first rows, not by blocks, since a heading without data has
  // no block. Rows outside the part are cut off by the clip of paintCells.
  const headers = new Set(scene.filters.map(({ range }) => range.row[0]));
  for (const r of headers)
    for (const c of scene.y.lines.size(r) > 0 ? columns : []) {
      const filter = filterAt(scene, r, c);
      if (filter) paintFilterButton(brush, scene, areaOfRange(scene, rangeOf(r, c)), isFiltering(filter, c));
    }
}

/** Paints a part of the brush's tile, and leaves the rest as it is. */
export function paintCells(brush: Brush, scene: Scene, part: Area): void {
  const { context } = brush;
  context.save();
  context.beginPath();
  context.rect(...brush.rectOf(part));
  context.clip();
  paintLayers(brush, scene, part);
  context.restore();
}

function paintLayers(brush: Brush, scene: Scene, part: Area): void {
  const { context } = brush;
  brush.fill(part, COLOURS.paper);
  // Borders of cells just outside the part reach into it, so their lines are taken too.
  const reach = BORDER_REACH * scene.density;
  const rows = scene.y.linesIn([part.y[0] - reach, part.y[1] + reach]);
  const columns = scene.x.linesIn([part.x[0] - reach, part.x[1] + reach]);
  if (rows.length === 0 || columns.length === 0) return;

  const blocks = blocksIn(scene, rows, columns);
  const beside = rows.flatMap((r) => [
    ...blocksBeside(scene, r, columns[0], -1),
    ...blocksBeside(scene, r, columns[columns.length - 1], 1),
  ]);
  // Texts are placed before the gridlines and borders are painted, because both must know which
  // edges are run over.
  const texts = [...blocks, ...beside]
    .filter(({ cell }) => cellValue(cell) !== undefined)
    .map(({ cell, range }) => placeText(scene, cell, range));
  const crossed = crossedEdges(texts);

  if (scene.gridlines) paintGridlines(brush, scene, rows, columns, texts);
  paintFills(brush, scene, blocks);
  paintBorders(brush, scene, rows, columns, (r, c) => crossed.size > 0 && crossed.has(keyOf(r, c)));
  // The painter sets the transform and fill colour on the context, past the brush. Restoring
  // brings back the colour that the brush remembers, which the marks rely on.
  context.save();
  const painter = new TextPainter(brush, scene.x.scale);
  for (const text of texts) painter.paint(text);
  context.restore();
  paintMarks(brush, scene, blocks, columns);
}
