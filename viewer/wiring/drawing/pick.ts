// A tap on the drawing picks a wire; where several are equally near, the list "Which wire?" asks.
import './pick.css';
import { clamp, type Point } from '../../kit/geometry.ts';
import { html, nothing, render } from '../../kit/markup.ts';
import type { LabelStack, WireRow } from '../../wires/record.ts';
import { type WirePick, wsfHitAt, wsfHitPick } from '../../wires/tap.ts';
import { haptic } from '../base/app.ts';
import { $ } from '../base/page.ts';
import { t } from '../base/texts.ts';
import { clBadge, num, swatch } from '../list/badges.ts';
import { endsLine, pathsOf } from '../list/ends.ts';
import { secName, secOf } from '../list/filter.ts';
import { cur, rowOf } from '../list/rows.ts';
import { select } from '../list/stepping.ts';
import { F } from '../state.ts';
import { wsfLabStacks } from './label-stacks.ts';
import { textOfPage } from './pages.ts';
import { V } from './view.ts';

/** How far beside a wire a tap may land, in screen px. */
const REACH = { mouse: 8, finger: 16 };
const MARGIN = 6;

/** The stacks of the page that was tapped last with what they were made from. */
const TP = { from: [] as unknown[], stk: [] as LabelStack[], keys: new Set<string>() };

function tapStacks(pp: number) {
  const from = [pp, F.rows, F.paths.get(pp)?.list, textOfPage(pp)];
  if (from.some((source, i) => source !== TP.from[i])) {
    const rows = F.rows.filter((row) => row.pp === pp);
    const stk = wsfLabStacks(rows, textOfPage(pp), { paths: pathsOf(pp) }, true);
    Object.assign(TP, { from, stk, keys: new Set(rows.map(({ k }) => k)) });
  }
  return TP;
}

function tapHits(point: Point, pointerType: string): WirePick {
  if (!F.shown || !cur()) return null;
  const { stk, keys } = tapStacks(F.shown);
  const [unitX, unitY] = V.size().map((side) => side / 10000);
  const { x, y } = V.toStage(point);
  const reach = pointerType === 'mouse' ? REACH.mouse : REACH.finger;
  const paths = { paths: pathsOf(F.shown) };
  return wsfHitPick(
    wsfHitAt(stk, paths, keys, x / unitX, y / unitY, V.scale() * unitX, V.scale() * unitY, reach),
  );
}

/** Goes to a wire, whatever the filter; the current one is framed again. */
export function tapSel(k: string): void {
  tapListClose();
  const i = F.index.get(k);
  if (i === undefined) return;
  haptic();
  if (i === F.i && F.notice !== 'finished') V.focus(true);
  else select(i);
}

/** The viewer's question: true when the tap has met a wire. */
export function tapGo(point: Point, pointerType: string): boolean {
  const pick = tapHits(point, pointerType);
  if (pick && 'k' in pick) tapSel(pick.k);
  else if (pick) {
    haptic();
    tapList(pick.ks, point);
  }
  return pick !== null;
}

function choice(row: WireRow) {
  return html`<button class="jump ${row.d ? 'done' : ''}" data-tk=${row.k} title=${t('Go to this wire')} aria-current=${row === cur()}>
    <b class="sleeve cut">${row.n ? num(row.n) : '—'}</b>
    <span class="what">
      <span class="cut"><bdi dir="ltr">${endsLine(row)}</bdi></span>
      <small class="cut sub">${swatch(row.c)} <bdi dir="ltr">${secOf(row) && secName(secOf(row))}</bdi> ${clBadge(row)}</small>
    </span>
    ${row.d ? html`<span class="ticked">✓</span>` : nothing}
  </button>`;
}

function tapList(keys: readonly string[], { x, y }: Point): void {
  tapListClose();
  const view = $('view');
  const list = Object.assign(document.createElement('div'), { id: 'tpk', className: 'card' });
  list.setAttribute('role', 'dialog');
  list.setAttribute('aria-label', t('Which wire?'));
  render(
    html`<header>
        <b>${t('Which wire?')}</b>
        <button class="key bare icon-only" data-a="tpx" title=${t('Close without changing')} aria-label=${t('Close')}>✕</button>
      </header>
      <div>${keys.flatMap((k) => rowOf(k) ?? []).map(choice)}</div>`,
    list,
  );
  view.append(list);
  // In Full screen the bars float over the view.
  const [head, bar] = V.inset?.() ?? [0, 0];
  list.style.left = `${clamp(x - 20, MARGIN, view.clientWidth - list.offsetWidth - MARGIN)}px`;
  list.style.top = `${clamp(y + 14, head + MARGIN, view.clientHeight - bar - list.offsetHeight - MARGIN)}px`;
}

export const tapListOpen = (): boolean => document.getElementById('tpk') !== null;

export function tapListClose(): void {
  document.getElementById('tpk')?.remove();
}
