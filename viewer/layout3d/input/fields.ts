// What is typed, chosen and pressed on a keyboard.
import { clamp } from '../../kit/geometry.ts';
import { el } from '../base/elements.ts';
import { cardPart, partKey } from '../base/parts.ts';
import { paintFind } from '../controls/search-box.ts';
import { loadList } from '../loading/export-list.ts';
import { paintCard } from '../parts/card.ts';
import { wfOf } from '../parts/wire-filter.ts';
import { paintLayers } from '../stage/display-sheet.ts';
import { S } from '../state.ts';
import { bindTaps, type TapHandlers } from './taps.ts';

/** Fields by their id, for every letter and every step of a slider. */
const TYPED: Readonly<Record<string, (value: string) => void>> = {
  opacity(value) {
    const percent = Number.parseInt(value, 10);
    S.opacity = Number.isNaN(percent) ? 25 : clamp(percent, 5, 100);
    S.view?.paint();
    paintLayers();
  },
  q: paintFind,
  wq(value) {
    S.wq = value;
    paintCard();
  },
};

function onInput({ target }: Event): void {
  const { id, value } = target as HTMLInputElement;
  if (Object.hasOwn(TYPED, id)) TYPED[id](value);
}

/** A filter of the card's wires. */
function onChange({ target }: Event): void {
  const { dataset, value } = target as HTMLSelectElement;
  const part = cardPart();
  if (!dataset.wf || !part) return;
  wfOf(partKey(part))[dataset.wf as 's' | 'c' | 'ty'] = value;
  paintCard();
}

function bindFields(): void {
  document.addEventListener('input', onInput);
  document.addEventListener('change', onChange);
}

/** Listens to taps on the model, keys and fields, and to the page being shown again. */
export function bindInput(handlers: TapHandlers): void {
  document.addEventListener('keydown', onKey);
  document.addEventListener('visibilitychange', onShown);
  el('stage').addEventListener('contextmenu', (event) => {
    if (event.target === S.canvas) event.preventDefault();
  });
  bindFields();
  bindTaps(el('stage'), handlers);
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
