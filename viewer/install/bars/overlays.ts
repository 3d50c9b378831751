// What shows over the work area for a moment: the big tick, the snack bar, the all-installed message, refusals; and the
// message that the panel or item that was open is gone.
import { html, nothing, render, repeat } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { createWorkshopToast, flashTick } from '../../workshop/feedback.ts';
import { createGoneMessage } from '../../workshop/gone.ts';
import { tip } from '../base/controls.ts';
import { el } from '../base/elements.ts';
import { tagOf } from '../base/names.ts';
import { t } from '../base/texts.ts';
import { cur, pname } from '../list/rows.ts';
import { show } from '../list/stepping.ts';
import { offerGroup } from '../queue/questions.ts';
import type { InstallRow } from '../record.ts';
import { F } from '../state.ts';

const SNACK_MS = 6000;
const FINISHED_MS = 2600;

let snackTimer: ReturnType<typeof setTimeout> | undefined;
let finishedTimer: ReturnType<typeof setTimeout> | undefined;
/** The item that the snack bar offers to take back. */
let snackK = '';

export const paintToast = createWorkshopToast(el('toast'));

const goneMessage = createGoneMessage(el('app'), t, () => {
  F.gone = null;
  // What the screen asks about a panel and its plates has waited.
  offerGroup();
  show();
});

export function paintGone(): void {
  const { gone } = F;
  const row = cur();
  goneMessage(
    gone &&
      ('panel' in gone
        ? t('Panel %n is not in the 3D layout now in use.', { n: ltr(gone.panel) })
        : t('Item %n is not in the 3D layout now in use.', { n: ltr(gone.item) })),
    ltr([pname(F.loc), row && tagOf(row)].filter(Boolean).join(' · ')),
  );
}

export function paintRefusals(): void {
  render(
    repeat(
      F.refusals,
      (refusal) => refusal,
      ({ text, kind }) => html`<div class="toast ${kind === 'err' ? 'stop' : ''}"><span>${text}</span></div>`,
    ),
    el('refusals'),
  );
}

/** Confirms an Installed and offers to take it back; an Undo ends the offer. */
export function confirmTap(row: InstallRow, on: boolean): void {
  snackHide();
  if (!on) return;
  flashTick(el('work'));
  snackK = row.k;
  render(
    html`<div class="toast snack"><span>✓ ${t('Installed: %t', { t: ltr(tagOf(row)) })}</span>
      <button data-snackundo=${row.k} ${tip('Take this Installed back')}>↶ ${t('Undo')}</button></div>`,
    el('snack'),
  );
  snackTimer = setTimeout(() => snackHide(), SNACK_MS);
}

/** Hides the snack bar; with a key only when it is about that item. */
export function snackHide(k = snackK): void {
  if (k !== snackK) return;
  clearTimeout(snackTimer);
  render(nothing, el('snack'));
}

/** Keeps the snack bar above the marking bar and the note form, which have an Undo and keys of their own. */
function clearFeet() {
  const { bottom } = el('work').getBoundingClientRect();
  const feet = [...el('work').querySelectorAll('#mkbar, .note-form')].map((foot) =>
    foot.getBoundingClientRect(),
  );
  const height = Math.max(0, ...feet.map((foot) => (foot.height > 0 ? bottom - foot.top + 8 : 0)));
  el('snack').style.setProperty('--feet', `${height}px`);
}

const sizes = new ResizeObserver(clearFeet);
for (const id of ['work', 'mkbar', 'notes'] as const) sizes.observe(el(id));

export function finished(): void {
  render(html`<p>✅ ${t('All items of this panel are installed.')}</p>`, el('alldone'));
  el('alldone').hidden = false;
  clearTimeout(finishedTimer);
  finishedTimer = setTimeout(hideFinished, FINISHED_MS);
}

export function hideFinished(): void {
  el('alldone').hidden = true;
}
