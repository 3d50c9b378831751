/*
 * Drives the start page in a real browser and checks what the shell does around the screens it
 * shows in iframes: choices, the stack of screens, opening a file and the keyboard. Each test
 * begins with start(), which gives the page and a locator for the topmost screen. The shell's own
 * controls are reached through the page, and a screen's content through that locator.
 */
import { expect, it } from 'vitest';
import { openContext } from '../testing/open.ts';

/** The start page in a window as wide as a desk's, with a room of its own. */
async function start(address = '') {
  const context = await openContext('tablet');
  const page = await context.newPage();
  await page.setViewportSize({ width: 1440, height: 900 });
  // A random room keeps the tests from seeing each other's marks and choices on the server.
  // `address` is appended to a query that has begun, so it must start with "&".
  await page.goto(`/?room=${crypto.randomUUID()}${address}`);
  // The locator is resolved anew at each use, so `screen` means whichever iframe is last at that
  // moment: the new screen after one opens, the one below after it closes.
  return { page, screen: page.frameLocator('iframe').last() };
}

it('brings a newcomer to a guide in Arabic on a phone, and shows the calls', async () => {
  const { page, screen } = await start();
  await page.getByRole('button', { name: 'العربية' }).click();
  await page.locator('.home').getByText('التوصيل سلكاً سلكاً').click();
  await screen.getByRole('dialog').getByText('الخطوة 1 من').waitFor();
  // The window is 1440 wide, so a width of 390 shows that the frame has the phone's size and not
  // the window's.
  expect(await page.locator('iframe').evaluate((frame) => frame.clientWidth)).toBe(390);
  // A call that is sent once: a poll would push new rows in above the opened one.
  const row = page.locator('.calls li').filter({ hasText: 'wsn_counts' }).first();
  await row.getByRole('button').click();
  await row.getByText('"loc":').first().waitFor();
  await page.reload();
  await screen.getByRole('dialog').getByText('الخطوة 1 من').waitFor();
});

it('opens screens on screens, and asks before unsent work is lost', async () => {
  const { page, screen } = await start('&screen=notes&guides=off');
  const frames = page.locator('iframe');
  const back = page.getByRole('button', { name: 'Back', exact: true });
  await screen.locator('#notes form').first().waitFor();
  // The braces matter: returning the promise of openScreen would make evaluate wait for the second
  // screen to close, and the test would never get to closing it.
  await screen.locator('body').evaluate(() => {
    const back = window.phone!.openScreen({ screen: 'notes', query: { guides: 'off' } });
    void back.then(() => {
      document.title = 'back again';
    });
  });
  await expect.poll(() => frames.count()).toBe(2);
  await screen.locator('#notes form').first().waitFor();
  await screen.locator('body').evaluate(() => window.VaroBridge.setDirty(true));
  await back.click();
  await page.getByRole('button', { name: 'Stay' }).click();
  expect(await frames.count()).toBe(2);
  await back.click();
  await page.getByRole('button', { name: 'Leave' }).click();
  await expect.poll(() => frames.count()).toBe(1);
  // The title was set in the lower screen's document, which `screen` reaches again now that the
  // upper frame is gone.
  await expect.poll(() => screen.locator('body').evaluate(() => document.title)).toBe('back again');
  await back.click();
  expect(await frames.count()).toBe(0);
});

it('puts a file from the computer into the project’s folder and opens it', async () => {
  const { page, screen } = await start('&guides=off');
  // Waiting begins before the click, because an event that fires earlier would be missed.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Open a file of your own' }).click();
  // The space, the "#" and the Arabic letters must survive being put into addresses; an unescaped
  // "#" would cut off the rest of the name.
  await (await chooser).setFiles({
    name: 'قائمة #1.csv',
    mimeType: 'text/csv',
    buffer: Buffer.from('a,b\n1,2\n'),
  });
  await screen.locator('#head').getByText('قائمة #1.csv').waitFor();
  const bytes = await screen.locator('body').evaluate(async () => {
    // Runs inside the iframe, so location.search is the screen's own query.
    const { url } = await (await fetch(`/app/start${location.search}&screen=office`)).json();
    return (await fetch(url)).text();
  });
  expect(bytes).toBe('a,b\n1,2\n');
});

it('raises the keyboard over the page and tells it how high it is', async () => {
  const { page, screen } = await start('&screen=notes&guides=off');
  const inset = () => screen.locator('body').evaluate(() => window.__varoKbPx);
  const button = page.getByRole('button', { name: 'Keyboard' });
  await screen.locator('#notes form').first().waitFor();
  await button.click();
  expect(await inset()).toBe(300);
  await button.click();
  expect(await inset()).toBe(0);
});
