/*
 * Describes two changes for `testLostAnswers`, both made by tapping through the "Change…" sheet on
 * the Install screen. `source` goes back and forth between the newer submittal and the default,
 * while `sac` approves the newer one for the customer. In each, `act` works the page and `stored`
 * asks the app itself for the result. `act` copes with being called again for a change that has
 * already gone through.
 */
import type { Page } from 'playwright-core';
import { type Changes, testLostAnswers } from '../../devapp/testing/lost-answers.ts';
import type { SourceActions, SourceChoices } from './record.ts';

const press = (page: Page, name: string) =>
  page.locator('.wsrc-sheet button').getByText(name, { exact: true }).tap();

const NEWER = '4130';
/**
 * The turns already begun. A second call for the same turn must not wait for the state before it,
 * which may be gone.
 */
const tried = new Set<number>();

async function choicesOf(ask: (action: string, ask: object) => Promise<object>): Promise<SourceChoices> {
  return ask('sources', {});
}

const CHANGES: Changes<SourceActions, 'sources'> = {
  /** By turns the newer submittal and the default. */
  source: {
    open: { role: 'manager', size: 'tablet', query: { plates: 'off' } },
    ready: ({ page }) => page.locator('#wsrc [data-wsrc=change]').waitFor(),
    async act(page, n) {
      const chosen = page.locator('#wsrc').getByText('Chosen by');
      // Even turns pin the submittal, odd ones go back to the default.
      const choosesNewer = n % 2 === 0;
      // The screen shows what the time before has led to.
      if (!tried.has(n)) await chosen.waitFor({ state: choosesNewer ? 'detached' : 'visible' });
      else if ((await chosen.count()) > 0 === choosesNewer) return;
      tried.add(n);
      // An earlier attempt may have left the sheet open.
      if (!(await page.locator('.wsrc-sheet').count())) await page.tap('#wsrc [data-wsrc=change]');
      if (!choosesNewer) return press(page, 'Use the latest approved (default)');
      const newer = page.locator(`.wsrc-row [value="${NEWER}"]`);
      if (!(await newer.isChecked())) await newer.check();
      await press(page, 'Use the chosen');
    },
    // Gives 1 when the pin is as turn `n` wants it: for turn 3, when nothing is pinned.
    stored: async ({ ask }, n) => (!!(await choicesOf(ask)).pinned === (n % 2 === 0) ? 1 : 0),
  },
  sac: {
    open: { role: 'manager', size: 'tablet', query: { plates: 'off' } },
    anew: true,
    async ready({ page }) {
      await page.tap('#wsrc [data-wsrc=change]');
      await page.locator(`.wsrc-row [value="${NEWER}"]`).waitFor();
    },
    async act(page) {
      const approve = page.locator(`.wsrc-row:has([value="${NEWER}"]) [data-wsrc=approve]`);
      // Without the button there is nothing left to approve.
      if (!(await approve.count())) return;
      await approve.tap();
      await page.tap('[data-wsrc=agree]');
    },
    async stored({ ask }) {
      const { subs } = await choicesOf(ask);
      return subs!.find(({ archiver_id }) => archiver_id === Number(NEWER))!.client === 'approved' ? 1 : 0;
    },
  },
};

testLostAnswers('install', CHANGES);
