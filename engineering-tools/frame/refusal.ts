// Checks the form before a calculation. A value that cannot be gives one alert in place of the results.
import { alertBox } from './blocks.ts';
import { byId, showRefusal } from './dom.ts';
import { isInUse, readNumber } from './fields.ts';
import { objection } from './limits.ts';
import { html } from './markup.ts';

/** A field's name as the page shows it, in the page's language. */
function nameOf(field: HTMLElement): string {
  const label = field.closest('.field')?.querySelector('.label-text')?.textContent;
  const group = field.closest('.cable-run')?.querySelector('h4')?.textContent;
  return field.getAttribute('aria-label') ?? (group ? `${label}, ${group}` : (label ?? ''));
}

/** Shows why there is no result. `text` follows the name of the field. */
export function refuse(id: string, text: string): void {
  const field = byId(id);
  field.setAttribute('aria-invalid', 'true');
  showRefusal(
    alertBox({
      kind: 'danger',
      icon: '⚠',
      text: html`No result: <b><bdi>${nameOf(field)}</bdi></b> ${text}`,
    }),
  );
}

/** The units that read well after a number; other tags, such as "lag", only describe. */
const unitOf = (field: HTMLElement): string =>
  field.nextElementSibling?.textContent?.replace(/^(lag|lagging|overall|TMS|0–1)$/, '') ?? '';

/**
 * Whether every number field in use holds what its limits accept. If not, all such fields are marked and the first is
 * refused. `unused` names fields that are shown but enter no result at present.
 */
export function acceptInputs(unused: readonly string[] = []): boolean {
  let accepted = true;
  for (const field of document.querySelectorAll<HTMLInputElement>('input[type=number]')) {
    const text =
      isInUse(field) && !unused.includes(field.id)
        ? objection(readNumber(field.id), JSON.parse(field.dataset.limits ?? '{}'), unitOf(field))
        : undefined;
    if (text === undefined) field.removeAttribute('aria-invalid');
    else if (accepted) refuse(field.id, text);
    else field.setAttribute('aria-invalid', 'true');
    accepted &&= text === undefined;
  }
  return accepted;
}
