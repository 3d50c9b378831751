/*
 * Drives the 3D layout screen in a browser and checks what users see of hidden, removed,
 * highlighted and wired parts. Each test opens its own page with `openPanel`; a second page that
 * is given the `room` of the first sees what was changed there, which is how effects on other
 * users are tested. The helpers press buttons, go to a part through the search and read the
 * floating tags. Since drawing and answers take time, the tests wait for a text or poll the tags
 * before they rely on them.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { type OpenOptions, openScreen } from '../../../devapp/testing/open.ts';

/** Opens MCC-1 and waits until it stands on the stage. `nodes` are highlighted there. */
async function openPanel(options: OpenOptions = {}, nodes = '') {
  const screen = await openScreen('layout3d', { ...options, query: { show: 52081, nodes } });
  await screen.page.locator('#views').waitFor();
  return screen;
}

// Without waiting for frames, which take their time where 3D is drawn without a graphics card.
const press = (page: Page, selector: string) => page.locator(selector).first().dispatchEvent('click');

/**
 * Going through the search also reveals a part that is hidden on the page, so this works for such
 * parts too. An unknown tag opens no card, and the wait then fails.
 */
async function pick(page: Page, tag: string) {
  await press(page, '[data-act="find"]');
  await page.locator('#q').fill(tag);
  await page.locator('#q').press('Enter');
  await page.locator('#card').waitFor();
}

/** The tags that float on the model: of the devices that are drawn and in sight. */
async function tagsOn(page: Page): Promise<string> {
  const shown = page.locator('#labels > span:not([hidden])');
  // Reads what is there at this moment without waiting, so callers poll when tags have yet to
  // appear.
  return (await shown.allTextContents()).join(' ');
}

async function showTags(page: Page) {
  await press(page, '[data-act="layers"]');
  await press(page, '[data-act="tags"]');
  // `press` takes the first match on the page, so the selector is narrowed to the button inside
  // `#layers`.
  await press(page, '#layers [data-act="layers"]');
}

it('takes the devices on doors away with the doors, and opens a part by its tag on the model', async () => {
  const { page, errors } = await openPanel();
  await showTags(page);
  // Seeing a door device's tag first gives the check below its meaning: with no tags drawn yet, it
  // would pass for nothing.
  await expect.poll(() => tagsOn(page)).toContain('-H11');
  await press(page, '#views [data-act="doors"]');
  expect(await tagsOn(page)).not.toMatch(/-[HS]\d/);
  const label = await page.locator('#labels > span', { hasText: '-X1' }).boundingBox();
  // A tap at real coordinates, unlike `press`, has to reach the label through whatever lies over
  // it.
  await page.touchscreen.tap(label!.x + label!.width / 2, label!.y + label!.height / 2);
  await page.locator('#card .tag', { hasText: '-X1' }).waitFor();
  const back = () => page.evaluate(() => window.__varoBack!());
  // The first step back closes the card and answers true; the second finds nothing left to close
  // and answers false.
  expect([await back(), await page.locator('#card').isVisible(), await back()]).toEqual([true, false, false]);
  expect(errors).toEqual([]);
});

