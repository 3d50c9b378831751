// Presses, moves and releases. A touch while reading is only watched for taps: the web view scrolls by itself. A mouse,
// and in markup mode every pointer, is followed all the way.
import { clientPoint, summed } from '../../kit/geometry.ts';
import { zoomByDoubleTap } from '../../kit/second-taps.ts';
import { ui } from '../base/elements.ts';
import { followLink, linkAt } from '../pages/links.ts';
import { startMomentum, stopMomentum } from '../pages/momentum.ts';
import { setZoom } from '../pages/navigation.ts';
import { ptOf } from '../pages/view.ts';
import { cfg, pages, S } from '../state.ts';
import { kindOf } from './classify.ts';
import type { Handlers } from './handlers.ts';
import { endPinch, movePinch, onTouchEnd, onTouchMove, onTouchStart, rel, startPinch } from './pinch.ts';
import { type Draw, eraserTaps, ghostClicks, input, type OneFinger, type Pan, taps } from './state.ts';

/** A touch this soon after a scroll stops the fling and is no tap. */
const FLING_MS = 120;
const SAMPLES = 8;

/** Px across plus down that a pointer may stray and still tap. */
const slop = (event: PointerEvent) => (event.pointerType === 'mouse' ? 3 : 8);
/** The web view scrolls with this pointer. */
const nativeTouch = (event: PointerEvent) => event.pointerType !== 'mouse' && !S.markup;

function onDown(event: PointerEvent, handlers: Handlers): void {
  if ((event.pointerType === 'mouse' && event.button !== 0) || !S.doc || !pages.length) return;
  stopMomentum();
  handlers.closePopups();
  if (nativeTouch(event)) {
    if (input.TP) return;
    // A second finger: neither of them taps.
    if (input.G) input.G = null;
    else
      input.G = { ...panOf(event, handlers), native: true, noTap: performance.now() - S.scrollAt < FLING_MS };
    return;
  }
  try {
    ui.viewer.setPointerCapture(event.pointerId);
  } catch {
    // Already gone; it is followed as long as it lasts.
  }
  input.ptrs.set(event.pointerId, clientPoint(event));
  if (input.ptrs.size === 2) {
    if (input.G && input.G.kind !== 'pinch') giveWay(input.G, handlers);
    startPinch();
  } else if (input.ptrs.size === 1) {
    event.preventDefault();
    input.G = classify(event, handlers);
  }
}

function panOf(event: PointerEvent, handlers: Handlers): Pan {
  const n = Number((event.target as Element).closest<HTMLElement>('[data-n]')?.dataset.n);
  const page = pages[n - 1] ?? null;
  return {
    kind: 'pan',
    pid: event.pointerId,
    x0: event.clientX,
    y0: event.clientY,
    sl0: ui.viewer.scrollLeft,
    st0: ui.viewer.scrollTop,
    moved: false,
    page,
    ...handlers.markUnder(page, event),
    native: false,
    noTap: false,
    samples: [],
    rn: false,
  };
}

function classify(event: PointerEvent, handlers: Handlers): OneFinger {
  const pan = panOf(event, handlers);
  const { page, mid, hdl, x0: x, y0: y } = pan;
  const { tool } = S;
  const editing = S.markup && cfg.can.markup && !S.busy;
  const on = !mid ? 'none' : mid === S.sel ? 'selected' : 'other';
  const kind = kindOf({ editing, tool, on, onHandle: hdl !== '', pageRead: !!page?.vp });
  if (kind === 'erase') return { ...pan, kind, trail: [{ x, y }], erased: false, denied: false };
  if (!page || kind === 'pan') return { ...pan, rn: editing && tool === 'renum' && !!page?.vp };
  if (kind === 'place') return { ...pan, kind, page };
  if (kind === 'drag') {
    const drag = { ...pan, kind, page };
    return handlers.prepDrag(drag, event) ? drag : pan;
  }
  const a = ptOf(page, event);
  return a ? { ...pan, kind, page, tool: tool as Draw['tool'], a, b: a, pts: [a], svg: '' } : pan;
}

function onMove(event: PointerEvent, handlers: Handlers) {
  const { G } = input;
  if (G && G.kind !== 'pinch' && G.native) {
    if (event.pointerId === G.pid && strayed(G, event)) G.moved = true;
    return;
  }
  if (!input.ptrs.has(event.pointerId)) return;
  input.ptrs.set(event.pointerId, clientPoint(event));
  if (!G) return;
  if (G.kind === 'pinch') return movePinch();
  if (event.pointerId !== G.pid) return;
  if (strayed(G, event)) G.moved = true;
  if (G.kind === 'draw') handlers.moveDraw(G, event);
  if (G.kind === 'erase') handlers.eraseAt(G, event.clientX, event.clientY);
  if (!G.moved) return;
  if (G.kind === 'pan') pan(G, event);
  if (G.kind === 'drag') handlers.moveDrag(G, event);
  if (G.kind === 'place') input.G = { ...G, kind: 'pan', noTap: true, samples: [], rn: false };
}

const strayed = (G: OneFinger, event: PointerEvent) =>
  summed({ x: G.x0, y: G.y0 }, clientPoint(event)) > slop(event);

function pan(G: Pan, event: PointerEvent): void {
  const { x, y } = clientPoint(event);
  ui.viewer.scrollTo(G.sl0 + G.x0 - x, G.st0 + G.y0 - y);
  G.samples = [...G.samples, [event.timeStamp, x, y] as const].slice(-SAMPLES);
}

