/*
 * Turns a small screen on its side and back in a real browser, reading the framing from where the
 * device tags stand.
 */
import { expect, it } from 'vitest';
import { openScreen, sizes } from '../../../devapp/testing/open.ts';

it('keeps every tool free on a turned phone, and fits the panel again when it is turned back', async () => {
  const { page } = await openScreen('layout3d', { size: 'small', role: 'customer', query: { show: 52080 } });
  // Sends the click straight to the element, even if something lies over it.
  const press = (selector: string) => page.locator(selector).first().dispatchEvent('click');
  await page.locator('#views').waitFor();
  // The places of the tags tell how the panel is framed.
  for (const act of ['layers', 'tags', 'layers']) await press(`[data-act="${act}"]`);
  const places = () =>
    page.locator('#labels > span').evaluateAll((tags) => tags.map(({ style }) => style.transform).join());
  const upright = await places();

  await page.setViewportSize(sizes.smallSide);
  // Labels move only after the view has been drawn anew, so the test polls.
  await expect.poll(places).not.toBe(upright);
  await press('[data-view="iso"]');
  const covered = await page.locator('#tools > button').evaluateAll((buttons) =>
    buttons.map((button) => {
      // Probes the middle of the button's foot, 4 px up: whatever is topmost there must belong to
      // the button.
      const { left, right, bottom } = button.getBoundingClientRect();
      return !button.contains(document.elementFromPoint((left + right) / 2, bottom - 4));
    }),
  );
  // Also fails if the number of tools is not six.
  expect(covered).toEqual(Array(6).fill(false));

  await page.setViewportSize(sizes.small);
  await expect.poll(places).toBe(upright);
});
