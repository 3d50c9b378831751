// Reading the form. No page refuses a value outside a field's range.
import { byId } from './dom.ts';
import { sliderText } from './widgets.ts';

/** A field's number; NaN when it is empty or cannot be read. */
export function readNumber(id: string): number {
  return Number.parseFloat(byId<HTMLInputElement>(id).value);
}

/** A field's number, or the fallback when it is empty or cannot be read. A typed 0 is 0. */
export function numberOr(id: string, fallback: number): number {
  const value = readNumber(id);
  return Number.isNaN(value) ? fallback : value;
}

/** A field's number, or the fallback when it is empty, cannot be read or is 0. */
export function nonZeroOr(id: string, fallback: number): number {
  return readNumber(id) || fallback;
}

/** The chosen value of a list. */
export function readChoice<T extends string>(id: string): T {
  return byId<HTMLSelectElement>(id).value as T;
}

/** Sets a field as if the form were new: no input handler runs. Sliders also show the value. */
export function setField(id: string, value: string | number): void {
  const field = byId<HTMLInputElement | HTMLSelectElement>(id);
  field.value = String(value);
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
