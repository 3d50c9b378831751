// Texts from outside must stay texts: every screen is opened with a project whose names, notes and marks hold markup,
// script addresses, direction marks or 5,000 letters, and every button in sight is tapped once.
import type { Page } from 'playwright-core';
import { describe, expect, it } from 'vitest';
import { HOSTILE_RAN } from '../sample/index.ts';
import { openScreen } from './open.ts';
import { screens } from './pages.ts';

/** What is out of place: bars, sheets or buttons that hang out of the window or out of their bar. */
function misplaced(): string[] {
  const faults: string[] = [];
  const name = (element: Element) => `${element.tagName.toLowerCase()}.${element.className}`;
  const seen = (element: Element) => (element as HTMLElement).checkVisibility();
  if (document.documentElement.scrollWidth > innerWidth + 1) faults.push('The page is wider than the window');
  for (const bar of document.querySelectorAll(
    '.bar, .sheet > header, .sheet > footer, .win-head, .pdr-bar, .pdr-foot',
  )) {
    const box = bar.getBoundingClientRect();
    if (!seen(bar) || box.height === 0) continue;
    if (box.left < -1 || box.right > innerWidth + 1) faults.push(`${name(bar)} leaves the window`);
    if (box.height > innerHeight / 3) faults.push(`${name(bar)} is ${Math.round(box.height)} px high`);
    for (const button of bar.querySelectorAll('button:not(.pdr-bar > .runs > *)')) {
      const { left, right, width } = button.getBoundingClientRect();
      if (seen(button) && width > 0 && (left < box.left - 1 || right > box.right + 1)) {
        faults.push(`${name(button)} hangs out of ${name(bar)}`);
      }
    }
  }
  return faults;
}

/**
 * The browser says so of scripts that cannot run: in markup that is parsed to be cleaned, and in the sandbox that shows a
 * version of a live document.
 */
const COULD_NOT_RUN = /^(Executing inline event handler violates|Blocked script execution in 'about:srcdoc')/;

async function expectTexts(page: Page, all: string[], after: string) {
  const errors = all.filter((error) => !COULD_NOT_RUN.test(error));
  const ran = await page.evaluate((flag) => flag in window, HOSTILE_RAN);
  expect({ after, ran, errors, faults: await page.evaluate(misplaced) }).toEqual({
    after,
    ran: false,
    errors: [],
    faults: [],
  });
}

const MOST_TAPS = 40;

/** All but the one that closes the drawing page, which comes first there and would leave nothing to tap. */
const BUTTONS = 'button:not(:disabled, .varo-orvel-pdraw-win > .win-head > *)';

/** By screen: a layer that takes no tap yet, and what is still loading or working. */
const NOT_READY: Record<string, string | undefined> = {
  pdraw: '#boot, .opening, .varo-orvel-pdraw > .state',
  office: '.opening, #busy:not([hidden]), #msg:not([hidden]) .ring',
};

type Case = [screen: string, lang: 'en' | 'ar', query: Record<string, string>];

const CASES: Case[] = [
  ...screens.flatMap((screen): Case[] => [
    [screen, 'en', {}],
    [screen, 'ar', {}],
  ]),
  // That page opens a Word document unless it is told otherwise.
  ['office', 'ar', { doc: 'prices', mode: 'edit' }],
  ['office', 'en', { src: 'letter', letter: 'saved' }],
  ['office', 'en', { src: 'live', live: 'offer' }],
  ['office', 'ar', { src: 'live', live: 'prices' }],
];

describe('hostile texts stay texts', () => {
  it.each(CASES)('in %s, %s %j', async (screen, lang, query) => {
    const { page, errors } = await openScreen(screen, {
      lang,
      size: 'small',
      // Real conversions take seconds each.
      query: { sample: 'hostile', converter: 'fails', ...query },
    });
    // A live document asks its server every second.
    if (query.src === 'live') await page.waitForSelector('#co .key');
    else await page.waitForLoadState('networkidle');
    await expectTexts(page, errors, 'start');
    await page.evaluate(() => {
      window.phone!.close = () => {};
    });
    const tapped = new Set<string>();
    while (tapped.size < MOST_TAPS) {
      const notReady = NOT_READY[screen];
      if (notReady) await page.waitForFunction((late) => !document.querySelector(late), notReady);
      // What a tap opens has buttons of its own, so the page is read anew each time.
      const next = await page.evaluate(
        ([done, buttons]) => {
          for (const button of document.querySelectorAll<HTMLButtonElement>(buttons)) {
            const label = button.getAttribute('aria-label') || button.textContent?.trim().slice(0, 60) || '';
            const { left, top, width, height } = button.getBoundingClientRect();
            const x = left + width / 2;
            const y = top + height / 2;
            if (done.includes(label) || !button.contains(document.elementFromPoint(x, y))) continue;
            return { label, x, y };
          }
          return null;
        },
        [[...tapped], BUTTONS] as const,
      );
      if (!next) {
        // All buttons in sight are done: close what lies on top, until nothing does.
        if (await page.evaluate(() => window.__varoBack?.())) continue;
        break;
      }
      tapped.add(next.label);
      await page.touchscreen.tap(next.x, next.y);
      await page.waitForTimeout(200);
      await expectTexts(page, errors, next.label);
    }
    expect(tapped.size).toBeGreaterThan(3);
  });
});
