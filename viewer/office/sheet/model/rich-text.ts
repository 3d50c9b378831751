// Editing text whose pieces have fonts of their own.
import type { GridCell, TextRun } from '../../../codoc/grid.ts';
import { runsOf } from './cells.ts';

/** Longer texts are compared only at their ends. */
const MOST_COMPARED = 1_000_000;

/** For each letter of `b` its place in `a`, or -1: the longest row of letters that both have in this order. */
function commonLetters(a: readonly string[], b: readonly string[]): number[] {
  const places: number[] = Array(b.length).fill(-1);
  let [first, endA, endB] = [0, a.length, b.length];
  while (first < endA && first < endB && a[first] === b[first]) places[first] = first++;
  while (endA > first && endB > first && a[endA - 1] === b[endB - 1]) places[--endB] = --endA;
  const [height, width] = [endA - first, endB - first];
  if (height * width > MOST_COMPARED) return places;
  /** How many are common from these two letters on. */
  const counts = Array.from({ length: height + 1 }, () => new Uint16Array(width + 1));
  for (let i = height - 1; i >= 0; i--)
    for (let j = width - 1; j >= 0; j--)
      counts[i][j] =
        a[first + i] === b[first + j]
          ? counts[i + 1][j + 1] + 1
          : Math.max(counts[i + 1][j], counts[i][j + 1]);
  for (let i = 0, j = 0; i < height && j < width; ) {
    if (a[first + i] === b[first + j]) places[first + j++] = first + i++;
    else if (counts[i + 1][j] >= counts[i][j + 1]) i++;
    else j++;
  }
  return places;
}

/**
 * Where each letter of an edited text belongs among the old one's pieces. New letters belong where they replace some, else
 * to what stands before them. `kept` is the part of the shorter text that both have in common.
 */
export function piecesOf(old: readonly string[], text: string): { pieces: number[]; kept: number } {
  const letters = old.flatMap((piece) => [...piece]);
  const owners = old.flatMap((piece, i) => [...piece].map(() => i));
  const places = commonLetters(letters, [...text]);
  /** For each new letter, the next one that was there before. */
  const next: number[] = [];
  for (let i = places.length - 1; i >= 0; i--)
    next[i] = places[i] >= 0 ? places[i] : (next[i + 1] ?? letters.length);
  let last = -1;
  const pieces = places.map((place, i) => {
    if (place >= 0) last = place;
    return owners[place < 0 && next[i] > last + 1 ? last + 1 : Math.max(last, 0)] ?? 0;
  });
  const common = places.filter((place) => place >= 0).length;
  return { pieces, kept: common / Math.max(1, Math.min(letters.length, places.length)) };
}

/** With less in common the texts have nothing to do with each other. */
export const LEAST_KEPT = 0.5;

/** `next` is the cell with a new text in it. Only those runs of the old one change that the edit touches. */
export function withEditedRuns(cell: GridCell | undefined, next: GridCell | null): GridCell | null {
  const [runs, text] = [runsOf(cell), next?.v];
  if (!runs || typeof text !== 'string') return next;
  const old = runs.map((run) => run.v ?? '');
  const { pieces, kept } = piecesOf(old, text);
  if (kept < LEAST_KEPT) return next;
  const edited = old.map(() => '');
  [...text].forEach((letter, i) => {
    edited[pieces[i]] += letter;
  });
  const s = runs.flatMap((run, i): TextRun[] =>
    edited[i] ? [edited[i] === old[i] ? run : { ...run, v: edited[i] }] : [],
  );
  const { v: _text, ...rest } = next!;
  return { ...rest, ct: { ...cell?.ct, s } };
}
