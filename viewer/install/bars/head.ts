// The head: which item this is and how far the panel is, in two compact rows or in full; and the strip under it.
import { live } from 'lit-html/directives/live.js';
import { html, nothing, render } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import type { SourceBlock } from '../../wsrc/record.ts';
import { datasheetButton, leftToRight, spin, tip } from '../base/controls.ts';
import { el } from '../base/elements.ts';
import { tagOf } from '../base/names.ts';
import { toast } from '../base/notices.ts';
import { t, texts } from '../base/texts.ts';
import { pollWhole, switchSource } from '../list/loading.ts';
import { counts, cur, mineToday } from '../list/rows.ts';
import type { InstallRow } from '../record.ts';
import { C, F } from '../state.ts';
import { jumpButton, nextButton, previousButton } from './bar.ts';
import { chip, itemChips, partLine, problemChip, savingPill, stateChip } from './chips.ts';

/** Letters that fit a small phone's head in the large type. */
const LONG_TAG = 6;

type Counts = ReturnType<typeof counts>;

const closeButton = () =>
  html`<button class="key bare icon-only" data-a="close" ${tip('Close this screen')}>✕</button>`;

function chooser() {
  const options = F.panels.map(
    ({ loc, name, done, total }) =>
      html`<option value=${loc} .selected=${live(loc === F.loc)}>${ltr(`${name || loc} · ${done}/${total}`)}</option>`,
  );
  return html`<label class="field chooser"><select data-inst-panel ${tip('Choose the panel to install')}>
    ${options.length > 0 ? options : html`<option value=${F.loc}>${F.loc}</option>`}</select></label>`;
}

const progressWords = ({ done, total, pct, open }: Counts) =>
  html`<b>${t('%d / %t installed', { d: done, t: total })}</b> <span>· ${leftToRight(`${pct}%`)}</span>
    <span>· ${t('%n remaining', { n: open })}</span>`;

function todayChip() {
  const n = mineToday();
  return n > 0 ? chip(t('Today: %n', { n }), 'go', 'What you installed today on this panel') : nothing;
}

function waitingButton(compact: boolean) {
  if (F.pending <= 0) return nothing;
  return html`<button class="key slim waiting" data-a="flush" ${tip('Send what is waiting on the phone now')}>
    ⏳ <span>${compact ? F.pending : t('%n waiting to send', { n: F.pending })}</span></button>`;
}

const togetherButton = () => html`<button class="key slim" data-a="grp" aria-pressed=${F.grp.length > 0}
  ${tip('Install the same item on identical panels at once — choose the panels')}>
  ▦ <span>${F.grp.length > 0 ? t('Together: %n panels', { n: F.grp.length + 1 }) : t('One panel')}</span></button>`;

/** The description, after the part number unless that already stands in for the tag. */
const description = (row: InstallRow) => partLine(row.pn?.[0] === tagOf(row) ? '' : row.pn?.[0], row.desc);

const tagBlock = (
  row: InstallRow,
) => html`<div class="title" title=${t('Swipe here for the next / previous item')}>
  <b class="tag big cut ${tagOf(row).length > LONG_TAG ? 'long' : ''}">${tagOf(row)}</b>
  <small class="part-line" title=${row.desc || nothing}>${description(row)}</small></div>`;

const fullHead = (row: InstallRow, now: Counts) => html`<div class="bar top full">
  ${closeButton()}${chooser()}${tagBlock(row)}${datasheetButton(row)}
  <div class="counts">
    <p>${leftToRight(`${F.i + 1} / ${F.rows.length}`)} · ${progressWords(now)}</p>
    <p class="chips">${todayChip()}${waitingButton(false)}${togetherButton()}</p>
  </div>
  <p class="chips runs item-chips">${itemChips(row)}${stateChip(row)}${problemChip(row)}</p>
</div>`;

function filterButton() {
  if (F.flt === 'all') return nothing;
  return html`<button class="key slim filtered" data-a="det" ${tip('A filter is on — open Details to change it')}>
    ⏷ <span class="cut">${t(F.flt === 'open' ? 'Remaining' : 'Installed')}</span></button>`;
}

const details = (row: InstallRow) => html`<div class="details">
  <div class="wrap">${chooser()}${datasheetButton(row)}${togetherButton()}${todayChip()}</div>
  ${row.desc ? html`<p class="part-line small">${description(row)}</p>` : nothing}
  <p class="wrap">${itemChips(row)}${problemChip(row)}</p>
</div>`;

/** Each of these takes room from the count in a small head; the styles then leave words out. */
function crowding(row: InstallRow): string {
  const extras = [F.flt !== 'all', F.pending > 0, row.issue].filter(Boolean).length;
  return extras > 1 ? 'crowded packed' : extras > 0 ? 'crowded' : '';
}

const compactHead = (row: InstallRow, now: Counts) => html`<div class="heads">
    <div class="bar top">
      ${closeButton()}
      ${jumpButton(html`<bdi dir="ltr"><b>${F.i + 1}</b>/${F.rows.length}</bdi>`)}
      ${tagBlock(row)}${previousButton()}${nextButton()}
    </div>
    <div class="bar second ${crowding(row)}">
      <p class="whole">${progressWords(now)}</p>
      ${stateChip(row)}${row.issue ? chip('⚠', 'stop sign', 'Problem') : nothing}
      ${filterButton()}${waitingButton(true)}${savingPill(true)}
      <button class="key bare" data-a="det" aria-expanded=${F.detOpen}
        ${tip('Show or hide the panel, the datasheet, the filters and the panels together')}>
        ${F.detOpen ? '▴' : '▾'} <span>${t('Details')}</span></button>
    </div>
  </div>
  ${F.detOpen ? details(row) : nothing}`;

function headWithoutItem(now: Counts) {
  if (F.failure) {
    const again = html`<button class="key" data-a="reload" ${tip('Try again')}>↻ <span>${t('Try again')}</span></button>`;
    return html`<p class="message" role="alert" dir="auto">${F.failure.text}</p>${F.failure.retry ? again : nothing}`;
  }
  if (!F.loaded) return spin();
  return html`${chooser()}<div class="title"><p class="sub">${t('No item on this panel.')}</p>
    <p class="whole small">${progressWords(now)}</p></div>`;
}

export function paintHead(): void {
  const row = cur();
  const now = counts();
  el('prog').style.setProperty('--done', `${Math.min(100, Math.max(0, now.pct))}%`);
  const head =
    row && !F.failure
      ? (F.cmp ? compactHead : fullHead)(row, now)
      : html`<div class="bar top">${closeButton()}${headWithoutItem(now)}</div>`;
  render(head, el('head'));
}

/** The strip that tells which submittal and 3D run the screen reads. */
export function paintSource(src: SourceBlock | null): void {
  window.VaroSrc.paint(el('wsrc'), src, {
    scr: 'inst',
    ar: texts.language === 'ar',
    client: !!C.client,
    toast,
    onChange: switchSource,
    onUnsure: pollWhole,
  });
}
