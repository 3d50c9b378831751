// The filter bar, and the switches that change what the screen shows without changing the item.
import { live } from 'lit-html/directives/live.js';
import { html, render } from '../../kit/markup.ts';
import { haptic } from '../../workshop/feedback.ts';
import { tip } from '../base/controls.ts';
import { el } from '../base/elements.ts';
import { setPreference } from '../base/preferences.ts';
import { t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { counts } from '../list/rows.ts';
import { repaintState } from '../list/stepping.ts';
import { F, type ItemFilter } from '../state.ts';
import { savingPill } from './chips.ts';

/**
 * `filter` is both the value in `data-flt` and the one compared with `F.flt` for the pressed
 * state. `label` and `what` are passed in English.
 */
const segment = (filter: ItemFilter, label: string, what: string, n: number) =>
  html`<button data-flt=${filter} aria-pressed=${F.flt === filter} ${tip(what)}>
    ${t(label)}<span class="n"><bdi dir="ltr">${n}</bdi></span></button>`;

export function paintFbar(): void {
  const bar = el('fbar');
  // Hidden when the panel has no rows, and in the compact layout while the details are closed.
  bar.hidden = F.rows.length === 0 || (F.cmp && !F.detOpen);
  // The old content stays in the hidden bar and is replaced by the next paint that shows it.
  if (bar.hidden) return;
  const { total, open, done } = counts();
  // Include installed matters only under All, so under the other filters this reason disables the
  // tick and explains why.
  const why =
    F.flt === 'all'
      ? ''
      : 'Only with All: Remaining never shows installed items and Installed shows only them.';
  // `live` compares the tick with the box as it is in the page. A tap changes the box by itself,
  // and a comparison with the last rendered value could leave it out of step with `F.inc`.
  render(
    html`<div class="segments" role="group" aria-label=${t('Filter')}>
        ${segment('all', 'All', 'Show every item of this panel', total)}
        ${segment('open', 'Remaining', 'Show only the items not installed yet', open)}
        ${segment('done', 'Installed', 'Show only the installed items (green)', done)}
      </div>
      <label class="tick ${why ? 'off' : ''}"
        ${tip('Next and Previous also stop on installed items (otherwise they skip them)', why)}>
        <input type="checkbox" data-inc .checked=${live(F.inc)} ?disabled=${!!why}><span>${t('Include installed')}</span>
      </label>
      <button class="key" data-who aria-pressed=${F.who}
        ${tip('Show or hide who installed each item and when — in the list, the head and on the drawing (this device remembers it)')}>
        👤 <span class="word">${t('Show who installed')}</span></button>
      <span class="end" aria-live="polite">${savingPill(false)}</span>`,
    bar,
  );
}

/** Show who installed, or Include installed. */
function setSwitch(name: 'who' | 'inc', on: boolean) {
  // These two switches change only what is painted for the items, so a repaint is enough and no
  // layout event is sent.
  setPreference(name, on);
  haptic();
  repaintState();
}

/** Details or Full screen: both change the room that the panes have. */
function setRoom(name: 'detOpen' | 'focus', on: boolean) {
  // `detOpen` also decides whether the compact layout shows the filter bar. The preference is set
  // before the events, and `layoutChanged` goes out before `panesChanged`.
  setPreference(name, on);
  haptic();
  emit('layoutChanged');
  emit('panesChanged');
}

export const whoSet = (on: boolean): void => setSwitch('who', on);
export const incSet = (on: boolean): void => setSwitch('inc', on);
export const setDet = (on: boolean): void => setRoom('detOpen', on);
export const setFocus = (on: boolean): void => setRoom('focus', on);
