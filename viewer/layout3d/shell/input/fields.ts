// What is typed and chosen on the page.
import { clamp } from '../../../kit/geometry.ts';
import { paintCard } from '../../parts/card/paint.ts';
import { cardPart, partKey } from '../../parts/current.ts';
import { wfOf } from '../../parts/wires/list.ts';
import { paintFind } from '../../stage/find.ts';
import { paintLayers } from '../../stage/sheet.ts';
import { S } from '../../state.ts';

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

export function bindFields(): void {
  document.addEventListener('input', onInput);
  document.addEventListener('change', onChange);
}
