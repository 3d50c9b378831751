// What the measuring overlay is made of, before it becomes SVG or is painted on a picture.

/** A place on the surface, pixels. */
export type Spot = readonly [x: number, y: number];

export type OverlayPrimitive =
  | { t: 'line'; a: Spot; b: Spot; c: string; w: number; o?: number }
  | { t: 'poly'; pts: readonly Spot[]; c: string }
  /** A filled circle with a white rim; with `ring` a white one with a coloured rim. */
  | { t: 'dot'; x: number; y: number; r: number; c: string; ring?: true }
  | Label;

/** One or two lines of text in a frame around (x, y). */
export interface Label {
  t: 'label';
  x: number;
  y: number;
  s: string;
  s2?: string;
  /** Font size, and the colours of text and frame. */
  fs: number;
  c: string;
  bc: string;
  /** The room for the text. */
  tw: number;
}

/** Dimensions of the panel are blue, the user's own measures orange. */
export const COL = {
  dim: '#0b5cad',
  man: '#d9480f',
  /** Under lines, so that they can be read on any ground. */
  halo: 'rgba(255,255,255,0.88)',
  text: '#0b2843',
  manText: '#7a2604',
  bg: 'rgba(255,255,255,0.92)',
} as const;

export const FONT = "'Segoe UI', system-ui, Arial, sans-serif";

/** The width of a text in pixels at a font size, in bold letters. */
export type TextWidth = (text: string, size: number) => number;

/** Good enough where nothing can measure texts. */
export const guessWidth: TextWidth = (text, size) => 0.6 * size * text.length;

/** Metres as whole millimetres. */
export const mm = (metres: unknown): number => Math.round(Number(metres) * 1000) || 0;

/** How a label's box and lines lie; `grow` is the scale of its margins. */
export function labelBox({ x, y, fs, tw, s2 }: Label, grow: number) {
  const width = tw + 10 * grow;
  const height = s2 === undefined ? fs + 7 * grow : 2.35 * fs;
  const top = y - height / 2;
  return {
    left: x - width / 2,
    top,
    width,
    height,
    radius: 4 * grow,
    /** Baselines of the first and the second line. */
    first: s2 === undefined ? y + 0.36 * fs : top + 1.05 * fs,
    second: top + height - 0.4 * fs,
    smaller: 0.82 * fs,
  };
}
