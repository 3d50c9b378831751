// The screen's one bottom sheet, and the head and rows that sheets are made of.
import { html, keyed, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { changedUnderFinger, guardOpening } from '../../kit/second-taps.ts';
import { raiseToasts } from '../../kit/toast.ts';
import { log } from './app.ts';
import { sign, tip } from './buttons.ts';
import { $ } from './page.ts';
import { t } from './texts.ts';

/** A File menu, a question, the sheet tools, or a tall sheet with a list. */
export type SheetKind = 'menu' | 'dlg' | 'tools' | 'full';

/** One opening of the sheet. */
export interface OpenSheet {
  /** False once it was closed or another took its place. */
  readonly isOpen: boolean;
  /** Paints it again, keeping focus and scroll; nothing once it is closed. */
  paint(): void;
}

let open: { onDismiss?: () => void } | null = null;

export const sheetOpen = (): boolean => open !== null;

/** Shows a sheet in place of an open one. `onDismiss` runs when the person taps beside it or presses Back. */
export function openSheet(view: () => TemplateResult, kind: SheetKind, onDismiss?: () => void): OpenSheet {
  closeSheet(true);
  const wrap = $('sheetwrap');
  const own = { onDismiss };
  const paint = () => void (open === own && render(keyed(own, view()), $('sheet')));
  open = own;
  guardOpening(wrap);
  wrap.hidden = false;
  raiseToasts(true);
  $('sheet').className = `sheet ${kind}`;
  paint();
  // Also takes the keyboard away from an editor below.
  $('sheet').focus({ preventScroll: true });
  return {
    get isOpen() {
      return open === own;
    },
    paint,
  };
}

/** A choice made in the sheet closes it silently. */
export function closeSheet(silent: boolean): void {
  if (!open) return;
  const { onDismiss } = open;
  open = null;
  $('sheetwrap').hidden = true;
  changedUnderFinger();
  raiseToasts(false);
  render(nothing, $('sheet'));
  try {
    if (!silent) onDismiss?.();
  } catch (failure) {
    log(`dismissing failed: ${failure}`);
  }
}

/** A sheet's title, in the screen's language, with the ✕ that dismisses it. */
export const sheetHead = (title: string, character = '', closeTip = 'Close'): TemplateResult =>
  html`<div class="sh">
    ${character ? sign(character) : nothing}<h2 class="tt">${title}</h2>
    <button class="key bare icon-only" data-x title=${t(closeTip)} aria-label=${t('Close')} @click=${() => closeSheet(false)}>${sign('✕')}</button>
  </div>`;

/** An entry of a File menu; the texts are English. A tap closes the menu, and its command runs like any button's. */
export const menuItem = (
  command: string,
  character: string,
  label: string,
  explanation: string,
  why = '',
): TemplateResult =>
  html`<button class="entry" data-a=${command} title=${tip(label, why)} ?disabled=${why !== ''}>
    ${sign(character)}<span class="what"><b>${t(label)}</b><small>${t(why || explanation)}</small></span>
  </button>`;
