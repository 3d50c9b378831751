// One dimension line with its label.
import type { Labelled } from './label-places.ts';
import {
  COL,
  guessWidth,
  type Label,
  type OverlayPrimitive,
  type Spot,
  type TextWidth,
} from './primitives.ts';

/**
 * Appends the dimension between two places of the surface, pushed away from the panel's middle `c`. Row 1 lies outside
 * row 0's labels. `chain` marks one of several in a line: it may be shorter. What points at the viewer is left out.
 * Answers the label, which may have to make room for others.
 */
export function dim(
  prims: OverlayPrimitive[],
  a: Spot | null,
  b: Spot | null,
  c: Spot | null,
  row: number,
  label: string,
  k: number,
  textW: TextWidth = guessWidth,
  colour: string = COL.dim,
  chain = false,
): Labelled | null {
  if (!a || !b || !c) return null;
  const length = Math.hypot(b[0] - a[0], b[1] - a[1]);
  if (length < (chain ? 6 : 14) * k) return null;
  const u: Spot = [(b[0] - a[0]) / length, (b[1] - a[1]) / length];
  const inwards = -u[1] * ((a[0] + b[0]) / 2 - c[0]) + u[0] * ((a[1] + b[1]) / 2 - c[1]) < 0;
  const n: Spot = inwards ? [u[1], -u[0]] : [-u[1], u[0]];
  /** So far along the line and so far outwards. */
  const from = ([x, y]: Spot, along: number, out: number): Spot => [
    x + u[0] * along + n[0] * out,
    y + u[1] * along + n[1] * out,
  ];
  const offset = (16 + 46 * row) * k;
  const A = from(a, 0, offset);
  const B = from(b, 0, offset);
  for (const [end, tip] of [
    [a, A],
    [b, B],
  ])
    prims.push({ t: 'line', a: from(end, 0, 3 * k), b: from(tip, 0, 5 * k), c: colour, w: k, o: 0.75 });
  prims.push({ t: 'line', a: A, b: B, c: COL.halo, w: 3.6 * k });
  prims.push({ t: 'line', a: A, b: B, c: colour, w: 1.6 * k });
  if (length > 21 * k)
    for (const [tip, back] of [
      [A, 7 * k],
      [B, -7 * k],
    ] as const)
      prims.push({ t: 'poly', pts: [tip, from(tip, back, 2.6 * k), from(tip, back, -2.6 * k)], c: colour });

  const fs = (chain ? 11 : 12) * k;
  const tw = textW(label, fs);
  const extent = Math.abs(u[0]) * (tw + 8 * k) + Math.abs(u[1]) * (fs + 6 * k);
  // A label wider than its line stands just outside it.
  const [x, y] = from(A, length / 2, extent > 0.92 * length ? 0.9 * fs + 4 * k : 0);
  const text: Label = { t: 'label', x, y, s: label, fs, c: COL.text, bc: colour, tw };
  prims.push(text);
  return { label: text, line: [A, B], outwards: n };
}
