// The three faces of the status items: chips in the bar, the alert line under it, and the strip of details.
import { html, nothing, render, repeat } from '../../../kit/markup.ts';
import { changedUnderFinger } from '../../../kit/second-taps.ts';
import { rememberSwitch } from '../../../kit/storage.ts';
import type { Translate } from '../../base/texts.ts';
import { ed } from '../editor-calls.ts';
import { INFO_OPEN_KEY, type ShellState, type StateItem } from '../state.ts';
import { BTN_TIP, stateItems } from './items.ts';

const HIGHLIGHT_MS = 1200;

/** The theme's class for a severity. */
const LOOKS: Record<string, string> = { ok: 'go', warn: 'wait', warning: 'wait', err: 'stop' };
/**
 * "info", an unknown word and a missing severity all give an empty class, so they look plain.
 */
const lookOf = (severity = '') => LOOKS[severity] ?? '';

/** Makes the list anew; the alert line and the details read it. */
export function paintChips(S: ShellState): void {
  const { T, host, phone, canEdit } = S;
  const { chips, infobtn } = S.els;
  // Set before the return below, so the alert line and the details get a fresh list even while the
  // bar is not there.
  S.items = stateItems(S, { T, host, phone, canEdit, editor: ed(S) !== null });
  if (!chips || !infobtn) return;
  const chipOf = ({ k, sev, chip, full, title }: StateItem) =>
    html`<button class="chip ${lookOf(sev)}" data-pdchip=${k} title=${title || full}>${chip}</button>`;
  render(S.items.map(chipOf), chips);
  // Only warnings and errors count: items of ok, warn, info and err give a badge of 2.
  const pending = S.items.filter(({ sev }) => sev === 'warn' || sev === 'err').length;
  render(html`ⓘ${pending ? html`<span class="badge open">${pending}</span>` : nothing}`, infobtn);
  infobtn.setAttribute('aria-expanded', String(S.infoOpen));
}

function buttons(T: Translate, { btns }: StateItem) {
  if (!btns.length) return nothing;
  return html`<div class="pdr-keys">${btns.map(
    ({ pd, label, ghost }) =>
      html`<button class="key slim ${ghost ? 'plain' : ''}" data-pd=${pd} title=${T(BTN_TIP[pd])}>${label}</button>`,
  )}</div>`;
}

/** Shows the first decision that is pending and was not closed. */
export function paintAlert({ T, els: { alert }, items, alertHidden }: ShellState): void {
  if (!alert) return;
  // The list's order ranks the alerts: with `stale` and `orvelchg` both pending, the second shows
  // only once the first was closed.
  const item = items.find(({ k, alert: pending }) => pending && !alertHidden[k]);
  // What lies below it moves.
  if (alert.hidden === !!item) changedUnderFinger();
  // Must follow the comparison above, which reads the old value to tell whether the line is about
  // to appear or vanish.
  alert.hidden = !item;
  alert.className = `pdr-alert ${lookOf(item?.sev)}`;
  render(
    item
      ? html`<p title=${item.full}>${item.full}</p>${buttons(T, item)}
          <button class="key bare icon-only" data-pd="alertx" data-k=${item.k} title=${T('Hide this alert')} aria-label=${T('Close')}>×</button>`
      : nothing,
    alert,
  );
}

function row(T: Translate, item: StateItem) {
  const { k, sev, full, tags, lines, list } = item;
  const bullets = () =>
    html`<ul>${lines.map((line) => html`<li class=${lookOf(line.sev)}>${line.text}</li>`)}</ul>`;
  // `openInfo` finds the row by this `data-k`.
  return html`<div class=${lookOf(sev)} data-k=${k}>
    <p>${full}${tags.length ? html`: <bdi dir="ltr">${tags.join(', ')}</bdi>` : nothing}</p>
    ${list && lines.length ? bullets() : lines.map((line) => html`<p class="pdr-line">${line.text}</p>`)}
    ${buttons(T, item)}
  </div>`;
}

export function paintInfo({ T, els: { info }, items, infoOpen }: ShellState): void {
  if (!info) return;
  info.hidden = !infoOpen;
  // A function, so that no rows are built while the strip is closed.
  const strip = () => html`<header>
      <b>${T('Details')}</b>
      <button class="key bare icon-only" data-pd="infox" title=${T('Close the details strip')} aria-label=${T('Close')}>×</button>
    </header>
    ${repeat(
      items,
      ({ k }) => k,
      (item) => row(T, item),
    )}`;
  render(infoOpen ? strip() : nothing, info);
}

/**
 * The order matters: `paintChips` replaces `S.items`, and the other two would show the previous
 * list if they ran before it.
 */
export function paintState(S: ShellState): void {
  paintChips(S);
  paintAlert(S);
  paintInfo(S);
}

/**
 * Without `open` it flips the strip. The choice is stored for windows opened later, and everything
 * is repainted because the info button carries `aria-expanded` too.
 */
export function toggleInfo(S: ShellState, open = !S.infoOpen): void {
  S.infoOpen = open;
  rememberSwitch(INFO_OPEN_KEY, open);
  paintState(S);
}

/** Opens the details at an item's row. */
export function openInfo(S: ShellState, key: string): void {
  // A closed strip has no rows, so it must be open before the search below.
  if (!S.infoOpen) toggleInfo(S, true);
  // Only direct children are rows. The key is escaped because it becomes part of a selector.
  const found = S.els.info?.querySelector(`:scope > [data-k="${CSS.escape(key)}"]`);
  // The item may have gone since its chip was painted, as the list is made anew with each paint.
  if (!found) return;
  found.scrollIntoView({ block: 'nearest' });
  found.classList.add('lit');
  setTimeout(() => found.classList.remove('lit'), HIGHLIGHT_MS);
}
