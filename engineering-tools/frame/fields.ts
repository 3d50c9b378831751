// Reading and setting the fields of the form.
import { byId } from './dom.ts';
import './typed-numbers.ts';
import { sliderText } from './widgets.ts';

/** A field's number; NaN when it is empty or cannot be read. */
export function readNumber(id: string): number {
  return Number.parseFloat(byId<HTMLInputElement>(id).value);
}

/** Whether a part of the form belongs to the present choices. */
export const isInUse = (part: Element): boolean => part.closest('[hidden]') === null;

const holderOf = (field: Element) => field.closest<HTMLElement>('.field, td')!;

/** Answers the value that a calculation takes for a field. Where that is not what was typed, the field says so. */
export function take(id: string, value: number): number {
  const { dataset } = holderOf(byId(id));
  if (value === (readNumber(id) || 0)) delete dataset.used;
  else dataset.used = String(value);
  return value;
}

/** What the last calculation took for a field. */
export const usedText = (field: HTMLInputElement): string => holderOf(field).dataset.used ?? field.value;

/** A field's number, or the fallback when it is empty or cannot be read. A typed 0 is 0. */
export function numberOr(id: string, fallback: number): number {
  const value = readNumber(id);
  return take(id, Number.isNaN(value) ? fallback : value);
}

/** A field's number, or the fallback when it is empty, cannot be read or is 0. */
export function nonZeroOr(id: string, fallback: number): number {
  return take(id, readNumber(id) || fallback);
}

/** Takes from a field what a calculation said about its last value. */
function clearRemarks(field: Element): void {
  field.removeAttribute('aria-invalid');
  field.closest('[data-used]')?.removeAttribute('data-used');
}

/** The chosen value of a list. */
export function readChoice<T extends string>(id: string): T {
  return byId<HTMLSelectElement>(id).value as T;
}

/** Sets a field as if the form were new: no input handler runs. Sliders also show the value. */
export function setField(id: string, value: string | number): void {
  const field = byId<HTMLInputElement | HTMLSelectElement>(id);
  field.value = String(value);
  clearRemarks(field);
  if (field instanceof HTMLInputElement && field.type === 'range') showSliderValue(field);
}

/** Writes a slider's value beside it, in the slider's own form. */
export function showSliderValue(slider: HTMLInputElement): void {
  byId(`${slider.id}Val`).textContent = sliderText(
    Number(slider.value),
    JSON.parse(slider.dataset.shown ?? '{}'),
  );
}

// Every slider shows its value while it moves.
document.addEventListener('input', ({ target }) => {
  if (target instanceof HTMLInputElement && target.type === 'range') showSliderValue(target);
});

// Capturing: before the field's own handler, which may calculate.
document.addEventListener('input', ({ target }) => clearRemarks(target as Element), true);

// A page that comes back whole still has its choices and results, but Safari then resets the fields of a form that it must
// not fill in. It resets them to these values.
addEventListener('pagehide', () => {
  for (const field of document.querySelectorAll('input')) field.defaultValue = field.value;
  for (const option of document.querySelectorAll('option')) option.defaultSelected = option.selected;
});
