/*
 * Tries the kit's sheet, toasts, questions and tap handling in a real browser page the size of a
 * phone. The test page is built once with Vite; each test then puts the script and styles into a
 * fresh page. Tests act through Playwright's keys, mouse and touches or through window.kit, and
 * read the outcome from the document or from kit.log, where the page notes events in order. By
 * default the page's clock stands still and moves only by runFor; tests that depend on the rhythm
 * of real touches let it run.
 */
import type { Page } from 'playwright-core';
import { build, type Rollup } from 'vite';
import { beforeAll, describe, expect, it } from 'vitest';
import { openContext } from '../../devapp/testing/open.ts';
import { doubleTap, middleOf, swipe, tapInRhythm, timedFinger } from '../../devapp/testing/touch.ts';

let script: string;
let style: string;

beforeAll(async () => {
  // Nothing is written to disk, and the project's own Vite configuration is not read. The cast
  // holds because one input without watching gives a single output, not a list or a watcher.
  const built = (await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      target: ['chrome100', 'safari16'],
      rollupOptions: { input: 'devapp/testing/kit-page.ts' },
    },
  })) as Rollup.RollupOutput;
  // Only this first chunk, the entry, goes into the page, so the test page has to bundle into one
  // piece of script.
  script = built.output[0].code;
  style = String(
    built.output.find((file): file is Rollup.OutputAsset => file.fileName.endsWith('.css'))?.source,
  );
});

/** The page of the kit, unless told otherwise with a clock that stands still until `page.clock.runFor`. */
async function openKit(clockRuns = false): Promise<Page> {
  const page = await (await openContext('phone')).newPage();
  if (!clockRuns) {
    // The clock has to be replaced before the script is added, so that the kit's timers are set on
    // the one that the tests move.
    await page.clock.install({ time: 0 });
    await page.clock.pauseAt(1000);
  }
  // This replaces the whole document, so style and script can only be added afterwards.
  await page.setContent(
    '<!doctype html><meta name="viewport" content="width=device-width, initial-scale=1">',
  );
  // With movement off, a box measured right after a change is already at its final place.
  await page.addStyleTag({
    content: `${style} * { animation: none !important; transition: none !important; }`,
  });
  await page.addScriptTag({ type: 'module', content: script });
  // A module script runs some time after its tag is added; until then window.kit does not exist.
  await page.waitForFunction(() => window.kit);
  return page;
}

/**
 * Functions given to evaluate run in the page and see none of the test's variables, hence kind is
 * handed over as an argument.
 */
const open = (page: Page, kind: string) => page.evaluate((k) => kit.sheet.open(kit.record(k)), kind);
/**
 * Gives a copy of the log as it is now; later entries need another call.
 */
const log = (page: Page) => page.evaluate(() => kit.log);
/**
 * A type only: kit exists in the page, so using it outside a function given to evaluate compiles
 * but fails when run.
 */
declare const kit: Window['kit'];

