/*
 * Runs the bridge in a real browser page with an app behind it. Each test opens its own screen,
 * acts inside the page through `evaluate`, and then compares what the page, the recorded calls or
 * the console shows.
 */
import { expect, it } from 'vitest';
import { openScreen } from '../../devapp/testing/open.ts';

/** Any page inside the app will do. */
const open = () => openScreen('wiring');

it('publishes how much of the page the keyboard covers, and keeps the typed box in sight', async () => {
  const { page } = await open();
  const insets = await page.evaluate(() => {
    const heard: number[] = [];
    addEventListener('varokb', (event) => heard.push(event.detail));
    const root = document.documentElement;
    // The height is read as a number and held at zero or above: -20 and 'tall' both give 0, while
    // the text '280' counts as 280.
    return [300, -20, 'tall', '280'].map((px) => {
      window.__varoKb(px);
      return [heard.at(-1), window.__varoKbPx, root.style.getPropertyValue('--kb'), root.className];
    });
  });
  expect(insets).toEqual([
    [300, 300, '300px', 'kbon'],
    [0, 0, '0px', ''],
    [0, 0, '0px', ''],
    [280, 280, '280px', 'kbon'],
  ]);

  // The keyboard still stands at 280 from the last round above; at 0, focusing a box would bring
  // nothing into sight.
  await page.evaluate(() => {
    const list = document.createElement('div');
    list.style.cssText = 'height:200px;overflow:auto';
    list.innerHTML = '<div style="height:900px"></div><textarea></textarea>';
    document.body.append(list);
    // Without `preventScroll` the browser would scroll by itself and hide whether the bridge does.
    list.querySelector('textarea')!.focus({ preventScroll: true });
  });
  // The filler is 900px high and the list shows 200px, so the box starts to appear only past 700.
  // Polling covers the bridge's short delay before it scrolls.
  await expect
    .poll(() => page.evaluate(() => document.activeElement!.parentElement!.scrollTop))
    .toBeGreaterThan(700);
});

it('quiets typing boxes that are added later, but not passwords and those that ask to be left alone', async () => {
  const { page } = await open();
  await page.evaluate(() => {
    const sheet = document.createElement('form');
    sheet.innerHTML =
      '<input id="a"><p><textarea id="b"></textarea></p><input id="c" type="password"><input id="d" type="checkbox"><input id="e" data-nosug>';
    document.body.append(sheet);
  });
  // `join` writes a missing attribute and an empty one alike, so the bare `data-nosug` of the last
  // box also reads as ',,,'.
  const quiet = await page.evaluate(() =>
    [...document.querySelectorAll('form [id]')].map((box) =>
      ['autocomplete', 'autocorrect', 'spellcheck', 'data-nosug']
        .map((name) => box.getAttribute(name))
        .join(),
    ),
  );
  expect(quiet).toEqual(['off,off,false,1', 'off,off,false,1', ',,,', ',,,', ',,,']);
});

it('carries 30 MB to the app whole while the page stays alive', async () => {
  const { page, calls } = await open();
  const frames = await page.evaluate(async () => {
    const pdf = new Uint8Array(30_000_000).fill(37);
    let seen = 0;
    const count = () => {
      seen++;
      requestAnimationFrame(count);
    };
    // Frames are counted only while the page's thread gets free between pieces of the transfer.
    requestAnimationFrame(count);
    await window.VaroBridge.call('panels', { scr: 'inst' }, { pdf });
    return seen;
  });
  expect((await calls('panels')).map((call) => call.files)).toContainEqual({ pdf: 30_000_000 });
  expect(frames).toBeGreaterThan(5);
});

it('writes script errors and forgotten promises to the app’s log', async () => {
  const { page } = await open();
  const lines: string[] = [];
  page.on('console', (line) => lines.push(line.text()));
  // Thrown from a timer, the error reaches the window's handler instead of failing `evaluate`.
  await page.evaluate(() => {
    setTimeout(() => {
      throw new Error('broken');
    });
    void Promise.reject(new Error('forgotten'));
  });
  await expect.poll(() => lines.join('\n')).toMatch(/JS error: Uncaught Error: broken @.*:\d+:\d+/);
  await expect.poll(() => lines.join('\n')).toContain('Unhandled: Error: forgotten');
});
