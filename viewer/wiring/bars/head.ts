// The head: which wire to make and where it goes, how far the panel is, and the order, filter and panels in force.
import './head.css';
import { numberOf } from '../../kit/json-values.ts';
import { html, nothing, render } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import type { WireRow } from '../../wires/record.ts';
import { $ } from '../base/page.ts';
import { t } from '../base/texts.ts';
import { clBadge, num, swatch } from '../list/badges.ts';
import { cutWord } from '../list/ends.ts';
import { colOf, fltLabel, fltOn, fltRows, pass, secName, secOf } from '../list/filter.ts';
import { noPos, ordPos, pathOn } from '../list/order.ts';
import { countsOf, cur, fly, panelCounts, pname } from '../list/rows.ts';
import { wireChg } from '../marking/layer.ts';
import { C, F } from '../state.ts';
import { endH } from './ends.ts';

/**
 * Taken from countsOf, and panelCounts has to give the same shape, because paintHead passes on the
 * result of either one.
 */
type Counts = ReturnType<typeof countsOf>;

/** The connections that the server leaves out of the list: each chip's text and its explanation. */
const HID = [
  [
    'open_ends',
    '%n open ends: customer connects at the device, no wire',
    'Lines that end open with no terminal. The customer connects straight to the device, so they are not wires: they are left out of the list, the counts and the numbers.',
  ],
  [
    'no_def',
    '%n connections with no wire definition',
    'Connections that have no wire definition in EPLAN. Only wires with a definition are shown: these are left out of the list, the counts and the numbers.',
  ],
] as const;

/**
 * A reason with a count of zero gets no chip, and F.hid may be unset before the list has arrived.
 */
function hidH() {
  return HID.map(([reason, text, tip]) => {
    const n = numberOf(F.hid?.[reason]);
    return n > 0
      ? html`<button class="chip left-out" data-tip title=${t(tip)}>${t(text, { n })}</button>`
      : nothing;
  });
}

function closeButton() {
  const tip = C.view ? t('Close the wiring diagram and go back') : t('Back to the panel list');
  return html`<button class="key bare icon-only" data-a="close" title=${tip} aria-label=${t('Close')}>✕</button>`;
}

function wireBox({ n }: WireRow) {
  const tip = n
    ? t('Jump to another wire of this panel')
    : t(
        'This connection has no wire number. Its place in the order is shown — jump to another wire of this panel',
      );
  // Numbers of up to four characters get the normal look, so "1234" is normal and "12345" is long.
  // A wire without a number is long too, since noPos() stands in its place.
  return html`<button class="wire-no ${n && n.length <= 4 ? '' : 'long'}" data-a="pick" title=${tip}>
    <small>${t('WIRE')}</small><b class="ltr">${n ? num(n) : noPos()}</b>
  </button>`;
}

/** The wire's place in the order in force. */
function posH({ n }: WireRow, compact: boolean) {
  // Without a place in the order the whole label is left out, so "0 / 12" is never shown.
  const [place, count] = ordPos();
  if (!place) return nothing;
  let tip = 'This wire’s place in the number order (In sequence)';
  // The wire path is asked first, so its tip holds for wires with and without a number. The tip
  // about the list order is for the wide head alone.
  if (pathOn()) tip = 'This wire’s place along the wire path Next and Previous follow';
  else if (!n && !compact) tip = 'This wire’s place in the EPLAN list order (In sequence)';
  return html`<span class="place ${compact ? '' : 'chip'}" title=${t(tip)}>${t(pathOn() ? 'Wire path' : 'In sequence')}
    <bdi dir="ltr">${compact ? `${place}/${count}` : `${place} / ${count}`}</bdi></span>`;
}

