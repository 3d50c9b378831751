// The tool strip over the drawing, shown in markup mode.
import type { IconName } from '../../kit/icons.ts';
import { html, nothing } from '../../kit/markup.ts';
import { ic, t } from '../base/texts.ts';
import { colourRow } from '../marking/colours.ts';
import { bars, S, type Tool } from '../state.ts';

const TOOLS: [tool: Tool, name: string, icon: IconName][] = [
  ['none', 'Select and move', 'hand'],
  ['pin', 'Comment', 'pin'],
  ['box', 'Box', 'box'],
  ['ink', 'Freehand', 'ink'],
  ['text', 'Text', 'text'],
  ['renum', 'Renumber', 'tag'],
  ['eraser', 'Eraser', 'eraser'],
];

/** The tools, the colour and undo. Renumbering needs the group's marks. */
export function tools(renumber: boolean, pick: (color: string) => void) {
  const tip = t('Renumber: tap a terminal or contact number (L1, 13 …) and type its new number');
  return html`<div class="at bottom strip" ?hidden=${!S.markup}>
    <div class="with-pop">
      <div class="tools">
        <button data-do="colour" aria-label=${t('Colour')} aria-haspopup="true" aria-expanded=${bars.colour}>
          <span class="swatch" style="--c:${S.color}"></span>
        </button>
        <button data-do="undo" aria-label=${t('Undo')} ?disabled=${S.busy || S.undo.length === 0}>${ic('undo')}</button>
      </div>
      ${bars.colour ? html`<div class="card pop">${colourRow(S.color, pick)}</div>` : nothing}
    </div>
    <div class="tools wide">${TOOLS.map(([tool, name, icon]) =>
      tool === 'renum' && !renumber
        ? nothing
        : html`<button data-do="tool" data-tool=${tool} aria-label=${t(name)} aria-pressed=${S.tool === tool}
            title=${tool === 'renum' ? tip : nothing}>${ic(icon)}</button>`,
    )}</div>
  </div>`;
}
