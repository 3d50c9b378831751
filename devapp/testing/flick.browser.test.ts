// A flick on a surface that moves itself must not cost the next tap, which is often Installed or Done.
import { expect, it } from 'vitest';
import { openScreen } from './open.ts';
import { flick, middleOf, untilPainted } from './touch.ts';

const item = { plates: 'off', loc: 'MDB', k: 'MDB/F2' };

it.each([
  ['the wire’s page', 'wiring', '', '#svg rect', '#view'],
  ['Position', 'install', '', '#posdims .here', '#posview'],
  ['the item in 3D', 'install', '[data-tab="3d"]', '[data-d3="all"]:enabled', '#d3stage canvas'],
  ['the head', 'install', '', '#posdims .here', '#head .title'],
])('a tap right after a flick on %s counts', async (_, screen, tab, ready, surface) => {
  const { page, calls } = await openScreen(screen, {
    role: 'technician',
    query: screen === 'install' ? item : {},
  });
  await page.locator('[data-done]').waitFor();
  if (tab) await page.locator(tab).tap();
  await page.locator(ready).first().waitFor({ state: 'attached' });
  const done = await middleOf(page, '[data-done]');
  await flick(page, await middleOf(page, surface), [-130, 0]);
  // On the head it brings the next item, which nobody can mean before it is seen.
  await untilPainted(page);
  await page.touchscreen.tap(...done);
  await expect.poll(() => calls('done')).toHaveLength(1);
});