it('keeps a removed part away from everybody until it is restored', async () => {
  const { page, room } = await openPanel();
  // One part is hidden for this page only, the other removed for everyone, so that the two can be
  // told apart below.
  await pick(page, '-Q11');
  await press(page, '[data-act="hide"]');
  await pick(page, '-K11');
  await press(page, '[data-act="rmperm"]');
  await page.getByText('Part removed from this 3D for everyone').waitFor();
  await showTags(page);
  await press(page, '[data-view="front"]');

  // Another screen still knows the part. The notice goes by itself, perhaps before the panel has been waited for.
  let told: Promise<void> | undefined;
  const prepare = async (page: Page) => {
    told = page.getByText('These parts are not in this 3D.').waitFor();
  };
  const customer = await openPanel({ room, role: 'customer', prepare }, 'K11');
  await told;
  await showTags(customer.page);
  // Both conditions sit in one pattern, so they hold for the same reading: `-Q11` is there and
  // `-K11` is not. An empty reading can't pass.
  await expect.poll(() => tagsOn(customer.page)).toMatch(/^(?!.*-K11).*-Q11/);
  await press(customer.page, '[data-act="find"]');
  await customer.page.locator('#q').fill('-K11');
  await customer.page.getByText('No part matches.').waitFor();
  await press(customer.page, '[data-act="find-close"]');
  await pick(customer.page, '-Q11');
  expect(await customer.page.locator('[data-act="rmperm"]').count()).toBe(0);

  await press(page, '#views [data-act="hidden"]');
  await press(page, '[data-act="unhide-all"]');
  await expect.poll(() => tagsOn(page)).toContain('-Q11');
  // Showing all hidden parts again does not bring back a removed one; that takes the restore
  // button.
  expect(await tagsOn(page)).not.toContain('-K11');
  await press(page, '#tbLayers');
  await press(page, '[data-act="removed"]');
  await press(page, '[data-act="restore"]');
  await expect.poll(() => tagsOn(page)).toContain('-K11');
});

it('marks wires for everybody, and undoes only what it may', async () => {
  const { page, room, calls } = await openPanel({ role: 'technician' });
  const wire = page.locator('#card .rows > li').filter({ has: page.getByRole('button', { name: 'Done' }) });
  await pick(page, '-K11');
  // The number is kept because `wire` matches only rows with a Done button. Once marked, the row
  // drops out of it, and `wire.first()` would mean another wire.
  const number = (await wire.first().locator('.named').textContent())!.trim();
  const marked = page.locator('#card .rows > li', { hasText: number }).first();
  await wire.first().getByRole('button', { name: 'Done' }).dispatchEvent('click');
  await marked.getByText('Omar Nasser').waitFor();

  const engineer = await openPanel({ room, role: 'engineer' });
  await pick(engineer.page, '-K11');
  const theirs = engineer.page.locator('#card .rows > li', { hasText: number }).first();
  await theirs.getByText('Omar Nasser').waitFor();
  // An engineer is offered Undo on a colleague's mark, but is refused and told why. The mark
  // stays, so the technician can still undo it further down.
  await theirs.getByRole('button', { name: 'Undo' }).dispatchEvent('click');
  await engineer.page.getByText('Only the person who marked this wire').waitFor();
  expect(await calls('wiring_done')).toHaveLength(1);
  await marked.getByRole('button', { name: 'Undo' }).dispatchEvent('click');
  await page.getByText('Mark undone').waitFor();
});

it('shows the parts that another screen asks for: one with its card, several together', async () => {
  // `nothing` is no part of the model and is dropped, which leaves one part and opens its card.
  // With `K11` added two are left, which are highlighted together without a card.
  const { page } = await openPanel({}, 'Q11,nothing');
  await page.locator('#card .tag', { hasText: '-Q11' }).waitFor();
  const several = await openPanel({}, 'Q11,nothing,K11');
  // The camera has left the view that a panel opens in.
  await several.page.locator('[data-view="iso"][aria-pressed="false"]').waitFor();
  // `isVisible` does not wait, so this comes after the view button has changed, which shows that
  // the highlighting has run.
  expect(await several.page.locator('#card').isVisible()).toBe(false);
});

it('shows a device on a door that another screen asks for, where this device keeps those switched off', async () => {
  // Runs in the browser before the page's own scripts, so the setting is already there when the
  // screen starts.
  const off = () => localStorage.setItem('varo_l3d_doordevs', '0');
  const { page } = await openPanel({ prepare: (page) => page.addInitScript(off) }, 'H11');
  await page.locator('#card .tag', { hasText: '-H11' }).waitFor();
  await showTags(page);
  await expect.poll(() => tagsOn(page)).toContain('-H11');
  // Revealing the part switches door devices on for this page only; the stored choice must stay
  // off.
  expect(await page.evaluate(() => localStorage.getItem('varo_l3d_doordevs'))).toBe('0');
});
