// Ends that the wire's own page does not show: asks the server for their pages, and offers the chip that goes there.
import './end-pages.css';
import { numberOf, textOf } from '../../kit/json-values.ts';
import { html, nothing, render } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import type { WireRow } from '../../wires/record.ts';
import { call } from '../base/app.ts';
import { $ } from '../base/page.ts';
import { t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { endNoun, epKey, epOf, offPage, otherEnd, ownLab, pageLab, svOf, weak } from '../list/ends.ts';
import { cur } from '../list/rows.ts';
import { type End, type EndLookup, F } from '../state.ts';
import { getPage, getPaths } from './pages.ts';
import { V } from './view.ts';

/** The server searches some pages for each request. */
const MOST_REQUESTS = 8;
const TO_FIRST = ['t', 'f'] as const;

async function search(k: string, end: End, wanted: () => boolean): Promise<EndLookup> {
  for (let request = 1; request <= MOST_REQUESTS && wanted(); request++) {
    const answer = await call('end_page', { k, end });
    if (!answer.ok) return { st: 'err' };
    const pp = Math.trunc(numberOf(answer.pp));
    if (answer.found && pp > 0) return { st: 'ok', pp, pg: textOf(answer.pg) };
    if (answer.found || !answer.partial) break;
  }
  return { st: 'none' };
}

async function lookEnd(row: WireRow, end: End): Promise<void> {
  const { endPages } = F;
  const sameSource = () => endPages === F.endPages;
  endPages.set(epKey(row, end), { st: 'busy' });
  const found = await search(row.k, end, sameSource);
  if (!sameSource()) return;
  endPages.set(epKey(row, end), found);
  if (found.st === 'ok' && found.pp !== row.pp) {
    void getPage(found.pp);
    // The server adds the end to that page's paths once it has found it.
    if (!svOf(row, found.pp, end)) void getPaths(found.pp, true);
  }
  if (cur()?.k === row.k) emit('drawingChanged');
}

/** Looks for each end that is not boxed, once for a visit. With `retry` also for those whose search has failed. */
export function lookEnds(row: WireRow, retry: boolean): void {
  for (const end of TO_FIRST) {
    const known = epOf(row, end);
    if (weak(end) && (!known || (retry && known.st === 'err'))) void lookEnd(row, end);
  }
}

const lookOf = (end: End) => (end === 'f' ? 'from' : 'to');

function chip(row: WireRow) {
  if (F.alt) {
    const end = otherEnd(F.alt);
    const tip = t("Back to the wire's own page");
    return html`<button class="pill back ${lookOf(end)}" data-a="altback" title=${tip} aria-label=${tip}>
      <span aria-hidden="true">‹</span> <span class="cut">${endNoun(end)} · ${t('p. %n', { n: ltr(ownLab(row)) })}</span>
    </button>`;
  }
  const end = TO_FIRST.find((one) => offPage(row, one));
  if (!end) return nothing;
  const n = ltr(pageLab(row, offPage(row, end)!));
  return html`<button class="pill ${lookOf(end)}" data-alt=${end} title=${t('Go to page %n', { n })}>
    <span class="cut">${t('%k on page %n', { k: endNoun(end), n })}</span> <span aria-hidden="true">›</span>
  </button>`;
}

export function paintX(): void {
  const row = F.pg && !F.notice ? cur() : null;
  const shown = row ? chip(row) : nothing;
  render(shown, $('xch'));
  if (shown !== nothing) V.uncover();
}
