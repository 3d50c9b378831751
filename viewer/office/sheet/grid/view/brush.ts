// Paints into one tile by the sheet's own coordinates. A canvas keeps its transform in single precision, which loses
// whole pixels far down a long sheet: so the tile's corner is taken off here.
import type { Area } from './scene.ts';

export class Brush {
  // The canvas parses each of these anew when it is set.
  private font = '';
  private colour = '';

  constructor(
    readonly context: CanvasRenderingContext2D,
    readonly tile: Area,
  ) {}

  /** Left, top, width and height on the canvas. */
  rectOf({ x, y }: Area): [number, number, number, number] {
    return [x[0] - this.tile.x[0], y[0] - this.tile.y[0], x[1] - x[0], y[1] - y[0]];
  }

  fill(area: Area, colour: string): void {
    this.setColour(colour);
    this.context.fillRect(...this.rectOf(area));
  }

  fillShape(points: [x: number, y: number][], colour: string): void {
    this.setColour(colour);
    this.context.beginPath();
    for (const [x, y] of points) this.context.lineTo(x - this.tile.x[0], y - this.tile.y[0]);
    this.context.fill();
  }

  /** Centred in the area. `size` is the font's. */
  label(text: string, area: Area, font: string, size: number, colour: string): void {
    const [left, top, width, height] = this.rectOf(area);
    if (font !== this.font) this.context.font = this.font = font;
    this.context.textAlign = 'center';
    this.setColour(colour);
    this.context.fillText(text, left + width / 2, Math.round(top + height / 2 + size * 0.35), width);
  }

  private setColour(colour: string): void {
    if (colour !== this.colour) this.context.fillStyle = this.colour = colour;
  }
}
