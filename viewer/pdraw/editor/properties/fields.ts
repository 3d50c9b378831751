// The labelled controls of the Properties and of the tool strip's popovers. Each carries a key, by which one change
// handler on their container knows it.
import { html, live, nothing, type TemplateResult } from '../../../kit/markup.ts';
import type { Translate } from '../../base/texts.ts';
import { str } from '../../base/values.ts';
import { PALETTE } from '../../moves/shape-style.ts';

export type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;
export type FieldValue = string | boolean;

/** The key stands in `data-f` in the Properties, `data-sty` in the Style popover and `data-dm` in that of dimensions. */
export type FieldKey = string | { sty?: string; dm?: string };

export type Choices = readonly (readonly [value: string | number, label: string])[];

export interface FieldOptions {
  /** These three only guide the input: whoever writes the value enforces the limits. */
  step?: number;
  min?: number;
  max?: number;
  maxLength?: number;
  disabled?: boolean;
  /** Makes a tick one of a group of which one is chosen. */
  group?: string;
}

type InputKind = 'number' | 'text' | 'color' | 'checkbox' | 'radio';

const keysOf = (key: FieldKey): { f?: string; sty?: string; dm?: string } =>
  typeof key === 'string' ? { f: key } : key;

/** A colour input takes only the form with six digits. */
const longColour = (colour: string) => colour.replace(/^#(.)(.)(.)$/, '#$1$1$2$2$3$3');

/**
 * A tick always shows the state. A typed value is replaced only when the state's value changes, so that a repaint in
 * the middle of the typing leaves it alone; `revert` puts the state's value back.
 */
function input(kind: InputKind, key: FieldKey, value: string | boolean, options: FieldOptions) {
  const { f, sty, dm } = keysOf(key);
  const text = typeof value === 'string' ? value : 'on';
  const step = kind === 'number' ? (options.step ?? 'any') : nothing;
  return html`<input type=${kind} data-f=${f ?? nothing} data-sty=${sty ?? nothing} data-dm=${dm ?? nothing}
    name=${options.group ?? nothing} dir=${kind === 'text' ? 'auto' : 'ltr'} step=${step}
    min=${options.min ?? nothing} max=${options.max ?? nothing} maxlength=${options.maxLength ?? nothing}
    ?disabled=${options.disabled} value=${text} .value=${text} .checked=${live(value === true)}>`;
}

/** A labelled input. */
export function fld(
  label: string,
  key: FieldKey,
  value: string | number,
  kind: 'number' | 'text' | 'color' = 'number',
  options: FieldOptions = {},
): TemplateResult {
  const shown = kind === 'color' ? longColour(str(value)) : str(value);
  return html`<label class="field">${label}${input(kind, key, shown, options)}</label>`;
}

export function tick(label: string, key: FieldKey, on: boolean, options: FieldOptions = {}): TemplateResult {
  return html`<label class="tick">${input(options.group ? 'radio' : 'checkbox', key, on, options)}${label}</label>`;
}

export function optionList(choices: Choices, chosen: string | number): TemplateResult[] {
  return choices.map(
    ([value, label]) =>
      html`<option value=${value} .selected=${live(str(value) === str(chosen))}>${label}</option>`,
  );
}

export function choice(
  label: string,
  key: FieldKey,
  chosen: string | number,
  choices: Choices,
): TemplateResult {
  const { f, sty } = keysOf(key);
  return html`<label class="field">${label}<select data-f=${f ?? nothing} data-sty=${sty ?? nothing}>${optionList(choices, chosen)}</select></label>`;
}

/** The numbers on offer, and last the present one when it is not among them. */
export function numberChoices(offered: readonly number[], present = offered[0]): Choices {
  return [...new Set([...offered, present])].map((value) => [value, str(value)]);
}

export const dashChoices = (T: Translate): Choices =>
  ['solid', 'dashed', 'dotted'].map((dash) => [dash, T(dash)]);

/** Fields side by side. */
export const row = (...fields: unknown[]) => html`<div class="pdr-row">${fields}</div>`;

/** The palette. In the Properties a swatch is the action "st:c:" + colour, in a popover the command "stc:" + colour. */
export function swatches(
  T: Translate,
  marked: string | null,
  place: 'properties' | 'popover',
): TemplateResult {
  const swatch = (colour: string) => {
    const title = `${T('Use this colour')} ${colour}`;
    return html`<button style="--c: ${colour}" title=${title} aria-label=${title} aria-pressed=${colour === marked}
      data-pa=${place === 'properties' ? `st:c:${colour}` : nothing}
      data-ed=${place === 'popover' ? `stc:${colour}` : nothing}></button>`;
  };
  return html`<div class="colours">${PALETTE.map(swatch)}</div>`;
}

export function controlValue(control: Control): FieldValue {
  const isTick = control.type === 'checkbox' || control.type === 'radio';
  return isTick ? (control as HTMLInputElement).checked : control.value;
}

/** After a change: a value that was refused, or brought into range, gives way to the one that was painted last. */
export function revert(control: Control): void {
  if (control instanceof HTMLInputElement) control.value = control.defaultValue;
}

/** The control that has the focus, when it lies in the container. */
export function focusedControl(container?: Element | null): Control | null {
  const focused = document.activeElement;
  return focused?.matches('input, select, textarea') && container?.contains(focused)
    ? (focused as Control)
    : null;
}
