// Paints all that stands around the drawing: head, source strip, bar, tools, pills, chips and the list's notices.

import { html } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { createGoneMessage } from '../../workshop/gone.ts';
import type { SourceBlock } from '../../wsrc/record.ts';
import { $, messageButton, showNotice, toast } from '../base/page.ts';
import { t, texts } from '../base/texts.ts';
import { paintX } from '../drawing/end-pages.ts';
import { wireName } from '../list/ends.ts';
import { fltOn } from '../list/filter.ts';
import { refreshPanels, sourceSwitched } from '../list/refresh.ts';
import { cur } from '../list/rows.ts';
import { C, F } from '../state.ts';
import { paintBar } from './bar.ts';
import { paintMiss } from './ends.ts';
import { paintHead } from './head.ts';
import { flags } from './layout.ts';
import { pgPaint } from './page-pill.ts';
import { paintTools } from './tools.ts';

function finishedNotice() {
  // Looks through all rows of the panel, not just the filter's: the filter may be finished while
  // other wires are open, and then the way on is to show them all. With no open wire left, the
  // text below holds even under a filter.
  if (fltOn() && F.rows.some(({ d }) => !d))
    return html`<span class="sign">✅</span><b>${t('Every wire of this filter is done.')}</b>
      <div class="wrap">${messageButton('fltclear', 'Show all wires', '', 'main')}${messageButton('flt', 'Filter', '⛃')}</div>`;
  return html`<span class="sign">✅</span><b>${t('Panel 100% wired.')}</b>
    ${messageButton('close', C.view ? 'Close' : 'Back to the panel list', '', 'main')}`;
}

/**
 * The keys are the values of F.notice. Each entry is a function, so its text and language are
 * settled when it is painted, not when the module loads.
 */
const NOTICES = {
  failed: () => messageButton('reload', 'Try again', '↻', 'main'),
  empty: () => html`<b>${t('No wire in this panel.')}</b>`,
  gone: () =>
    html`<b>${t('This wire is not on the wire list any more. Refresh the window you came from.')}</b>
      ${messageButton('close', 'Close', '', 'main')}`,
  unmatched: () =>
    html`<b>${t('No wire matches this filter.')}</b>${messageButton('fltclear', 'Show all wires', '', 'main')}`,
  finished: finishedNotice,
};

/**
 * Dismissing the message forgets the lost wire and repaints the message alone, not the whole
 * screen.
 */
const goneMessage = createGoneMessage($('app'), t, () => {
  F.gone = null;
  paintGone();
});

function paintGone(): void {
  // Either wire may be null, and null passes through unnamed. The current wire's name goes along
  // as the second argument.
  const [gone, now] = [F.gone, cur()].map((row) => row && ltr(wireName(row)));
  goneMessage(gone && t('Wire %n is not in the wire list now in use.', { n: gone }), now);
}

let frame = 0;

export function paintScreen(): void {
  // A direct call also does the work of a paint already queued, so that one is cancelled. The
  // reset to 0 matters as much: paintSoon asks for a frame only while this is 0, and a stale id
  // would stop all later paints.
  cancelAnimationFrame(frame);
  frame = 0;
  flags();
  paintHead();
  paintBar();
  paintTools();
  pgPaint();
  paintMiss();
  paintX();
  showNotice(F.notice ? NOTICES[F.notice]() : '');
  paintGone();
}

/** Paints before the next frame, once for all that changes until then. */
export function paintSoon(): void {
  frame ||= requestAnimationFrame(paintScreen);
}

export function paintSource(src: SourceBlock | null): void {
  const strip = $('wsrc');
  // When VaroSrc is not on the page, nothing is painted and the strip is read below as it stands.
  window.VaroSrc?.paint(strip, src, {
    scr: 'wire',
    ar: texts.language === 'ar',
    client: !!C.client,
    toast,
    onChange: () => void sourceSwitched(),
    onUnsure: () => void refreshPanels(),
  });
  // Read from the strip itself, so it must come after the paint call. The head shows its warning
  // button from this flag, hence the repaint that follows; a hidden strip counts as no warning.
  F.srcWarn = !strip.hidden && strip.querySelector('.wsrc-warn') !== null;
  paintSoon();
}
