// The window in which the user confirms a change in Orvel, a removal or an addition.
import { html, nothing, render, type TemplateResult } from '../../../kit/markup.ts';
import type { DocWindow } from '../../base/host.ts';
import { inSentence } from '../../base/texts.ts';
import { str, yes } from '../../base/values.ts';
import { objectsIn } from '../../moves/stored-values.ts';
import { openPanelWindow } from '../panel-window.ts';
import type { OrvelEdits, ShellState } from '../state.ts';

export interface Confirmation {
  title: string;
  /** The offers' warning and the tick "Keep my layout" follow it. */
  body: TemplateResult;
  /** Of the confirm button. */
  label: string;
  danger: boolean;
  /** `choices` has the value taken in each group of radio buttons, by its name. */
  onConfirm(keep: boolean, choices: Record<string, string>): void;
}

/** The names of the offers that hold this panel and can still be generated again. */
export function draftOffers({ orvelc }: Pick<OrvelEdits, 'orvelc'>): string[] {
  return objectsIn(orvelc?.ans?.offers)
    .filter(({ released, has_panel }) => !yes(released) && has_panel !== false && str(has_panel) !== '0')
    .map(({ label, web_project_id }) => str(label) || `#${str(web_project_id)}`);
}

function offersWarning(S: ShellState) {
  const names = draftOffers(S).join(S.T(', '));
  if (!names) return nothing;
  const text = 'Draft offers made from this panel (%1) keep the old items until you generate them again.';
  return html`<p class="alert wait">${S.T(text, inSentence(S.host, names))}</p>`;
}

/** By drawing window. */
const openWindows = new WeakMap<ShellState, DocWindow>();

/** As cancelled. */
export const closeConfirmWin = (S: ShellState) => openWindows.get(S)?.close();

/** It takes the place of one that is still open. The drawing stays usable behind it. */
export function orvelConfirmWin(
  S: ShellState,
  { title, body, label, danger, onConfirm }: Confirmation,
): void {
  const { T } = S;
  closeConfirmWin(S);
  const { win, root } = openPanelWindow(S, {
    icon: danger ? 'trash' : 'plus',
    title,
    className: 'pdr-confirm',
    width: 520,
    height: 560,
    footer: '<div class="pdr-confirm-keys"></div>',
    onClose: () => openWindows.delete(S),
  });
  openWindows.set(S, win);
  const confirm = () => {
    const taken = [...root.querySelectorAll<HTMLInputElement>('input:checked')];
    const { keep, ...choices } = Object.fromEntries(taken.map(({ name, value }) => [name, value]));
    win.close();
    onConfirm(Boolean(keep), choices);
  };
  render(
    html`${body}${offersWarning(S)}
      <label class="tick"><input type="checkbox" name="keep" checked>${T('Keep my layout')}</label>`,
    root,
  );
  render(
    html`<button class="key" title=${T('Close without changing Orvel')} @click=${() => win.close()}>${T('Cancel')}</button>
      <button class="key ${danger ? 'stop' : 'main'}" title=${T('Confirm the change in Orvel')} @click=${confirm}>${label}</button>`,
    win.el.querySelector<HTMLElement>('.pdr-confirm-keys')!,
  );
}
