// Rows of terminals, as in a strip or a card: their numbers go on beside or below each other, and begin anew with the next
// device.
import { apart, type Word } from './page-words.ts';

/** In points: the most from one terminal of a row to the next. */
const STEP = 45;

const byNumber = new Intl.Collator('en', { numeric: true });

/** The row of a terminal among the page's, in one direction. */
function rowOf(terminal: Word, all: readonly Word[], along: 'x' | 'y', across: 'x' | 'y'): Word[] {
  const line = all
    .filter(({ centre }) => Math.abs(centre[across] - terminal.centre[across]) < terminal.half[across])
    .sort((a, b) => a.centre[along] - b.centre[along]);
  const goesOn = (i: number) =>
    i > 0 &&
    i < line.length &&
    byNumber.compare(line[i - 1].text, line[i].text) < 0 &&
    line[i].centre[along] - line[i - 1].centre[along] < STEP;
  const at = line.indexOf(terminal);
  if (at < 0) return [];
  let [first, last] = [at, at];
  while (goesOn(first)) first--;
  while (goesOn(last + 1)) last++;
  return line.slice(first, last + 1);
}

/** How far a tag is from the nearest terminal in the row of this one. */
export const toRow = (tag: Word, terminal: Word, all: readonly Word[]): number =>
  Math.min(
    ...[terminal, ...rowOf(terminal, all, 'x', 'y'), ...rowOf(terminal, all, 'y', 'x')].map((word) =>
      apart(tag, word),
    ),
  );
