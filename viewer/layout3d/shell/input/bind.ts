import { loadList } from '../../exports/load.ts';
import { S } from '../../state.ts';
import { el } from '../elements.ts';
import { bindFields } from './fields.ts';
import { bindTaps, type TapHands } from './taps.ts';

/** Listens to taps on the model, keys and fields, and to the page being shown again. */
export function bindInput(hands: TapHands): void {
  document.addEventListener('keydown', onKey);
  document.addEventListener('visibilitychange', onShown);
  el('stage').addEventListener('contextmenu', (event) => {
    if (event.target === S.canvas) event.preventDefault();
  });
  bindFields();
  bindTaps(el('stage'), hands);
}

function onKey(event: KeyboardEvent): void {
  if (event.key === 'Escape') window.__varoBack?.();
  // Enter in the search box takes the first part found.
  if (event.key === 'Enter' && (event.target as Element).id === 'q') {
    event.preventDefault();
    el('find').querySelector<HTMLElement>('[data-obj]')?.click();
  }
}

function onShown(): void {
  if (document.hidden) return;
  if (S.pollDue) {
    S.pollDue = false;
    void loadList(true);
  }
  S.view?.render();
}
