// The queue of panels that one window goes through: its controls in the bar, and the status of each panel.
import { html, nothing } from '../../kit/markup.ts';
import { serverRead } from '../base/host.ts';
import { tip } from '../base/texts.ts';
import { int, str, yes } from '../base/values.ts';
import { openedDrawing } from '../drawing/slots.ts';
import type { ShellState } from './state.ts';
import { chipOf } from './status/chip.ts';

/** The place of the next panel without a drawing, going on from the queue's start; −1 when there is none. */
export function nextNotDrawn(S: ShellState): number {
  const others = S.ids.slice(1).map((_, step) => (S.idx + 1 + step) % S.ids.length);
  return others.find((place) => chipOf(S, S.ids[place]) === 'none') ?? -1;
}

export function queueHtml(S: ShellState) {
  const { T, ids, idx } = S;
  if (ids.length < 2) return nothing;
  const name = str(S.qnames[S.orvelId()]?.name);
  const first = idx === 0 ? 'This is the first panel in the queue.' : '';
  const last = idx === ids.length - 1 ? 'This is the last panel in the queue.' : '';
  const allDrawn = nextNotDrawn(S) < 0 ? 'All panels are drawn.' : '';
  return html`<div class="pdr-queue">
    <button class="key bare icon-only" data-pd="prev" ?disabled=${first !== ''} aria-label=${T('Previous panel')} title=${tip(T, 'Open the previous panel in the queue', first)}>‹</button>
    <button class="key bare" data-pd="qmenu" title=${T('Pick another panel of this queue')}><bdi class="of">${T('Panel %1 of %2', idx + 1, ids.length)}</bdi>${name ? html`<span class="dot"> · </span><bdi class="name">${name}</bdi>` : nothing} ▾</button>
    <button class="key bare icon-only" data-pd="next" ?disabled=${last !== ''} aria-label=${T('Next panel')} title=${tip(T, 'Open the next panel in the queue', last)}>›</button>
    ${S.phone ? nothing : html`<button class="key bare" data-pd="nextnd" ?disabled=${allDrawn !== ''} title=${tip(T, 'Jump to the next panel that has no drawing yet', allDrawn)}>${T('Next not drawn')}</button>`}
  </div>`;
}

/** Takes what the panel just loaded says of itself into the queue. */
export function noteLoaded(S: ShellState): void {
  const id = S.orvelId();
  const { panel, stale, orvel } = S.data;
  const entry = S.qnames[id];
  S.qnames[id] = { ...entry, name: panel?.name || entry?.name, type: panel?.type || entry?.type };
  const drawing = openedDrawing(S);
  S.qstat[id] = {
    ...S.qstat[id],
    // A state that the queue was told earlier, such as "none", would outrank the drawing in hand.
    ...(drawing && { state: '' }),
    status: str(drawing?.status),
    stale: yes(stale),
    not_current: orvel?.warning === 'not_current',
  };
}

/** Asks once for the status of the other panels. A failure leaves them "Not drawn". */
export async function loadQueueStatus(S: ShellState): Promise<void> {
  if (S.ids.length < 2) return;
  const answer = await serverRead(S.host, '/paneldraw/status', { orvel_ids: S.ids.join(',') });
  if (!answer?.ok || !Array.isArray(answer.items)) return;
  for (const item of answer.items) {
    const id = int(item?.orvel_id);
    // A panel that was opened or saved while the answer was on its way is known better.
    if (!id || id === S.orvelId() || S.qstat[id]) continue;
    S.qstat[id] = {
      status: str(item.status),
      state: str(item.state),
      stale: yes(item.stale),
      not_current: item.state === 'not_current',
      changed_since_publish: yes(item.changed_since_publish),
    };
  }
  S.events.emit('statusChanged');
}
