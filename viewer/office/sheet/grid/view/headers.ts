// Paints the letters of the columns and the numbers of the rows, with the selected ones marked.

import { clamp } from '../../../../kit/geometry.ts';
import { columnName } from '../../formulas/addresses.ts';
import { AXIS } from '../../model/ranges.ts';
import type { Span } from './axis.ts';
import type { Brush } from './brush.ts';
import { type Area, COLOURS, hairline, type Scene } from './scene.ts';

/**
 * Grows with the zoom up to 12 at 0.8, stays there until 1, then grows again to 15.6 at 1.3. At
 * 0.5 it is 7.5, and it never falls below 5.4.
 */
const fontSize = (zoom: number) => 12 * clamp(zoom * 1.25, 0.45, 1) * clamp(zoom, 1, 1.3);

/** In CSS pixels: the width of the rows' header and the height of the columns'. */
export function headerSizes(rows: number, zoom: number): { width: number; height: number } {
  // Room for three digits at least, so the width is the same up to 999 rows: about 32 at zoom 1,
  // and 40 for 1000 rows.
  const digits = Math.max(3, String(rows).length);
  return { width: 10 + digits * fontSize(zoom) * 0.62, height: 26 * clamp(zoom, 0.75, 1.3) };
}

export function paintHeader(brush: Brush, scene: Scene, d: 'r' | 'c'): void {
  const [axis, thickness] = d === 'r' ? [scene.y, scene.x.head] : [scene.x, scene.y.head];
  // Lets one body paint both headers: `along` follows the lines, `across` the header's thickness.
  const area = (along: Span, across: Span): Area =>
    d === 'r' ? { x: across, y: along } : { x: along, y: across };
  const hair = hairline(scene);
  const size = fontSize(scene.zoom) * scene.density;
  const { tile } = brush;
  brush.fill(tile, COLOURS.head);

  for (const line of axis.linesIn(d === 'r' ? tile.y : tile.x)) {
    const [from, to] = axis.spanOf([line, line]);
    const box = area([from, to], [0, thickness]);
    // Both ends of a selected range count as chosen.
    const isChosen = scene.selected.some(({ [AXIS[d]]: [first, last] }) => line >= first && line <= last);
    if (isChosen) brush.fill(box, COLOURS.headChosen);
    brush.fill(area([to - hair, to], [0, thickness]), COLOURS.headLine);
    // Hidden lines leave a bar where they are.
    if (line > 0 && axis.lines.size(line - 1) === 0)
      brush.fill(area([from, from + 2 * hair], [0, thickness]), COLOURS.headText);
    // A line too thin for its label keeps its background and separator: with a size of 12, one
    // under 9.6 device pixels.
    if (to - from < size * 0.8) continue;

    const font = `${isChosen ? 600 : 400} ${size}px "IBM Plex Sans", sans-serif`;
    const label = d === 'r' ? String(line + 1) : columnName(line);
    const inside = area([from, to - hair], [0, thickness - hair]);
    brush.label(label, inside, font, size, isChosen ? COLOURS.headChosenText : COLOURS.headText);
  }
  // Painted last, since the boxes of chosen lines fill the whole thickness and would cover it.
  brush.fill(area(d === 'r' ? tile.y : tile.x, [thickness - hair, thickness]), COLOURS.headLine);
}