function details(row: WireRow, compact: boolean) {
  const cutTip = t('The cut length of this wire, from the Varo 3D cut list');
  const outsideTip = t(
    "This wire is not in the filter: you went to it on the drawing. Next and Previous go on with the filter's wires.",
  );
  // Absent facts are dropped before the dots are set, so a dot stands only between two facts:
  // three facts get two dots, a single one gets none.
  const facts = [
    colOf(row) && html`<b class="cut">${swatch(row.c)}</b>`,
    secOf(row) && html`<b class="cut ltr">${secName(secOf(row))}</b>`,
    row.cm && html`<button class="length cut" data-tip title=${cutTip}>${cutWord(row)}</button>`,
  ].filter(Boolean);
  // Shown when the current wire does not pass the filter. The chip goes beside the badges in the
  // wide head and on the line below in the compact one, so exactly one of the two places takes it.
  const outside = pass(row)
    ? nothing
    : html`<button class="chip wait" data-tip title=${outsideTip}>⛃ ${t('outside the filter')}</button>`;
  return html`<div class="title">
    <p class="flow">
      ${facts.map((fact, i) => html`<span class="fact">${fact}${i < facts.length - 1 ? ' ·' : ''}</span>`)}
      ${clBadge(row)}${wireChg(row)}${compact ? nothing : outside}
    </p>
    <p class="whereabouts sub">
      ${compact ? outside : nothing}
      ${row.pg ? html`<span class="cut ltr">${row.pg}</span>` : nothing}
      ${compact ? posH(row, true) : nothing}
    </p>
  </div>`;
}

/** Taps that the server does not have yet. */
function waitingChip() {
  const { pending, cmp } = F;
  // Marks that wait for a new attempt come before those on their way: while any are pending, the
  // saving chip is not shown, even if fly() is above zero. This chip is a button that asks for a
  // flush; the saving chip is plain text.
  if (pending > 0) {
    const tip =
      'No answer from the server right now. Your Done marks are kept here and sent again by themselves — keep this window open until it is gone.';
    // The compact layout has room for the bare number only, so the full sentence stays in the
    // aria-label and the tip.
    return html`<button class="key slim waiting" data-a="flush" title=${t(tip)} aria-label=${t('%n waiting to send', { n: pending })}>
      ⏳ ${cmp ? pending : t('Not saved yet (%n) — trying again', { n: pending })}
    </button>`;
  }
  const n = fly();
  if (n === 0) return nothing;
  return html`<span class="chip go saving" title=${t('Your Done marks are being saved in the background — keep working.')}>
    ↑ ${cmp ? n : t('Saving %n…', { n })}
  </span>`;
}

/**
 * The button always shows F.seq; only its tip depends on the wire, because a wire without a number
 * is ordered by the EPLAN list and not by number.
 */
function seqH({ n }: WireRow) {
  const tip = n
    ? 'Ticked: Next and Previous go by wire number (9, 10, 11 …). Not ticked: they follow the wire path — the wires joined at the same terminal one after the other, then the nearest wire on the page. Remembered for you on this device.'
    : 'Ticked: Next and Previous go in the EPLAN list order, page by page. Not ticked: they follow the wire path — the wires joined at the same terminal one after the other, then the nearest wire on the page. Remembered for you on this device.';
  return html`<button class="key" data-a="seq" aria-pressed=${F.seq} title=${t(tip)}>
    ${F.seq ? '☑' : '☐'} <span>${t('In sequence')}</span>
  </button>`;
}

/** With the number of the filter's wires it is the whole button, without it the short chip. */
function filterButton(wires?: number) {
  // Compared with undefined and not tested for truth, so a filter with no wires still gives " (0)"
  // and the whole button. The count is printed only while a filter is on; otherwise it just
  // decides the width.
  const count = wires === undefined ? '' : ` (${wires})`;
  return html`<button class="key filter ${count ? '' : 'slim'}" data-a="flt" aria-pressed=${fltOn()}
    title=${t('Filter the wires by colour and cross-section')}>
    ⛃ <span class="cut">${fltOn() ? fltLabel(ltr) + count : t('Filter')}</span>
  </button>`;
}

function togetherButton() {
  if (C.view) return nothing;
  // F.grp counts the other panels without the one on show, hence the 1 added for the text: two
  // entries read "Together: 3 panels".
  const others = F.grp.length;
  return html`<button class="key" data-a="grp" aria-pressed=${others > 0}
    title=${t('Wire the same wire on identical panels at once — choose the panels')}>
    ▦ <span>${others > 0 ? t('Together: %n panels', { n: others + 1 }) : t('One panel')}</span>
  </button>`;
}

