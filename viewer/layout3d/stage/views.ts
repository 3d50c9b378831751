// The pill of standard views, and the repaint after a change of what is shown.
import { html, nothing, render } from '../../kit/markup.ts';
import { el } from '../base/elements.ts';
import { hidList } from '../base/parts.ts';
import { icon, t } from '../base/texts.ts';
import { S } from '../state.ts';
import { paintLayers } from './display-sheet.ts';
import { showWhole } from './framing.ts';
import { frameLabels } from './labels.ts';
import { measChips } from './measuring.ts';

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

// The switches that decide what of the model is shown.

/** After any change of what is shown: the model and everything that tells about it follow. */
export function shownChanged(): void {
  S.view?.paint();
  paintViews();
  paintLayers();
  frameLabels();
}
