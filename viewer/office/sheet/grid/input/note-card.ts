// The card that shows a cell's note while the cell is selected or the mouse is over it.
import { clamp } from '../../../../kit/geometry.ts';
import { cellAt } from '../../model/cells.ts';
import { extentAt } from '../../model/merges.ts';
import type { Spot } from '../../model/navigation.ts';
import type { Grid } from '../state.ts';
import { isOneCell } from './next-selection.ts';

const GAP_PX = 10;

/** Answers the function that shows a cell's note, or hides the card for a cell without one and for null. */
export function connectNoteCard(grid: Grid): (spot: Spot | null) => void {
  const { view, book, events } = grid;
  const card = Object.assign(document.createElement('div'), {
    className: 'note-card',
    dir: 'auto',
    hidden: true,
  });
  // The spot whose note is on the card. It is kept while the cell is scrolled out of sight, so
  // that scrolling back shows the card again.
  let shown: Spot | null = null;
  card.setAttribute('role', 'note');
  view.element.append(card);

  function show(spot: Spot | null): void {
    // Any cell of a merge answers with the note of its first cell; while typing there is no card.
    const range = spot && !grid.typing && extentAt(book.active, spot.r, spot.c);
    const note = range && cellAt(book.active, range.row[0], range.column[0])?.ps?.value;
    shown = note ? spot : null;
    card.hidden = !note;
    if (!note) return;
    const [cell, room] = [view.clientBoxOf(range), view.element.getBoundingClientRect()];
    const [above, below] = [cell.top - room.top, room.bottom - cell.top - cell.height];
    card.hidden =
      above < 0 || below + cell.height < 0 || cell.left > room.right || cell.left + cell.width < room.left;
    if (card.textContent !== note) card.textContent = note;
    // Set before the height is read below, since it limits offsetHeight. The card must also be
    // unhidden by then, as a hidden one measures 0.
    card.style.maxHeight = `${Math.max(above, below, 80) - 2 * GAP_PX}px`;
    // Below is preferred if the card fits: with 300 px above and 100 below, a card of 60 goes
    // below (100 > 80), one of 90 above.
    const isBelow = below >= above || below > card.offsetHeight + 2 * GAP_PX;
    const top = isBelow ? above + cell.height + GAP_PX : above - GAP_PX - card.offsetHeight;
    card.style.top = `${clamp(top, 0, room.height - card.offsetHeight)}px`;
    card.style.left = `${clamp(cell.left - room.left, 4, room.width - card.offsetWidth - 4)}px`;
  }

  // Selecting a block hides the card, while one merge counts as one cell.
  events.on('selected', () => show(isOneCell(book.active, grid.selection) ? grid.selection.active : null));
  for (const event of ['typed', 'menuAsked'] as const) events.on(event, () => show(null));
  // Reads the note again, as the change may have edited or removed it.
  events.on('changed', () => show(shown));
  for (const event of ['scrolled', 'laidOut'] as const) view.events.on(event, () => shown && show(shown));
  card.addEventListener('click', () => show(null));
  return show;
}
