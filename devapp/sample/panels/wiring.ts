import type { Cable, Place, SymbolKind, Wire, WireColour, WiringSheet } from '../description.ts';

/** Short words for wiring pages, so that a page reads like its circuits. */

/** A symbol with its terminals as one text: "13 14", or "L N | + -" for a box. */
export const put = (
  x: number,
  y: number,
  tag: string,
  as: SymbolKind,
  pins: string,
  more: Partial<Place> = {},
): Place => ({
  tag,
  as,
  pins: pins.split(' '),
  x,
  y,
  ...more,
});

/** Terminals of one strip in a row: from the left, one every `step` millimetres. */
export const strip = (x: number, y: number, tag: string, pins: string, step: number): Place[] =>
  pins.split(' ').map((pin, i) => put(x + i * step, y, tag, 'terminal', pin));

type Kind = readonly [colour: WireColour, size: number];
export type Line = Omit<Wire, 'k'>;

/** Wires of one kind, written "number from to", one a line; "-" for a wire without a number. */
export const wires = ([colour, size]: Kind, text: string, more: Partial<Wire> = {}): Line[] =>
  text
    .trim()
    .split('\n')
    .map((row) => {
      const [n, from, to, lane] = row.trim().split(/\s+/) as [string, string, string, string?];
      return {
        n: n === '-' ? '' : n,
        colour,
        size,
        from,
        to,
        ...(lane ? { lane: Number(lane) } : {}),
        ...more,
      };
    });

/** Who wired a page, and how many of its wires. */
export type Progress = readonly [count: number, by: string, at: string];

export function sheet(
  loc: string,
  [title, titleAr]: readonly [string, string],
  page: {
    places: Place[];
    wires: Line[];
    cables?: Cable[];
    captions?: Record<number, string>;
    turned?: boolean;
    rotate?: 90;
    done?: Progress;
  },
): WiringSheet {
  const [count, by, at] = page.done ?? [0, '', ''];
  return {
    title,
    titleAr,
    places: page.places,
    wires: page.wires.map((wire, i) => ({
      k: `${loc}${wire.from}${wire.to}`.replace(/:/g, '.'),
      ...wire,
      ...(i < count ? { done: { by, at: later(at, i) } } : {}),
    })),
    cables: page.cables ?? [],
    captions: Object.entries(page.captions ?? {}).map(([x, text]) => ({ x: Number(x), text })),
    ...(page.turned ? { turned: true } : {}),
    ...(page.rotate ? { rotate: page.rotate } : {}),
  };
}

/** A few minutes lie between one wire and the next. */
const later = (at: string, wires: number) =>
  new Date(Date.parse(`${at}Z`) + wires * 7 * 60_000).toISOString().slice(0, 19);
