import type { Page } from 'playwright-core';
import { describe, expect, it } from 'vitest';
import { type OpenOptions, openScreen } from '../../devapp/testing/open.ts';
import type { GuideConfig } from './record.ts';

/** A plain page without guides of its own: the stand-in's Notes screen. */
const PAGE = '../devapp/notes';

/** Opens the page with a clock that stands still, three boxes to point at, and the given configuration. */
async function openWith(config: GuideConfig, options: OpenOptions = {}) {
  const screen = await openScreen(PAGE, options);
  const { page } = screen;
  await page.waitForSelector('#notes form');
  await page.clock.install({ time: 0 });
  await page.clock.pauseAt(1000);
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.evaluate((given) => {
    for (const [name, top] of Object.entries({ one: 250, two: 400, three: 600 })) {
      const box = document.createElement('button');
      box.id = name;
      box.style.cssText = `position:absolute;right:130px;top:${top}px;width:200px;height:40px`;
      document.body.append(box);
    }
    Object.assign(window, { heard: [] });
    for (const name of ['pointerdown', 'click', 'wheel'])
      document.addEventListener(name, () => heard.push(name));
    window.__varoBack = () => heard.push('page back') > 0;
    window.__varoInit(given);
  }, config);
  return screen;
}
declare const heard: string[];

const step = (name: string) => ({ target: `#${name}`, title: name, text: `About ${name}` });
const guide = (id: string, ...names: string[]) => ({ id, steps: names.map(step) });
const due = (...guides: ReturnType<typeof guide>[]): GuideConfig => ({ guides_all: guides, guides });

const title = (page: Page) => page.locator('.vg-found h2').first().innerText();
const press = (page: Page, name: string) =>
  page.locator('.vg').getByText(name, { exact: true }).click({ noWaitAfter: true });
const isOpen = (page: Page) => page.evaluate(() => window.VaroGuide.isOpen());
const back = (page: Page) => page.evaluate(() => window.__varoBack!());

describe('a guide', () => {
  it('is asked for, watched in Arabic and reported, and plays again from the button', async () => {
    const { page, calls, errors } = await openScreen('install', {
      lang: 'ar',
      query: { guides: 'late', plates: 'off' },
    });
    for (const key of ['التالي', 'التالي', 'فهمت']) await press(page, key);
    await expect.poll(() => calls('guide_done')).toHaveLength(1);
    expect((await calls('guide_done'))[0]!.ask).toEqual({ id: 'install-basics', result: 'done' });
    expect(await calls('guide_list')).toHaveLength(1);

    const button = page.locator('.vg-fab');
    await button.waitFor();
    const { x, width } = (await button.boundingBox())!;
    expect(x + width).toBe(390 - 12);
    await button.click();
    await press(page, 'إغلاق');
    expect(await isOpen(page)).toBe(false);
    expect(await calls('guide_done')).toHaveLength(1);
    expect(errors).toEqual([]);
  });

  it('leaves out a step whose element is not there, both ways', async () => {
    const { page } = await openWith(due(guide('a', 'one', 'missing', 'three')));
    await page.clock.runFor(800);
    expect(await title(page)).toBe('one');
    await press(page, 'Next');
    await page.clock.runFor(1400);
    expect(await title(page)).toBe('one');
    await page.clock.runFor(400);
    expect(await title(page)).toBe('three');
    await press(page, 'Back');
    await page.clock.runFor(1700);
    expect(await title(page)).toBe('one');

    // Back to a step whose element is gone shows the present one again.
    await press(page, 'Next');
    await page.clock.runFor(1700);
    await page.evaluate(() => document.getElementById('one')!.remove());
    await press(page, 'Back');
    await page.clock.runFor(5000);
    expect(await title(page)).toBe('three');
  });

  it('waits longer the first time than when it is played again', async () => {
    const { page, calls } = await openWith(due(guide('a', 'later')));
    await page.clock.runFor(5700);
    await page.evaluate(() => {
      document.getElementById('two')!.id = 'later';
    });
    await page.clock.runFor(200);
    expect(await title(page)).toBe('later');
    await press(page, 'Got it');
    await page.clock.runFor(300);

    await page.evaluate(() => document.getElementById('later')!.remove());
    await page.locator('.vg-fab').click();
    await page.clock.runFor(2700);
    expect(await isOpen(page)).toBe(false);
    expect(await page.locator('.vg-toast').innerText()).toContain('Nothing to show on this screen right now');
    expect(await calls('guide_done')).toHaveLength(1);
  });

  it('keeps every finger from the page, also on the circled element', async () => {
    const { page } = await openWith(due(guide('a', 'one', 'two')));
    await page.clock.runFor(100);
    await page.mouse.click(100, 270);
    await page.clock.runFor(700);
    await page.evaluate(() => heard.splice(0));
    await page.mouse.click(100, 270);
    await page.mouse.wheel(0, 50);
    await press(page, 'Next');
    await page.clock.runFor(100);
    expect(await title(page)).toBe('two');
    expect(await page.evaluate(() => heard)).toEqual([]);
  });

  it('is skipped only after a question, which the Back key closes', async () => {
    const { page, calls } = await openWith(due(guide('a', 'one'), guide('b', 'two')));
    await page.clock.runFor(800);
    expect(await back(page)).toBe(true);
    expect(await page.getByRole('alertdialog').isVisible()).toBe(true);
    expect(await back(page)).toBe(true);
    expect(await page.getByRole('alertdialog').count()).toBe(0);
    await press(page, 'Skip');
    // A question takes no tap at first.
    await page.clock.runFor(400);
    await press(page, 'Skip anyway');
    await expect.poll(() => calls('guide_done')).toHaveLength(1);
    expect((await calls('guide_done'))[0]!.ask).toEqual({ id: 'a', result: 'skipped' });
    expect(await back(page)).toBe(true);
    expect(await page.evaluate(() => heard.at(-1))).toBe('page back');

    await page.clock.runFor(400);
    expect(await title(page)).toBe('two');
  });

  it('is offered once in a page, even when none of it could be shown', async () => {
    const { page, calls } = await openWith(due(guide('a', 'missing')));
    await page.clock.runFor(9000);
    expect(await isOpen(page)).toBe(false);
    await page.evaluate(
      (again) => {
        document.getElementById('one')!.id = 'missing';
        window.VaroGuide.start(again);
      },
      [guide('a', 'missing')],
    );
    expect(await isOpen(page)).toBe(false);
    expect(await calls('guide_done')).toEqual([]);
  });

  it('follows its element when the screen is turned, and leaves room for the keyboard', async () => {
    const { page } = await openWith(due(guide('a', 'two')));
    await page.evaluate(() => window.__varoKb(300));
    await page.clock.runFor(800);
    const ring = () => page.locator('.vg-ring').boundingBox();
    const bubble = async () => (await page.locator('.vg-bubble').boundingBox())!;
    expect(await ring()).toEqual({ x: 52, y: 392, width: 216, height: 56 });
    expect((await bubble()).y + (await bubble()).height).toBeCloseTo(392 - 14, 0);
    await page.setViewportSize({ width: 844, height: 700 });
    await expect.poll(ring).toEqual({ x: 506, y: 392, width: 216, height: 56 });
  });
});

