// The strip under the top bar: how much is wired on this page and in the whole submittal, and the way to each page.
import { html, nothing, render, repeat } from '../../kit/markup.ts';
import { isolated } from '../../kit/texts.ts';
import { ui } from '../base/elements.ts';
import { ic, t } from '../base/texts.ts';
import { curPage } from '../pages/view.ts';
import { pages } from '../state.ts';
import { countsOf, WS } from './state.ts';

type Progress = 'full' | 'part' | 'none';

/**
 * The order of the tests matters: 5 of 5 gives 'full', 2 of 5 'part', 0 of 5 'none', but 0 of 0
 * would also give 'full'. `chips` drops pages without wires before asking. The word doubles as the
 * CSS class of the chip and of its legend mark.
 */
const progressOf = ({ done, total }: { done: number; total: number }): Progress =>
  done >= total ? 'full' : done > 0 ? 'part' : 'none';

const LEGEND: [Progress, string][] = [
  ['full', 'all done'],
  ['part', 'part done'],
  ['none', 'not started'],
];

const ring = () => html`<i class="ring"></i>`;
const notice = (text: string) => html`<p class="note">${ic('warn', 18)}<span>${text}</span></p>`;

/** Why no wire is marked: the wire list was made for another submittal, or for none yet. */
function elsewhere() {
  const sub = WS.sum?.sub;
  // Either a name or an id is enough to point at the other submittal; without a name the notice
  // below shows `#` and the id.
  if (!sub?.name && !sub?.archiver_id)
    return notice(
      t('No approved submittal is used for the wiring of this project yet, so no wire is marked here.'),
    );
  return notice(
    t(
      'This is not the submittal the wire list was made for (%s), so no wire is marked here. Open that one to see the wired wires.',
      { s: sub.name ? isolated(sub.name) : `#${sub.archiver_id}` },
    ),
  );
}

function chips(current: number) {
  const wired = (WS.sum?.pages ?? []).filter(({ total }) => total > 0);
  if (!wired.length) return nothing;
  return html`<div class="page-chips">${repeat(
    wired,
    ({ pp }) => pp,
    (page) => {
      const { pp, done, total, pg } = page;
      const told = [t('Page %p: %d of %t wires done', { p: pp, d: done, t: total }), pg].filter(Boolean);
      const tip = `${told.join(' · ')} — ${t('click to go to that page')}`;
      return html`<button class=${progressOf(page)} data-do="wired-page" data-page=${pp} title=${tip} aria-label=${tip}
        aria-current=${pp === current ? 'page' : nothing}><span>${pp}</span></button>`;
    },
  )}</div>`;
}

function counts() {
  // Before the pages are built there is no current page to ask for, so page 1 stands in.
  const current = pages.length ? curPage() : 1;
  const here = countsOf(current);
  // While a page is being read its entry exists with `rows` still null, which shows the ring; a
  // failed read removes the entry again.
  const entry = WS.pg.get(current);
  const { done = 0, total = 0 } = WS.sum ?? {};
  return html`<p class="counts">
      <b>${here && entry && !entry.rows ? ring() : nothing}${
        here ? t('Wired %d / %t on this page', { d: here.done, t: here.total }) : t('No wires on this page')
      }</b>
      <span>${t('%d / %t wires done in this submittal', { d: done, t: total })}</span>
    </p>
    <div class="legend">
      <label class="tick" title=${t('Also show the wires that are not done yet, in faint grey')}>
        <input type="checkbox" .checked=${WS.faint}><span>${t('Open wires')}</span>
      </label>
      ${LEGEND.map(([progress, text]) => html`<span><i class=${progress}></i>${t(text)}</span>`)}
    </div>
    ${
      entry?.rows && !entry.pathsOk
        ? notice(
            t(
              'The lines of this page could not be read right now — the count is right, the drawing shows no green.',
            ),
          )
        : nothing
    }${chips(current)}`;
}

function content() {
  if (!WS.on) return nothing;
  // The order of these checks decides what is told. A failed first read leaves `WS.sum` unset, so
  // its error has to be tested before the missing sum, or the strip would stay blank.
  if (WS.loading && !WS.sum)
    return html`<p class="note">${ring()}<span>${t('Reading the wiring of this project…')}</span></p>`;
  if (WS.err) return notice(WS.err);
  if (!WS.sum) return nothing;
  return WS.same ? counts() : elsewhere();
}

/** The page whose chip was brought into sight. */
let centred = '';

/** Paints the strip. It is there only while the layer is on. */
export function wswBar(): void {
  ui.wired.hidden = !WS.on;
  render(content(), ui.wired);
  // `aria-current` is set on one chip at most, and on none when the current page has no wires.
  const chip = ui.wired.querySelector<HTMLElement>('[aria-current]');
  const at = chip?.dataset.page ?? '';
  // Only for another page: the row may be under a finger.
  if (chip && at !== centred) {
    const row = chip.parentElement!;
    // Puts the middle of the chip in the middle of the row: a chip 40 wide at 500 in a row of 300
    // gives 500 - 130 = 370. The browser limits values beyond either end.
    row.scrollLeft = chip.offsetLeft - (row.clientWidth - chip.offsetWidth) / 2;
  }
  // Without a current chip this becomes empty, so switching the layer off and on centres the same
  // page again.
  centred = at;
}
