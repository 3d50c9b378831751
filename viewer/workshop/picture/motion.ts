// How the picture moves by itself: it flies to a place, glides on after a fling, and comes to rest.
import { type Point, summed } from '../../kit/geometry.ts';
import { alike, bounded, type Camera, inFlight, settled } from './camera.ts';
import { toolsBox } from './stage.ts';
import { isBusy, measure, moveTo, type PictureState } from './state.ts';

/** Times in ms. */
const SETTLE = 240;
const IDLE = 120;

export function stop(picture: PictureState): void {
  cancelAnimationFrame(picture.motion);
  picture.motion = 0;
  clearTimeout(picture.firstFocus);
}

/** Calls `step` with the time of each frame until it answers false, then `done`. */
function animate(
  picture: PictureState,
  step: (time: number) => boolean,
  done: (picture: PictureState) => void,
) {
  picture.motion = requestAnimationFrame((time) => {
    picture.motion = 0;
    if (step(time)) animate(picture, step, done);
    else done(picture);
  });
}

export function rest(picture: PictureState): void {
  clearTimeout(picture.idle);
  picture.idle = setTimeout(() => {
    if (!isBusy(picture)) picture.stage.rasterise();
    picture.onIdle(picture.camera.s);
  }, IDLE);
}

/** Where the picture stands, or will when its flight ends. */
export const goalOf = ({ motion, resting, camera }: PictureState): Camera => (motion ? resting : camera);

/** Lines and labels are made for the place at which the picture will rest. */
export function restAt(picture: PictureState, to: Camera): void {
  const { view, stage, sizes, camera, labelled, boxed, keptClear } = picture;
  picture.resting = to;
  stage.boxLabels.arrange(to, labelled, [...boxed, ...keptClear], { ...sizes, tools: toolsBox(view) });
  stage.boxLabels.place(camera);
  stage.scaleLines(to.s);
}

export function fly(picture: PictureState, to: Camera, ms: number): void {
  stop(picture);
  restAt(picture, to);
  const from = picture.camera;
  if (ms === 0 || picture.reducedMotion || alike(from, to)) {
    moveTo(picture, to);
    return void rest(picture);
  }
  let start: number | undefined;
  const step = (time: number) => {
    start ??= time;
    const k = Math.min(1, (time - start) / ms);
    // The pane may change its size on the way, as when the head gets a line more.
    moveTo(picture, inFlight(from, bounded(to, picture.sizes), k));
    return k < 1;
  };
  animate(picture, step, rest);
}

export const settle = (picture: PictureState): void =>
  fly(picture, settled(picture.camera, measure(picture)), SETTLE);

export function glide(picture: PictureState, speed: Point): void {
  let { x: vx, y: vy } = speed;
  let last: number | undefined;
  const step = (time: number) => {
    const dt = last === undefined ? 16 : Math.min(32, time - last);
    last = time;
    const { s, x, y } = picture.camera;
    moveTo(picture, { s, x: x + vx * dt, y: y + vy * dt });
    const outside = summed(picture.camera, bounded(picture.camera, picture.sizes)) > 0;
    const friction = (outside ? 0.8 : 0.95) ** (dt / 16);
    vx *= friction;
    vy *= friction;
    return Math.abs(vx) + Math.abs(vy) >= 0.03;
  };
  animate(picture, step, settle);
}