describe('the button', () => {
  const held = async (page: Page, slide = 0) => {
    const { x, y } = (await page.locator('.vg-fab').boundingBox())!;
    await page.mouse.move(x + 20, y + 20);
    await page.mouse.down();
    await page.mouse.move(x + 20 + slide, y + 20);
    await page.clock.runFor(600);
    await page.mouse.up();
    // A new question takes no tap yet.
    await page.clock.runFor(400);
  };

  it('shows when there are guides to play again and nobody has hidden it', async () => {
    const all = [guide('a', 'one')];
    const { page } = await openWith({ guides: all, guides_all: [] });
    const shows = async (config: GuideConfig) => {
      await page.evaluate((given) => window.__varoInit(given), config);
      await page.clock.runFor(1000);
      return (await page.locator('.vg-fab').count()) === 1;
    };
    expect(await shows({ guides: all, guides_all: [] })).toBe(false);
    expect(await isOpen(page)).toBe(false);
    expect(await shows({ guides: [], guides_all: all, guide_fab_hidden: true })).toBe(false);
    expect(await shows({ guides: [], guides_all: all, guide_fab_hidden: 'true' as never })).toBe(true);
  });

  it('hides on every screen after a long press, once the app agrees', async () => {
    const { page, calls, suffer } = await openWith({ guides: [], guides_all: [guide('a', 'one')] });
    await suffer('fail');
    await held(page);
    expect(await page.evaluate(() => heard)).toEqual([]);
    expect(await isOpen(page)).toBe(false);
    await press(page, 'Hide it');
    await page.getByText('could not be hidden').waitFor();
    expect(await page.locator('.vg-fab').count()).toBe(1);

    await suffer('');
    await held(page);
    await press(page, 'Hide it');
    await page.getByText('The ❓ button is hidden').waitFor();
    expect(await page.locator('.vg-fab').count()).toBe(0);
    expect((await calls('guide_fab_hide')).map((call) => call.ask)).toEqual([{ hide: true }, { hide: true }]);
  });

  it('keeps its question open when the finger that asked is lifted', async () => {
    const { page } = await openWith({ guides: [], guides_all: [guide('a', 'one')] });
    const { x, y } = (await page.locator('.vg-fab').boundingBox())!;
    const touch = await page.context().newCDPSession(page);
    const finger = { x: x + 20, y: y + 20 };
    await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [finger] });
    await page.clock.runFor(600);
    await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    await page.clock.runFor(400);
    expect(await page.getByRole('alertdialog').count()).toBe(1);
    await page.touchscreen.tap(200, 60);
    expect(await page.getByRole('alertdialog').count()).toBe(0);
  });

  it('takes a press that slides for a tap', async () => {
    const { page } = await openWith({ guides: [], guides_all: [guide('a', 'one')] });
    await held(page, 12);
    expect(await title(page)).toBe('one');
  });
});
