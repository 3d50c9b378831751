// Playwright presses a second key where it pressed the last one within a few milliseconds, and the screens rightly take
// that for the second tap of a double tap. A person looks first: so do the presses of its locators from here on.
import { setTimeout as wait } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';

/** A little longer and wider than the guard of viewer/kit/second-taps.ts. */
const LOOK_MS = 450;
const NEAR_PX = 40;

type Place = readonly [x: number, y: number];

interface Press {
  /** Null when it was scrolled to or was still moving, and so may have been anywhere. */
  place: Place | null;
}

const presses = new WeakMap<Page, Press>();
const patched = new WeakSet<object>();

/** A key that slides in with its sheet is pressed where that comes to rest. */
function isMoving(locator: Locator): Promise<boolean> {
  const slides = (key: Element) =>
    document.getAnimations().some(({ effect }) => (effect as KeyframeEffect).target?.contains(key));
  return locator.evaluate(slides, null, { timeout: LOOK_MS }).catch(() => true);
}

async function placeOf(locator: Locator): Promise<Place | null> {
  const box = await locator.boundingBox().catch(() => null);
  const screen = locator.page().viewportSize();
  if (!box || !screen || (await isMoving(locator))) return null;
  const place = [box.x + box.width / 2, box.y + box.height / 2] as const;
  return place.every((at, axis) => at > 0 && at < [screen.width, screen.height][axis]) ? place : null;
}

const isNear = (a: Place | null, b: Place | null) =>
  !a || !b || Math.hypot(a[0] - b[0], a[1] - b[1]) < NEAR_PX;

type Presser = Record<string, (...args: unknown[]) => Promise<unknown>>;

/** Gives each locator a person's pace, and the page's own presses by a selector. Raw taps and clicks stay as they are. */
export function pressLikeAPerson(page: Page): void {
  const pages = Object.getPrototypeOf(page) as Presser;
  const locators = Object.getPrototypeOf(page.locator('html')) as Presser;
  if (patched.has(locators)) return;
  patched.add(locators);
  for (const name of ['click', 'tap', 'check', 'uncheck']) {
    const [pressPage, pressLocator] = [pages[name], locators[name]];
    pages[name] = function (this: Page, ...args) {
      return atPace(this.locator(String(args[0])).first(), () => pressPage.apply(this, args));
    };
    locators[name] = function (this: Locator, ...args) {
      return atPace(this, () => pressLocator.apply(this, args));
    };
  }
}

async function atPace(locator: Locator, press: () => Promise<unknown>): Promise<unknown> {
  const page = locator.page();
  const place = await placeOf(locator);
  const last = presses.get(page);
  // What lies there may have changed only now, by an answer or by a sheet that closed.
  if (last && isNear(last.place, place)) await wait(LOOK_MS);
  const answer = await press();
  presses.set(page, { place });
  return answer;
}
