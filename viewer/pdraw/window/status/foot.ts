// The window's foot: which buttons it offers now, and why one is greyed.
import { html, nothing, render, repeat } from '../../../kit/markup.ts';
import { type IconName, smallIcon } from '../../base/icons.ts';
import { tip } from '../../base/texts.ts';
import { yes } from '../../base/values.ts';
import { nextSlot } from '../../drawing/slots.ts';
import type { ShellState } from '../state.ts';
import { BTN_TIP } from './items.ts';

/** Its texts are in English. */
export interface FootButton {
  /**
   * The window command, written to `data-pd`. It is also the key by which `paintFoot` repeats the
   * buttons, so it must be unique within its group.
   */
  pd: string;
  label: string;
  what: string;
  /** Why it is greyed; empty when it is not. */
  why: string;
  icon?: IconName;
}

export const editTab = ({ tab }: Pick<ShellState, 'tab'>) => tab === 'front' || tab === 'inside';

/**
 * `S.busy` is empty when idle, so an empty reason leaves the button enabled.
 */
const busyReason = (S: ShellState) => (S.busy ? 'Please wait — the drawing is still working.' : '');

const button = (pd: string, label: string, what: string, why: string, icon?: IconName) => ({
  pd,
  label,
  what,
  why,
  icon,
});

/** Before the space. */
export function editButtons(S: ShellState): FootButton[] {
  const wait = busyReason(S);
  // Waiting comes before the tab: while work runs on another tab, the tip tells the user to wait.
  const notHere = wait || (editTab(S) ? '' : 'Available on the Front and Inside tabs.');
  const notTwo = S.sel.length === 2 ? '' : 'Select exactly two parts first (Ctrl + click the second).';
  const none = S.sel.length ? '' : 'Select a part you added first.';
  // Re-layout depends on waiting alone, so it also works outside the Front and Inside tabs. Swap
  // and Remove name the missing selection only once nothing else stands in the way.
  const edits = [
    button('relayout', 'Re-layout', BTN_TIP.relayout, wait, 'refresh'),
    button('reset', 'Reset moves', 'Put every moved part back where the layout placed it', notHere),
    button('swap', 'Swap', 'Swap the places of the two selected parts', notHere || notTwo),
    button('add', 'Add symbol', 'Add a symbol from the library to this view', notHere, 'plus'),
    button('remove', 'Remove', 'Remove the selected parts you added', notHere || none, 'trash'),
  ];
  const blocks = button(
    'editor',
    'Block editor',
    'Open the block editor for the drawing symbols and rules',
    '',
    'edit',
  );
  // The edit buttons need a drawn view. The block editor needs only the user's right and a window
  // that is not on a phone, so it can be there without a view; `S.data` is missing until the first
  // load.
  return [
    ...(S.view && S.canEdit ? edits : []),
    ...(!S.phone && yes(S.data?.me?.can_symbols) ? [blocks] : []),
  ];
}

/** After the space. */
export function outputButtons(S: ShellState): FootButton[] {
  if (!S.view) return [];
  const wait = busyReason(S);
  const buttons = [
    button('jpg', 'JPG', 'Download this view as a JPG picture', wait, 'image'),
    button('pdf', 'PDF', 'Download the drawing as a PDF', wait, 'doc'),
  ];
  // A view-only window can still download.
  if (!S.canEdit) return buttons;
  // Offered only for a stored drawing that is not already being kept as a new one, and while
  // `nextSlot` gives a place of 0 or more.
  if (S.drawingId && !S.asNew && nextSlot(S) >= 0)
    buttons.push(
      button(
        'saveas',
        'Save as new',
        'Keep this drawing and save the changes as another drawing of the same variant',
        wait,
      ),
    );
  if (S.returnTo === 'offer')
    buttons.push(
      button('saveback', 'Save and return to the offer', 'Save the drawing and go back to the offer', wait),
    );
  // `S.busy` holds the text as shown, so it is compared with the translated word. The label itself
  // stays English, because `paintFoot` translates it.
  return [
    ...buttons,
    button('save', S.busy === S.T('Saving…') ? 'Saving…' : 'Save', BTN_TIP.save, wait),
    button(
      'publish',
      'Publish to Orvel',
      'Send the picture and the PDF to Orvel for this panel',
      wait,
      'send',
    ),
  ];
}

/** All others are plain. */
const WEIGHTS: Record<string, string> = { save: '', saveback: '', publish: 'main' };

/**
 * Keys let a button keep its element when its neighbours come or go. `??` matters for the weight:
 * the empty string of `save` must stay, and only an unlisted command becomes plain.
 */
export function paintFoot(S: ShellState): void {
  const paint = ({ pd, label, what, why, icon }: FootButton) =>
    html`<button class="key ${WEIGHTS[pd] ?? 'plain'}" data-pd=${pd} ?disabled=${why !== ''} title=${tip(S.T, what, why)}>${icon ? smallIcon(icon) : nothing}${S.T(label)}</button>`;
  const group = (buttons: FootButton[]) => repeat(buttons, ({ pd }) => pd, paint);
  render(html`${group(editButtons(S))}<i class="pdr-space"></i>${group(outputButtons(S))}`, S.els.foot);
}
