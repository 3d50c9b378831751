import type { Page } from 'playwright-core';
import { type Changes, testLostAnswers } from '../../devapp/testing/lost-answers.ts';
import type { GuideActions } from './record.ts';

const press = (page: Page, name: string) => page.locator('.vg').getByText(name, { exact: true }).tap();

/** A guide to the page's heading. */
const guideOf = (n: number) => ({
  id: `guide-${n}`,
  steps: [{ target: 'h1, h2, form', title: `${n}`, text: 'Look' }],
});

const CHANGES: Changes<GuideActions, 'guide_list'> = {
  guide_done: {
    ready: ({ page }) => page.locator('#notes form').waitFor(),
    async act(page, n) {
      await page.evaluate((guide) => window.VaroGuide.start([guide]), guideOf(n));
      await press(page, 'Got it');
    },
    // The guide comes again another day.
    unsure: '',
    refused: '',
  },
  guide_fab_hide: {
    async ready({ page }) {
      await page.locator('#notes form').waitFor();
      await page.evaluate((guide) => window.__varoInit({ guides: [], guides_all: [guide] }), guideOf(0));
    },
    async act(page) {
      const { x, y } = (await page.locator('.vg-fab').boundingBox())!;
      await page.mouse.move(x + 20, y + 20);
      await page.mouse.down();
      await page.getByText('Hide it', { exact: true }).waitFor();
      await page.mouse.up();
      await press(page, 'Hide it');
    },
    // It is still there.
    unsure: 'The ❓ button could not be hidden — try again.',
    refused: 'The ❓ button could not be hidden — try again.',
  },
};

testLostAnswers('../devapp/notes', CHANGES);
