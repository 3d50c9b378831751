// The page pill: steps to the previous and the next page that holds a wire of the filter.
import './page-pill.css';
import { html, render } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { haptic } from '../base/app.ts';
import { $ } from '../base/page.ts';
import { t } from '../base/texts.ts';
import { fltOn } from '../list/filter.ts';
import { pagesOf, pgAt, pgStep, wsfPgRanges } from '../list/order.ts';
import { select } from '../list/stepping.ts';
import { F } from '../state.ts';

function pgWhy(dir: number): string {
  if (fltOn())
    return t(
      dir < 0 ? 'No earlier page has a wire of the filter.' : 'No later page has a wire of the filter.',
    );
  return dir < 0
    ? t('This is the first page with wires of this panel.')
    : t('This is the last page with wires of this panel.');
}

/**
 * Gives a list of one sentence or none, so that callers can spread it into a join without leaving
 * a stray separator.
 */
const naming = (text: string, pages: readonly number[]) =>
  pages.length > 0 ? [t(text, { s: ltr(wsfPgRanges(pages)) })] : [];

/**
 * Without a page to go to, the button is marked with aria-disabled and not `disabled`, so it can
 * still be pressed, and pgGo then tells the reason. The key's name goes into the tip only, not
 * into the aria-label.
 */
function stepButton(dir: number) {
  const step = pgStep(dir);
  const name = step
    ? [
        t(dir < 0 ? 'Previous page (p. %n)' : 'Next page (p. %n)', { n: step.pp }),
        ...naming('no wires of this panel on p. %s', step.skipped),
      ].join(' — ')
    : t(dir < 0 ? 'Previous page' : 'Next page');
  const tip = step ? `${name} (${dir < 0 ? 'PageUp' : 'PageDown'})` : `${name} — ${pgWhy(dir)}`;
  return html`<button data-pgo=${dir} title=${tip} aria-label=${name} aria-disabled=${!step}>${dir < 0 ? '‹' : '›'}</button>`;
}

function pageLabel(n: number) {
  // Counts the pages of the whole panel, whatever the filter. With wires on pages 3, 7 and 9, page
  // 7 reads "page 2 of 3 with wires", beside its own number in the PDF.
  const pages = pagesOf(F.rows);
  const of = { a: n, b: F.pgTot };
  const tip = [
    F.pgTot ? t('PDF page %a of %b', of) : t('PDF page %n', { n }),
    t('page %a of %b with wires', { a: pages.indexOf(n) + 1, b: pages.length }),
  ].join(' · ');
  return html`<button id="pgl" data-tip title=${tip}>${F.pgTot ? t('p. %a / %b', of) : t('p. %n', { n })}</button>`;
}

export function pgPaint(): void {
  const page = F.alt || F.notice === 'failed' ? 0 : pgAt();
  $('pg').hidden = !page;
  $('app').classList.toggle('haspg', !!page);
  // Hiding the pill also drops its note, so an old sentence does not come back when the pill is
  // shown again.
  if (!page) {
    F.pgNote = '';
    return;
  }
  $('pg').setAttribute('aria-label', t('Pages'));
  render(
    html`<p id="pgn" role="status">${F.pgNote}</p>${stepButton(-1)}${pageLabel(page)}${stepButton(1)}`,
    $('pg'),
  );
}

const NOTE_MS = 3500;
let noteTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Stops the earlier timer first, or it would wipe a newer note too soon. The timer calls this same
 * function with an empty text, which clears the note and, being empty, starts no further timer.
 */
function pgNote(text: string): void {
  clearTimeout(noteTimer);
  F.pgNote = text;
  pgPaint();
  if (text) noteTimer = setTimeout(pgNote, NOTE_MS, '');
}

export function pgGo(dir: number): void {
  if (!pgAt()) return;
  // With nowhere to go, the reason appears as the note and the wire stays as it is.
  const step = pgStep(dir);
  if (!step) {
    pgNote(pgWhy(dir));
    return;
  }
  haptic();
  select(step.i);
  // When no page was passed over, both lists are empty and the text is '', which clears any note
  // left by the step before.
  pgNote(
    [
      ...naming('No wires of this panel on p. %s — skipped.', step.skipped),
      ...naming('The filter hides the wires on p. %s — skipped.', step.hidden),
    ].join(' '),
  );
}
