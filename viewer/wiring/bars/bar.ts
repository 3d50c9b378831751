// The bottom bar: Note, Skip or Undo, Done, and the roads to the 3D page. Compact and in Full screen it is one row.
import './bar.css';
import { html, nothing, render } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { doneAt } from '../../wires/names.ts';
import type { WireRow } from '../../wires/record.ts';
import { $ } from '../base/page.ts';
import { t } from '../base/texts.ts';
import { mayUndo } from '../done/taps.ts';
import { routeWhy, why3d } from '../links/layout3d.ts';
import { notesOffered } from '../links/notes.ts';
import { rrLine, rrShown, rrWhy } from '../links/route-update.ts';
import { ENDS, endNoun } from '../list/ends.ts';
import { twinOf } from '../list/panels.ts';
import { cur, pname } from '../list/rows.ts';
import { C, type End, F } from '../state.ts';

/**
 * Kept in English and put through `t` at each use.
 */
const NO_RIGHT = 'Only a workshop technician can mark this.';

/**
 * The count is taken as 0 while none are loaded or the wire has no entry; the badge and the second
 * half of the tip appear only above 0.
 */
function wsnBtn({ k }: WireRow, short: boolean) {
  if (!notesOffered()) return nothing;
  const n = F.wsnC?.get(k) ?? 0;
  const write = t('Write a note on this wire, or a general note for the panel — with pictures or PDFs (N)');
  const tip = n > 0 ? `${write} — ${t('%n open notes on this wire', { n })}` : write;
  return html`<button class="key ${short ? 'icon-only' : ''}" data-a="wsnote" title=${tip} aria-label=${tip}>
    ✎${short ? nothing : html`<span class="word">${t('Note')}</span>`}
    ${n > 0 ? html`<span class="badge open on-key">${n}</span>` : nothing}
  </button>`;
}

/**
 * One chip for each panel worked on together with this one, showing how the same wire stands
 * there. Without such panels, or in Full screen, the row is left out.
 */
function twinsRow(row: WireRow) {
  if (F.grp.length === 0 || F.focus) return nothing;
  const chips = F.grp.map((loc) => {
    const twin = twinOf(loc, row);
    // ○ is a twin still open, — a panel without this wire. A done twin replaces ○ with ✓ and the
    // name of who did it.
    let [sign, tip] = twin ? ['○', ''] : ['—', t('This wire is not on that panel')];
    if (twin?.d) [sign, tip] = ['✓', `${t('Done')} — ${twin.by}`];
    return html`<span class="chip ${twin?.d ? 'go' : ''}" ?data-tip=${!!tip} title=${tip || nothing}>
      <bdi class="cut">${pname(loc)}</bdi> ${sign}
    </span>`;
  });
  return html`<div class="twins runs">${chips}</div>`;
}

function openButtons(row: WireRow, short: boolean) {
  // `tip` comes in as English and is translated here, while `words` must be translated by the
  // caller. The button is disabled without the right to mark and while this wire is busy. In the
  // short bar the tip also tells of the missing right, because Full screen has no line below the
  // bar that says so.
  const done = (which: 'one' | 'all', tip: string, words: string, arrow = '') =>
    html`<button class="key large grow ${which === 'all' ? 'main' : 'go'}" data-done=${which}
      ?disabled=${!C.mark || F.busy.has(row.k)} title=${short && !C.mark ? `${t(tip)} — ${t(NO_RIGHT)}` : t(tip)}>
      ✓ <span class="word">${words}</span> ${arrow}
    </button>`;
  const skip = html`<button class="key ${short ? 'icon-only' : ''}" data-go="1" data-skip aria-label=${t('Skip')}
    title=${t('Leave this wire open and go to the next one')}>
    ⤼${short ? nothing : html`<span class="word">${t('Skip')}</span>`}
  </button>`;
  if (F.grp.length === 0) {
    // A connection without a number has no numbering to confirm, so its tip speaks of connecting
    // only.
    const tip = row.n
      ? 'Mark this wire numbered and connected correctly, then the next wire'
      : 'Mark this wire connected correctly, then the next wire';
    return [skip, done('one', tip, t('Done'), '›')];
  }
  // This panel counts as one, and each twin that is still open adds one. With three panels
  // together, of which one has the wire open, one has it done and one lacks it, the button says 2.
  const n = 1 + F.grp.filter((loc) => twinOf(loc, row)?.d === 0).length;
  return [
    skip,
    done(
      'one',
      'Mark this wire done on this panel only, then the next wire',
      t(short ? 'Here' : 'Done here'),
    ),
    done(
      'all',
      'Mark this wire done on this panel and on the panels together, then the next wire',
      t(short ? 'All %n' : 'Done on all %n', { n }),
    ),
  ];
}

/**
 * Replaces Skip and Done once the wire is done: Undo, who did it and when, and the way to the next
 * open wire. In the short bar the name and time move into the Next button to save a place.
 */
