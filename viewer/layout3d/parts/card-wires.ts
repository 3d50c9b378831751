// The card's list of the part's wires.
import { classMap, html, nothing, repeat } from '../../kit/markup.ts';
import type { ModelPart } from '../../scene/record.ts';
import { u69, wireEnd } from '../../wires/names.ts';
import { fmtDate } from '../base/dates.ts';
import { partKey } from '../base/parts.ts';
import { icon, t, texts } from '../base/texts.ts';
import { type CardWire, S } from '../state.ts';
import { waitLine } from './card-info.ts';
import { drawTag, matching, mayUndo, ONLY_OWNER, valuesOf, WF, wfOf } from './wire-filter.ts';

/** Fewer wires are found without a search. */
const SEARCHED = 6;

/** The list is long enough for a search field. */
export const hasSearch = (rows: readonly CardWire[]): boolean => rows.length >= SEARCHED;

/** The wires left by the search and the part's filters. */
export const shownWires = (part: ModelPart): CardWire[] =>
  matching(S.wires[partKey(part)]?.rows ?? [], wfOf(partKey(part)), S.wq);

/**
 * A search of nothing but spaces does not count as a filter. This decides whether the card offers
 * to clear the filters and whether its heading tells how many wires are left.
 */
const isFiltered = (part: ModelPart): boolean =>
  S.wq.trim() !== '' || WF.some(({ key }) => wfOf(partKey(part))[key]);

/**
 * A missing number counts as an empty one and gets a dash, so the row keeps its place for the
 * number. Only `d === 1` counts as done, here and in the rest of the list.
 */
function number({ n = '', d }: CardWire) {
  if (!n) return html`<b class="none" title=${t('This connection has no wire number')}>—</b>`;
  return html`<b class=${classMap({ sleeve: true, upside: u69(n), done: d === 1 })}>${n}</b>`;
}

/**
 * A wire has at most one chip for its kind, as `cl` holds a single value; the chip for a new wire
 * comes on top of either.
 */
function badges({ cl, nw }: CardWire) {
  const kind =
    cl === 'bridge'
      ? html`<span class="chip" title=${t('A bridge between two terminals')}>${t('Bridge')}</span>`
      : cl === 'pe'
        ? html`<span class="chip" title=${t('A protective earth wire')}>PE</span>`
        : nothing;
  return html`${kind}${nw === 1 ? html`<span class="chip note">${t('new')}</span>` : nothing}`;
}

/**
 * The label prefers `pg` to `pp`, but only a `pp` above 0 makes it a button: `pg` "A3" with `pp`
 * 12 gives a button "Page A3", `pg` alone plain text, neither of them nothing. The button carries
 * the wire's key and not the page, so whoever handles the tap has to look the wire up.
 */
function page({ k, pg, pp = 0 }: CardWire) {
  const name = html`${t('Page')} <bdi>${pg || pp}</bdi>`;
  if (pp > 0)
    return html`<button class="copy" data-act="wpdf" data-k=${k}
      title=${t('Open the drawing at this page and find the wire')}>${icon('doc')}${name}</button>`;
  return pg ? name : nothing;
}

/**
 * Without `S.wiresMark` the list is read-only and shows a tick at most. Otherwise both buttons
 * carry the same action, so its handler has to tell marking from undoing by the wire's own state.
 */
function doneButton(row: CardWire) {
  const { k, d, busy } = row;
  if (!S.wiresMark) return d === 1 ? html`<span class="ticked">${icon('check')}</span>` : nothing;
  if (d !== 1)
    return html`<button class="key slim" data-act="wdone" data-k=${k} ?disabled=${busy}
      title=${t('Mark this wire done')}>${icon('check')}${t('Done')}</button>`;
  const may = mayUndo(row);
  // A mark that may not be undone sets only `aria-disabled`: the button still takes taps and its
  // title gives the reason. `disabled`, which stops taps altogether, is kept for a wire that is
  // busy.
  return html`<button class="key slim" data-act="wdone" data-k=${k} ?disabled=${busy} aria-pressed="true"
    aria-disabled=${may ? nothing : 'true'} title=${t(may ? 'Undo this mark' : ONLY_OWNER)}>${t('Undo')}</button>`;
}

function wire(row: CardWire) {
  const { c, s, ty, d, by, at, pending } = row;
  // Empty facts go before the row is drawn, so the dots stand only between facts that exist: with
  // `s` empty, `c` and `ty` are joined by a single dot.
  const about = [c, s, ty].filter(Boolean);
  const marked = d === 1 ? [by, fmtDate(at ?? '')].filter(Boolean) : [];
  return html`<li>
    <div class="named">${number(row)}${badges(row)}</div>
    <div class="what">
      <span class="ends ltr">${wireEnd(row, 'f') || '—'} → ${wireEnd(row, 't') || '—'}</span>
      <small class="flow"><span>${about.map((fact, i) => html`${i ? ' · ' : ''}<span class="ltr">${fact}</span>`)}</span>${page(row)}</small>
      ${pending ? html`<small class="late">${icon('clock')}${t('waiting to send')}</small>` : nothing}
      ${marked.length ? html`<small class="marked">✔ ${marked.map((fact, i) => html`${i ? ' · ' : ''}<bdi>${fact}</bdi>`)}</small>` : nothing}
    </div>${doneButton(row)}</li>`;
}