/** The pointer left: lifted, taken away by the web view, or lost. */
function onUp(event: PointerEvent, handlers: Handlers) {
  const { G } = input;
  const lifted = event.type !== 'pointercancel';
  if (G && G.kind !== 'pinch' && G.native) {
    if (event.pointerId !== G.pid) return;
    input.G = null;
    if (!lifted || G.moved || G.noTap) return;
    ghostClicks.swallow();
    return tap(G, event, handlers);
  }
  // Taking the capture from the element under the finger also reports a loss.
  if (event.type === 'lostpointercapture' && ui.viewer.hasPointerCapture(event.pointerId)) return;
  if (!input.ptrs.delete(event.pointerId) || !G) return;
  if (event.pointerType === 'mouse') ghostClicks.swallow();
  if (G.kind === 'pinch') {
    if (input.ptrs.size < 2) afterPinch();
    return;
  }
  if (event.pointerId !== G.pid) return;
  input.G = null;
  if (lifted) finish(G, event, handlers);
  else giveWay(G, handlers);
}

/** The finger that stays goes on moving the content; it neither draws nor taps. */
function afterPinch(): void {
  endPinch();
  taps.forget();
  const [left] = input.ptrs;
  if (!left) return;
  const [pid, { x, y }] = left;
  input.G = {
    kind: 'pan',
    pid: pid as number,
    x0: x,
    y0: y,
    sl0: ui.viewer.scrollLeft,
    st0: ui.viewer.scrollTop,
    moved: true,
    page: null,
    mid: '',
    hdl: '',
    native: false,
    noTap: true,
    samples: [[performance.now(), x, y]],
    rn: false,
  };
}

function finish(G: OneFinger, event: PointerEvent, handlers: Handlers) {
  switch (G.kind) {
    case 'pan':
      if (G.moved) return startMomentum(G.samples, event.timeStamp);
      if (G.noTap) return;
      return G.rn && !G.mid ? handlers.rnPick(G, event) : tap(G, event, handlers);
    case 'place':
      return handlers.placeAt(G, event);
    case 'draw':
      return handlers.endDraw(G);
    case 'drag':
      return G.moved ? handlers.endDrag(G) : handlers.openMarkSheet(G.mid, false);
    case 'erase':
      if (!G.moved && G.mid) {
        const again = eraserTaps.second({ ...clientPoint(event), time: event.timeStamp });
        return again ? undefined : handlers.removeMark(G.mid);
      }
      if (G.erased) handlers.changed(true);
  }
}

/** Ends a gesture that was taken away: strokes are dropped, a moved mark goes back, what was erased stays erased. */
function giveWay(G: OneFinger, handlers: Handlers): void {
  if (G.kind === 'draw') handlers.clearDraw(G);
  if (G.kind === 'drag' && G.moved) handlers.cancelDrag(G);
  if (G.kind === 'erase' && G.erased) handlers.changed(true);
}

/** Answers a tap: marks come first, then wires, then links; what is left zooms or unselects. */
function tap(gesture: OneFinger, event: PointerEvent, handlers: Handlers) {
  const { page, mid } = gesture;
  const point = { x: event.clientX, y: event.clientY };
  const double = taps.second({ ...point, time: event.timeStamp });
  // The first tap has led to another place, which nobody has seen yet.
  if (double && input.followed) return;
  input.followed = false;

  if (mid && cfg.can.markup && S.marks.some((mark) => mark.id === mid)) {
    taps.forget();
    if (S.markup && S.sel !== mid) handlers.selectMark(mid);
    else handlers.openMarkSheet(mid, false);
    return;
  }

  if (double) {
    const { x, y } = rel(point);
    setZoom(S.zoom > 1.05 ? 1 : 2, x, y);
    return;
  }
  const link = S.links && page?.vp ? linkAt(page, event) : null;
  const wires = handlers.wswHit(gesture, event);
  const card = () => wires && handlers.wswCard(wires.P, wires.ks, wires.about);
  if (!link) card();
  link?.then((found) => {
    if (!found) return card();
    input.followed = true;
    followLink(found);
  });
  if (!wires && S.sel) handlers.selectMark('');
}

/** Listens to fingers, pen and mouse on the reading area. Called once, when the screen has been built. */
export function bindGestures(handlers: Handlers): void {
  const { viewer } = ui;
  const cancel = (event: Event) => event.preventDefault();
  viewer.addEventListener('pointerdown', (event) => onDown(event, handlers));
  viewer.addEventListener('pointermove', (event) => onMove(event, handlers));
  for (const end of ['pointerup', 'pointercancel', 'lostpointercapture'] as const)
    viewer.addEventListener(end, (event) => onUp(event, handlers));
  viewer.addEventListener('touchstart', onTouchStart, { passive: true });
  viewer.addEventListener('touchmove', onTouchMove, { passive: false });
  viewer.addEventListener('touchend', onTouchEnd, { passive: true });
  viewer.addEventListener('touchcancel', onTouchEnd, { passive: true });
  viewer.addEventListener('contextmenu', cancel);
  viewer.addEventListener('dragstart', cancel);
  ghostClicks.watch(viewer);
  zoomByDoubleTap(viewer);
}

const block = (event: TouchEvent) => {
  if (event.cancelable) event.preventDefault();
};

/**
 * In markup mode every touch is for the tools and none scrolls by itself. Off again while reading: a blocking listener
 * would make each scroll wait for the page.
 */
export function setTouchBlock(on: boolean): void {
  const { viewer } = ui;
  viewer.classList.toggle('marking', on);
  for (const name of ['touchstart', 'touchend'] as const) {
    if (on) viewer.addEventListener(name, block, { passive: false });
    else viewer.removeEventListener(name, block);
  }
}
