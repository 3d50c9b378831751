/*
 * Builds the input fields of a single cable run.
 */
import { html, type Markup } from '../frame/markup.ts';
import { choiceField, numberField, selectField } from '../frame/widgets.ts';
import { CABLE_TBL } from './tables.ts';

/** The box of one cable run, numbered from 1. */
export function cableRun(run: number, length: number): Markup {
  // The run number ends each id and is the first argument of setCMat, so one handler can serve
  // several runs. Sizes come from CABLE_TBL, where the calculation looks them up again.
  return html`<div class="cable-run" id="run${run}"><h4>Cable Run ${run}</h4><div class="field-pair">${[
    numberField({ id: `length${run}`, label: 'Length', unit: 'm', value: length, min: 0 }),
    selectField({
      id: `size${run}`,
      label: 'Size',
      options: CABLE_TBL.map(({ size }) => [size, `${size} mm²`]),
      selected: 50,
    }),
  ]}</div>${choiceField({
    id: `material${run}`,
    call: 'setCMat',
    choices: [
      ['Cu', 'Cu', [run, 'Cu']],
      ['Al', 'Al', [run, 'Al']],
    ],
  })}</div>`;
}
