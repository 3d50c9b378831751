// What the screen tells of the wire's ends: the FROM and TO boxes of the head, and the chips under the drawing.

import { textOf } from '../../kit/json-values.ts';
import { html, nothing, render } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { endText, pinOnce } from '../../wires/names.ts';
import type { WireRow } from '../../wires/record.ts';
import { $ } from '../base/page.ts';
import { t } from '../base/texts.ts';
import { ENDS, endName, endTag, endWhy, epOf, offPage, pageLab, pathsOf, svOf } from '../list/ends.ts';
import { cur } from '../list/rows.ts';
import { type End, F } from '../state.ts';

/**
 * An end without an entry of its own counts as busy, so it reads as still being looked for and not
 * as failed.
 */
const searching = (row: WireRow, end: End) => (epOf(row, end)?.st ?? 'busy') === 'busy';

/** Where a tap on an end's box leads, as the box's sign and tip. */
function endState(row: WireRow, end: End) {
  // When F.alt names this very end, both the link to another page and the missing mark are
  // skipped, and the box falls through to the plain zoom sign.
  const found = F.alt === end ? null : offPage(row, end);
  if (found) {
    const n = ltr(pageLab(row, found));
    return { sign: `${t('p. %n', { n })} ›`, tip: t('Go to page %n', { n }), missing: false };
  }
  // Reached only when no other page was found for the end, so a known page wins over the missing
  // mark. The sign is a spinner while the search runs and a warning after it, and `missing` later
  // sets aria-disabled on the box.
  if (F.alt !== end && F.missing.includes(end))
    return {
      sign: searching(row, end) ? html`<i class="ring"></i>` : '⚠',
      tip: endWhy(row, end),
      missing: true,
    };
  const tip = end === 'f' ? 'Zoom to the source on the drawing' : 'Zoom to the destination on the drawing';
  return { sign: '🔍', tip: t(tip), missing: false };
}

export function endH(row: WireRow, end: End) {
  const entry = svOf(row);
  // The text read from the drawing is a fallback: it is taken only when the list itself gives no
  // text for this end. The key is built from the end, so 'f' reads `ff` and 't' reads `tf`. A
  // non-empty `drawn` also switches on the "from the drawing" label and its note.
  const drawn = endText(row, end) ? '' : textOf(entry?.[`${end}f`]);
  const text = pinOnce(endText(row, end) || drawn, row);
  // Only the first colon divides device from pin, because the rest is joined again below: "X1:5:a"
  // gives device "X1" and pin "5:a". Without a colon no pin is shown. An empty text gives an empty
  // device, which falls back to endTag and then to a dash.
  const [device, ...pin] = text.split(':');
  const note = entry?.pa
    ? "Read from the drawing, not from EPLAN's list. This device has several lines without pin names: they are shown one by one, top first."
    : "Read from the drawing, not from EPLAN's list.";
  const { sign, tip, missing } = endState(row, end);
  const title = drawn ? `${tip} · ${t(note)}` : tip;
  return html`<button class="wire-end ${end === 'f' ? 'from' : 'to'}" data-end=${end} title=${title}
    aria-label="${endName(end)} — ${title}" aria-disabled=${missing}>
    <small>
      <span>${endName(end)}</span>
      ${drawn ? html`<span class="drawn cut" data-tip title=${t(note)}>${t('from the drawing')}</span>` : nothing}
      <span class="sign cut">${sign}</span>
    </small>
    <span class="value"><bdi dir="ltr"><b>${device || endTag(text, row[`${end}x`]) || '—'}</b>${
      pin.length > 0 ? ` :\u00a0${pin.join(':')}` : ''
    }</bdi></span>
  </button>`;
}

/**
 * Gives an empty string when there is nothing to report: either no path entry carries this wire's
 * key, or the entry's `ok` is 1. Callers drop empty strings.
 */
function routeDoubt(row: WireRow): string {
  const entry = pathsOf(F.shown).find(({ k }) => k === row.k);
  if (!entry || Number(entry.ok) === 1) return '';
  if (entry.why === 'several')
    return t(
      'Several lines leave this device and the list does not say which one: only what is known is boxed.',
    );
  // A wire without a number has no label to box, so its sentence speaks of the ends alone.
  return row.n
    ? t('The route of this wire could not be traced on the drawing — its ends and label are boxed instead.')
    : t('The route of this wire could not be traced on the drawing — its ends are boxed instead.');
}

/**
 * The first case that applies wins, so an end adds at most one sentence: its page is known, then
 * only its device was found, then it is missing. An end in none of these states gives an empty
 * string.
 */
function endDoubt(row: WireRow, end: End): string {
  const found = offPage(row, end);
  if (found) {
    const n = ltr(pageLab(row, found));
    return t(end === 'f' ? 'The source is on page %n.' : 'The destination is on page %n.', { n });
  }
  if (F.loose.includes(end))
    return end === 'f'
      ? t('The terminal of the source was not found on this page — only its device is boxed.')
      : t('The terminal of the destination was not found on this page — only its device is boxed.');
  if (!F.missing.includes(end)) return '';
  if (!searching(row, end)) return endWhy(row, end);
  return end === 'f'
    ? t('The source device is not on this page — looking for its page…')
    : t('The destination device is not on this page — looking for its page…');
}

/** What the page in the view does not show of the wire, a sentence each. */
function doubts(row: WireRow): string[] {
  // With F.alt set, the sentences about ends and label are left out. The route is judged only once
  // F.altPg is set too; until then the empty string is filtered out and the list is empty.
  if (F.alt) return [F.altPg ? routeDoubt(row) : ''].filter(Boolean);
  if (!F.pg) return [];
  const label = F.missing.includes('n')
    ? t('The wire number is not printed with its colour on this page — every match is shown faintly.')
    : '';
  return [label, routeDoubt(row), ...ENDS.map((end) => endDoubt(row, end))].filter(Boolean);
}

/**
 * Under any notice, or without a current wire, an empty list is rendered, which takes away the
 * chips of the wire before.
 */
export function paintMiss(): void {
  const row = F.notice ? null : cur();
  render(
    (row ? doubts(row) : []).map((sentence) => html`<p class="chip wait">${sentence}</p>`),
    $('miss'),
  );
}
