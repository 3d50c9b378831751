import { createPress, type Tap } from '../../../kit/taps.ts';
import { S } from '../../state.ts';

/** A finger may stray this far (px, across plus down) and stay this long (ms), and still taps. */
const press = createPress({ slop: 12, longest: 500 });

/** Tells taps on the model from turns and pinches, which belong to the view. */
export function bindTaps(stage: HTMLElement): void {
  // The view's own controls capture the pointer: we look first.
  const follow = (
    name: 'pointerdown' | 'pointermove' | 'pointerup' | 'pointercancel',
    hear: (event: PointerEvent) => void,
  ) => stage.addEventListener(name, hear, { capture: true });
  follow('pointerdown', (event) => {
    if (event.target === S.canvas) press.down(event);
  });
  follow('pointermove', press.move);
  follow('pointercancel', press.cancel);
  follow('pointerup', (event) => {
    const tap = press.up(event);
    if (tap && (event.pointerType !== 'mouse' || event.button === 0)) onTap(tap, event);
  });
}

function onTap(_tap: Tap, _event: PointerEvent): void {}
