// Fingers on a picture: one pans, taps or draws, two pinch. Points and times in, decisions out; no page, no clock.
import { clamp, midpoint, type Point, straight, summed } from '../../kit/geometry.ts';
import { type Camera, fitScale, holding, maxScale, type Sizes, toPicture } from './camera.ts';

/** Takes one finger for a stroke in place of a pan. Points are picture px. */
export interface DrawHook {
  /** True takes the finger. */
  down(point: Point): boolean;
  move(point: Point): void;
  up(): void;
  /** A second finger came. */
  cancel(): void;
}

export interface GestureRules {
  /** A finger that moves so many px across plus down no longer taps. */
  tapSlop: number;
  /** The finger that stays after a pinch may still tap. */
  tapAfterPinch: boolean;
}

/** What the gestures read and move. */
export interface Surface {
  camera(): Camera;
  sizes(): Sizes;
  draw(): DrawHook | null;
  moveTo(camera: Camera): void;
}

/** How a gesture ended: as a tap, as a move with a speed in px a ms (0 unless flung), or as a stroke. */
export type Release =
  { kind: 'tap'; at: Point; held: number } | { kind: 'move'; speed: Point } | { kind: 'stroke' };

export interface Gestures {
  down(id: number, at: Point, time: number): void;
  move(id: number, at: Point, time: number): void;
  /** Null while other fingers stay, and for a finger that was never down. */
  up(id: number, at: Point, time: number): Release | null;
  /** Forgets every finger, as when one has left unheard. */
  reset(): void;
  /** How many fingers are down. */
  readonly fingers: number;
}

type Sample = Point & { readonly time: number };

type Gesture =
  | { kind: 'pan'; start: Sample; from: Camera; samples: Sample[]; moved: number }
  | { kind: 'pinch'; apart: number; s: number; held: Point }
  | { kind: 'stroke'; hook: DrawHook };

const SAMPLES = 6;
/** A finger flings when it still moved so few ms before it lifted, and faster than so many px a ms. */
const FLING_MS = 80;
const FLING_SPEED = 0.25;
const STILL: Point = { x: 0, y: 0 };

function flingSpeed(samples: readonly Sample[], time: number): Point {
  const [first, last] = [samples[0], samples.at(-1)!];
  const span = last.time - first.time;
  if (span <= 0 || time - last.time >= FLING_MS) return STILL;
  const speed = { x: (last.x - first.x) / span, y: (last.y - first.y) / span };
  return summed(STILL, speed) > FLING_SPEED ? speed : STILL;
}

export function createGestures(surface: Surface, rules: GestureRules): Gestures {
  /** In the order in which they came down: the first two pinch. */
  const fingers = new Map<number, Point>();
  let gesture: Gesture | null = null;

  /** Starts afresh from the fingers that are down. */
  function begin(time: number, moved = 0) {
    const [a, b] = fingers.values();
    const from = surface.camera();
    const start = { x: a.x, y: a.y, time };
    gesture = b
      ? {
          kind: 'pinch',
          apart: Math.max(10, straight(a, b)),
          s: from.s,
          held: toPicture(from, midpoint(a, b)),
        }
      : { kind: 'pan', start, from, samples: [start], moved };
  }

  return {
    get fingers() {
      return fingers.size;
    },

    down(id, at, time) {
      fingers.set(id, at);
      if (gesture?.kind === 'stroke') gesture.hook.cancel();
      const hook = fingers.size === 1 ? surface.draw() : null;
      if (hook?.down(toPicture(surface.camera(), at))) gesture = { kind: 'stroke', hook };
      else begin(time);
    },

    move(id, at, time) {
      if (!gesture || !fingers.has(id)) return;
      fingers.set(id, at);
      if (gesture.kind === 'stroke') gesture.hook.move(toPicture(surface.camera(), at));
      else if (gesture.kind === 'pan') {
        const { start, from } = gesture;
        gesture.moved = Math.max(gesture.moved, summed(start, at));
        gesture.samples = [...gesture.samples, { x: at.x, y: at.y, time }].slice(-SAMPLES);
        surface.moveTo({ s: from.s, x: from.x + at.x - start.x, y: from.y + at.y - start.y });
      } else {
        const [a, b] = fingers.values();
        const sizes = surface.sizes();
        const s = clamp(
          (gesture.s * straight(a, b)) / gesture.apart,
          0.5 * fitScale(sizes),
          1.3 * maxScale(sizes),
        );
        surface.moveTo(holding(gesture.held, midpoint(a, b), s));
      }
    },

    up(id, at, time) {
      const ended = gesture;
      if (!fingers.delete(id) || !ended) return null;
      if (fingers.size > 0) {
        begin(time, rules.tapAfterPinch ? 0 : rules.tapSlop);
        return null;
      }
      gesture = null;
      if (ended.kind === 'stroke') {
        ended.hook.up();
        return { kind: 'stroke' };
      }
      if (ended.kind === 'pinch') return { kind: 'move', speed: STILL };
      if (ended.moved < rules.tapSlop) return { kind: 'tap', at, held: time - ended.start.time };
      return { kind: 'move', speed: flingSpeed(ended.samples, time) };
    },

    reset() {
      if (gesture?.kind === 'stroke') gesture.hook.cancel();
      gesture = null;
      fingers.clear();
    },
  };
}
