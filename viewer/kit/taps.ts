// From fingers to taps. Records in, decisions out: nothing here listens to a page or reads a clock.
import { clientPoint, type Point, summed } from './geometry.ts';

/** What a pointer event tells. Such an event serves as it is: `press.down(event)`. */
export interface Finger {
  readonly pointerId: number;
  readonly pointerType: string;
  /** No other pointer of its type is down. */
  readonly isPrimary?: boolean;
  readonly clientX: number;
  readonly clientY: number;
  /** Milliseconds, on the same clock for all records. */
  readonly timeStamp: number;
}

export interface PressRules {
  /** The farthest a finger may stray from its start, in px across plus down, and still tap. */
  slop: number | ((finger: Finger) => number);
  /** The longest press that is a tap, in ms; without it any. */
  longest?: number;
}

export interface Tap extends Point {
  readonly time: number;
}

/** Follows the fingers on one surface and tells which presses are taps. */
export interface Press {
  down(finger: Finger): void;
  move(finger: Finger): void;
  /** The tap that ends here, or null: the finger strayed, stayed too long or was not alone. */
  up(finger: Finger): Tap | null;
  /** The web view took the finger for itself, as it does to scroll. */
  cancel(finger: Finger): void;
}

export function createPress({ slop, longest = Number.POSITIVE_INFINITY }: PressRules): Press {
  /** The type of each pointer that is down. */
  const fingers = new Map<number, string>();
  let first: Finger | null = null;
  /** Strayed or joined by a second finger: this press can no longer be a tap. */
  let spoilt = false;

  function lift(finger: Finger): boolean {
    const wasFirst = first?.pointerId === finger.pointerId;
    fingers.delete(finger.pointerId);
    if (fingers.size === 0) first = null;
    return wasFirst;
  }

  function move(finger: Finger) {
    if (first?.pointerId !== finger.pointerId) return;
    const most = typeof slop === 'number' ? slop : slop(first);
    if (summed(clientPoint(first), clientPoint(finger)) > most) spoilt = true;
  }

  return {
    down(finger) {
      // A finger whose element was replaced under it may have left unheard, and would spoil every later tap.
      if (finger.isPrimary)
        for (const [id, type] of fingers) if (type === finger.pointerType) fingers.delete(id);
      fingers.set(finger.pointerId, finger.pointerType);
      if (fingers.size === 1) {
        first = finger;
        spoilt = false;
      } else spoilt = true;
    },
    move,
    up(finger) {
      move(finger);
      const start = first;
      if (!lift(finger) || !start || spoilt || finger.timeStamp - start.timeStamp > longest) return null;
      return { ...clientPoint(finger), time: finger.timeStamp };
    },
    cancel(finger) {
      spoilt = true;
      lift(finger);
    },
  };
}

export interface PairRules {
  /** Two taps are a double tap when the second comes less than so many ms after the first … */
  within: number;
  /** … and less than so many px from it … */
  near: number;
  /** … measured across plus down, or as told: `straight` of geometry. */
  distance?: (a: Point, b: Point) => number;
}

/** Tells double taps from single ones. */
export interface Pairs {
  /** True when this tap completes a double tap. Otherwise it is remembered as a first one. */
  second(tap: Tap): boolean;
  /** The tap was used for something else: the next one is a first tap again. */
  forget(): void;
}

export function createPairs({ within, near, distance = summed }: PairRules): Pairs {
  let last: Tap | null = null;
  return {
    second(tap) {
      const pair = last !== null && tap.time - last.time < within && distance(last, tap) < near;
      last = pair ? null : tap;
      return pair;
    },
    forget() {
      last = null;
    },
  };
}
