import { expect, it } from 'vitest';
import { openScreen, sizes } from '../../../devapp/testing/open.ts';

it('keeps every tool free on a turned phone, and the whole panel in sight when it is turned back', async () => {
  const { page } = await openScreen('layout3d', {
    size: 'smallSide',
    role: 'customer',
    query: { show: 52080 },
  });
  await page.locator('#views').waitFor();
  const covered = await page.locator('#tools > button').evaluateAll((buttons) =>
    buttons.map((button) => {
      const { left, right, bottom } = button.getBoundingClientRect();
      return !button.contains(document.elementFromPoint((left + right) / 2, bottom - 4));
    }),
  );
  expect(covered).toEqual(Array(6).fill(false));

  // A tag is hidden once its device has left the stage.
  for (const act of ['layers', 'tags', 'layers'])
    await page.locator(`[data-act="${act}"]`).first().dispatchEvent('click');
  const lowest = () =>
    page
      .locator('#labels > span:not([hidden])')
      .evaluateAll((tags) => Math.max(...tags.map((tag) => tag.getBoundingClientRect().top)));
  await page.setViewportSize(sizes.small);
  await expect.poll(lowest).toBeGreaterThan(sizes.smallSide.height);
  await expect.poll(() => page.locator('#labels > span[hidden]').count()).toBe(0);
});
