/*
 * Drives the sizing tab, the enlarged diagram and the popup in a real page, with answers that can
 * be held back and touches made by fingers. The first test follows requests: it holds an answer,
 * moves between tabs and variants, releases it, and then checks what is shown and how many
 * requests went out. The second follows the picture, comparing its place on the screen before,
 * during and after each gesture, and ends in the popup. Steps build on each other, so the counts
 * and positions expected depend on everything done before in the same test.
 */
import { expect, it } from 'vitest';
import { samplePanel } from '../../../../devapp/sample/offer/panels.ts';
import { openDrawingPage, untilDrawn } from '../../../../devapp/testing/drawing-page.ts';
import { doubleTap, fingersOn, flick } from '../../../../devapp/testing/touch.ts';
import { explainUrl } from '../../drawing/explain.ts';
import type { popup } from './popup.ts';

const panel = 'SMDB-1';
/**
 * Describes the request to hold. The empty variant stands for the panel's default.
 */
const asking = (variant = '') => ({ path: explainUrl(samplePanel(panel).id, variant) });

it('asks once for each variant, shows an answer only where it belongs, and asks again after a failure', async () => {
  const { page, showTab, hold, release, calls, errors } = await openDrawingPage({
    panel,
    role: 'manager',
    size: 'tablet',
  });
  const pane = page.locator('.pdr-sizing');
  // The tab is opened again after each switch, and only once the new drawing is there, so that it
  // mounts for the new variant.
  const openVariant = async (key: string) => {
    await page.evaluate(
      (variant) => (drawing as unknown as { openVariant(key: string): void }).openVariant(variant),
      key,
    );
    await untilDrawn(page);
    await showTab('sizing');
  };
  // Counts since the page was opened, so the expected numbers only grow.
  const requests = async () =>
    (await calls('api')).filter((call) => JSON.stringify(call).includes('/explain?')).length;

  // The answer finds the tab although it was left and opened again meanwhile.
  await hold('api', asking());
  // The hold comes first, or the answer could arrive before the tab is left. The second mount
  // finds the busy state kept for this key and does not ask again, hence the single request below.
  for (const tab of ['sizing', 'front', 'sizing']) await showTab(tab);
  expect(await pane.innerText()).toBe('Asking how the panel was sized…');
  await release('api');
  expect(await pane.locator('.pdz-bh b').allInnerTexts()).toEqual([
    'How Orvel chose the box',
    'Varo 3D mounting stack',
    'How the drawing places it',
    'Items Orvel sized from',
  ]);
  expect(await pane.innerText()).toContain('Varo 3D raised the box from 800×1000×150 to 800×1200×300.');
  expect(await requests()).toBe(1);

  // A late failure of the default is kept, and not shown over another variant.
  await hold('api', asking());
  await pane.getByText('Ask again').tap();
  await openVariant('11|0');
  await pane.getByText('Website estimate').waitFor();
  // The error holds characters that mean something in markup. It must come out letter for letter
  // below, which shows that it is inserted as text.
  await release('api', { ok: false, error: '1 < 2 &amp; down' });
  expect(await pane.locator('.pdz-err').count()).toBe(0);
  await openVariant('');
  expect(await pane.locator('.pdz-err').innerText()).toBe('1 < 2 &amp; down');
  // The first request, "Ask again" and the other variant make three. Coming back to the default
  // adds none, as its failure was kept.
  expect(await requests()).toBe(3);

  // Ticked before asking again, because the new painting builds a new checkbox that must take its
  // state from the preference.
  await pane.locator('[data-pdz-pref]').tap();
  await pane.getByText('Ask again').tap();
  await pane.locator('.pdz-chip-orvel').waitFor();
  expect(await pane.locator('[data-pdz-pref]').isChecked()).toBe(true);
  expect(await page.evaluate(() => localStorage.varo_orvel_pdraw_sizing_after_auto)).toBe('1');
  expect(errors).toEqual([]);
});

