// One day in the workshop, on the phone and the tablet of the start page: a panel from its drawing to the letter about
// it, through every screen, and over the roads by which the screens open each other.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Role } from '../server/types.ts';
import { errorsOf, openContext, openScreen } from './open.ts';
import { swipe } from './touch.ts';

/** An open wire of the sample's main panel, and the page of the drawings that shows it. */
const WIRE = { k: 'MDB-H1.X2-WB1.N', n: '221', page: '9' };

/** The start page in a window that has room for the whole device. */
async function takeDevice(device: 'phone' | 'tablet', lang: 'ar' | 'en') {
  const page = await (await openContext()).newPage();
  await page.setViewportSize({ width: device === 'phone' ? 1100 : 1900, height: 940 });
  const errors = errorsOf(page);
  const room = crypto.randomUUID();
  const frames = page.locator('iframe');
  /** The screen on top. */
  const screen = page.frameLocator('iframe').last();
  const isOpen = (count: number) => expect.poll(() => frames.count()).toBe(count);
  return {
    page,
    room,
    errors,
    screen,
    isOpen,
    async tap(selector: string) {
      const key = screen.locator(selector).first();
      await key.waitFor();
      // A sheet takes no tap just after it has opened: a person reads it first.
      await page.waitForTimeout(450);
      await key.tap();
    },
    /** Waits for it. A straight line has no width, so it counts as hidden. */
    sees: (selector: string, text = '') =>
      screen
        .locator(selector, { hasText: text })
        .first()
        .waitFor({ state: selector.startsWith('path') ? 'attached' : 'visible' }),
    gone: (selector: string) => screen.locator(selector).first().waitFor({ state: 'detached' }),
    /** The middle of something on the page, which may be a line that no finger would hit by its box. */
    async middleOf(selector: string) {
      const { x, y, width, height } = (await screen.locator(selector).first().boundingBox())!;
      return [x + width / 2, y + height / 2] as const;
    },
    /** Somebody takes the device and opens a screen. */
    async open(role: Role, name: string, query: Record<string, string> = {}) {
      const address = { device, lang, room, role, screen: name, guides: 'off', colleague: 'off', ...query };
      await page.goto(`/?${new URLSearchParams(address)}`);
      await screen.locator(`html[lang=${lang}]`).waitFor();
    },
    /** Presses Back until everything is closed that lies over the screen below. */
    async back() {
      const before = await frames.count();
      for (let presses = 0; presses < 4 && (await frames.count()) === before; presses++)
        await page.getByRole('button', { name: 'Back', exact: true }).tap();
      await isOpen(before - 1);
    },
    /** On a phone the keys for 3D lie behind a key of their own. */
    async show3dKeys() {
      await screen.locator('#bar .acts').waitFor();
      if ((await screen.locator('[data-a=route]').count()) === 0) await screen.locator('[data-a=d3]').tap();
    },
    network: (on: boolean) => page.getByLabel('What goes wrong').selectOption(on ? '' : 'offline'),
  };
}

/** The text of a Word document that is being edited. */
const letterIn = (page: Pick<Page, 'frameLocator'>) =>
  page.frameLocator('.oframe').frameLocator('iframe').locator('body');

