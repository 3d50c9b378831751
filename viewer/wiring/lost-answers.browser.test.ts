/*
 * Drives the wiring screen in a real browser by taps and hands the shared lost-answers harness a
 * table with one entry for each change the screen sends. An entry says how the screen is opened
 * and when it is ready, what the user does, and in some cases which message is shown offline and
 * what the server holds afterwards. The acts may be repeated, so they look at the screen first and
 * do not count on where an earlier try left it.
 */
import type { Page } from 'playwright-core';
import {
  type Change,
  type Changes,
  keepOffline,
  type ScreenOnLine,
  testLostAnswers,
} from '../../devapp/testing/lost-answers.ts';
import { tapInSheet } from '../../devapp/testing/picture-view.ts';
import type { MarkActions } from '../marks/actions.ts';
import type { WireRow } from '../wires/record.ts';
import type { WiringActions } from './actions.ts';

/**
 * An entry that names its own `ready` after the spread replaces this one whole, with the wait for
 * the wire number and the emptied `openScreen`.
 */
const opened = (query: Record<string, string> = {}, role: 'technician' | 'manager' = 'technician') =>
  ({
    open: { role, size: 'tablet', query },
    async ready({ page }) {
      await page.locator('.wire-no').waitFor();
      await page.evaluate(() => {
        window.phone!.openScreen = async () => {};
      });
    },
  }) satisfies Partial<Change>;

/** Does the nth wire. The screen may have stepped on since, so the person looks back whether it was done. */
const wire = (which: 'one' | 'all'): Change['act'] => {
  // Shared by all calls of one act: the first try for n fixes the wire number, and a repeat with
  // the same n goes back to that wire.
  const numbers: string[] = [];
  return async (page, n) => {
    const shown = await page.locator('.wire-no').innerText();
    numbers[n] ??= shown;
    if (shown !== numbers[n]) await page.tap('[data-go="-1"]');
    const done = page.locator(`[data-done="${which}"]`);
    // No done button means that the wire is done already, so the act steps on and does not send it
    // twice.
    if (await done.count()) await done.tap();
    else await page.tap('[data-go="1"]');
  };
};

/** Whether the server has the nth wire that was tapped as done. */
const wired =
  (action: 'done' | 'done_many', loc: string) =>
  async ({ ask, calls }: ScreenOnLine, n: number) => {
    // A call that is sent again carries the same key, so the set keeps one key per wire in the
    // order of first sending: a, a, b makes b the wire for n = 1.
    const keys = [...new Set((await calls(action)).map((call) => (call.ask as { k: string }).k))];
    const { rows } = await ask('wires', { loc, since: 0, bg: 1 });
    return (rows as WireRow[]).find(({ k }) => k === keys[n])!.d ?? 0;
  };

async function updateRoutes(page: Page) {
  const update = page.locator('[data-a="reroute"]');
  // A repeat that finds the button disabled ends here, before the sheet that would never open.
  if ((await update.getAttribute('aria-disabled')) === 'true') return;
  await update.tap();
  await tapInSheet(page, '[data-pk="ok"]');
}

type Question =
  | 'wires'
  | 'paths'
  | 'end_page'
  | 'wsn_counts'
  | 'show3d'
  | 'route3d'
  | 'rr_status'
  | 'panels'
  | 'page'
  | 'pending'
  | 'pdf'
  | 'haptic'
  // The same marks as on Install's page pictures, where they are tested.
  | keyof MarkActions;

const CHANGES: Changes<WiringActions, Question> = {
  done: {
    ...opened(),
    act: wire('one'),
    offline: 'Saved on the phone — it is sent when the network is back.',
    stored: wired('done', 'MDB'),
  },
  done_many: {
    ...opened({ loc: 'MCC-1' }),
    // The sheet has to be confirmed before the button for all panels appears.
    async ready({ page }) {
      await tapInSheet(page, '[data-pk="ok"]');
      await page.locator('[data-done="all"]').waitFor();
    },
    act: wire('all'),
    stored: wired('done_many', 'MCC-1'),
  },
  flush: {
    ...opened({ queue: 'manual' }),
    async act(page) {
      // Leaves one done wire waiting on the phone, so that the flush has something to send.
      await keepOffline(page, 'done', () => page.tap('[data-done="one"]'));
      await page.tap('[data-a="flush"]');
    },
    offline: 'Still no network.',
  },
  wsn_open: { ...opened(), openEnded: true, act: (page) => page.tap('[data-a="wsnote"]') },
  rr_refresh: {
    ...opened({}, 'manager'),
    // First the screen asks whether a request is open.
    ready: ({ page }) => page.locator('[data-a="reroute"]:not([aria-disabled="true"])').waitFor(),
    anew: true,
    act: updateRoutes,
    unsure: 'No clear answer from the server: the request may have been sent. Its progress is checked now.',
    stored: async ({ ask }) => ((await ask('rr_status', {})).task_id ? 1 : 0),
  },
};

testLostAnswers('wiring', CHANGES);
