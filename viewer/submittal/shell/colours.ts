import { html } from '../../kit/markup.ts';
import { COLORS } from '../../marks/colours.ts';
import { t } from './texts.ts';

/** The row of the six mark colours with one of them chosen. */
export const colourRow = (chosen: string, pick: (color: string) => void, disabled = false) =>
  html`<div class="colours" role="group" aria-label=${t('Colour')}>${COLORS.map(
    (
      color,
    ) => html`<button style="--c:${color}" aria-label="${t('Colour')} ${color}" aria-pressed=${color === chosen}
      ?disabled=${disabled} @click=${() => pick(color)}></button>`,
  )}</div>`;
