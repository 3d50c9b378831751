// Changes in Orvel and datasheets, by touch in the drawing page.
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { samplePanel } from '../../../../devapp/sample/offer/panels.ts';
import {
  type DrawingPageOptions,
  openDrawingPage,
  untilDrawn,
} from '../../../../devapp/testing/drawing-page.ts';
import { fingersOn, swipe } from '../../../../devapp/testing/touch.ts';
import type { MountedEditor } from '../../editor/mount.ts';
import type { ShellState } from '../state.ts';
import type { orvelHooks } from './hooks.ts';

/**
 * Lives in the page, so it can be used only inside the functions given to `page.evaluate`.
 */
declare const drawing: ShellState & { orvel: ReturnType<typeof orvelHooks>; ed: MountedEditor };

const { id: PANEL, record } = samplePanel('SMDB-1');

/** The line of three equal feeders. */
const { line_id: LINE, def_id: DEFINITION } = record.lines!.at(-1)!;

/** As drawn, in the order of their units. */
const feeders = (page: Page) =>
  page.evaluate((definition) => {
    // Chosen by definition and not by line, so a feeder added later with the same definition is
    // found as well.
    const drawn = drawing.view!.views.inside.items.filter(({ pk, def_id }) => pk && def_id === definition);
    return drawn.sort((a, b) => a.pk!.localeCompare(b.pk!)).map(({ pid, x, y }) => ({ pid, at: [x, y] }));
  }, DEFINITION);

const places = async (page: Page) => (await feeders(page)).map(({ at }) => at);

async function openInside(options: DrawingPageOptions) {
  const screen = await openDrawingPage({ panel: 'SMDB-1', role: 'manager', ...options });
  const { page, pointOf } = screen;
  await screen.showTab('inside');
  // Waits for the answer, since until then the gate refuses every change.
  await page.evaluate(() => drawing.orvel.check());
  // Units count from 1. The point is read anew each time because earlier steps may have moved the
  // feeder.
  const pointOfUnit = async (unit: number) => pointOf((await feeders(page))[unit - 1].pid);
  return {
    ...screen,
    pointOfUnit,
    async drag(unit: number, down: number) {
      // Drops what an earlier step selected, so the swipe starts without a selection.
      await page.evaluate(() => drawing.ed.select([]));
      const { x, y } = await pointOfUnit(unit);
      await swipe(page, [
        [x, y],
        [x, y + down],
      ]);
    },
    /** A long press on a feeder, and a tap on an entry of its menu. */
    async choose(unit: number, entry: string) {
      const [{ x, y }, fingers] = [await pointOfUnit(unit), await fingersOn(page)];
      await fingers.down([x, y]);
      // The finger stays down until the menu is there; lifting it sooner could end the press as a
      // tap.
      await page.waitForSelector('.pdr-ctx');
      await fingers.up();
      await page.getByRole('menuitem', { name: entry }).tap();
    },
    // Cancel is drawn first and the confirming button last.
    confirm: () => page.locator('.pdr-confirm-keys > :last-child').tap(),
    async asked(path: string) {
      const asks = (await screen.calls('api')).map(({ ask }) => ask as { path: string; body?: string });
      return asks.filter((ask) => ask.path.includes(path));
    },
  };
}

