/*
 * Checks how pointer records become taps and double taps, with plain objects in place of events
 * and made-up times in place of a clock. The press tests feed downs, moves, cancels and ups to a
 * press and look at what `up` answers; the last test gives finished taps straight to a pair
 * finder. Presses and pairs keep state between calls, so the order of calls is part of each case.
 */
import { expect, it } from 'vitest';
import { straight } from './geometry.ts';
import { createPairs, createPress, type Finger } from './taps.ts';

const finger = (
  timeStamp: number,
  clientX: number,
  clientY = 0,
  pointerId = 1,
  pointerType = 'touch',
): Finger => ({
  pointerId,
  pointerType,
  clientX,
  clientY,
  timeStamp,
});
const slop = ({ pointerType }: Finger) => (pointerType === 'mouse' ? 3 : 8);

// Both limits still count as a tap: 4 px across plus 4 down is exactly the slop of 8, while 5 plus
// 4 is 9 and too far.
it.each([
  ['a finger that stays', finger(0, 10), finger(100, 10), true],
  ['a finger that strays by the slop', finger(0, 10), finger(100, 14, 4), true],
  ['a finger that strays farther', finger(0, 10), finger(100, 15, 4), false],
  [
    'a mouse that strays as far as a finger may',
    finger(0, 10, 0, 1, 'mouse'),
    finger(100, 14, 0, 1, 'mouse'),
    false,
  ],
  ['a finger that stays too long', finger(0, 10), finger(501, 10), false],
])('%s', (_, down, up, taps) => {
  const press = createPress({ slop, longest: 500 });
  press.down(down);
  expect(press.up(up) !== null).toBe(taps);
});

it('does not tap when the finger went away and came back', () => {
  const press = createPress({ slop });
  press.down(finger(0, 0));
  press.move(finger(10, 30));
  // The finger ends where it began, so only the move in between, remembered as spoilt, can refuse
  // the tap.
  expect(press.up(finger(20, 0))).toBeNull();
});

it('does not tap with two fingers, whichever leaves first, and taps again afterwards', () => {
  const press = createPress({ slop });
  press.down(finger(0, 0));
  press.down(finger(5, 50, 0, 2));
  expect(press.up(finger(20, 0))).toBeNull();
  expect(press.up(finger(30, 50, 0, 2))).toBeNull();
  press.down(finger(100, 7));
  expect(press.up(finger(120, 7))).toEqual({ x: 7, y: 0, time: 120 });
});

it('does not tap when the web view took the finger to scroll', () => {
  const press = createPress({ slop });
  press.down(finger(0, 0));
  press.cancel(finger(10, 0));
  expect(press.up(finger(20, 0))).toBeNull();
});

it('taps again after a finger that left unheard', () => {
  const press = createPress({ slop });
  press.down({ ...finger(0, 0), isPrimary: true });
  // Pointer 1 never went up. A new primary finger of the same type clears it away; otherwise this
  // would count as a second finger.
  press.down({ ...finger(900, 7, 0, 2), isPrimary: true });
  expect(press.up(finger(920, 7, 0, 2))).toEqual({ x: 7, y: 0, time: 920 });
});

it('pairs taps that are near in time and place', () => {
  const pairs = createPairs({ within: 330, near: 34, distance: straight });
  const tap = (time: number, x: number, y = 0) => pairs.second({ time, x, y });
  expect(tap(0, 0)).toBe(false);
  expect(tap(300, 24, 24)).toBe(true); // 33.9 px straight
  expect(tap(400, 24, 24)).toBe(false); // the third tap begins anew
  // 730 - 400 is exactly 330, and the gap must be less.
  expect(tap(730, 24, 24)).toBe(false); // too late
  expect(tap(800, 60, 24)).toBe(false); // too far
  pairs.forget();
  // Without `forget` this would pair: 10 ms later, in the same place.
  expect(tap(810, 60, 24)).toBe(false);
});
