// The bottom bar: Installed under the thumb, with Skip, Undo and Note, and the item's state on the panels together.
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { NOT_A_TECHNICIAN, NOTE_TIP, tip } from '../base/controls.ts';
import { el } from '../base/elements.ts';
import { t } from '../base/texts.ts';
import { counts, cur, pname } from '../list/rows.ts';
import { twinOf } from '../queue/identical-panels.ts';
import { undoTarget } from '../queue/queue.ts';
import type { InstallRow } from '../record.ts';
import { C, F } from '../state.ts';

// ‹ and › turn round by themselves in Arabic.
export const previousButton = (): TemplateResult =>
  html`<button class="key icon-only" data-go="-1" ${tip('Previous item (←)')}>‹</button>`;
export const nextButton = (): TemplateResult =>
  html`<button class="key icon-only" data-go="1" ${tip('Next item (→)')}>›</button>`;

/** Opens the jump list; `place` tells where in the list the item stands. */
export const jumpButton = (place: string | TemplateResult): TemplateResult =>
  html`<button class="key place" data-a="pick" ${tip('Jump to another item of this panel')}>
    <small>${t('Item')}</small><span>${place}</span></button>`;

/**
 * Shows how the same item stands on one of the panels together: … while that panel has no entry in
 * `F.twin`, — when the entry is there but holds no such item, ✓ when installed and ○ when open.
 */
function twinChip(loc: string, row: InstallRow) {
  const twin = twinOf(loc, row);
  let [sign, title] = ['—', t('This item is not on that panel')];
  // This check must come before the one for `twin`. Otherwise a panel that is still loading would
  // claim that the item is not on it.
  if (!F.twin.has(loc)) [sign, title] = ['…', t('Loading…')];
  else if (twin) [sign, title] = twin.d ? ['✓', `${t('Installed')} — ${twin.by}`] : ['○', t('Open')];
  return html`<span class="chip ${twin?.d ? 'go' : ''}" title=${title}>
    <bdi class="cut" dir="ltr">${pname(loc)}</bdi> ${sign}</span>`;
}

/** Why there is no next open item to go to; empty when there is one. */
function whyNoNext(): string {
  // Tested before the filter, so a finished panel viewed with the Installed filter says that
  // everything is installed and does not advise another filter that would find nothing open
  // either.
  if (counts().open === 0) return 'Every item is installed.';
  return F.flt === 'done' ? 'Showing installed items only — choose All or Remaining.' : '';
}

/**
 * `label` arrives translated, while `what` is still the English text for `tip`. The scope travels
 * in `data-done`, and a reason in `why` both disables the button and goes to its tip.
 */
function installedButton(scope: 'one' | 'all', label: string, what: string, look: string, arrow = false) {
  const why = C.tech ? '' : NOT_A_TECHNICIAN;
  return html`<button class="key large grow ${look}" data-done=${scope} ?disabled=${!!why} ${tip(what, why)}>
    ✓ <span class="word">${label}</span>${arrow ? html`<span>›</span>` : nothing}</button>`;
}

/**
 * Picks the main action from the item's state. An installed item offers the way to the next open
 * one, an open item without panels together gets one Installed button, and an open item with them
 * gets one button for this panel and one for all.
 */
function mainButtons(row: InstallRow, why: string) {
  if (row.d) {
    return html`<button class="key main large grow" data-a="next" ?disabled=${!!why}
      ${tip('Go to the next item not installed yet', why)}><span class="word">${t('Next open item')}</span> ›</button>`;
  }
  if (F.grp.length === 0) {
    const what = 'Mark this item installed, then the next open item (Enter)';
    return installedButton('one', t('Installed'), what, 'go', F.cmp);
  }
  // This panel counts as one, and another panel adds to the number only if its twin is known and
  // still open. With three panels in `F.grp`, one twin open, one installed and one absent, n is 1
  // + 1 = 2. The strict comparison with 0 matters: an absent twin gives undefined and must not
  // count.
  const n = 1 + F.grp.filter((loc) => twinOf(loc, row)?.d === 0).length;
  const here = 'Mark this item installed on this panel only, then the next open item';
  const all = 'Mark this item installed on this panel and on the panels together, then the next open item';
  return html`${installedButton('one', t(F.cmp ? 'Here' : 'Installed here'), here, 'outline here-only')}
    ${installedButton('all', t(F.cmp ? 'All %n' : 'Installed on all %n', { n }), all, 'go')}`;
}

/** Skip, Undo and Note: squares with a sign in the compact bar, with their word in the full one. */
function sideButton(action: string, sign: string, label: string, what: string, why = '', n = 0) {
  // Unlike `installedButton`, this translates `label` itself, so callers pass English. A count of
  // 0 draws no badge.
  return html`<button class="key ${F.cmp ? 'icon-only' : ''}" data-a=${action} ?disabled=${!!why} ${tip(what, why)}>
    ${sign}${F.cmp ? nothing : html`<span class="word">${t(label)}</span>`}
    ${n > 0 ? html`<span class="badge ${F.cmp ? 'on-key' : ''}">${n}</span>` : nothing}</button>`;
}

/**
 * The item to undo comes from `undoTarget` and need not be the one on screen. Without a target the
 * button stays in place but is disabled, with the reason that fits the item shown.
 */
function undoButton(row: InstallRow) {
  const target = undoTarget();
  let why = '';
  if (!C.tech) why = NOT_A_TECHNICIAN;
  else if (!target && row.d)
    why = 'Only the person who marked it, or a user with the view right, can undo it.';
  else if (!target) why = 'Nothing of yours to undo.';
  // The rows are compared by identity: the wording for another item appears only when the target
  // is a different row object from the one shown.
  const what =
    target && target !== row
      ? 'Undo your last mark — it goes back to that item (U)'
      : 'Undo: mark this item not installed again (U)';
  return sideButton('undo', '↶', 'Undo', what, why);
}

function buttons(row: InstallRow) {
  const why = whyNoNext();
  const main = mainButtons(row, why);
  const skip = sideButton('skip', '⤼', 'Skip', 'Leave this item open and go to the next open one', why);
  const undo = undoButton(row);
  const note = sideButton('note', '✎', 'Note', NOTE_TIP, '', row.notes);
  // The compact bar has no previous, jump or next button. It also drops Skip when the item is
  // installed, since the main button then goes to the next open item, and when panels are
  // together, since two main buttons are shown.
  if (F.cmp) return html`${!row.d && F.grp.length === 0 ? skip : nothing}${undo}${note}${main}`;
  // `F.i` counts from zero, so index 4 among 20 rows reads as 5 of 20.
  const place = jumpButton(t('%i of %n', { i: F.i + 1, n: F.rows.length }));
  return html`${previousButton()}${place}${nextButton()}${main}${skip}${undo}${note}`;
}

/**
 * After a failure, or without a current item, the bar is rendered empty, which also removes
 * buttons left from the item before.
 */
export function paintBar(): void {
  const row = F.failure ? null : cur();
  const twins =
    row && F.grp.length > 0 && html`<div class="twins runs">${F.grp.map((loc) => twinChip(loc, row))}</div>`;
  render(row ? html`${twins || nothing}<div class="bar acts">${buttons(row)}</div>` : nothing, el('bar'));
}
