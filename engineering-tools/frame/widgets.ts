// The inputs of a form as markup. Handlers are written as calls of the page's published functions: 'autoCalc()'.
import type { Limits } from './limits.ts';
import { html, type Markup, type Piece } from './markup.ts';

interface Row {
  id: string;
  label?: string | Markup;
  /** Small text after the label, such as "(leave blank = auto)". */
  hint?: string;
  /** The row starts hidden; `show('{id}Row', true)` brings it. */
  hidden?: boolean;
}

function row({ id, label, hint, hidden }: Row, control: Markup, labelled = true): Markup {
  const text = html`<span class="label-text">${label}</span>${hint && html` <span class="hint">${hint}</span>`}`;
  const title = labelled
    ? html`<label for="${id}">${text}</label>`
    : html`<span class="label" id="${id}Label">${text}</span>`;
  return html`<div class="field" id="${id}Row"${hidden && html` hidden`}>${label && title}${control}</div>`;
}

/** An attribute, left out when it has no value. */
const attribute = (name: string, value: string | number | undefined) =>
  value !== undefined && html` ${name}="${value}"`;

export interface NumberField extends Row {
  /** Grey tag at the field's end; its element is `{id}Unit` unless it has an id of its own. */
  unit?: string;
  unitId?: string;
  value?: number;
  min?: number;
  max?: number;
  step?: number;
  /** What a calculation accepts; without them anything that is neither negative nor huge. */
  limits?: Limits;
  placeholder?: string;
  onInput?: string;
}

/** A number entry. Its `min`, `max` and `step` only guide the browser's spinner. */
export function numberField(field: NumberField): Markup {
  const { id, unit, unitId = `${id}Unit`, value, min, max, step, limits, placeholder, onInput } = field;
  const attributes = [
    attribute('value', value),
    attribute('min', min),
    attribute('max', max),
    attribute('step', step),
    attribute('data-limits', limits && JSON.stringify(limits)),
    attribute('placeholder', placeholder),
    attribute('oninput', onInput),
  ];
  return row(
    field,
    html`<div class="input-group"><input type="number" id="${id}"${attributes}>${
      unit !== undefined && html`<span class="unit" id="${unitId}">${unit}</span>`
    }</div>`,
  );
}

export type Option = readonly [value: string | number, text: string];

/** The options of a drop-down list; a page may write them anew into the list. */
export function optionList(options: readonly Option[], selected: string | number = options[0][0]): Piece {
  return options.map(
    ([value, text]) =>
      html`<option dir="auto" value="${value}"${value === selected && html` selected`}>${text}</option>`,
  );
}

export interface SelectField extends Row {
  options: readonly Option[] | Markup;
  selected?: string | number;
  unit?: string;
  onChange?: string;
}

/** A drop-down list. Grouped options come as markup. */
export function selectField(field: SelectField): Markup {
  const { id, options, selected, unit, onChange } = field;
  const list = 'text' in options ? options : optionList(options, selected);
  return row(
    field,
    html`<div class="input-group"><select id="${id}"${attribute('onchange', onChange)}>${list}</select>${
      unit !== undefined && html`<span class="unit" id="${id}Unit">${unit}</span>`
    }</div>`,
  );
}

type Argument = string | number | boolean;
/** What a button stands for, its text, and the arguments of its call when they are more than the value. */
export type Choice = readonly [value: Argument, text: string, args?: readonly Argument[]];

/** Buttons of which exactly one is chosen. A click calls `call(value)`; the page marks it with `markChoice`. */
export function choiceButtons(
  call: string,
  choices: readonly Choice[],
  active: Argument = choices[0][0],
  idPrefix?: string,
): Markup {
  return html`${choices.map(([value, text, args = [value]]) => {
    const chosen = value === active;
    const click = `${call}(${args.map((arg) => JSON.stringify(arg)).join(', ')})`;
    return html`<button type="button" class="radio-btn${chosen && ' active'}"${idPrefix && html` id="${idPrefix}${String(value)}"`} data-value="${String(value)}" aria-pressed="${String(chosen)}" onclick="${click}">${text}</button>`;
  })}`;
}

export interface ChoiceField extends Row {
  /** Name of the page's setter. */
  call: string;
  choices: readonly Choice[];
  active?: Argument;
  /** Gives every button an id: this and its value. */
  idPrefix?: string;
}

/** A group of buttons of which exactly one is chosen. */
export function choiceField(field: ChoiceField): Markup {
  const buttons = choiceButtons(field.call, field.choices, field.active, field.idPrefix);
  return row(
    field,
    html`<div class="radio-group" id="${field.id}" role="group"${field.label && html` aria-labelledby="${field.id}Label"`}>${buttons}</div>`,
    false,
  );
}

/** Three phases or one; a click calls the page's `setPhase`. */
export const phaseField = (id = 'phase', idPrefix?: string): Markup =>
  choiceField({
    id,
    label: 'Phase',
    call: 'setPhase',
    choices: [
      [3, '3-Phase'],
      [1, '1-Phase'],
    ],
    idPrefix,
  });

/** How a slider's value is written beside it: times `times`, with `decimals` (none: shortest form), then `suffix`. */
export interface SliderText {
  times?: number;
  decimals?: number;
  suffix?: string;
}

export function sliderText(value: number, { times = 1, decimals, suffix = '' }: SliderText): string {
  return (decimals === undefined ? String(value * times) : (value * times).toFixed(decimals)) + suffix;
}

export interface SliderField extends Row {
  value: number;
  min: number;
  max: number;
  step: number;
  shown?: SliderText;
  onInput?: string;
}

/** A slider with its value beside it, in `{id}Val`. The value follows the slider by itself. */
export function sliderField(field: SliderField): Markup {
  const { id, value, min, max, step, shown = {}, onInput } = field;
  return row(
    field,
    html`<div class="slider-row"><input type="range" id="${id}" min="${min}" max="${max}" step="${step}" value="${value}" data-shown="${JSON.stringify(shown)}"${attribute('oninput', onInput)}><output class="slider-val" id="${id}Val" for="${id}">${sliderText(value, shown)}</output></div>`,
  );
}

/** An on/off switch with its label beside it. A click calls `call()`; the page moves it with `turn`. */
export function toggleField({ id, label, call }: { id: string; label: string; call: string }): Markup {
  return html`<div class="field toggle-row" id="${id}Row"><span class="label" id="${id}Label">${label}</span><button type="button" class="toggle" id="${id}" role="switch" aria-checked="false" aria-labelledby="${id}Label" onclick="${call}()"></button></div>`;
}

/** A titled part of the form. With an id it can be hidden as a whole. */
export function section(title: string, rows: Piece, id?: string, hidden = false): Markup {
  return html`<section class="input-section"${attribute('id', id)}${hidden && html` hidden`}><h3>${title}</h3>${rows}</section>`;
}
