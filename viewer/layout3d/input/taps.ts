// Taps and double taps on the model.
import { summed } from '../../kit/geometry.ts';
import { createGhostClickGuard } from '../../kit/ghost-click.ts';
import { createPairs, createPress, type Tap } from '../../kit/taps.ts';
import type { ModelPart } from '../../scene/record.ts';
import { closeFind, closeLayers } from '../base/overlays.ts';
import { routeTap } from '../route/launch.ts';
import { fitPanel } from '../stage/framing.ts';
import { S } from '../state.ts';

/** What the other parts of the page do with a tap on the model. Places are client pixels. */
export interface TapHandlers {
  /** The part whose tag label lies there. */
  labelHit(x: number, y: number): ModelPart | null;
  /** Selects a part and opens its card, with `fly` also goes there; without a part the card closes. */
  pickObj(part: ModelPart | null, fly: boolean): void;
  /** Fits the panel into the frame of the capture mode, from where the camera stands. */
  capFit(): void;
}

/** A finger may stray this far (px, across plus down) and stay this long (ms), and still taps. */
const press = createPress({ slop: 12, longest: 500 });
/** The second tap of a double tap comes this soon (ms) and this near (px, across plus down). */
const DOUBLE = { within: 350, near: 40 };
const pairs = createPairs(DOUBLE);

/** For so long after a tap, its click presses nothing that the tap has opened, ms. */
const GHOST_MS = 400;

/** A finger that comes down here and now may be the second tap after `last`. */
const follows = (last: Tap | null, { clientX: x, clientY: y, timeStamp }: PointerEvent): boolean =>
  last !== null && timeStamp - last.time < DOUBLE.within && summed(last, { x, y }) < DOUBLE.near;

/** Tells taps on the model from turns and pinches, which belong to the view. */
export function bindTaps(stage: HTMLElement, handlers: TapHandlers): void {
  type Pointer = 'pointerdown' | 'pointermove' | 'pointerup' | 'pointercancel';
  // Before the view's own controls, which keep the events to themselves.
  const hear = (name: Pointer, listener: (event: PointerEvent) => void) =>
    stage.addEventListener(name, listener, { capture: true });
  const ghostClicks = createGhostClickGuard();
  ghostClicks.watch(S.canvas!);
  let last: Tap | null = null;
  /** The finger came down on what the last tap opened under it: the card, or the list of a duct. */
  let covered = false;

  // On the whole page: a new finger anywhere else means to press what it touches.
  document.addEventListener(
    'pointerdown',
    (event) => {
      const onModel = event.target === S.canvas;
      covered = !onModel && stage.contains(event.target as Node) && follows(last, event);
      ghostClicks.swallowFor(covered ? GHOST_MS : 0);
      if (onModel || covered) press.down(event);
    },
    { capture: true },
  );
  hear('pointermove', press.move);
  hear('pointercancel', press.cancel);
  hear('pointerup', (event) => {
    const tap = press.up(event);
    if (!tap || (event.pointerType === 'mouse' && event.button !== 0)) return;
    if (covered) {
      if (pairs.second(tap)) onDoubleTap(tap, handlers);
      pairs.forget();
    } else onTap(tap, event, handlers);
    last = covered ? null : tap;
    ghostClicks.swallowFor(GHOST_MS);
  });
}

const partAt = ({ x, y }: Tap, handlers: TapHandlers): ModelPart | null =>
  handlers.labelHit(x, y) ?? S.view?.pick(x, y) ?? null;

function onDoubleTap(tap: Tap, handlers: TapHandlers): void {
  if (S.msgKind) return;
  if (S.cap) {
    handlers.capFit();
    return;
  }
  const part = partAt(tap, handlers);
  if (part) handlers.pickObj(part, true);
  else fitPanel();
}

/** A double tap begins with a single one, which has already opened the card when the second comes. */
function onTap(tap: Tap, event: PointerEvent, handlers: TapHandlers): void {
  if (!S.view || !S.cur || S.msgKind) return;
  if (S.measV === S.view && S.meas?.consumesTap(event)) {
    pairs.forget();
    return;
  }
  if (!S.cap && routeTap(tap.x, tap.y)) {
    pairs.forget();
    return;
  }
  if (pairs.second(tap)) {
    onDoubleTap(tap, handlers);
    return;
  }
  if (S.cap) return;
  const part = partAt(tap, handlers);
  closeFind();
  // The first tap beside the panel only closes the sheet.
  if (!part && closeLayers()) return;
  handlers.pickObj(part, false);
}
