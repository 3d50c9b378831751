// Playwright presses a second key where it pressed the last one within a few milliseconds, and the screens rightly take
// that for the second tap of a double tap. A person looks first: so do the presses of its locators from here on.
import { setTimeout as wait } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';

/** A little longer and wider than the guard of viewer/kit/second-taps.ts. */
const LOOK_MS = 450;
const NEAR_PX = 40;

type Place = readonly [x: number, y: number];

interface Press {
  at: number;
  /** Null when it was scrolled to, and so may have been anywhere. */
  place: Place | null;
}

const presses = new WeakMap<Page, Press>();
const patched = new WeakSet<object>();

async function placeOf(locator: Locator): Promise<Place | null> {
  const box = await locator.boundingBox().catch(() => null);
  const screen = locator.page().viewportSize();
  if (!box || !screen) return null;
  const place = [box.x + box.width / 2, box.y + box.height / 2] as const;
  return place.every((at, axis) => at > 0 && at < [screen.width, screen.height][axis]) ? place : null;
}

const isNear = (a: Place | null, b: Place | null) =>
  !a || !b || Math.hypot(a[0] - b[0], a[1] - b[1]) < NEAR_PX;

/** Gives the locators of this page, and with them all others, a person's pace. Raw taps and clicks stay as they are. */
export function pressLikeAPerson(page: Page): void {
  const locators = Object.getPrototypeOf(page.locator('html'));
  if (patched.has(locators)) return;
  patched.add(locators);
  for (const name of ['click', 'tap', 'check', 'uncheck'] as const) {
    const press = locators[name];
    locators[name] = async function (this: Locator, ...args: unknown[]) {
      const place = await placeOf(this);
      const last = presses.get(this.page());
      const left = last ? last.at + LOOK_MS - Date.now() : 0;
      if (last && left > 0 && isNear(last.place, place)) await wait(left);
      const answer = await press.apply(this, args);
      presses.set(this.page(), { place, at: Date.now() });
      return answer;
    };
  }
}
