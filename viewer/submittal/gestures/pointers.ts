// Presses, moves and releases. A touch while reading is only watched for taps: the web view scrolls by itself. A mouse,
// and in markup mode every pointer, is followed all the way.
import { type Point, summed } from '../../kit/geometry.ts';
import { startMomentum, stopMomentum } from '../pages/momentum.ts';
import { ptOf } from '../pages/view.ts';
import { cfg, pages, S } from '../state.ts';
import { ui } from '../ui.ts';
import { kindOf } from './classify.ts';
import type { Hands } from './hands.ts';
import { type Draw, ghostClicks, hand, type OneFinger, type Pan } from './state.ts';
import { tap, taps } from './tap.ts';
import { endPinch, movePinch, startPinch } from './zooming.ts';

/** A touch this soon after a scroll stops the fling and is no tap. */
const FLING_MS = 120;
const SAMPLES = 8;
/** How long clicks outside the reading area are swallowed after a reading tap and after a mouse button. */
const GHOST_TAP_MS = 400;
const GHOST_MOUSE_MS = 350;

/** Px across plus down that a pointer may stray and still tap. */
const slop = (event: PointerEvent) => (event.pointerType === 'mouse' ? 3 : 8);
const at = (event: PointerEvent): Point => ({ x: event.clientX, y: event.clientY });
/** The web view scrolls with this pointer. */
const nativeTouch = (event: PointerEvent) => event.pointerType !== 'mouse' && !S.markup;

export function onDown(event: PointerEvent, hands: Hands): void {
  if ((event.pointerType === 'mouse' && event.button !== 0) || !S.doc || !pages.length) return;
  stopMomentum();
  hands.closePopups();
  if (nativeTouch(event)) {
    if (hand.TP) return;
    // A second finger: neither of them taps.
    if (hand.G) hand.G = null;
    else hand.G = { ...panOf(event), native: true, noTap: performance.now() - S.scrollAt < FLING_MS };
    return;
  }
  try {
    ui.viewer.setPointerCapture(event.pointerId);
  } catch {
    // Already gone; it is followed as long as it lasts.
  }
  hand.ptrs.set(event.pointerId, at(event));
  if (hand.ptrs.size === 2) {
    if (hand.G && hand.G.kind !== 'pinch') giveWay(hand.G, hands);
    startPinch();
  } else if (hand.ptrs.size === 1) {
    event.preventDefault();
    hand.G = classify(event, hands);
  }
}

function panOf(event: PointerEvent): Pan {
  const target = event.target as Element;
  const n = Number(target.closest<HTMLElement>('[data-n]')?.dataset.n);
  return {
    kind: 'pan',
    pid: event.pointerId,
    x0: event.clientX,
    y0: event.clientY,
    sl0: ui.viewer.scrollLeft,
    st0: ui.viewer.scrollTop,
    moved: false,
    page: pages[n - 1] ?? null,
    mid: target.closest('[data-mk]')?.getAttribute('data-mk') ?? '',
    native: false,
    noTap: false,
    samples: [],
    rn: false,
  };
}

function classify(event: PointerEvent, hands: Hands): OneFinger {
  const pan = panOf(event);
  const { page, mid } = pan;
  const { tool } = S;
  const editing = S.markup && cfg.can.markup && !S.busy;
  const kind = kindOf({ editing, tool, onSelected: !!mid && mid === S.sel, pageRead: !!page?.vp });
  if (kind === 'erase') return { ...pan, kind, erased: false, denied: false };
  if (!page || kind === 'pan') return { ...pan, rn: editing && tool === 'renum' && !!page?.vp };
  if (kind === 'place') return { ...pan, kind, page };
  if (kind === 'drag') {
    const hdl = (event.target as Element).closest('[data-hdl]')?.getAttribute('data-hdl') ?? '';
    const drag = { ...pan, kind, page, hdl };
    return hands.prepDrag(drag, event) ? drag : pan;
  }
  const a = ptOf(page, event);
  return a ? { ...pan, kind, page, tool: tool as Draw['tool'], a, b: a, pts: [a], svg: '' } : pan;
}