it.each([
  ['phone', 'ar'],
  ['tablet', 'en'],
] as const)('on a %s in %s', async (device, lang) => {
  const day = await takeDevice(device, lang);
  const { page, room, errors, screen, isOpen, tap, sees, gone, middleOf, open, back, show3dKeys, network } =
    day;

  // The engineer adds to a panel's drawing and publishes it.
  await open('engineer', 'pdraw', { panel: 'DB-GF' });
  await tap('[data-ed="tool:rect"]');
  const [x, y] = await middleOf('.pdr-canvas [data-pid="fr:door1"]');
  await swipe(page, [
    [x, y],
    [x + 40, y + 30],
  ]);
  await sees('[data-ed=undo]:enabled');
  await tap('[data-pd=publish]');
  await tap('.sheet .key.main');
  await sees('#varo-orvel-toast .go', 'Orvel');
  await back();

  // The customer marks the new revision and approves it: from now on the workshop reads it.
  await open('customer', 'submittal', { doc: 'newer' });
  await sees('.pdf-page.drawn');
  await tap('[data-do=markup]');
  await page.touchscreen.tap(...(await middleOf('#app')));
  await screen.locator('.sheet textarea').fill('The name of the station on the door');
  await tap('.sheet footer .main');
  await gone('.sheet');
  await tap('[data-do=approve]');
  await sees('.sheet .alert');
  await tap('.sheet footer .go');
  await gone('[data-do=approve]');
  await back();

  // The technician installs an item without network.
  await open('technician', 'install', { plates: 'off' });
  await sees('#wsrc', 'Rev D');
  await network(false);
  await tap('#bar [data-done]');
  await sees('[data-a=flush]');
  await network(true);
  await gone('[data-a=flush]');
  await tap('[data-a=close]');
  await isOpen(0);

  // And wires a wire, follows the next one through the panel in 3D, and comes back to where the 3D page ended.
  await open('technician', 'wiring', { loc: 'MDB', k: WIRE.k });
  await sees('.wire-no b', WIRE.n);
  await network(false);
  await tap('#bar [data-done]');
  await sees('[data-a=flush]');
  await network(true);
  await show3dKeys();
  const next = await screen.locator('.wire-no b').innerText();
  expect(next).not.toBe(WIRE.n);
  await tap('[data-a=route]');
  await isOpen(2);
  await sees('.wr3-title .sleeve', next);
  await tap('[data-wr=next]');
  const shown = () => screen.locator('.wr3-title .sleeve').innerText();
  await expect.poll(shown).not.toBe(next);
  const last = await shown();
  await tap('[data-wr=x]');
  await isOpen(1);
  await sees('.wire-no b', last);
  await gone('[data-a=flush]');
  await back();

  // The engineer sees who has wired it, and looks at the wire, at its lamp in 3D and at the lamp's other wires.
  await open('engineer', 'submittal', { doc: 'newer', startPage: WIRE.page });
  await tap('[data-do=wired]');
  await sees(`path.done[data-k="${WIRE.k}"]`);
  // Until its own size is known, a page has that of the upright cover.
  await expect
    .poll(async () => {
      const { width = 0, height = 0 } = (await screen.locator(`[data-n="${WIRE.page}"]`).boundingBox()) ?? {};
      return width > height;
    })
    .toBe(true);
  await page.touchscreen.tap(...(await middleOf(`path.done[data-k="${WIRE.k}"]`)));
  await sees('.facts', 'Omar Nasser');
  await page.waitForTimeout(400); // so long after a tap on the drawing, a click beside it counts as its ghost
  await tap('.facts ~ .key.outline');
  await isOpen(2);
  await sees('.wire-no b', WIRE.n);
  await show3dKeys();
  await tap('[data-3d=f]');
  await tap('[data-act=wpdf]');
  await isOpen(4);
  await sees('.pdf-page.drawn');
  for (const below of ['[data-act=wpdf]', '.wire-no b', `path.done[data-k="${WIRE.k}"]`]) {
    await back();
    await sees(below);
  }
  await back();

  // She writes a letter about it together with a colleague at another device.
  await open('engineer', 'office', { src: 'letter', letter: 'new', converter: 'off' });
  await screen.locator('[data-f=subject]').fill('MDB');
  await tap('#sheet [data-yes]');
  await tap('[data-a=menu]');
  await tap('[data-a=lshare]');
  await screen.getByRole('combobox', { name: 'Samir Haddad' }).selectOption('edit');
  await tap('#sheet [data-yes]');
  await sees('#co .live');
  const calls = await (await page.request.get(`/app/calls?room=${room}`)).json();
  const { ask } = calls.findLast(({ action }: { action: string }) => action === 'co_open');
  const samir = await openScreen('office', { room, lang, query: { src: 'live', codoc: ask.id } });
  await letterIn(samir.page).locator('p').first().tap();
  await samir.page.keyboard.type(`${WIRE.n} `);
  await letterIn(screen).getByText(WIRE.n).waitFor();
  await letterIn(screen).locator('p').last().tap();
  await page.locator('.keyboard').waitFor();
  await page.keyboard.type('112 ');
  await letterIn(samir.page).getByText('112').waitFor();
  expect([errors, samir.errors]).toEqual([[], []]);
});
