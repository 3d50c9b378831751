import type { Page } from 'playwright-core';
import { build, type Rollup } from 'vite';
import { beforeAll, describe, expect, it } from 'vitest';
import { openContext } from '../../devapp/testing/open.ts';
import { middleOf } from '../../devapp/testing/touch.ts';

let script: string;
let style: string;

beforeAll(async () => {
  const built = (await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      target: ['chrome100', 'safari16'],
      rollupOptions: { input: 'devapp/testing/kit-page.ts' },
    },
  })) as Rollup.RollupOutput;
  script = built.output[0].code;
  style = String(
    built.output.find((file): file is Rollup.OutputAsset => file.fileName.endsWith('.css'))?.source,
  );
});

/** The page of the kit with a clock that stands still until `page.clock.runFor`. */
async function openKit(): Promise<Page> {
  const page = await (await openContext('phone')).newPage();
  await page.clock.install({ time: 0 });
  await page.clock.pauseAt(1000);
  await page.setContent(
    '<!doctype html><meta name="viewport" content="width=device-width, initial-scale=1">',
  );
  await page.addStyleTag({
    content: `${style} * { animation: none !important; transition: none !important; }`,
  });
  await page.addScriptTag({ type: 'module', content: script });
  await page.waitForFunction(() => window.kit);
  return page;
}

const open = (page: Page, kind: string) => page.evaluate((k) => kit.sheet.open(kit.record(k)), kind);
const openKind = (page: Page) => page.evaluate(() => kit.sheet.now?.kind ?? null);
const log = (page: Page) => page.evaluate(() => kit.log);
declare const kit: Window['kit'];

