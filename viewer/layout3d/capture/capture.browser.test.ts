/*
 * Runs capture mode and picture sharing in a real browser and checks what the page hands to the
 * app. Buttons are pressed by their accessible names, and the recorded calls then tell what was
 * sent. Each step waits for visible text or polls, since loading and uploading go on after a press
 * returns.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openScreen } from '../../../devapp/testing/open.ts';

/**
 * The event goes straight to the button, so Playwright does not wait for it to be visible or
 * uncovered first.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name }).dispatchEvent('click');

/** Width and height that a JPEG's frame header tells. */
function sizeOf(jpeg: Buffer): [width: number, height: number] {
  // Segments start after the two bytes of the start marker. Each length counts its own two bytes
  // but not the marker's, hence the step of 2 plus length. In the frame header the height comes
  // before the width.
  let at = 2;
  while (![0xc0, 0xc2].includes(jpeg[at + 1])) at += 2 + jpeg.readUInt16BE(at + 2);
  return [jpeg.readUInt16BE(at + 7), jpeg.readUInt16BE(at + 5)];
}

it('takes pictures for a price request until it is full', async () => {
  const { page, room, calls, errors } = await openScreen('layout3d', {
    size: 'small',
    query: { capture: 11 },
  });
  await page.getByText('11 pictures').waitFor();
  expect(await page.locator('#tools').isVisible()).toBe(false);
  // The panel stands in the frame with its dimensions; the plinth is too low here to have one.
  const dimensions = () =>
    page.evaluate(() => {
      const frame = document.querySelector('#capfr')!.getBoundingClientRect();
      const labels = [...document.querySelectorAll('.vl3m-lb')].map((label) => label.getBoundingClientRect());
      const inside = labels.filter(
        ({ left, right, top, bottom }) =>
          left > frame.left && right < frame.right && top > frame.top && bottom < frame.bottom,
      );
      return [labels.length, inside.length];
    });
  await expect.poll(dimensions).toEqual([7, 7]);
  await press(page, 'Capture');
  await page.getByText('12 pictures').waitFor();
  const [{ n }] = await calls('rfq_shot');
  const sent = await page.request.get(`/app/sent?room=${room}&call=${n}&file=jpg`);
  expect(sizeOf(await sent.body())).toEqual([1280, 960]);
  await press(page, 'MCC-1');
  // The shutter does nothing while no panel is on the stage, so the new one must have arrived
  // before the next press.
  await page.locator('#sub', { hasText: 'MCC-1' }).waitFor();
  await page.locator('#cap').waitFor();
  await press(page, 'Capture');
  await page.getByText('This price request already has the most pictures it can take.').waitFor();
  // The refused second picture leaves no thumbnail.
  expect(await page.locator('#capthumbs img').count()).toBe(1);
  expect(errors).toEqual([]);
});

it('shares the view under the panel’s name', async () => {
  const { page, calls } = await openScreen('layout3d', { role: 'customer' });
  await page.locator('#tools').waitFor();
  await press(page, 'Share a picture');
  await expect.poll(async () => (await calls('screenshot')).length).toBe(1);
  const [{ ask, files }] = await calls('screenshot');
  expect(ask).toEqual({ name: 'MDB 3D.png' });
  expect(files.png).toBeGreaterThan(30_000);
});
