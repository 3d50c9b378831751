// The block editor's buttons and fields. A button names its command in `data-pb`, and a field names what it changes in
// `data-field`, as "owner.name".
import { html, live, nothing } from '../../kit/markup.ts';
import { type IconName, smallIcon } from '../base/icons.ts';
import { type Translate, tip } from '../base/texts.ts';
import { str } from '../base/values.ts';

export const NO_RIGHT = 'You do not have permission to edit the drawing symbols and rules.';

export interface Button {
  command: string;
  label: string;
  what: string;
  /** Why it is greyed. */
  why?: string | null;
  look?: string;
  icon?: IconName;
}

export function button(T: Translate, { command, label, what, why, look = 'plain', icon }: Button) {
  return html`<button class="key ${look}" data-pb=${command} title=${tip(T, what, why)} ?disabled=${Boolean(why)}>
    ${icon ? smallIcon(icon) : nothing}${T(label)}
  </button>`;
}

/** Values with their labels, in the language. */
export const translated = (T: Translate, labels: Record<string, string>) =>
  Object.entries(labels).map(([value, label]): Option => [value, T(label)]);

export type Option = [value: string, label: string];

/** A stored value that is not on offer shows as it is. */
export function choice(field: string, options: Option[], chosen: string, label?: string) {
  const all: Option[] = options.some(([value]) => value === chosen)
    ? options
    : [...options, [chosen, chosen]];
  return html`<select data-field=${field} aria-label=${label ?? nothing}>
    ${all.map(([value, text]) => html`<option value=${value} .selected=${live(value === chosen)}>${text}</option>`)}
  </select>`;
}

export function textInput(field: string, value: unknown, dir: string, placeholder?: string) {
  return html`<input data-field=${field} dir=${dir} placeholder=${placeholder ?? nothing} .value=${live(str(value))}
    autocapitalize="off" autocomplete="off" autocorrect="off" spellcheck="false">`;
}

export function numberInput(field: string, value: unknown, step: number, min?: number, label?: string) {
  // The decimal keypad has no minus sign.
  return html`<input type="number" data-field=${field} dir="ltr" step=${step} min=${min ?? nothing}
    inputmode=${min ? 'decimal' : nothing} aria-label=${label ?? nothing} .value=${live(str(value))}>`;
}

export const labelled = (label: string, control: unknown, look = '') =>
  html`<label class="field ${look}">${label}${control}</label>`;

export const tick = (field: string, label: string, on: unknown) =>
  html`<label class="tick"><input type="checkbox" data-field=${field} .checked=${live(Boolean(on))}>${label}</label>`;

export const row = (...fields: unknown[]) => html`<div class="pdr-row">${fields}</div>`;