/**
 * The counts come from paintHead and cover the filter's wires when a filter is on, so the total
 * given to the filter button is the number of wires it lets through.
 */
function statusRows(row: WireRow, { done, total, open }: Counts) {
  const counts = html`<p class="counts"><b class="ltr">${done} / ${total}</b> <span>· ${t('%n open', { n: open })}</span></p>`;
  const choices = [seqH(row), filterButton(total), togetherButton()];
  // The wide layout lays everything in one bar. The compact one below keeps the counts and the
  // waiting chip in view and moves the order, filter, panels and left-out chips under Details.
  if (!F.cmp) return html`<div class="bar second">${counts}${hidH()}${waitingChip()}${choices}</div>`;
  const warning = html`<button class="key slim waiting" data-a="det"
    title=${t('A warning about the submittal or wire list in use — open Details to read it')}>
    ⚠ <span class="cut">${t('Submittal')}</span>
  </button>`;
  // What is folded away must still be noticed: a filter in force shows as a short chip, and a
  // source warning as a button. That button goes when Details is open, as it only serves to open
  // them.
  return html`<div class="bar second">
      ${counts}${waitingChip()}${fltOn() ? filterButton() : nothing}${F.srcWarn && !F.detOpen ? warning : nothing}
      <button class="key bare slim details" data-a="det" aria-expanded=${F.detOpen}
        title=${t('Show or hide the order, the filter, the panels together and the submittal in use')}>
        ${F.detOpen ? '▴' : '▾'} <span>${t('Details')}</span>
      </button>
    </div>
    ${F.detOpen ? html`<div class="wrap more">${choices}${hidH()}</div>` : nothing}`;
}

/**
 * Full screen uses the compact form on wide screens too, and drops the status rows altogether. The
 * grip that folds the head is left out while F.alt is set.
 */
function wireHead(row: WireRow, counts: Counts) {
  const compact = F.cmp || F.focus;
  const fold = t('Hide the top bar — pull it down again from the wire pill at the top');
  return html`<div class="bar first">
      ${closeButton()}${wireBox(row)}${details(row, compact)}${compact ? nothing : posH(row, false)}
      <button class="key icon-only" data-go="-1" title=${t('Previous wire')} aria-label=${t('Previous wire')}>‹</button>
      <button class="key icon-only" data-go="1" title=${t('Next open wire')} aria-label=${t('Next wire')}>›</button>
    </div>
    <div class="ends">${endH(row, 'f')}<span class="flip" aria-hidden="true">→</span>${endH(row, 't')}</div>
    ${F.focus ? nothing : statusRows(row, counts)}
    ${F.alt ? nothing : html`<button class="hgrab" data-a="toph" title=${fold} aria-label=${fold}></button>`}`;
}

/** The head without a wire: while the list is loading, when that failed, or when it has none to show. */
function plainHead() {
  // The panel's name is the default. A failure comes before loading, because a list that failed to
  // load may also count as not loaded and would otherwise show the spinner for good.
  let title = html`<b class="cut" dir="auto">${pname(F.loc)}</b>`;
  if (F.notice === 'failed') title = html`<b class="failure" role="alert">${F.failure}</b>`;
  else if (!F.loaded) title = html`<b><i class="ring"></i> ${t('Loading…')}</b>`;
  return html`<div class="bar first">${closeButton()}<div class="title">${title}</div></div>
    ${F.hid && F.notice !== 'failed' ? html`<div class="wrap more">${hidH()}</div>` : nothing}`;
}

export function paintHead(): void {
  // Only a failure takes the wire out of the head. Under the other notices the current wire stays,
  // if there is one.
  const row = F.notice === 'failed' ? null : cur();
  const counts = fltOn() ? countsOf(fltRows()) : panelCounts();
  // Guards against a panel or filter without wires, where the division would give NaN; the bar is
  // then 0% wide. With 3 of 12 done it is 25%, and it never passes 100%.
  $('progBar').style.width = `${counts.total ? Math.min(100, (100 * counts.done) / counts.total) : 0}%`;
  render(row ? wireHead(row, counts) : plainHead(), $('hd'));
}
