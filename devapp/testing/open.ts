// Opens a screen in a real browser, inside the stand-in for the app.
import { randomUUID } from 'node:crypto';
import type { Browser, BrowserContext, Page } from 'playwright-core';
import { afterAll, inject, onTestFinished } from 'vitest';
import type { CallRecord } from '../server/rooms.ts';
import type { Trouble } from '../server/troubles.ts';
import { launch } from './browser.ts';
import { pressLikeAPerson } from './hand.ts';
import { PATIENCE } from './timeouts.ts';

export const sizes = {
  phone: { width: 390, height: 844 },
  small: { width: 360, height: 640 },
  smallSide: { width: 640, height: 360 },
  side: { width: 844, height: 390 },
  tablet: { width: 1180, height: 820 },
  upright: { width: 820, height: 1180 },
} as const;

export interface OpenOptions {
  /** Windows that name the same room share the server's state. A new one unless given. */
  room?: string;
  role?: 'manager' | 'engineer' | 'technician' | 'customer';
  who?: string;
  lang?: 'en' | 'ar';
  theme?: 'light' | 'dark';
  size?: keyof typeof sizes;
  /** Anything else for the page's address: `sample`, `doc`, `colleague: 'on'` for the workshop screens … */
  query?: Record<string, string | number>;
  /** Opens the page outside the app, where every action answers "no_app". */
  outside?: boolean;
  /** Runs before the page is loaded: for scripts that come first, routes and a fake clock. */
  prepare?: (page: Page) => Promise<unknown>;
}

export interface OpenScreen {
  page: Page;
  room: string;
  /** Script errors, unhandled rejections and error lines of the console so far. */
  errors: string[];
  /** The calls that all windows of the room made so far, oldest first; with a name only that action's. */
  calls(action?: string): Promise<CallRecord[]>;
  /** From now on this goes wrong between the page and the app; an empty name ends it. */
  suffer(trouble: Trouble | ''): Promise<void>;
}

let browser: Promise<Browser> | undefined;

/** The browser that all tests of one file share; it closes after the last of them. */
export function sharedBrowser(): Promise<Browser> {
  return (browser ??= launch());
}

afterAll(async () => {
  await (await browser)?.close();
  browser = undefined;
});

/** A fresh browser profile with touch, closed when the test ends. */
export async function openContext(size: keyof typeof sizes = 'phone'): Promise<BrowserContext> {
  const context = await (await sharedBrowser()).newContext({
    viewport: sizes[size],
    hasTouch: true,
    isMobile: true,
    baseURL: inject('address'),
  });
  context.setDefaultTimeout(PATIENCE);
  context.on('page', pressLikeAPerson);
  onTestFinished(() => context.close());
  return context;
}

/** Collects what goes wrong in a page's scripts. */
export function errorsOf(page: Page): string[] {
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.stack ?? String(error)));
  page.on('console', (line) => {
    if (line.type() === 'error') errors.push(`${line.text()} (${line.location().url})`);
  });
  return errors;
}

/**
 * Opens a screen of viewer/ as the app does, in a browser profile of its own, and closes it when the test ends:
 * `const { page, calls } = await openScreen('submittal', { lang: 'ar', role: 'customer' });`
 */
export async function openScreen(screen: string, options: OpenOptions = {}): Promise<OpenScreen> {
  const { room = randomUUID(), size, query, outside, prepare, ...person } = options;
  const page = await (await openContext(size)).newPage();
  const errors = errorsOf(page);
  // A feature guide would lie over the screen; a test that is about one asks for it with `guides: 'due'`.
  const address = new URLSearchParams(outside ? {} : { room, guides: 'off', ...person });
  if (!outside && ['install', 'wiring'].includes(screen)) address.set('colleague', 'off');
  for (const [name, value] of Object.entries(query ?? {})) address.set(name, String(value));
  await prepare?.(page);
  await page.goto(`/viewer/${screen}/index.html?${address}`);
  return {
    page,
    room,
    errors,
    async calls(action) {
      const answer = await page.request.get(`/app/calls?room=${encodeURIComponent(room)}`);
      const all = (await answer.json()) as CallRecord[];
      return action ? all.filter((call) => call.action === action) : all;
    },
    suffer: (trouble) =>
      page.evaluate((name) => {
        window.phone!.trouble = name;
      }, trouble),
  };
}
