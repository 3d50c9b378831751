// The Properties of several selected elements: aligning them, and what can be done to all at once.
import { html, nothing, type TemplateResult } from '../../../kit/markup.ts';
import type { Translate } from '../../base/texts.ts';
import { LWS } from '../../moves/shape-style.ts';
import { freeIds } from '../commands/elements.ts';
import { lockedSel, selectedItems, selectedShapes } from '../selection.ts';
import type { Editor } from '../state.ts';
import { choice, dashChoices, numberChoices, row, swatches } from './fields.ts';
import { type Action, actionButton, buttons, heading, note } from './rows.ts';

/**
 * What follows the colon is the argument: `runAction` splits 'align:l' and hands 'l' to
 * `alignSel`.
 */
const EDGES: Action[] = [
  ['align:l', 'Left'],
  ['align:c', 'Centre'],
  ['align:r', 'Right'],
  ['align:t', 'Top'],
  ['align:m', 'Middle'],
  ['align:b', 'Bottom'],
];

/**
 * Spreading items out goes through the same `align` action as the edges, with 'h' or 'v' as its
 * argument. The two turns are actions of their own, which take no argument.
 */
const ARRANGEMENTS: Action[] = [
  ['align:h', 'Distribute across'],
  ['align:v', 'Distribute down'],
  ['rot90', 'Rotate 90°'],
  ['rotm90', 'Rotate −90°'],
];

/** The choices show no value, since the shapes may differ. */
function commonStyle(T: Translate) {
  // The choices are painted with '' as the chosen value, so an option with that value has to exist
  // for the dash to show. Picking a width reports 'st:lw', which `changeField` passes to
  // `setStyleOn` as 'lw' for the selected shapes.
  const unchanged = ['', '—'] as const;
  return html`${heading(T('Style'))} ${swatches(T, null, 'properties')}
    ${row(
      choice(T('Line width (mm)'), 'st:lw', '', [unchanged, ...numberChoices(LWS)]),
      choice(T('Line style'), 'st:dash', '', [unchanged, ...dashChoices(T)]),
    )}`;
}

/**
 * A condition that fails leaves `false` in the button list in place of an action. A mixed
 * selection can offer both deleting and hiding: shapes bring the first, and one item that was not
 * added and is not the enclosure is enough for the second.
 */
export function propsMulti(editor: Editor): TemplateResult {
  const { S, T, opts } = editor;
  const hasShapes = selectedShapes(editor).length > 0;
  // "Left" stands on the left in Arabic too, as it does on the drawing.
  return html`<p class="pde-title pde-name">${T('%1 items selected', S.sel.length)}</p>
    ${heading(T('Align'))}
    <div class="pde-btns pde-edges" dir="ltr">${EDGES.map((edge) => actionButton(T, ...edge))}</div>
    ${buttons(T, ARRANGEMENTS)} ${hasShapes ? commonStyle(T) : nothing}
    ${buttons(T, [
      hasShapes && ['delete', 'Delete shapes'],
      selectedItems(editor).some(({ added, role }) => !added && role !== 'enclosure') && [
        'hide',
        'Hide items',
      ],
      freeIds(editor).length > 0 && ['lockall', 'Lock all'],
      lockedSel(editor) > 0 && ['unlockall', 'Unlock all'],
    ])}
    ${opts.datasheets ? note(T('Select one part to see its datasheets')) : nothing}`;
}
