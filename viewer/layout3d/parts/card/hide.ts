import { el } from '../../shell/elements.ts';
import { markLabels } from '../../stage/tags.ts';
import { S } from '../../state.ts';

/** Closes the part card and ends the selection. False when no card was open. */
export function hideCard(): boolean {
  const open = S.card !== null;
  S.card = null;
  el('card').hidden = true;
  const { view } = S;
  if (!view || view.dead) return open;
  // What stood above the card slides back to the middle.
  if (open && !view.lost) view.setShift(0, true);
  if (view.sel !== null || view.selSet) view.select(null);
  markLabels();
  return open;
}
