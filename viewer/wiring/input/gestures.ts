// The gestures that put the head and the bar away and bring them back: swipes on them, taps and pans on the drawing.
import { preventFling } from '../../kit/fling.ts';
import { paintMiss } from '../bars/ends.ts';
import { floating, setTop, setUi, showControls } from '../bars/layout.ts';
import { haptic } from '../base/app.ts';
import { $, sheet } from '../base/page.ts';
import { tapGo } from '../drawing/pick.ts';
import { V } from '../drawing/view.ts';
import { F } from '../state.ts';

const SWIPE_PX = 22;
const STEEPNESS = 1.4;

/** Runs when one finger swipes up (−1) or down (1) from the element, once for a touch. */
function onSwipe(element: HTMLElement, direction: number, run: () => void): void {
  let start: Touch | null = null;
  const passive = { passive: true };
  preventFling(element, '.more');
  element.addEventListener(
    'touchstart',
    ({ touches }) => {
      start = touches.length === 1 ? touches[0] : null;
    },
    passive,
  );
  element.addEventListener(
    'touchmove',
    ({ touches }) => {
      if (!start || touches.length !== 1) return;
      const along = (touches[0].clientY - start.clientY) * direction;
      if (along <= SWIPE_PX || along <= STEEPNESS * Math.abs(touches[0].clientX - start.clientX)) return;
      start = null;
      haptic();
      run();
    },
    passive,
  );
}

/** What floats over the drawing's top and bottom; the wire is framed between. The chips get a third at most. */
function covered(): [top: number, bottom: number] {
  const [head, bar] = floating();
  paintMiss();
  const [chips, { clientHeight }] = [$('miss'), $('view')];
  if (chips.childElementCount === 0 || chips.offsetHeight === 0) return [head, bar];
  return [head, Math.min(clientHeight - chips.offsetTop, bar + (clientHeight - head - bar) / 3)];
}

export function watchGestures(): void {
  onSwipe($('fpill'), 1, showControls);
  onSwipe($('hd'), -1, () => {
    if (!F.alt && !(F.cmp && !F.focus && F.detOpen)) setTop(true);
  });
  V.inset = covered;
  V.pick = tapGo;
  V.onTap = () => {
    if (!F.focus || V.draw || sheet.now) return;
    haptic();
    setUi(!F.uiOff);
  };
  V.onWork = () => {
    if (!V.draw && !F.alt) setTop(true);
  };
}
