import { loadList } from '../../exports/load.ts';
import { S } from '../../state.ts';
import { el } from '../elements.ts';
import { onClick } from './clicks.ts';
import { bindTaps } from './taps.ts';

/** Listens to everything the user can do on the page. */
export function bindInput(): void {
  document.addEventListener('click', onClick);
  document.addEventListener('keydown', ({ key }) => {
    if (key === 'Escape') window.__varoBack?.();
  });
  document.addEventListener('visibilitychange', onShown);
  el('stage').addEventListener('contextmenu', (event) => {
    if (event.target === S.canvas) event.preventDefault();
  });
  bindTaps(el('stage'));
}

function onShown(): void {
  if (document.hidden) return;
  if (S.pollDue) {
    S.pollDue = false;
    void loadList(true);
  }
  S.view?.render();
}
