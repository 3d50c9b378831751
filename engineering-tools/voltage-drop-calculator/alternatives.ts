// The table of all cable sizes. It follows every typed character, so its cells are made once and only their texts change.
import { byId, setText, write } from '../frame/dom.ts';
import { html } from '../frame/markup.ts';
import { passes, type Result } from './compute.ts';

/**
 * The sixth cell holds a bold element, so the drop in percent is written and coloured inside it.
 */
const EMPTY_ROW = html`<tr><td></td><td></td><td></td><td></td><td></td><td><b></b></td><td></td><td></td></tr>`;

/** Each row with the elements that hold its texts. */
let rows: { row: Element; cells: Element[] }[] | undefined;

/**
 * Takes the inner element where there is one; writing to the sixth cell itself would wipe out its
 * bold element.
 */
function makeRows(count: number) {
  write('alternatives', html`${Array(count).fill(EMPTY_ROW)}`);
  return [...byId('alternatives').children].map((row) => ({
    row,
    cells: [...row.children].map((cell) => cell.firstElementChild ?? cell),
  }));
}

function colour(cell: Element, good: boolean): void {
  const name = good ? 'good' : 'bad';
  // Skips the write when the class already fits, as this runs on every typed character.
  if (cell.className !== name) cell.className = name;
}

export function writeAlternatives(result: Result): void {
  // The row count is fixed by the first call. That holds because compute returns one alternative
  // for every row of the same table.
  rows ??= makeRows(result.alternatives.length);
  for (const [i, { row, cells }] of rows.entries()) {
    const cable = result.alternatives[i];
    // Compares the table row objects themselves, which works because compute passes them on
    // uncopied.
    const chosen = cable.cd === result.cd;
    const pass = passes(cable, result);
    const [size, r, x, capacity, volts, percent, longest, status] = cells;
    row.classList.toggle('chosen', chosen);
    setText(size, `${cable.cd.size} mm²${chosen ? ' ←' : ''}`);
    setText(r, cable.r.toFixed(3));
    setText(x, cable.x.toFixed(3));
    setText(capacity, cable.Iz.toFixed(0));
    setText(volts, cable.VD.toFixed(2));
    setText(percent, `${cable.VDpct.toFixed(2)}%`);
    colour(percent, cable.VDpct <= result.maxVDpct);
    setText(longest, cable.maxLen.toFixed(0));
    setText(status, pass ? '✓ Pass' : '✗ Fail');
    colour(status, pass);
  }
}
