// Scrolls on after a pan with the mouse or in markup mode.

import { ui } from '../base/elements.ts';
import { S } from '../state.ts';
import { glide, type Sample, throwOf } from './fling-motion.ts';
import { schedPump } from './scheduler.ts';
import { viewNow } from './view.ts';

let frame = 0;

/** Lets the view glide on as the finger threw it. The web view does this by itself where it scrolls by itself. */
export function startMomentum(samples: readonly Sample[], liftedAt: number): void {
  let speed = throwOf(samples, liftedAt);
  if (!speed) return;
  let last = performance.now();
  let at = { x: ui.viewer.scrollLeft, y: ui.viewer.scrollTop };
  const next = (now: number) => {
    const { width, height } = viewNow();
    ({ at, speed } = glide(at, speed!, now - last, { x: S.cw - width, y: S.ch - height }));
    last = now;
    ui.viewer.scrollTo(at.x, at.y);
    frame = speed ? requestAnimationFrame(next) : 0;
    if (!speed) schedPump(0);
  };
  frame = requestAnimationFrame(next);
}

export function stopMomentum(): void {
  cancelAnimationFrame(frame);
  frame = 0;
}
