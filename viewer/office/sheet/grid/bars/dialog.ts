// The grid's dialogs: a title, a form, and the keys that end it.
import { html, nothing, render, type TemplateResult } from '../../../../kit/markup.ts';
import { guardOpening } from '../../../../kit/second-taps.ts';
import { t } from '../../../base/texts.ts';
import { Refusal } from '../../model/commands/target.ts';
import { attempt } from '../input/actions.ts';
import type { Grid } from '../state.ts';
import { openLayer } from './backdrop.ts';

/**
 * Shows a title and a form in a layer above the grid and runs the caller's work when it ends.
 * `openDialog` paints the panel from the caller's `body`, which can ask for another paint. The
 * main button, Enter and the second way out all pass through `end`: it closes the layer unless the
 * work threw a `Refusal`, whose message is then painted in the dialog. Cancel closes without
 * running any work.
 */
export interface Dialog {
  title: string;
  /**
   * Called at each paint, so what it shows must be kept outside it.
   */
  body(dialog: { paint(): void; close(): void }): TemplateResult;
  yes?: string;
  danger?: boolean;
  /** Gets the text of a field by its name. A `Refusal` is shown, and the dialog stays. */
  submit(field: (name: string) => string): void;
  /** A second way to end it, such as "Remove". */
  other?: { label: string; run(): void } | false;
}

/** Tab goes round in the dialog: what lies behind it must not get the keys. */
function keepTabInside(panel: HTMLElement, event: KeyboardEvent): void {
  const stops = [...panel.querySelectorAll<HTMLElement>('input, textarea, button')];
  // Reversed for Shift+Tab, so that the last stop is the edge in the direction of travel and the
  // first is where to go on.
  if (event.shiftKey) stops.reverse();
  // Between the edges the browser moves the focus itself. The panel counts as an edge, since it
  // has the focus when there is no first field.
  if (event.target !== stops.at(-1) && event.target !== panel) return;
  event.preventDefault();
  stops[0].focus();
}

/** The field with `data-first` gets the focus. */
export function openDialog(grid: Grid, { title, body, yes = t('OK'), danger, submit, other }: Dialog): void {
  const { layer, panel, close } = openLayer(grid, 'grid-dialog');
  // The name must be that of a field in the body: for an unknown one there is no element and this
  // throws.
  const field = (name: string) => panel.querySelector<HTMLInputElement>(`[name="${name}"]`)!.value;
  let reason = '';

  function end(work: () => void): void {
    // Clears the message of an earlier try; otherwise work that succeeds now would still leave the
    // dialog open.
    reason = '';
    attempt(() => {
      try {
        work();
      } catch (failure) {
        // Only a `Refusal` is kept for the dialog. Other failures go on to `attempt`.
        if (!(failure instanceof Refusal)) throw failure;
        reason = t(failure.message);
      }
    });
    if (reason) paint();
    else close();
  }

  function onKey(event: KeyboardEvent): void {
    if (event.key === 'Tab') keepTabInside(panel, event);
    // Enter submits from an input or the panel, but keeps its own meaning on buttons and in a
    // textarea, where Ctrl or Cmd is needed. An Enter that ends the composing of a character does
    // not submit.
    const isLine = (event.target as Element).matches('input, .grid-panel');
    if (event.key !== 'Enter' || event.isComposing || !(isLine || event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    end(() => submit(field));
  }

  function paint(): void {
    render(
      html`<h2 dir="auto">${title}</h2>
        <div class="dialog-body">${body({ paint, close })}</div>
        ${reason ? html`<p class="alert stop" role="alert">${reason}</p>` : nothing}
        <div class="dialog-keys">
          ${other ? html`<button class="key bare stop-word" @click=${() => end(other.run)}>${other.label}</button>` : nothing}
          <button class="key" @click=${close}>${t('Cancel')}</button>
          <button class="key ${danger ? 'stop' : 'main'}" @click=${() => end(() => submit(field))}>${yes}</button>
        </div>`,
      panel,
    );
  }

  panel.setAttribute('role', 'dialog');
  panel.setAttribute('aria-label', title);
  panel.addEventListener('keydown', onKey);
  guardOpening(layer);
  paint();
  // Looked for after the paint, since the fields do not exist before. The text of an input is
  // selected, so typing replaces it; a textarea only gets the focus.
  const first = panel.querySelector<HTMLElement>('[data-first]');
  (first ?? panel).focus({ preventScroll: true });
  if (first instanceof HTMLInputElement) first.select();
}

/**
 * With several fields, the later ones pass `first: false`, so that one alone is marked for the
 * focus.
 */
export const textField = (
  label: string,
  name: string,
  value: string,
  { first = true, keyboard = 'text' } = {},
): TemplateResult =>
  html`<label class="field">${label}<input name=${name} .value=${value} ?data-first=${first} inputmode=${keyboard}
    dir="auto" autocomplete="off" autocapitalize="off" spellcheck="false" enterkeyhint="done"></label>`;

/** A question before something is lost. */
export function confirmLoss(grid: Grid, title: string, text: string, yes: string, submit: () => void): void {
  openDialog(grid, { title, body: () => html`<p>${text}</p>`, yes, danger: true, submit });
}
