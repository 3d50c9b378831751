// The preference "Show this after Auto-generate", and its checkbox.
import { html } from '../../../kit/markup.ts';
import { recall, rememberSwitch } from '../../../kit/storage.ts';
import type { Translate } from '../../base/texts.ts';

const KEY = 'varo_orvel_pdraw_sizing_after_auto';

/** Serves while storage has no value, or cannot be used. */
let lastSet = false;

export function prefGet(): boolean {
  const stored = recall(KEY);
  return stored === null ? lastSet : stored === '1';
}

export function prefSet(on: boolean): void {
  lastSet = Boolean(on);
  rememberSwitch(KEY, lastSet);
}

export function prefCheckbox(T: Translate) {
  const onChange = ({ target }: Event) => prefSet((target as HTMLInputElement).checked);
  return html`<label class="pdz-pref tick">
    <input type="checkbox" data-pdz-pref .checked=${prefGet()} @change=${onChange}>${T('Show this after Auto-generate')}
  </label>`;
}
