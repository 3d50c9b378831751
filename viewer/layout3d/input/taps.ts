// Taps and double taps on the model.
import { createGhostClickGuard } from '../../kit/ghost-click.ts';
import { GUARD_MS, zoomByDoubleTap } from '../../kit/second-taps.ts';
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
/** The second tap of a double tap comes this near (px, across plus down). */
const pairs = createPairs({ within: GUARD_MS, near: 40 });

/** Tells taps on the model from turns and pinches, which belong to the view. */
export function bindTaps(stage: HTMLElement, handlers: TapHandlers): void {
  type Pointer = 'pointerdown' | 'pointermove' | 'pointerup' | 'pointercancel';
  // Before the view's own controls, which keep the events to themselves.
  const hear = (name: Pointer, listener: (event: PointerEvent) => void) =>
    stage.addEventListener(name, listener, { capture: true });
  const ghostClicks = createGhostClickGuard();
  ghostClicks.watch(S.canvas!);
  zoomByDoubleTap(S.canvas!);
  hear('pointerdown', (event) => {
    if (event.target === S.canvas) press.down(event);
  });
  hear('pointermove', press.move);
  hear('pointercancel', press.cancel);
  hear('pointerup', (event) => {
    const tap = press.up(event);
    if (!tap || (event.pointerType === 'mouse' && event.button !== 0)) return;
    onTap(tap, event, handlers);
    ghostClicks.swallow();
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

/** Measuring or the route has taken the last tap. */
let isTaken = false;

/** A double tap begins with a single one, which has already opened the card when the second comes. */
function onTap(tap: Tap, event: PointerEvent, handlers: TapHandlers): void {
  if (!S.view || !S.cur || S.msgKind) return;
  const isSecond = pairs.second(tap);
  // No second point in the place of the first.
  if (isSecond && isTaken) return;
  isTaken = (S.measV === S.view && S.meas?.consumesTap(event) === true) || (!S.cap && routeTap(tap.x, tap.y));
  if (isTaken) return;
  if (isSecond) {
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
