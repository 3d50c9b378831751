// The fingers on the pane: what their taps, pans and strokes lead to.
import type { Point } from '../../kit/geometry.ts';
import { zoomByDoubleTap } from '../../kit/second-taps.ts';
import { alike, fitScale } from './camera.ts';
import { showWhole, zoomAt } from './framing.ts';
import type { Release } from './gestures.ts';
import { glide, rest, restAt, settle, stop } from './motion.ts';
import { DOUBLE_TAP, measure, type PictureState } from './state.ts';

/** The longest press, in ms, that picks something. */
const LONGEST_PICK = 450;

function doubleTap(picture: PictureState, at: Point): void {
  // The first one has brought another picture, which nobody has seen yet.
  if (picture.key !== picture.tapped) return;
  const whole = fitScale(measure(picture));
  const { s } = picture.camera;
  if (s < 2.2 * whole) zoomAt(picture, at, (3.2 * whole) / s);
  else showWhole(picture, true);
}

function tap(
  picture: PictureState,
  { at, held }: Extract<Release, { kind: 'tap' }>,
  event: PointerEvent,
): void {
  const { hooks, taps } = picture;
  clearTimeout(picture.singleTap);
  if (taps.second({ ...at, time: event.timeStamp })) return void doubleTap(picture, at);
  // The finger may have stopped a flight, or been the last of a pinch, which nearly always ends so.
  settle(picture);
  picture.tapped = picture.key;
  if (!hooks.draw && held <= LONGEST_PICK && hooks.pick?.(at, event.pointerType)) return;
  picture.singleTap = setTimeout(() => hooks.onTap?.(at), DOUBLE_TAP + 10);
}

function stroke(picture: PictureState): void {
  const { camera, resting } = picture;
  if (alike(camera, resting)) return;
  // The stroke stopped a flight. The picture stays there, under what was drawn.
  restAt(picture, camera);
  rest(picture);
}

function move(picture: PictureState, speed: Point): void {
  picture.framed = null;
  picture.hooks.onWork?.();
  if (speed.x || speed.y) glide(picture, speed);
  else settle(picture);
}

const pointOf = ({ origin }: PictureState, { clientX, clientY }: PointerEvent): Point => ({
  x: clientX - origin.x,
  y: clientY - origin.y,
});

function fingerDown(picture: PictureState, event: PointerEvent): void {
  const { view, gestures } = picture;
  // The first finger of a touch: any that is still on record has left unheard.
  if (event.isPrimary) gestures.reset();
  try {
    view.setPointerCapture(event.pointerId);
  } catch {
    // Without the capture the gesture ends at the pane's edge.
  }
  picture.origin = view.getBoundingClientRect();
  measure(picture);
  stop(picture);
  gestures.down(event.pointerId, pointOf(picture, event), event.timeStamp);
}

function fingerUp(picture: PictureState, event: PointerEvent): void {
  const release = picture.gestures.up(event.pointerId, pointOf(picture, event), event.timeStamp);
  if (release?.kind === 'tap') tap(picture, release, event);
  else if (release?.kind === 'stroke') stroke(picture);
  else if (release) move(picture, release.speed);
}

export function watchFingers(picture: PictureState): void {
  const { view, stage, gestures } = picture;
  const isPicture = (target: EventTarget | null) => target === view || target === stage.element;
  zoomByDoubleTap(view, isPicture);
  view.addEventListener('pointerdown', (event) => {
    if (isPicture(event.target) && (event.pointerType !== 'mouse' || event.button === 0))
      fingerDown(picture, event);
  });
  view.addEventListener('pointermove', (event) =>
    gestures.move(event.pointerId, pointOf(picture, event), event.timeStamp),
  );
  for (const name of ['pointerup', 'pointercancel'] as const)
    view.addEventListener(name, (event) => fingerUp(picture, event));
  // The web view makes nothing of a touch on the picture: no ghost click on what the touch has opened, and no unseen
  // fling that would swallow the next tap.
  view.addEventListener(
    'touchstart',
    (event) => isPicture(event.target) && event.cancelable && event.preventDefault(),
    { passive: false },
  );
}
