// The makers that every layout builds with.
import type { Bounds, LayoutNote, Placement } from '../base/layout.ts';
import type { PanelPart } from '../base/model.ts';
import { r2 } from '../base/values.ts';

/** A movable, upright device placement with its box rounded; `fields` are laid over that. */
export function mkPl(
  pid: string,
  sym: string,
  x: number,
  y: number,
  w: number,
  h: number,
  fields?: Partial<Placement>,
): Placement {
  const box = { x: r2(x), y: r2(y), w: r2(w), h: r2(h) };
  return { pid, sym, ...box, rot: 0, mx: 0, attrs: {}, layer: 'dev', movable: true, ...fields };
}

/** A box with room for its dimensions on the left and below. */
export function viewBounds(width: number, height: number): Bounds {
  return { x0: -80, y0: -70, x1: width + 50, y1: height + 80 };
}

/** Direction marks for Arabic notes: the first keeps sizes in their order, the second parts a number from a Latin word. */
export const LRM = '\u200e';
export const RLM = '\u200f';

export function note(code: string, en: string, ar: string): LayoutNote {
  return { code, en, ar };
}

/** Compares parts by their place in the offer. */
export function bySeq(a: PanelPart, b: PanelPart): number {
  return a.order - b.order || a.unit - b.unit;
}

/** Compares parts by falling current, then by their place in the offer. */
export function byCurrent(a: PanelPart, b: PanelPart): number {
  return b.current - a.current || bySeq(a, b);
}

/** A sorted copy: multi-pole parts before single-pole ones, each by falling current. */
export function sortFeeders(parts: readonly PanelPart[]): PanelPart[] {
  return [...parts].sort((a, b) => Number(b.poles > 1) - Number(a.poles > 1) || byCurrent(a, b));
}