/**
 * The choices come from all rows and not from those left by the filters, so another value can be
 * picked without clearing first. An empty string stands for "All", and a filter with no values is
 * not drawn.
 */
function filters(part: ModelPart, rows: readonly CardWire[]) {
  const chosen = wfOf(partKey(part));
  return WF.map(({ key, en, ar }) => {
    const values = valuesOf(rows, key);
    if (!values.length) return nothing;
    return html`<label>${texts.language === 'ar' ? ar : en}<select data-wf=${key}>
      <option value="" .selected=${chosen[key] === ''}>${t('All')}</option>
      ${values.map((value) => html`<option value=${value} .selected=${chosen[key] === value}>${value}</option>`)}
    </select></label>`;
  });
}

/**
 * `rows` is the whole list and `left` what search and filters keep. The search field depends on
 * `rows`: with 6 wires it stays even when the text typed leaves one. Rows are keyed by `k`, so
 * each element stays with its wire when others drop out.
 */
function list(part: ModelPart, rows: readonly CardWire[]) {
  const left = shownWires(part);
  return html`
    ${
      hasSearch(rows)
        ? html`<input id="wq" class="search" type="search" enterkeyhint="search" autocomplete="off" autocapitalize="off"
          spellcheck="false" placeholder=${t('Search the wires')} aria-label=${t('Search the wires')} .value=${S.wq}>`
        : nothing
    }
    <div class="filters">${filters(part, rows)}</div>
    <div class="wrap">
      ${
        isFiltered(part)
          ? html`<button class="key slim" data-act="wfclear" title=${t('Clear the filters')}>${icon('x')}${t('Clear')}</button>`
          : nothing
      }
      <button class="key slim" data-act="wshow" ?disabled=${left.length === 0}
        title=${t('Mark both ends of every wire left in the 3D')}>${icon('eye')}${t('Show in 3D')}</button>
    </div>
    ${
      left.length
        ? html`<ul class="rows">${repeat(left, ({ k }) => k, wire)}</ul>`
        : html`<p class="sub">${t('No wire matches the filter.')}</p>`
    }`;
}

/**
 * The order of these checks matters. Busy comes first, so that reading anew shows the wait and not
 * the old list. Failure comes before the empty list, because `loadWires` stores a failed answer
 * with no rows, and it would otherwise read as a part without wires.
 */
function content(part: ModelPart) {
  const key = partKey(part);
  const answer = S.wires[key];
  const ask = (text: string, sign: 'bolt' | 'refresh') =>
    html`<button class="key" data-act="wires">${icon(sign)}${t(text)}</button>`;
  if (S.wiresBusy[key]) return waitLine(t('Reading the wires…'));
  if (!answer) return ask('Show the wires', 'bolt');
  if (answer.failed) return html`<p class="alert stop">${answer.error}</p>${ask('Try again', 'refresh')}`;
  if (!answer.rows.length) return html`<p class="sub">${t('No wires into or out of this part.')}</p>`;
  return list(part, answer.rows);
}

/** The wires that end on the part, as the workshop's list has them. */
export function paintWires(part: ModelPart) {
  const rows = S.wires[partKey(part)]?.rows ?? [];
  // Counted over all rows, whatever the filters hide: of 8 wires with 3 done and 2 left by a
  // filter, the heading says "2 of 8" and "3 of 8 done".
  const done = rows.filter(({ d }) => d === 1).length;
  const tag = drawTag(part);
  // A function, so that the wires are filtered for the heading only when a filter is on.
  const left = () => t('%v of %n', { v: shownWires(part).length, n: rows.length });
  // Both counts need at least one row. Without that test, a list not yet read would show 0 of 0 as
  // complete, since `done` equals the length there too.
  return html`<section class="wires"><h3>${icon('bolt')}${t('Wires')}
    ${rows.length && isFiltered(part) ? html`<span role="status">(${left()})</span>` : nothing}
    ${rows.length ? html`<span class="chip ${done === rows.length ? 'go' : ''}">${t('%d of %t done', { d: done, t: rows.length })}</span>` : nothing}</h3>
    ${
      tag
        ? html`<button class="key" data-act="wfind" title=${t('Open the drawing and find this part by its tag')}>${icon('search')}${t('Find on drawing')} <span class="ltr">${tag}</span></button>`
        : nothing
    }
    ${content(part)}</section>`;
}
