// What the queue asks the user: before an Undo, before closing with taps on their way, and which panels go together.
import { html, nothing } from '../../kit/markup.ts';
import type { SheetView } from '../../kit/sheet.ts';
import { ltr } from '../../kit/texts.ts';
import { haptic } from '../../workshop/feedback.ts';
import { askTogether, suggested } from '../../workshop/identical-panels.ts';
import { tip } from '../base/controls.ts';
import { el } from '../base/elements.ts';
import { tagOf } from '../base/names.ts';
import { closeSheet, sheet } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { show } from '../list/stepping.ts';
import type { InstallRow } from '../record.ts';
import { F } from '../state.ts';
import { chooseGroup } from './identical-panels.ts';
import { dropQueue, retryNow, undo } from './queue.ts';

const closeAnd = (action: () => void) => () => {
  closeSheet();
  action();
};

export function undoAsk(row: InstallRow): void {
  haptic();
  sheet.open({
    kind: 'undo',
    view: () => ({
      title: `↶ ${t('Undo: mark %t not installed again?', { t: ltr(tagOf(row)) })}`,
      body: nothing,
      foot: html`<button class="key" data-pk="no" ${tip('Close without changing')} @click=${closeSheet}>
          ${t('Cancel')}</button>
        <button class="key main grow" data-pk="yes" ${tip('Undo: mark this item not installed again (U)')}
          @click=${closeAnd(() => undo(row.k))}>↶ <span class="word">${t('Undo')}</span></button>`,
    }),
  });
}

function closeAnyway() {
  dropQueue();
  closeScreen();
}

const unsavedView = (): SheetView => ({
  title: `⏳ ${t('%n Installed marks are not saved yet. Closing now loses them.', { n: F.Q.length })}`,
  body: nothing,
  foot: html`<button class="key" data-pk="no" ${tip('Stay here until they are saved')} @click=${closeAnd(retryNow)}>
      ${t('Wait')}</button>
    <button class="key stop" data-pk="yes" ${tip('Close the screen; the marks not saved yet are lost')}
      @click=${closeAnd(closeAnyway)}>✕ <span class="word">${t('Close anyway')}</span></button>`,
});

/** The question stays when the last tap has its verdict: a finger on its way to a button would land on Installed. */
const settledView = (): SheetView => ({
  title: t('Close this screen'),
  body: nothing,
  foot: html`<button class="key" data-pk="no" @click=${closeSheet}>${t('Cancel')}</button>
    <button class="key main grow" data-pk="yes" @click=${closeAnd(closeScreen)}>
      ✕ <span class="word">${t('Close')}</span></button>`,
});

/** Asks when closing would lose taps, and tells whether it did. */
export function closeAsk(): boolean {
  if (F.Q.length === 0) return false;
  sheet.open({ kind: 'qclose', view: () => (F.Q.length > 0 ? unsavedView() : settledView()) });
  return true;
}

/** Keeps the close question's count right. */
export function refreshCloseQuestion(): void {
  if (sheet.now?.kind === 'qclose') sheet.paint();
}

export function closeScreen(): void {
  emit('leaving');
  window.VaroBridge.close();
}

const TOGETHER_TEXTS = {
  title: 'Install these panels together',
  copies:
    'The ticked panels are exact copies of this panel (every item the same part, place and surface). Installed on all marks the same item on each of them.',
  noCopies:
    'No other panel is an exact copy of this one. You may still tick panels: only the items that match exactly are marked on them.',
  aloneTip: 'Install this panel alone',
  togetherTip: 'Install the ticked panels together with this one',
};

export async function askGroup(first: boolean): Promise<void> {
  const { panels, copies, loc, grp } = F;
  const group = await askTogether(sheet, t, {
    texts: TOGETHER_TEXTS,
    panels,
    copies,
    loc,
    group: grp,
    first,
    bar: el('bar'),
  });
  if (!group || loc !== F.loc) return;
  chooseGroup(group);
  // The first item was shown under this sheet, so the question about its plate has not had its turn.
  if (first) show();
}

/** Asks once when a panel with identical copies is opened for which nothing was ever chosen. */
export function offerGroup(): void {
  if (F.gone) return;
  const due = F.grpUnasked && F.rows.length > 0 && suggested(F.copies, F.loc).length > 0;
  F.grpUnasked = false;
  if (due) void askGroup(true);
}
