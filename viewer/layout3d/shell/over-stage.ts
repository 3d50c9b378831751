// The search box and the sheet that lie over the stage. Whoever opens them paints them; anybody may close them.
import { nothing, render } from '../../kit/markup.ts';
import { emit } from '../events.ts';
import { S } from '../state.ts';
import { el } from './elements.ts';

/** Closes the sheet over the stage, whatever it shows. False when none was open. */
export function closeLayers(): boolean {
  const sheet = el('layers');
  if (sheet.hidden) return false;
  sheet.hidden = true;
  S.sheet = '';
  emit('sheetClosed');
  return true;
}

/** Closes the search box and drops what was typed; the keyboard goes with it. False when it was not open. */
export function closeFind(): boolean {
  const box = el('find');
  if (box.hidden) return false;
  if (box.contains(document.activeElement)) (document.activeElement as HTMLElement).blur();
  box.hidden = true;
  render(nothing, box);
  return true;
}
