import { html, nothing, render } from '../../kit/markup.ts';
import { hidList } from '../parts/current.ts';
import { el } from '../shell/elements.ts';
import { icon, t } from '../shell/texts.ts';
import { S } from '../state.ts';
import { measChips } from './measuring.ts';
import { showWhole } from './whole.ts';

/** The standard views that have a button, with their English names. */
const PRESETS = [
  ['front', 'Front'],
  ['side', 'Side'],
  ['top', 'Top'],
  ['iso', 'Iso'],
] as const;

/** The pill at the foot of the stage: standard views, doors, what was hidden, measuring. */
export function paintViews(): void {
  const hidden = hidList().length;
  render(
    html`<div class="tools" role="toolbar" aria-label=${t('Views')}>
    ${PRESETS.map(([name, label]) => html`<button data-view=${name} aria-pressed=${S.viewName === name}>${t(label)}</button>`)}
    ${S.view?.counts.door ? html`<button data-act="doors" aria-label=${t('Doors')} aria-pressed=${S.doors}>${icon('door')}</button>` : nothing}
    ${
      hidden
        ? html`<button data-act="hidden" aria-label=${t('Hidden (%n)', { n: hidden })}
          title=${t('Show the parts you hid and bring them back')}><span class="pair">${icon('eyeoff')}${hidden}</span></button>`
        : nothing
    }
    <button id="measChip" data-act="meas" aria-label=${t('Measure')} title=${t('Dimensions and measuring')}
      aria-haspopup="menu"><span class="pair">${icon('ruler')}<span class="word">${t('Measure')}</span> ▾</span></button>
  </div>`,
    el('views'),
  );
  measChips();
}

/** Flies to a standard view of the panel. */
export function setView(name: string): void {
  S.viewName = name;
  showWhole(name);
  paintViews();
}