test('three feeders are placed by hand and the middle one is removed: the other two stay, also one moved meanwhile', async () => {
  // The first removal is answered as busy, which brings up the question with "Try again", and the
  // panel has draft offers for the warning to name.
  const screen = await openInside({ query: { orvel: 'busy,offers' } });
  const { page } = screen;
  const automatic = await places(page);
  // The feeders go down by 45, 60 and 75, each by another distance.
  for (const unit of [1, 2, 3]) await screen.drag(unit, 30 + 15 * unit);
  // Had a feeder kept its automatic place, the comparison after the removal could pass without its
  // move being carried over.
  for (const [i, place] of (await places(page)).entries()) expect(place).not.toEqual(automatic[i]);

  await screen.choose(2, 'Delete from Orvel');
  expect(await page.locator('.pdr-confirm').innerText()).toMatch(
    /^Q4 · MCCB 3P 63A 25KA · Qty 3\s+Remove 1 of 3 \(qty → 2\).*\(Q-501 rev. B, #502\)/s,
  );
  await screen.confirm();
  await page.waitForSelector('.pdr-question');
  // Set before the tap, so that the second request is caught and the drag below happens while the
  // removal is still running.
  await screen.hold('api', { path: '/paneldraw/orvel-remove' });
  await page.getByRole('button', { name: 'Try again' }).tap();
  await screen.answered('api');
  await screen.drag(3, 30);
  // Taken after the late drag, so the expected places include it.
  const seen = await places(page);
  await screen.release('api');
  await untilDrawn(page);

  expect(await places(page)).toEqual([seen[0], seen[2]]);
  expect(await page.locator('.pdr-alert').innerText()).toContain(`Orvel was changed: −Q4 (line ${LINE}).`);
  // The entries are evaluated in order, so the count is read after the undo: 4 steps are left, as
  // many as there were drags.
  expect(await page.evaluate(() => [drawing.sel, drawing.ed.undo(), drawing.ed.counts().undo])).toEqual([
    [],
    true,
    4,
  ]);
  await page.getByText('The Orvel change stays').waitFor();
  expect((await screen.calls('changed')).map(({ ask }) => ask)).toEqual([
    { orvel: 1 },
    { orvel_id: PANEL, drawing_id: 0 },
  ]);
  expect(screen.errors).toEqual([]);
});

test('a breaker that was deleted without an answer is gone from the drawing, and no second one goes', async () => {
  // The removal is carried out but its answer gets lost, so the window cannot tell from the
  // request whether the unit is gone.
  const screen = await openInside({ query: { lost: 'orvel-remove:network' } });
  const { page } = screen;
  const before = await places(page);
  await screen.choose(2, 'Delete from Orvel');
  await screen.confirm();
  await page.getByText('No clear answer from Orvel').waitFor();
  await untilDrawn(page);
  // The middle feeder is missing after the redraw, and the single request shows that the removal
  // was not sent again.
  expect([await places(page), (await screen.asked('orvel-remove')).length]).toEqual([
    [before[0], before[2]],
    1,
  ]);
  expect(screen.errors).toEqual([]);
});

test('the question goes when the panel is laid out with other lines than it asks about', async () => {
  const screen = await openInside({});
  const { page } = screen;
  await screen.choose(2, 'Delete from Orvel');
  await page.getByText('Remove 1 of 3').waitFor();
  // As a colleague would.
  await page.evaluate(
    ({ line_id, def_id }) =>
      drawing.host.api('/paneldraw/orvel-remove', {
        method: 'POST',
        body: { orvel_id: drawing.orvelId(), items: [{ line_id, def_id, units: 1 }], drawing_id: 0 },
      }),
    { line_id: LINE, def_id: DEFINITION },
  );
  // `relayout` is put on the state when the window opens and is not part of its declared type,
  // hence `Reflect.get`.
  await page.evaluate(() => Reflect.get(drawing, 'relayout')());
  // Two feeders are left, so a question about "1 of 3" no longer fits and must have closed.
  expect([(await feeders(page)).length, await page.locator('.pdr-confirm').count()]).toEqual([2, 0]);
});

test('a half-done addition is saved at the second try; another panel closes the question and ignores a late check', async () => {
  const screen = await openInside({ query: { orvel: 'partial' } });
  const { page } = screen;
  const before = await places(page);
  // The first call finds no wizard and shows the error. The second gets one whose item has markup
  // in its name, which has to appear as plain text.
  await page.evaluate((def_id) => {
    drawing.orvel.add();
    drawing.host.orvelAddWizard = async () => ({ def_id, name: '<b>MCCB</b>' });
    drawing.orvel.add({ view: 'inside', x: 200, y: 1000 });
  }, DEFINITION);
  await page.getByText('The add wizard could not be opened').waitFor();
  await page.getByText('Add 1 × <b>MCCB</b> to section 1 of SMDB-1 in Orvel?').waitFor();
  await screen.confirm();
  // Orvel has the item already, so this tries the save again; the bar then offers the normal save.
  await page.locator('.pdr-alert [data-pd="orvelretry"]').tap();
  await page.locator('.pdr-alert [data-pd="save"]').waitFor();
  const after = await feeders(page);
  // The three earlier feeders keep their places, and the new one, fourth in the order, is
  // selected.
  expect([after.slice(0, 3).map(({ at }) => at), await page.evaluate(() => drawing.sel)]).toEqual([
    before,
    [after[3].pid],
  ]);

  await screen.choose(1, 'Delete from Orvel');
  await screen.hold('api', { path: `/paneldraw/orvel-check?orvel_id=${PANEL}` });
  // `void` keeps `evaluate` from waiting for the promise, which cannot settle while the answer is
  // held.
  await page.evaluate(() => void drawing.orvel.check(true));
  await page.locator('[data-pd="next"]').tap();
  await page.getByRole('button', { name: 'Yes' }).tap();
  await untilDrawn(page);
  await page.evaluate(() => drawing.orvel.check());
  // The refusal for the first panel arrives after the next panel has its own answer, and must not
  // replace it.
  await screen.release('api', { editable: 0 });
  expect(await page.evaluate(() => [drawing.orvelId(), drawing.orvel.can().ok])).toEqual([PANEL + 1, true]);
  // The one window left is the drawing itself: the question closed with its panel and nothing was
  // removed.
  expect([await page.locator('.win').count(), await screen.asked('orvel-remove'), screen.errors]).toEqual([
    1,
    [],
    [],
  ]);
});

test('datasheets open in a window, link no script, try a busy archive again, and follow the brand', async () => {
  // The page's clock is put under control before the test needs it, so an hour's wait can be
  // skipped.
  const screen = await openInside({ query: { datasheets: 'busy' }, prepare: (page) => page.clock.install() });
  const { page } = screen;
  const list = page.locator('.pdr-small-win');
  // `fetch` is 0 in the first request for a list and 1 in the one that follows it.
  const path = (variant: string, fetch: number) =>
    `/paneldraw/datasheets?orvel_id=${PANEL}&line_id=${LINE}&variant=${encodeURIComponent(variant)}&fetch=${fetch}`;
  await screen.hold('api', { path: path('', 1) });
  await screen.choose(1, 'Datasheets');
  await list.getByText('Not checked').first().waitFor();
  const busy = { code: 'A', reason: 'busy', retry_after: 3600 };
  // Markup in the code has to show as text, and an address that would run a script must not become
  // a link.
  const unsafe = { code: '<i>B</i>', found: 1, url: 'javascript:alert(1)', name: 'b.pdf', size: 600 };
  await screen.release('api', { codes: [busy, unsafe] });
  // The pattern ends right after the size, so no "Open" may follow the second entry. 600 bytes
  // show as 1 KB.
  expect(await list.innerText()).toMatch(/trying again in 3600 s\s+<i>B<\/i>\s+b.pdf · 1 KB$/);
  // The 3600 seconds of `retry_after`, in milliseconds. The repeated request is not held and
  // brings the real list.
  await page.clock.fastForward(3_600_000);
  expect(await list.getByRole('link', { name: 'Open' }).getAttribute('href')).toMatch(/^https:.*ABB/);
  expect(await list.getByRole('button').count()).toBe(0);

  await screen.hold('api', { path: path('2|0', 0) });
  await list.locator('select').selectOption('2');
  await screen.answered('api');
  // Another slot asks for the same list, and joins the request.
  await page.evaluate((pid) => Reflect.get(drawing, 'datasheetsWin')(pid), (await feeders(page))[1].pid);
  await screen.release('api', { codes: [] });
  expect(await list.locator('h3').allInnerTexts()).toEqual(Array(2).fill('Datasheets — Schneider'));
  // The list of the second brand was requested once, although two windows show it.
  expect((await screen.asked('datasheets')).map((ask) => ask.path)).toEqual([
    path('', 0),
    path('', 1),
    path('', 1),
    path('2|0', 0),
  ]);

  // The side panel is there but hidden, so the Properties open in a window too.
  await page.evaluate((pid) => Reflect.get(drawing, 'propsFocus')(pid), (await feeders(page))[1].pid);
  // Ends the pattern at the line number, so the window has nothing after it.
  expect(await list.last().innerText()).toMatch(/^Name: Q4\s+Type: MCCB.*Orvel: line \d+$/s);

  // Where a host shows the side panel, the list is there, in the brand that was chosen.
  await page.addStyleTag({ content: '.pdr-side { display: block !important }' });
  // Proves two things at once: `propsFocus` reports success, and the focus lies within the side
  // panel.
  const focused = await page.evaluate(
    (pid) => {
      drawing.ed.select([pid]);
      return Reflect.get(drawing, 'propsFocus')(pid) && drawing.els.side!.contains(document.activeElement);
    },
    (await feeders(page))[2].pid,
  );
  expect([focused, await page.locator('.pdr-side .pde-ds').innerText()]).toEqual([
    true,
    expect.stringContaining('This item has no material for Schneider in Orvel'),
  ]);
  expect(screen.errors).toEqual([]);
});
