// What a screen gives its picture viewer: boxes, how they are drawn and framed, and what it wants to be told.
import type { Box, Point } from '../../kit/geometry.ts';
import { type nothing, svg, type TemplateResult } from '../../kit/markup.ts';
import type { Inset, Padding, Sizes } from './camera.ts';
import type { DrawHook, GestureRules } from './gestures.ts';
import type { PictureLabel } from './stage.ts';

/** A box on a picture, in 1/10000 of its width and height from the top-left. `k` is its kind, and its style class. */
export interface PictureBox {
  x: number;
  y: number;
  w: number;
  h: number;
  k: string;
}

export interface ViewerRules<Mark extends PictureBox> extends GestureRules {
  /** The id of the lowest vector layer. */
  underId: string;
  /** The second tap of a double tap is less than so many px from the first. */
  doubleTapNear: number;
  /** Around a box, by its smaller side; around the framed boxes, by their larger side. */
  boxPad: Padding;
  framePad: Padding;
  /** Selects what else floats over the picture and must not hide what is framed. */
  covers?: string;
  /** How a mark is drawn, given its box in picture px and its padding. `paddedBox` makes the usual shape. */
  shape(mark: Mark, box: Box, pad: number): TemplateResult | typeof nothing;
  label(mark: Mark, box: Box, pad: number): PictureLabel | null;
  /** The marks to frame, and those to frame instead when they lie too far apart to be read together. */
  framing(marks: readonly Mark[], sizes: Sizes, end?: string): [all: readonly Mark[], few: readonly Mark[]];
}

/** What a screen sets on its viewer, at any time. */
export interface ViewerHooks {
  /** Set while marking: one finger draws. */
  draw: DrawHook | null;
  inset?: () => Inset;
  /** Offered every quick tap first, with its point in the pane; true takes it. */
  pick?: (point: Point, pointerType: string) => boolean;
  /** A tap that picked nothing and that no second one followed. */
  onTap?: (point: Point) => void;
  /** The user has panned or pinched. */
  onWork?: () => void;
}

/** A box of 1/10000 in the px of a picture of W × H. */
export function inPixels({ x, y, w, h }: Omit<PictureBox, 'k'>, W: number, H: number): Box {
  return [(x * W) / 10000, (y * H) / 10000, ((x + w) * W) / 10000, ((y + h) * H) / 10000];
}

/** A rounded rectangle around a box. */
export function paddedBox(
  [x1, y1, x2, y2]: Box,
  pad: number,
  look: string,
  radius = 0.8 * pad,
): TemplateResult {
  const [width, height] = [x2 - x1, y2 - y1].map((side) => Math.max(0, side + 2 * pad).toFixed(1));
  return svg`<rect class=${look} x=${(x1 - pad).toFixed(1)} y=${(y1 - pad).toFixed(1)} width=${width} height=${height} rx=${radius.toFixed(1)}/>`;
}