describe('the sheet', () => {
  it('opens with the caret behind the text, and painting keeps what was typed', async () => {
    const page = await openKit();
    await open(page, 'mark');
    await page.keyboard.type(' more');
    // The error paints the sheet again in the middle of typing. Had that reset the field or moved
    // the caret, the exclamation mark would not end up behind "typed more".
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
    // The end of busy gives back the state from before rather than enabling everything: the input
    // was disabled on its own account and stays so.
    expect(await page.locator('[data-x]:enabled, textarea:enabled').count()).toBe(2);
    expect(await page.locator('input').isDisabled()).toBe(true);
    // Closed by force while still busy; the next sheet must not inherit the disabled fields.
    await page.evaluate(() => kit.sheet.busy(true));
    expect(await page.evaluate(() => kit.sheet.close(true))).toBe(true);
    await open(page, 'next');
    expect(await page.locator('textarea').isEnabled()).toBe(true);
  });

  it('gives way to the next one, which stays when the first has slid out', async () => {
    const page = await openKit();
    await open(page, 'first');
    await open(page, 'second');
    await page.evaluate(() => kit.sheet.close());
    // The third sheet opens 100 ms into the second one's way out. The clean-up of the second, due
    // later, must not take the third away with it.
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
    // The clock stands still, so this toast stays for the whole test and its lower edge can be
    // compared throughout.
    await page.evaluate(() => kit.toast('Macros cannot be kept.', 'warn'));
    const below = await toastEnd();
    await open(page, 'question');
    expect(await toastEnd()).toBeLessThan((await page.getByRole('dialog').boundingBox())!.y);
    await open(page, 'next');
    expect(await toastEnd()).toBeLessThan(below);
    await page.evaluate(() => kit.sheet.close());
    // The clock has not moved since close(), so the toast comes down at once and does not wait for
    // the sheet to slide out.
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
    // The owner's error neither reaches the caller nor gets lost: close() still answers true, and
    // the message lands in the log.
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
      // Announces a keyboard of 300 px both ways, as a custom property and as an event. On a
      // screen 844 px high that leaves 544, so the sheet spans 16 to 544 and its 60 lines cannot
      // all show at once.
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
  const page = await openKit(true);
  // Not awaited here: the promise settles only once a key is pressed, and waiting for it now would
  // hang the test.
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
  // Replaces the first toast 100 ms before its 2000 are over. If the old timer survived, it would
  // clear this text too early. Still there after 2900 ms and gone after 3100, it pins the usual
  // time to about 3000.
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

describe('the second tap of a double tap', () => {
  /** A drawing that logs what it hears, with keys on it: one opens a sheet, one may be repeated. */
  async function openDrawing(): Promise<Page> {
    const page = await openKit(true);
    await page.evaluate(() => {
      const drawing = document.createElement('div');
      // Without touch-action none the browser could take a drag for scrolling and cancel the
      // pointer instead of sending its moves.
      drawing.style.cssText = 'position: fixed; inset: 0; touch-action: none';
      // Events from the keys bubble up to here as well; the check of the target keeps them out of
      // the log.
      for (const name of ['pointerdown', 'pointermove', 'pointerup'])
        drawing.addEventListener(name, ({ target }) => target === drawing && kit.log.push(name));
      const keys = { open: () => kit.sheet.open(kit.record('mark')), next: () => {}, other: () => {} };
      for (const [i, [name, act]] of Object.entries(keys).entries()) {
        const key = Object.assign(document.createElement('button'), { id: name, textContent: name });
        key.style.cssText = `position: absolute; left: ${100 * i}px; top: 0; width: 60px; height: 48px`;
        key.onclick = () => {
          kit.log.push(name);
          act();
        };
        drawing.append(key);
      }
      document.body.prepend(drawing);
      kit.letRepeat('id', 'next');
    });
    return page;
  }

  const isOpening = (page: Page) =>
    page.evaluate(() => document.querySelectorAll('.opening').length + document.getAnimations().length);

  it('presses no key again within 400 ms, but the keys that may be repeated', async () => {
    const page = await openDrawing();
    const [other, next] = [await middleOf(page, '#other'), await middleOf(page, '#next')];
    // Taps at 110 and 350 ms are dropped, the one at 500 counts: the 400 ms run from the last
    // press that counted, not from the dropped tap at 350. The tap at 600 counts because it is on
    // another key.
    await tapInRhythm(page, [...other, 0], [...other, 110], [...other, 350], [...other, 500], [...next, 600]);
    await doubleTap(page, next, 110);
    expect(await log(page)).toEqual(['other', 'other', 'next', 'next', 'next']);
    // Enter and click() from code count however soon they come, one entry each; the double click
    // of the mouse after them adds only one.
    await page.keyboard.press('Enter');
    await page.evaluate(() => document.getElementById('other')!.click());
    expect(await log(page)).toHaveLength(7);
    await page.mouse.dblclick(...other);
    expect(await log(page)).toHaveLength(8);
  });

  it('does nothing either where an answer has changed the key long after the first', async () => {
    const page = await openDrawing();
    const other = await middleOf(page, '#other');
    // A touch from before the page was there has no time.
    await page.waitForFunction(() => performance.now() > 1000);
    await tapInRhythm(page, [...other, -600]);
    await page.evaluate(() => kit.changedUnderFinger());
    // The tap at 0 comes more than 400 ms after the first and would count, had the key not changed
    // in between. The one at 500 counts again.
    await tapInRhythm(page, [...other, 0], [...other, 500]);
    expect(await log(page)).toEqual(['other', 'other']);
  });

  it('goes to the drawing through the card that the first has opened there', async () => {
    const page = await openDrawing();
    await page.evaluate(() => {
      const drawing = document.querySelector('#other')!.parentElement!;
      const card = document.createElement('button');
      card.style.cssText = 'position: fixed; left: 50px; top: 250px; width: 100px; height: 100px';
      card.onclick = () => kit.log.push('card');
      drawing.addEventListener('click', () => document.body.append(card), { once: true });
      kit.zoomByDoubleTap(drawing);
    });
    // The card covers (50, 250) to (150, 350), right under the finger. The tap at 200 ms still
    // reaches the drawing; the one at 800 presses the card.
    await tapInRhythm(page, [100, 300, 0], [100, 300, 200], [100, 300, 800]);
    const tap = ['pointerdown', 'pointerup'];
    expect(await log(page)).toEqual([...tap, ...tap, 'card']);
  });

  it('presses nothing in a sheet that the first has opened, wherever it falls', async () => {
    const page = await openDrawing();
    // Opened and closed once beforehand, only to learn where its main key will stand.
    await open(page, 'mark');
    await expect.poll(() => isOpening(page)).toBe(0);
    const done = await middleOf(page, '.sheet .main');
    await page.evaluate(() => kit.sheet.close());
    await page.evaluate(() => kit.log.splice(0));

    const [x, y] = await middleOf(page, '#open');
    await tapInRhythm(page, [x, y, 0], [...done, 100], [x, y + 90, 200], [...done, 350]);
    expect(await log(page)).toEqual(['open']);
    await expect.poll(() => isOpening(page)).toBe(0);
    await page.touchscreen.tap(...done);
    expect(await log(page)).toEqual(['open', 'tap mark']);
  });

  it('does nothing on what lies below a sheet that the first has closed; a drag there counts', async () => {
    const page = await openDrawing();
    await open(page, 'mark');
    await expect.poll(() => isOpening(page)).toBe(0);
    const [x, y] = await middleOf(page, '[data-x]');
    await doubleTap(page, [x, y]);
    expect(await log(page)).toEqual(['closed mark']);
    await page.touchscreen.tap(x - 100, y);
    expect(await log(page)).toEqual(['closed mark', 'pointerdown', 'pointerup']);

    await open(page, 'next');
    await expect.poll(() => isOpening(page)).toBe(0);
    await page.evaluate(() => kit.log.splice(0));
    await page.touchscreen.tap(x, y);
    await swipe(
      page,
      [
        [x, y],
        [x, y + 60],
      ],
      3,
    );
    // The same spot as before, but now the finger moves: the drawing gets the whole drag,
    // beginning with its pointerdown.
    expect(await log(page)).toEqual([
      'closed next',
      'pointerdown',
      'pointermove',
      'pointermove',
      'pointermove',
      'pointerup',
    ]);
  });

  it('does nothing on the drawing below a layer that a tap beside its card has closed', async () => {
    const page = await openDrawing();
    await page.evaluate(() => {
      const layer = document.createElement('div');
      layer.style.cssText = 'position: fixed; inset: 0';
      layer.onclick = () => layer.remove();
      document.body.append(layer);
      kit.guardOpening(layer);
    });
    await expect.poll(() => isOpening(page)).toBe(0);
    await doubleTap(page, [100, 300]);
    expect(await log(page)).toEqual([]);
  });

  it('becomes a long press when the finger rests', async () => {
    const page = await openDrawing();
    await page.evaluate(() =>
      document.getElementById('other')!.addEventListener('pointerdown', () => kit.log.push('down')),
    );
    const other = await middleOf(page, '#other');
    const finger = await timedFinger(page);
    await finger.tap(other, 0);
    // Down at 390 ms, within the 400, and held. The log is read before the finger lifts, so the
    // second pointerdown has to reach the key while it rests.
    await finger.down(other, 390);
    await expect.poll(() => log(page)).toEqual(['down', 'other', 'down']);
    await finger.up(1000);
  });
});
