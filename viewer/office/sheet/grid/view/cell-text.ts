// Puts a cell's text in its place: aligned, turned, cut off at its edges or running on into empty neighbours.

import type { GridCell, Range } from '../../../../codoc/grid.ts';
import { cellAt, hasContent } from '../../model/cells.ts';
import { keyOf } from '../../model/ranges.ts';
import type { Brush } from './brush.ts';
import { buttonSize, filterAt } from './cell-marks.ts';
import { type Area, areaOfRange, type Scene } from './scene.ts';
import { isSlanted, PADDING, type Piece, type TextLayout, turnedSize } from './text.ts';

export interface PlacedText {
  layout: TextLayout;
  /** The room that the text takes. */
  box: Area;
  /** What of it may be seen. */
  clip: Area;
  row: number;
  /** The columns that it lies in: more than its own when it runs on. */
  columns: [number, number];
}

/** Whether a neighbour's text stops at this cell. */
export const stopsText = (cell: GridCell | undefined): boolean => !!cell?.mc || hasContent(cell);

/** `range` is the cell, or its merge. */
export function placeText(scene: Scene, cell: GridCell, range: Range): PlacedText {
  const { sheet, x } = scene;
  const [r, c] = [range.row[0], range.column[0]];
  const linked = !!sheet.hyperlink?.[keyOf(r, c)];
  const layout = scene.typesetter.layout(cell, x.lines.size(...range.column), linked);
  const clip = areaOfRange(scene, range);
  const size = turnedSize(layout);
  const [width, height, padding] = [size.width * x.scale, size.height * x.scale, PADDING * x.scale];

  const button = layout.across === 1 && filterAt(scene, r, c) ? buttonSize(scene) : 0;
  const spareWidth = clip.x[1] - clip.x[0] - 2 * padding - button - width;
  const spareHeight = clip.y[1] - clip.y[0] - 2 * x.scale - height;
  // Of lines that do not fit, the first are shown.
  const down = spareHeight < 0 && layout.lines.length > 1 ? 0 : layout.down;
  const slants = isSlanted(cell) && spareWidth < 0;
  const across = slants ? Number(layout.angle < 0) : layout.across;
  const left = clip.x[0] + padding + spareWidth * across;
  const top = clip.y[0] + x.scale / 2 + spareHeight * down;
  const box: Area = { x: [left, left + width], y: [top, top + height] };

  let [first, last] = range.column;
  if (layout.spills && spareWidth < 0) {
    const isFree = (column: number) => x.lines.size(column) === 0 || !stopsText(cellAt(sheet, r, column));
    while (x.edge(first) > left && first > 0 && isFree(first - 1)) first--;
    while (x.edge(last + 1) < left + width && last + 1 < x.lines.count && isFree(last + 1)) last++;
  }
  clip.x = slants ? box.x : x.spanOf([first, last]);
  return { layout, box, clip, row: r, columns: [first, last] };
}

/** Paints texts into one tile. It sets the canvas's font and direction only when they change, which is slow. */
export class TextPainter {
  private font = '';
  private rtl: boolean | null = null;

  constructor(
    private readonly brush: Brush,
    private readonly scale: number,
  ) {
    brush.context.textAlign = 'left';
  }

  paint({ layout, box, clip }: PlacedText): void {
    const { scale } = this;
    const { context, tile } = this.brush;
    if (
      Math.min(box.x[1], clip.x[1]) < tile.x[0] - scale ||
      Math.max(box.x[0], clip.x[0]) > tile.x[1] + scale
    )
      return;
    const isCut =
      box.x[0] < clip.x[0] || box.x[1] > clip.x[1] || box.y[0] < clip.y[0] || box.y[1] > clip.y[1];
    if (isCut) {
      context.save();
      context.resetTransform();
      context.beginPath();
      context.rect(...this.brush.rectOf(clip));
      context.clip();
    }
    const { font, rtl } = this;
    const [cos, sin] = [Math.cos(layout.angle) * scale, Math.sin(layout.angle) * scale];
    const middle = (axis: 'x' | 'y') => (box[axis][0] + box[axis][1]) / 2 - tile[axis][0];
    context.setTransform(cos, -sin, sin, cos, middle('x'), middle('y'));
    this.paintLines(layout, middle('y'));
    if (isCut) {
      context.restore();
      Object.assign(this, { font, rtl });
    }
  }

  /** About the origin, which is the text's middle and lies `middle` device pixels down the tile. */
  private paintLines(layout: TextLayout, middle: number): void {
    const { scale } = this;
    const { tile } = this.brush;
    let top = -layout.height / 2;
    for (const line of layout.lines) {
      const baseline = top + line.height * 0.76;
      const inTile = middle + baseline * scale;
      top += line.height;
      const reach = line.height * scale;
      if (!layout.angle && (inTile < -reach || inTile > tile.y[1] - tile.y[0] + reach)) continue;
      const y = layout.angle ? baseline : (Math.round(inTile) - middle) / scale;
      let x = -layout.width / 2 + (layout.width - line.width) * layout.across;
      for (const piece of line.pieces) {
        this.paintPiece(piece, x, y);
        x += piece.width;
      }
    }
  }

  private paintPiece({ text, style, rtl, width }: Piece, x: number, baseline: number): void {
    const { scale } = this;
    const { context } = this.brush;
    const { css, size } = style.font;
    if (css !== this.font) context.font = this.font = css;
    if (rtl !== this.rtl) context.direction = rtl ? 'rtl' : 'ltr';
    this.rtl = rtl;
    context.fillStyle = style.colour;
    context.fillText(text, x, baseline);
    const whole = (length: number) => Math.max(1, Math.round(length * scale)) / scale;
    if (style.underline) context.fillRect(x, baseline + whole(size * 0.09), width, whole(size / 16));
    if (style.strike) context.fillRect(x, baseline - whole(size * 0.3), width, whole(size / 16));
  }
}
