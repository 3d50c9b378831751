// The colour of marks: the row to choose from, and what a choice in the tool strip does.

import { html } from '../../kit/markup.ts';
import { COLORS } from '../../marks/colours.ts';
import { t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { bars, S } from '../state.ts';
import { changed, replace, snapUndo } from './changes.ts';
import { markById } from './marks.ts';
import { canEditMark } from './state.ts';
import { setTool } from './tools.ts';

/** The row of the six mark colours with one of them chosen. */
export const colourRow = (chosen: string, pick: (color: string) => void, disabled = false) =>
  html`<div class="colours" role="group" aria-label=${t('Colour')}>${COLORS.map(
    (
      color,
    ) => html`<button style="--c:${color}" aria-label="${t('Colour')} ${color}" aria-pressed=${color === chosen}
      ?disabled=${disabled} @click=${() => pick(color)}></button>`,
  )}</div>`;

/** A colour of the tool strip: for the selected mark, and for those to come. */
export function pickColor(color: string): void {
  S.color = color;
  bars.colour = false;
  const mark = markById(S.sel);
  if (mark && !S.busy && mark.color !== color && mark.kind !== 'renumber' && canEditMark(mark)) {
    snapUndo();
    replace({ ...mark, color });
    changed(true);
  } else if (S.markup && (S.tool === 'none' || S.tool === 'eraser')) setTool('pin');
  else emit('countsChanged');
}
