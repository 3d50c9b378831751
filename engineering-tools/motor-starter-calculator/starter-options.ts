import { numberOr, readNumber } from '../frame/fields.ts';
import { html, type Markup } from '../frame/markup.ts';
import { choiceField, numberField, sliderField } from '../frame/widgets.ts';
import type { Starter } from './compute.ts';
import type { StarterType } from './tables.ts';

const TIMES_FLC = '(× FLC)';

const directStart = (id: string, label: string, hint?: string) =>
  sliderField({
    id,
    label,
    hint,
    min: 4,
    max: 10,
    step: 0.5,
    value: 7,
    shown: { decimals: 1, suffix: '× FLC' },
  });

const note = (text: Markup) => html`<div class="alert alert-info"><span>${text}</span></div>`;

/** The settings of a starter type, with their defaults. */
export const starterOptions: Record<StarterType, () => Markup> = {
  DOL: () => directStart('dolFactor', 'Starting Current Multiplier', TIMES_FLC),
  YD: () =>
    html`${directStart('ydDolFactor', 'DOL Starting Current Multiplier')}${note(
      html`Y-Δ reduces starting current & torque to <b>1/3</b> of DOL values. Timer-based transition from Star to Delta.`,
    )}`,
  SS: () =>
    html`${sliderField({
      id: 'ssLimit',
      label: 'Current Limit Setting',
      hint: TIMES_FLC,
      min: 1.5,
      max: 5,
      step: 0.1,
      value: 3,
      shown: { decimals: 1, suffix: '× FLC' },
    })}${numberField({ id: 'ssRamp', label: 'Ramp-Up Time', limits: { least: 2, most: 60, nonZero: true }, unit: 'sec', value: 10, min: 2, max: 60 })}`,
  VFD: () =>
    html`${numberField({ id: 'vfdAccel', label: 'Acceleration Time', limits: { least: 1, most: 120, nonZero: true }, unit: 'sec', value: 10, min: 1, max: 120 })}${sliderField(
      {
        id: 'vfdFactor',
        label: 'VFD Overload Factor',
        hint: TIMES_FLC,
        min: 1,
        max: 1.5,
        step: 0.05,
        value: 1.1,
        shown: { decimals: 2, suffix: '× FLC' },
      },
    )}${note(
      html`VFD provides smooth torque from zero speed. Input current ≈ output current. Size input fuse for VFD rated current.`,
    )}`,
  AT: () =>
    html`${choiceField({
      id: 'tap',
      label: 'Transformer Tap',
      call: 'setTap',
      choices: [50, 65, 80].map((tap) => [tap, `${tap}%`] as const),
      active: 65,
      idPrefix: 'tap',
    })}${directStart('atDolFactor', 'DOL Starting Current Multiplier')}${note(
      html`Line current = tap² × DOL start current. Motor sees tap × DOL start current.`,
    )}`,
};

/** The auto-transformer's tap in %. */
export function getSelectedTap(): number {
  return Number(document.querySelector<HTMLElement>('#tap .active')?.dataset.value ?? 65);
}

/** The starter as it is set in the form. */
export function readStarter(type: StarterType): Starter {
  switch (type) {
    case 'DOL':
      return { type, factor: readNumber('dolFactor') };
    case 'YD':
      return { type, dolFactor: readNumber('ydDolFactor') };
    case 'SS':
      return { type, limit: readNumber('ssLimit'), ramp: numberOr('ssRamp', 10) };
    case 'VFD':
      return { type, factor: readNumber('vfdFactor'), accel: numberOr('vfdAccel', 10) };
    case 'AT':
      return { type, tap: getSelectedTap(), dolFactor: readNumber('atDolFactor') };
  }
}
