// The list of calls: what the screens asked the app, in words a newcomer can read.
import { html, nothing, repeat } from '../../viewer/kit/markup.ts';
import type { CallRecord } from '../server/rooms.ts';
import type { CallRow } from './state.ts';

const SHOWN = 200;

/** A live document's exchange that brings no change of its own: one a second, each answered a little differently. */
const onlyListens = ({ ask }: CallRecord) => (ask as { body?: { ops?: string } } | null)?.body?.ops === '[]';

const same = (a: CallRecord, b: CallRecord) =>
  a.action === b.action &&
  a.who === b.who &&
  ((onlyListens(a) && onlyListens(b)) ||
    JSON.stringify([a.ask, a.answer]) === JSON.stringify([b.ask, b.answer]));

/**
 * Puts the latest state of a call into the list, newest first. A call that asked and was told the same as the one of its name
 * before, as a poll does, joins that row.
 */
export function withCall(rows: CallRow[], call: CallRecord): CallRow[] {
  const known = rows.findIndex((row) => row.n === call.n);
  const list = rows.filter((_, index) => index !== known);
  const before = list.findIndex((row) => row.action === call.action && row.who === call.who);
  if (call.answer !== undefined && before >= 0 && same(list[before], call)) {
    return list.map((row, index) => (index === before ? { ...row, ...call, times: row.times + 1 } : row));
  }
  const row = { ...call, times: 1 };
  if (known >= 0) return rows.map((old, index) => (index === known ? row : old));
  return [row, ...list].slice(0, SHOWN);
}

const failed = (answer: unknown): { code?: string } | null =>
  typeof answer === 'string' || answer === null || (answer as { ok?: boolean }).ok === false
    ? ((answer ?? {}) as object)
    : null;

function outcome(call: CallRow) {
  if (call.answer === undefined) {
    return html`<span class="chip"><i class="ring"></i>${call.progress || 'waiting'}</span>`;
  }
  const wrong = failed(call.answer);
  if (wrong) return html`<span class="chip stop">${wrong.code || 'no JSON'}</span>`;
  return html`<span class="sub">${call.took} ms</span>`;
}

const pretty = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value, null, 2));

const size = (bytes: number) =>
  bytes < 1000 ? `${bytes} B` : `${(bytes / 1000).toLocaleString('en', { maximumFractionDigits: 0 })} kB`;

function file(room: string, call: CallRow, name: string, bytes: number) {
  const address = `/app/sent?${new URLSearchParams({ room, call: String(call.n), file: name })}`;
  return html`<a class="file" href=${address} target="_blank">${name} · ${size(bytes)}</a>`;
}

function row(room: string, call: CallRow, open: boolean, toggle: (n: number) => void) {
  const files = Object.entries(call.files);
  return html`<li class=${open ? 'open' : nothing}>
    <button class="call" aria-expanded=${open} @click=${() => toggle(call.n)}>
      <code>${call.action}</code>
      ${call.times > 1 ? html`<span class="sub">× ${call.times}</span>` : nothing}
      <span class="gap"></span>${outcome(call)}
      <small>${call.who} · ${call.screen} · ${new Date(call.at).toLocaleTimeString('en-GB')}</small>
    </button>
    ${
      open
        ? html`<h3>Asked</h3><pre>${pretty(call.ask)}</pre>
          ${files.length ? html`<h3>Bytes sent along</h3><p class="wrap">${files.map(([name, bytes]) => file(room, call, name, bytes))}</p>` : nothing}
          <h3>Answered</h3><pre>${call.answer === undefined ? 'Nothing yet' : pretty(call.answer)}</pre>`
        : nothing
    }
  </li>`;
}

/** The list, with the rows in `open` showing their questions and answers. */
export function callList(
  room: string,
  calls: readonly CallRow[],
  open: ReadonlySet<number>,
  toggle: (n: number) => void,
) {
  if (calls.length === 0) {
    return html`<p class="state">Open a screen in the phone. Everything it asks the app shows up here.</p>`;
  }
  return html`<ol class="calls">${repeat(
    calls,
    (call) => call.n,
    (call) => row(room, call, open.has(call.n), toggle),
  )}</ol>`;
}
