/*
 * Runs the shared second-taps checks on the office page from three starts: a plain document, a
 * letter, and a live document that is ready once another element shows.
 */
import type { Page } from 'playwright-core';
import { untilSettled } from '../../devapp/testing/office-page.ts';
import { testSecondTaps, type Walk } from '../../devapp/testing/second-taps.ts';

const view: Walk = {
  byHand: true,
  ready: '#head .name',
  async begin(page: Page) {
    await untilSettled(page);
    await page.locator('#bar, iframe.oframe').first().waitFor();
  },
  repeats: /a=(zin|zout|lzin|lzout|fnext|fprev)/,
};

testSecondTaps('office', {
  document: view,
  letter: { ...view, query: { src: 'letter', letter: 'saved' } },
  live: { ...view, ready: '#co .key', query: { src: 'live', live: 'offer' } },
});