function doneButtons(row: WireRow, short: boolean) {
  let undoTip = short ? t('Undo: mark this wire not done again') : '';
  // The missing right to mark is told first, since it rules out undoing whoever made the mark.
  if (!C.mark) undoTip = t(NO_RIGHT);
  else if (!mayUndo(row))
    undoTip = t('Only the person who marked this wire, or a user with the undo-all right, can undo it.');
  // The short bar drops the year and its hyphen, the first 5 of the 16 characters, which leaves
  // month, day and minutes.
  const time = doneAt(row).slice(short ? 5 : 0);
  const waiting = short ? '⏳' : `⏳ ${t('waiting to send')}`;
  // While the mark waits in the offline queue, that is shown instead of the time. Without either
  // the value is empty and the dot after the name is left out.
  const when = row.pend ? waiting : time && ltr(time);
  const who = html`✓ <bdi class="cut">${row.by}</bdi>${row.by && when ? ' · ' : ''}${when}`;
  const next = t('Next open wire');
  // Undo is marked with aria-disabled, not disabled, so it can still get focus and clicks and its
  // reason can be shown; the markup alone does not stop a click.
  return [
    html`<button class="key stop ${short ? 'icon-only' : ''}" data-a="undo" aria-disabled=${!mayUndo(row)}
      ?data-tip=${!mayUndo(row)} title=${undoTip || nothing} aria-label=${t('Undo')}>
      ↶${short ? nothing : html`<span class="word">${t('Undo')}</span>`}
    </button>`,
    short
      ? html`<button class="key main large grow next" data-go="1" title=${row.by ? `${next} — ${t('Done')}: ${row.by}` : next}>
          <span class="cut">${next} ›</span><small class="who">${who}</small>
        </button>`
      : html`<span class="who chip go">${who}</span>
        <button class="key main large grow" data-go="1" title=${next}><span class="word">${next}</span> ›</button>`,
  ];
}

function endButton(row: WireRow, end: End) {
  // A reason why the end cannot be shown takes the place of the tip and also marks the button as
  // disabled; an empty one means that it can be shown.
  const why = why3d(row, end);
  const shows =
    end === 'f'
      ? 'Show the source device in the 3D layout (Back returns here)'
      : 'Show the destination device in the 3D layout (Back returns here)';
  const tip = why || t(shows);
  return html`<button class="key" data-3d=${end} title=${tip} aria-label=${tip} aria-disabled=${!!why}>
    🧊 <span>${t('%k in 3D', { k: endNoun(end) })}</span>
  </button>`;
}

/**
 * Without route data for the panel there is no button at all; when only this wire has no route,
 * the button stays and its tip says why.
 */
function routeBtn(row: WireRow) {
  if (!F.routes) return nothing;
  const why = routeWhy(row);
  const tip = why || t('Show the route of this wire in the 3D layout (Close returns here)');
  return html`<button class="key route" data-a="route" title=${tip} aria-label=${tip} aria-disabled=${!!why}>
    🧭 <span>${t('Route in 3D')}</span>
  </button>`;
}

function rrBtn() {
  if (!rrShown()) return nothing;
  const why = rrWhy();
  const tip =
    why ||
    t(
      "Ask Varo 3D to route this panel's wires again on its current 3D layout — no new drawing, no new revision (about 1-4 minutes)",
    );
  // The progress or failure of an update stands beside the button as a status, which screen
  // readers announce when it changes.
  const line = rrLine();
  return html`<button class="key" data-a="reroute" title=${tip} aria-label=${tip} aria-disabled=${!!why}>
      ↻ <span>${t('Update routes')}</span>
    </button>
    ${line ? html`<p class="line ${line.failed ? 'failed' : ''}" role="status" title=${line.tip ?? nothing}>${line.text}</p>` : nothing}`;
}

const d3Row = (row: WireRow) =>
  html`<div class="row3d wrap">${ENDS.map((end) => endButton(row, end))}${routeBtn(row)}${rrBtn()}</div>`;

/**
 * Needed only in the short bar, where the row of 3D buttons is folded away until `F.d3Open` is
 * set.
 */
function d3Toggle() {
  const tip = F.d3Open
    ? t('Hide the 3D buttons')
    : t('Show the 3D buttons: FROM in 3D, TO in 3D, Route in 3D, Update routes');
  return html`<button class="key icon-only" data-a="d3" title=${tip} aria-label=${tip} aria-expanded=${F.d3Open}>🧊</button>`;
}

/**
 * Puts the bar together for a user who may work on wires. In the short form the 3D row opens above
 * the main buttons; otherwise it is always there, below them. The line about the missing right is
 * left out in Full screen.
 */
function workBar(row: WireRow) {
  const short = F.cmp || F.focus;
  return html`${twinsRow(row)}${short && F.d3Open ? d3Row(row) : nothing}
    <div class="bar acts">
      ${wsnBtn(row, short)}${row.d ? doneButtons(row, short) : openButtons(row, short)}${short ? d3Toggle() : nothing}
    </div>
    ${short ? nothing : d3Row(row)}
    ${C.mark || F.focus ? nothing : html`<p class="line">${t(NO_RIGHT)}</p>`}`;
}

/**
 * Offers the route and Close only. `F.routes` is tested here as well as in `routeBtn`, so that no
 * empty row is left when there are no routes.
 */
const viewBar = (row: WireRow) =>
  html`${F.routes ? html`<div class="row3d wrap alone">${routeBtn(row)}</div>` : nothing}
    <div class="bar acts">
      <p class="line">${t('View only: nothing can be marked from here.')}</p>
      <button class="key" data-a="close" title=${t('Close the wiring diagram and go back')}>${t('Close')}</button>
    </div>`;

/**
 * Builds the whole bar anew from `C`, `F` and the current row, so a change of state shows once
 * this is called again.
 */
export function paintBar(): void {
  const row = F.notice === 'failed' ? null : cur();
  $('bar').hidden = !row;
  // Without a row the bar is emptied as well as hidden, so no buttons of an earlier wire stay in
  // the page.
  render(row ? (C.view ? viewBar : workBar)(row) : nothing, $('bar'));
}
