import { expect, it } from 'vitest';
import { openScreen } from '../../../devapp/testing/open.ts';
import { doubleTap, swipe } from '../../../devapp/testing/touch.ts';

it('shows the sizes of the panel and measures between two taps', async () => {
  const { page, errors } = await openScreen('layout3d', { query: { show: 52081 } });
  const menu = page.getByRole('menu', { name: 'Measure' });
  const choose = async (name: string) => {
    if (!(await menu.isVisible())) await page.getByRole('button', { name: 'Measure' }).tap();
    await menu.getByText(name).tap();
  };
  const legend = page.locator('.vl3m-legend');
  const legendText = async () => (await legend.textContent())!.replaceAll('\u00a0', ' ');
  await page.getByRole('button', { name: 'Measure' }).waitFor();

  await choose('Dimensions');
  await expect
    .poll(() => legendText())
    .toBe('Measured on the 3D (mm): W 800 × H 1760 × D 400 (body 1600 + plinth 100 + canopy 60)');
  const labels = () => page.locator('.vl3m-svg text').allTextContents();
  expect(await labels()).toEqual(['800', '100', '1600', '60', '1760', '400']);
  // The panel makes room for them, between the sizes in words and the keys for the views.
  const hidden = () =>
    page.evaluate(() => {
      const top = document.querySelector('.vl3m-legend')!.getBoundingClientRect().bottom;
      const bottom = document.querySelector('#views')!.getBoundingClientRect().top;
      return [...document.querySelectorAll('.vl3m-lb')].filter((label) => {
        const box = label.getBoundingClientRect();
        return box.left < 0 || box.right > innerWidth || box.top < top || box.bottom > bottom;
      }).length;
    });
  await expect.poll(hidden).toBe(0);

  // The menu is still open; this one closes it, so that the next tap goes to the model.
  await choose('Measure two points');
  expect(await menu.isVisible()).toBe(false);
  await page.getByText('Tap two points on the panel').waitFor();
  // The second tap of a double tap is no second point.
  await doubleTap(page, [195, 400]);
  await page.getByText('Now the second point.').waitFor();
  await page.touchscreen.tap(195, 520);
  await expect.poll(() => legendText()).toMatch(/M1 \d{3,4} mm \(ΔX \d+ · ΔY \d+ · ΔZ \d+\)$/);
  expect(await page.locator('#card').isVisible()).toBe(false);

  // The lines follow the model when it is turned.
  const line = () => page.locator('.vl3m-svg line').first().getAttribute('x1');
  const before = await line();
  await swipe(page, [
    [100, 600],
    [220, 600],
  ]);
  await expect.poll(line).not.toBe(before);

  // Back ends measuring and keeps the measure; without it and without dimensions nothing is left.
  expect(await page.evaluate(() => window.__varoBack?.())).toBe(true);
  await choose('Dimensions');
  await expect.poll(() => legendText()).toMatch(/^M1/);
  await choose('Undo the last measure');
  await expect.poll(() => legend.isVisible()).toBe(false);
  expect(await page.locator('.vl3m-svg').innerHTML()).toBe('');
  await page.keyboard.press('Escape');
  expect(await menu.isVisible()).toBe(false);
  expect(errors).toEqual([]);
});