describe('the sheet', () => {
  it('opens with the caret behind the text, and painting keeps what was typed', async () => {
    const page = await openKit();
    await open(page, 'mark');
    await page.keyboard.type(' more');
    await page.evaluate(() => kit.sheet.error('Could not be saved.'));
    await page.keyboard.type('!');
    expect(await page.locator('textarea').inputValue()).toBe('typed more!');
    expect(await page.getByRole('alert').innerText()).toContain('Could not be saved.');
  });

  it('cannot be closed or typed in while busy, but by force', async () => {
    const page = await openKit();
    await open(page, 'decline');
    await page.clock.runFor(1000);
    await page.evaluate(() => kit.sheet.busy(true));
    await page.evaluate(() => kit.sheet.progress('Sending…', 42.4));
    await page.mouse.click(100, 50);
    expect(await page.evaluate(() => kit.sheet.close())).toBe(false);
    expect(await page.locator('[data-x]:enabled, textarea:enabled, input:enabled').count()).toBe(0);
    expect(await page.locator('.sheet').innerText()).toMatch(/Sending… .?42%/);

    await page.evaluate(() => kit.sheet.busy(false));
    expect(await page.locator('[data-x]:enabled, textarea:enabled').count()).toBe(2);
    expect(await page.locator('input').isDisabled()).toBe(true);
    await page.evaluate(() => kit.sheet.busy(true));
    expect(await page.evaluate(() => kit.sheet.close(true))).toBe(true);
    await open(page, 'next');
    expect(await page.locator('textarea').isEnabled()).toBe(true);
  });

  it('ignores the click of the finger that opened it', async () => {
    const page = await openKit();
    await open(page, 'mark');
    await page.mouse.click(100, 50);
    await page.getByRole('button', { name: 'Done' }).click();
    expect(await log(page)).toEqual(['tap mark']);
    await page.clock.runFor(400);
    await page.mouse.click(100, 50);
    expect(await openKind(page)).toBeNull();
    await page.clock.runFor(300);

    await page.evaluate(() => kit.strict.open(kit.record('strict')));
    await page.getByRole('button', { name: 'Done' }).click();
    await page.clock.runFor(400);
    expect(await log(page)).toEqual(['tap mark', 'closed mark']);
    await page.getByRole('button', { name: 'Done' }).click();
    expect(await log(page)).toEqual(['tap mark', 'closed mark', 'tap strict']);
  });

  it('lets the second tap of a double tap that closes it press nothing below', async () => {
    const page = await openKit();
    await page.evaluate(() => {
      const below = document.createElement('button');
      below.style.cssText = 'position: fixed; inset: 0';
      below.onclick = () => kit.log.push('below');
      document.body.prepend(below);
    });
    await open(page, 'mark');
    await page.clock.runFor(400);
    const [x, y] = await middleOf(page, '[data-x]');
    await page.touchscreen.tap(x, y);
    await page.touchscreen.tap(x, y);
    expect(await log(page)).toEqual(['closed mark']);
    await page.touchscreen.tap(x - 100, y);
    await page.clock.runFor(400);
    await page.touchscreen.tap(x, y);
    expect(await log(page)).toEqual(['closed mark', 'below', 'below']);
  });

  it('gives way to the next one, which stays when the first has slid out', async () => {
    const page = await openKit();
    await open(page, 'first');
    await open(page, 'second');
    await page.evaluate(() => kit.sheet.close());
    await page.clock.runFor(100);
    await open(page, 'third');
    await page.clock.runFor(1000);
    expect(await log(page)).toEqual(['closed first', 'closed second']);
    expect(await page.getByRole('dialog').getAttribute('aria-label')).toBe('third');
    await page.evaluate(() => kit.sheet.close());
    await page.clock.runFor(1000);
    expect(await page.getByRole('dialog').count()).toBe(0);
  });

  it('has toasts above it, also the one that came before, and below again once it closes', async () => {
    const page = await openKit();
    const toastEnd = async () => {
      const { y, height } = (await page.locator('.toast').boundingBox())!;
      return y + height;
    };
    await page.evaluate(() => kit.toast('Macros cannot be kept.', 'warn'));
    const below = await toastEnd();
    await open(page, 'question');
    expect(await toastEnd()).toBeLessThan((await page.getByRole('dialog').boundingBox())!.y);
    await open(page, 'next');
    expect(await toastEnd()).toBeLessThan(below);
    await page.evaluate(() => kit.sheet.close());
    expect(await toastEnd()).toBe(below);
  });

  it('closes even when its owner fails at it', async () => {
    const page = await openKit();
    await page.evaluate(() =>
      kit.sheet.open(
        kit.record('bad', {
          onClose() {
            throw new Error('no mark');
          },
        }),
      ),
    );
    expect(await page.evaluate(() => kit.sheet.close())).toBe(true);
    expect(await log(page)).toEqual(['no mark']);
  });

  it('stands above the keyboard with its head and keys in sight', async () => {
    const page = await openKit();
    await page.evaluate(() => {
      const lines = Array.from({ length: 60 }, (_, i) => kit.html`<p>${i}</p>`);
      kit.sheet.open(
        kit.record('long', {
          view: () => ({ title: 'Long', body: lines, foot: kit.html`<button>Done</button>` }),
        }),
      );
      document.documentElement.style.setProperty('--kb', '300px');
      window.dispatchEvent(new CustomEvent('varokb', { detail: 300 }));
    });
    const box = (await page.getByRole('dialog').boundingBox())!;
    expect(box.y).toBeCloseTo(16);
    expect(box.y + box.height).toBeCloseTo(844 - 300);
    expect((await page.getByRole('button', { name: 'Done' }).boundingBox())!.y).toBeLessThan(844 - 300);
  });
});

it.each([
  ['Clear marks', true],
  ['Close', false],
])('a question answered with "%s" is %s', async (key, expected) => {
  const page = await openKit();
  const answer = page.evaluate(() =>
    kit.ask(kit.sheet, { title: 'Clear?', yes: 'Clear marks', no: 'Cancel', stop: true }),
  );
  await page.getByRole('button', { name: key }).click();
  expect(await answer).toBe(expected);
});

it('shows one toast at a time, each for its own time, and a busy one until it is replaced', async () => {
  const page = await openKit();
  const shown = () => page.getByRole('status').innerText();
  await page.evaluate(() => kit.toast('Links on', 'ok', 2000));
  await page.clock.runFor(1900);
  await page.evaluate(() => kit.toast('Links off'));
  await page.clock.runFor(2900);
  expect(await shown()).toBe('Links off');
  await page.clock.runFor(200);
  expect(await shown()).toBe('');
  await page.evaluate(() => kit.toast('Working…', 'busy'));
  await page.clock.runFor(60_000);
  expect(await shown()).toBe('Working…');
  await page.evaluate(() => kit.toast(''));
  expect(await shown()).toBe('');
});