export function onMove(event: PointerEvent, hands: Hands) {
  const { G } = hand;
  if (G && G.kind !== 'pinch' && G.native) {
    if (event.pointerId === G.pid && strayed(G, event)) G.moved = true;
    return;
  }
  if (!hand.ptrs.has(event.pointerId)) return;
  hand.ptrs.set(event.pointerId, at(event));
  if (!G) return;
  if (G.kind === 'pinch') return movePinch();
  if (event.pointerId !== G.pid) return;
  if (strayed(G, event)) G.moved = true;
  if (G.kind === 'draw') hands.moveDraw(G, event);
  if (!G.moved) return;
  if (G.kind === 'pan') pan(G, event);
  if (G.kind === 'drag') hands.moveDrag(G, event);
  if (G.kind === 'erase') hands.eraseAt(G, event.clientX, event.clientY);
  if (G.kind === 'place') hand.G = { ...G, kind: 'pan', noTap: true, samples: [], rn: false };
}

const strayed = (G: OneFinger, event: PointerEvent) => summed({ x: G.x0, y: G.y0 }, at(event)) > slop(event);

function pan(G: Pan, event: PointerEvent): void {
  const { x, y } = at(event);
  ui.viewer.scrollTo(G.sl0 + G.x0 - x, G.st0 + G.y0 - y);
  G.samples = [...G.samples, [event.timeStamp, x, y] as const].slice(-SAMPLES);
}

/** The pointer left: lifted, taken away by the web view, or lost. */
export function onUp(event: PointerEvent, hands: Hands) {
  const { G } = hand;
  const lifted = event.type !== 'pointercancel';
  if (G && G.kind !== 'pinch' && G.native) {
    if (event.pointerId !== G.pid) return;
    hand.G = null;
    if (!lifted || G.moved || G.noTap) return;
    ghostClicks.swallowFor(GHOST_TAP_MS);
    return tap(G, event, hands);
  }
  // Taking the capture from the element under the finger also reports a loss.
  if (event.type === 'lostpointercapture' && ui.viewer.hasPointerCapture(event.pointerId)) return;
  if (!hand.ptrs.delete(event.pointerId) || !G) return;
  if (event.pointerType === 'mouse') ghostClicks.swallowFor(GHOST_MOUSE_MS);
  if (G.kind === 'pinch') {
    if (hand.ptrs.size < 2) afterPinch();
    return;
  }
  if (event.pointerId !== G.pid) return;
  hand.G = null;
  if (lifted) finish(G, event, hands);
  else giveWay(G, hands);
}

/** The finger that stays goes on moving the content; it neither draws nor taps. */
function afterPinch(): void {
  endPinch();
  taps.forget();
  const [left] = hand.ptrs;
  if (!left) return;
  const [pid, { x, y }] = left;
  hand.G = {
    kind: 'pan',
    pid: pid as number,
    x0: x,
    y0: y,
    sl0: ui.viewer.scrollLeft,
    st0: ui.viewer.scrollTop,
    moved: true,
    page: null,
    mid: '',
    native: false,
    noTap: true,
    samples: [[performance.now(), x, y]],
    rn: false,
  };
}

function finish(G: OneFinger, event: PointerEvent, hands: Hands) {
  switch (G.kind) {
    case 'pan':
      if (G.moved) return startMomentum(G.samples, event.timeStamp);
      if (G.noTap) return;
      return G.rn && !G.mid ? hands.rnPick(G, event) : tap(G, event, hands);
    case 'place':
      return hands.placeAt(G, event);
    case 'draw':
      return hands.endDraw(G);
    case 'drag':
      return G.moved ? hands.endDrag(G) : hands.openMarkSheet(G.mid, false);
    case 'erase':
      if (!G.moved && G.mid) return hands.removeMark(G.mid);
      if (G.erased) hands.changed(true);
  }
}

/** Ends a gesture that was taken away: strokes are dropped, a moved mark goes back, what was erased stays erased. */
function giveWay(G: OneFinger, hands: Hands): void {
  if (G.kind === 'draw') hands.clearDraw(G);
  if (G.kind === 'drag' && G.moved) hands.cancelDrag(G);
  if (G.kind === 'erase' && G.erased) hands.changed(true);
}
