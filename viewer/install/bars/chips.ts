// The chips of the head and the filter bar: what the item is, its state, and whether taps are being saved.
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import { leftToRight } from '../base/controls.ts';
import { bnOf, catName, fmtAt, surfName, tagOf } from '../base/names.ts';
import { mmC } from '../base/numbers.ts';
import { t } from '../base/texts.ts';
import { surfOf } from '../list/rows.ts';
import type { InstallRow } from '../record.ts';
import { F } from '../state.ts';

/** `title` is English. An empty text gives no chip. */
export function chip(
  content: string | TemplateResult,
  look = '',
  title = '',
): TemplateResult | typeof nothing {
  if (!content) return nothing;
  return html`<span class="chip ${look}" title=${title ? t(title) : nothing}><span class="cut">${content}</span></span>`;
}

/**
 * The order of the tests decides which state wins: open, then waiting offline, then changed in the
 * 3D, then being saved, and last plainly installed. A changed item therefore shows its warning
 * even while its key is in `F.pend`.
 */
export function stateChip(row: InstallRow) {
  if (!row.d)
    return html`${chip(t('Open'), 'state-chip')}${row.nw ? chip(t('New'), 'note', 'New in this 3D run') : nothing}`;
  if (row.pend) return chip(`⏳ ${t('waiting to send')}`, 'state-chip wait');
  if (row.chg) {
    const title = 'Moved or changed in the 3D since it was installed — check it.';
    return chip(`⚠ ${t('Changed since installed')}`, 'state-chip wait', title);
  }
  if (F.pend.has(row.k)) return chip(`✓ ${t('Installed')} · ${t('Saving…')}`, 'state-chip go travels');
  // Name and time are shown only with the Show who installed switch on. The states above look the
  // same either way.
  if (!F.who) return chip(`✓ ${t('Installed')}`, 'state-chip go');
  // A row without a time simply ends after the name, with no stray dot.
  const when = row.at ? ` · ${ltr(fmtAt(row.at))}` : '';
  return chip(`✓ ${t('Installed by %s', { s: isolated(bnOf(row)) })}${when}`, 'state-chip go');
}

/**
 * Only a door also says from which side it is seen, and that text follows `F.inside`. Other
 * surfaces show just their name.
 */
function surfaceChip(row: InstallRow) {
  const surface = surfOf(row);
  const side = t(F.inside ? 'seen from the inside' : 'seen from the front');
  return chip(surface?.type === 'door' ? `${surfName(surface)} — ${side}` : surfName(surface));
}

/**
 * A circle takes its diameter from `d`, or from `w` when `d` is missing. Any other shape is shown
 * as width × height. The titles stay in English here because `chip` translates them.
 */
function punchChip({ punch }: InstallRow) {
  if (!punch) return nothing;
  const [size, title] =
    punch.shape === 'circle'
      ? [`○ Ø${mmC(punch.d ?? punch.w)}`, 'Round hole for a 22 mm device, punched from its centre']
      : [`□ ${mmC(punch.w)} × ${mmC(punch.h)}`, 'Square cut-out for a panel meter, punched from its centre'];
  return chip(leftToRight(size), 'note', title);
}

/**
 * Built without `chip`, as it needs the explanation as `aria-label` too. That is why the text is
 * translated here.
 */
function nopnChip({ nopn }: InstallRow) {
  if (!nopn) return nothing;
  const why = t(
    'EPLAN placed this device without a part number — install it as drawn and check with the engineer',
  );
  return html`<span class="chip wait" title=${why} aria-label=${why}>${t('No part number')}</span>`;
}

/**
 * `on` holds the key of the item that carries this one. An empty key or one not found in `F.byK`
 * gives no chip.
 */
function carrierChip({ on = '' }: InstallRow) {
  const carrier = F.byK.get(on);
  return carrier
    ? chip(t(carrier.cat === 'rail' ? 'on rail %t' : 'on %t', { t: ltr(tagOf(carrier)) }))
    : nothing;
}

/** Where the item sits and what kind it is. */
export const itemChips = (row: InstallRow): TemplateResult =>
  html`${surfaceChip(row)}${chip(catName(row.cat))}${punchChip(row)}${nopnChip(row)}${carrierChip(row)}`;

export const problemChip = (row: InstallRow) => (row.issue ? chip(`⚠ ${t('Problem')}`, 'stop') : nothing);

/** The taps without a verdict: in words, or `compact` as their number. Amber once a try has failed. */
export function savingPill(compact: boolean) {
  // Counts the taps still in `F.Q`. With three of them and `F.qTry` at 0 the text is "Saving 3…";
  // from the first failed try on, it says that they are not saved yet.
  const n = F.Q.length;
  if (n === 0) return nothing;
  const late = F.qTry > 0;
  const words = t(late ? 'Not saved yet (%n) — trying again' : 'Saving %n…', { n });
  const advice = late
    ? 'No answer from the server right now. Your Installed marks are kept here and sent again by themselves — keep this screen open until it is gone.'
    : 'Your Installed marks are being saved in the background — keep working.';
  // The compact chip shows only the number, so its title carries the words. The full chip already
  // shows the words, so its title gives the advice.
  return html`<span class="chip sending ${late ? 'late' : ''}" title=${compact ? words : t(advice)}>
    <i class="ring"></i><span class="cut">${compact ? n : words}</span></span>`;
}

/** A part number and a description for a line of the class `part-line`. Either may be empty. */
export function partLine(part = '', desc = ''): TemplateResult {
  // The dot stands only between two texts that are both there. The part number is fixed left to
  // right, while the description takes its direction from its own letters.
  return html`${part ? html`<b class="part cut" dir="ltr">${part}</b>` : nothing}
    ${part && desc ? html`<span>·</span>` : nothing} <span class="cut" dir="auto">${desc}</span>`;
}
