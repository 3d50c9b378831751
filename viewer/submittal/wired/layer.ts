// The wires over a page, done ones in green and on request the others in grey, and which of them a tap means.
import './wired.css';
import { type Box, boxAround, clamp } from '../../kit/geometry.ts';
import { type Drawn, drawn } from '../../kit/markup.ts';
import type { WirePathEntry } from '../../wires/record.ts';
import { wsfHitAt, wsfHitPick, wsfLabStacks } from '../../wires/tap.ts';
import type { WiresHit } from '../gestures/handlers.ts';
import type { OneFinger } from '../gestures/state.ts';
import { ptOf } from '../pages/view.ts';
import { cfg, pages, S, type ViewerPage } from '../state.ts';
import { isDrawn, type WiredPage, WS } from './state.ts';

/** How much the boxes of a wire without a line are grown, in 1/10000 of the page. */
const GROW = 25;

/** A wire's line, or its boxes where the line was not traced. */
function wire({ k, ok, pl, f, t, lab }: WirePathEntry, look: string): Drawn {
  if (ok === 1 && pl?.length) {
    const lines = pl.map((line) => `M${line.map(Math.round).join(' ')}`).join('');
    return drawn`<path class="${look}" data-k="${k}" d="${lines}"/>`;
  }
  return drawn`${[f, t, lab].map(
    (box) =>
      box?.length === 4 &&
      drawn`<rect class="${look}" data-k="${k}" x="${box[0] - GROW}" y="${box[1] - GROW}" width="${box[2] + 2 * GROW}" height="${box[3] + 2 * GROW}"/>`,
  )}`;
}

function wires({ byK, paths }: WiredPage): Drawn {
  const shown = paths.paths.flatMap((entry) => {
    const row = (entry.e ?? 'w') === 'w' && byK.get(entry.k);
    return row && isDrawn(row) ? wire(entry, row.d ? 'done' : 'open') : [];
  });
  return drawn`${shown}`;
}

const layerOf = (page: ViewerPage) => page.el.querySelector<SVGSVGElement>(':scope > .wires');

/** What each layer shows. */
const shown = new WeakMap<SVGSVGElement, string>();

function makeLayer(page: ViewerPage): SVGSVGElement {
  const layer = page.svg.cloneNode() as SVGSVGElement;
  layer.setAttribute('class', 'wires');
  layer.setAttribute('viewBox', '0 0 10000 10000');
  // Over the drawing, under the links and the marks.
  page.el.insertBefore(layer, page.el.querySelector(':scope > .links') ?? page.svg);
  sizes.observe(page.el);
  return layer;
}

/** Lines follow the size of the page on the screen, but stay thin enough to read it. */
function setBand(page: ViewerPage, layer: SVGSVGElement): void {
  layer.style.setProperty('--band', `${clamp(page.bw / 132, 3, 12).toFixed(1)}px`);
}

/** Sets the width of the lines on every page. */
export function wswBands(): void {
  for (const page of pages) {
    const layer = layerOf(page);
    if (layer) setBand(page, layer);
  }
}

const sizes = new ResizeObserver(wswBands);

/** Paints the wires of a page, or takes them away while there is nothing to show. */
export function wswPaint(page: ViewerPage): void {
  const entry = WS.pg.get(page.n);
  const live = WS.on && WS.same === true && entry?.rows;
  const layer = layerOf(page) ?? (live ? makeLayer(page) : null);
  if (!layer) return;
  setBand(page, layer);
  const text = live ? String(wires(entry)) : '';
  if (text === shown.get(layer)) return;
  shown.set(layer, text);
  layer.innerHTML = text;
}

/** Paints every page that has wires on it or read for it. */
export function wswPaintAll(): void {
  for (const page of pages) if (layerOf(page) || WS.pg.has(page.n)) wswPaint(page);
}

/** How far beside a wire a tap may land, in px. */
const reach = ({ pointerType }: PointerEvent) => (pointerType === 'mouse' ? 8 : 16);

/** Px around a tap that its card leaves free. */
const AROUND_TAP = 20;

/** The wires that a tap on the drawing means; null when it means none. */
export function wswHit({ page }: OneFinger, event: PointerEvent): WiresHit | null {
  if (!cfg.wired || !WS.on || !WS.same || !page?.vp || S.tool !== 'none') return null;
  const entry = WS.pg.get(page.n);
  const at = ptOf(page, event);
  if (!entry?.rows || !at) return null;
  entry.stk ??= wsfLabStacks(entry.rows, entry.paths, true);
  const hits = wsfHitAt(
    entry.stk,
    entry.paths,
    new Set(entry.rows.filter(isDrawn).map(({ k }) => k)),
    (at.x / page.w1) * 10_000,
    (at.y / page.h1) * 10_000,
    page.w / 10_000,
    page.h / 10_000,
    reach(event),
  );
  const pick = wsfHitPick(hits);
  if (!pick) return null;
  const ks = 'ks' in pick ? pick.ks : [pick.k];
  const { clientX: x, clientY: y } = event;
  const tap: Box = [x - AROUND_TAP, y - AROUND_TAP, x + AROUND_TAP, y + AROUND_TAP];
  return { P: entry, ks, about: { wire: boxAround([tap, ...onScreen(page, ks)])!, tap } };
}

/** Where the shapes of these wires are, in px of the window. */
function onScreen(page: ViewerPage, keys: readonly string[]): Box[] {
  return [...page.el.querySelectorAll<SVGElement>(':scope > .wires > *')]
    .filter(({ dataset }) => keys.includes(dataset.k ?? ''))
    .map((shape) => {
      const { left, top, right, bottom } = shape.getBoundingClientRect();
      return [left, top, right, bottom];
    });
}