it('lets fingers read an enlarged diagram on a small phone, and opens the popup', async () => {
  const { page, showTab, errors } = await openDrawingPage({
    panel,
    role: 'manager',
    size: 'small',
    lang: 'ar',
  });
  await showTab('sizing');
  await page.locator('[data-pdz="big"]').first().tap();
  const enlarged = page.locator('.pdz-enlarged:not(.opening)');
  await enlarged.waitFor();
  // `enlarge` asks for 338 by 589 on a screen of 360 by 640, yet here the window covers the whole
  // screen.
  expect(await enlarged.boundingBox()).toEqual({ x: 0, y: 0, width: 360, height: 640 });

  const required = enlarged.locator('[data-sz="required"]');
  const whole = (await required.boundingBox())!;
  const [x, y] = [whole.x + whole.width / 2, whole.y + whole.height / 2];
  const fingers = await fingersOn(page);
  // The fingers start 60 pixels apart around the shape's middle and end 180 apart and 40 lower:
  // three times the size, with the middle moved down by 40.
  await fingers.down([x - 30, y], [x + 30, y]);
  await fingers.move([x - 60, y + 20], [x + 60, y + 20]);
  await fingers.move([x - 90, y + 40], [x + 90, y + 40]);
  await expect.poll(async () => (await required.boundingBox())!.width / whole.width).toBeCloseTo(3, 1);
  const underFingers = (await required.boundingBox())!;
  await fingers.up();
  const pinched = (await required.boundingBox())!;
  // Lifting the fingers swaps the layer's transform for a new view box. Both must put the shape in
  // the same place, or the picture would jump.
  expect(Math.hypot(pinched.x - underFingers.x, pinched.y - underFingers.y)).toBeLessThan(1);
  expect(pinched.width / whole.width).toBeCloseTo(3, 1);
  expect(Math.hypot(pinched.x + pinched.width / 2 - x, pinched.y + pinched.height / 2 - y - 40)).toBeLessThan(
    2,
  );
  await doubleTap(page, [180, 300]);
  await expect.poll(() => required.boundingBox()).toEqual(whole);

  // The picture follows the finger until it would be out of sight, and the tap after a flick is not lost.
  await flick(page, [20, 300], [100, 0]);
  await expect.poll(async () => Math.round((await required.boundingBox())!.x - whole.x)).toBe(100);
  // With the 100 pixels from before, this would carry the picture 420 to the right, beyond the 360
  // of the window, if the camera did not stop it.
  await flick(page, [20, 400], [320, 0]);
  expect((await enlarged.locator('.pdz-svg > rect').first().boundingBox())!.x).toBeLessThan(300);
  await enlarged.locator('.win-head button').tap();
  await enlarged.waitFor({ state: 'detached' });

  // The id goes in as text, and `popup` makes a number of it.
  await page.evaluate(
    (orvel_id) => {
      const open = window.VaroPanelDraw!.sizing!.popup as typeof popup;
      open(drawing.host, { orvel_id, onOpenDrawing: (id) => Object.assign(document.body.dataset, { id }) });
    },
    `${samplePanel(panel).id}`,
  );
  await page.locator('.varo-orvel-pdz-pop .pdz-items').waitFor();
  // The popup gives `boards` neither `rules` nor `ctx`, and two diagrams come out where the tab
  // shows three.
  expect(await page.locator('.varo-orvel-pdz-pop .pdz-cam').count()).toBe(2);
  await page.locator('[data-pdz-pop="open"]').tap();
  // The button closes the popup first and then calls `onOpenDrawing`; the id left on the body
  // proves the second step.
  expect(await page.locator('.varo-orvel-pdz-pop').count()).toBe(0);
  expect(await page.locator('body').getAttribute('data-id')).toBe(`${samplePanel(panel).id}`);
  expect(errors).toEqual([]);
});
