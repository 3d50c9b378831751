import type { Page, Route } from 'playwright-core';
import { expect, test } from 'vitest';
import { choose, done, marking, marks } from '../../../devapp/testing/submittal-marking.ts';
import { swipe } from '../../../devapp/testing/touch.ts';
import type { TeamMark } from '../../marks/record.ts';

const undo = (page: Page) => page.tap('[data-do="undo"]');

test('a comment is placed, written and taken back in one step', async () => {
  const page = await marking('pin');
  await page.touchscreen.tap(150, 300);
  await page.locator('.sheet textarea').pressSequentially('Motor is 11 kW');
  await page.tap('.colours [aria-label$="#8e24aa"]');
  await done(page);
  expect(await marks(page)).toMatchObject([
    { tool: 'pin', text: 'Motor is 11 kW', color: '#8e24aa', page: 1 },
  ]);

  await page.touchscreen.tap(150, 295); // selected: a tap opens its sheet
  await page.locator('.sheet textarea').fill('Motor is 15 kW');
  await page.tap('.colours [aria-label$="#212121"]');
  await done(page);
  await undo(page);
  expect(await marks(page)).toMatchObject([{ text: 'Motor is 11 kW', color: '#8e24aa' }]);
  await undo(page);
  expect(await marks(page)).toEqual([]);
});

test('what is marked low on the screen moves above its sheet and the keyboard, and back', async () => {
  const page = await marking('pin');
  const bottom = () => page.locator('[data-mk] path').evaluate((pin) => pin.getBoundingClientRect().bottom);
  const sheetTop = () => page.locator('.sheet').evaluate((sheet) => sheet.getBoundingClientRect().top);
  const hidden = async () => (await bottom()) > (await sheetTop());
  await page.touchscreen.tap(150, 500);
  for (const keyboard of [0, 300]) {
    await page.evaluate((px) => window.__varoKb!(px), keyboard);
    await expect.poll(hidden).toBe(false);
  }
  await page.evaluate(() => window.__varoKb!(0));
  await done(page);
  await expect.poll(bottom).toBeCloseTo(500, -1);
});

test('a box is drawn, moved and resized; one too small to be meant is not made', async () => {
  const page = await marking('box');
  await swipe(page, [
    [100, 300],
    [102, 420],
  ]);
  expect(await marks(page)).toEqual([]);
  await swipe(page, [
    [100, 300],
    [200, 360],
  ]);
  await done(page);
  const [drawn] = await marks(page);
  const width = ({ rect }: TeamMark) => rect[2] - rect[0];
  const { h1, scale } = await page.evaluate(() => {
    const element = document.querySelector<HTMLElement>('.pdf-page')!;
    const h1 = Number(element.querySelector('.marks')!.getAttribute('viewBox')!.split(' ')[3]);
    return { h1, scale: element.offsetHeight / h1 };
  });
  expect(width(drawn)).toBeCloseTo(100 / scale, 0);

  await choose(page, 'none');
  await swipe(page, [
    [150, 300],
    [150, 340],
  ]);
  const [moved] = await marks(page);
  expect(moved.rect[3]).toBeCloseTo(drawn.rect[3] - 40 / scale, 0);
  await swipe(page, [
    [150, 340],
    [150, -4000],
  ]); // as far up as the page goes
  expect((await marks(page))[0].rect[3]).toBeCloseTo(h1, 0);
  await undo(page);

  await choose(page, 'box');
  await swipe(page, [
    [200, 370],
    [260, 370],
  ]); // the handle at its right edge
  const [wider] = await marks(page);
  expect(width(wider)).toBeCloseTo(160 / scale, 0);
  expect(wider.rect[0]).toBe(moved.rect[0]);

  await swipe(page, [
    [100, 450],
    [200, 620],
  ]); // past the end of the page
  await done(page);
  expect((await marks(page))[1].rect[1]).toBe(0);
});

test('one stroke of the eraser removes what it crosses, and one undo brings it back', async () => {
  const page = await marking('ink');
  for (const y of [250, 300, 350])
    await swipe(page, [
      [100, y],
      [250, y],
    ]);
  expect(await marks(page)).toHaveLength(3);
  await choose(page, 'eraser');
  await swipe(
    page,
    [
      [180, 230],
      [180, 320],
    ],
    40,
  );
  expect(await marks(page)).toHaveLength(1);
  await undo(page);
  expect(await marks(page)).toHaveLength(3);
});

test('a text box that gets no words leaves no trace; one with words wraps inside its width', async () => {
  const page = await marking('text');
  await page.touchscreen.tap(300, 300);
  await done(page);
  expect(await marks(page)).toEqual([]);
  expect(await page.locator('[data-do="undo"]').isDisabled()).toBe(true);

  await page.touchscreen.tap(300, 300);
  await page
    .locator('.sheet textarea')
    .fill('محرك المضخة يحتاج إلى قاطع أكبر من هذا القاطع المركب في اللوحة الرئيسية للمحطة');
  await done(page);
  const lines = page.locator('.pdf-page [data-mk] g[direction="rtl"] text');
  expect(await lines.count()).toBeGreaterThan(2);
  const box = (await page.locator('.pdf-page [data-mk] rect').first().boundingBox())!;
  const sheet = (await page.locator('.pdf-page').first().boundingBox())!;
  expect(box.x + box.width).toBeLessThanOrEqual(sheet.x + sheet.width + 1);
  for (const line of await lines.all()) {
    const { x, width } = (await line.boundingBox())!;
    expect(x).toBeGreaterThanOrEqual(box.x);
    expect(x + width).toBeLessThanOrEqual(box.x + box.width);
  }
});

test("a new text box moves wherever it is held, and its author's name is clear of the words", async () => {
  const page = await marking('text');
  await page.touchscreen.tap(100, 200);
  await page.locator('.sheet textarea').fill('Check the rating');
  await done(page);
  const boxOf = async (part: string) => (await page.locator(`[data-mk] ${part}`).first().boundingBox())!;
  const size = async () =>
    (await marks(page)).map(({ rect: [x1, y1, x2, y2] }) => Math.round(x2 - x1 + y2 - y1));
  const before = await size();
  for (const across of [0.1, 0.5, 0.95]) {
    const { x, y, width, height } = await boxOf('rect');
    const at = [x + across * width, y + height / 2] as const;
    await swipe(page, [at, [at[0], at[1] + 40]]);
    expect((await boxOf('rect')).y).toBeCloseTo(y + 40, 0);
  }
  expect(await size()).toEqual(before);
  const name = await boxOf('g[pointer-events="none"]');
  expect(name.y + name.height).toBeLessThan((await boxOf('g[direction] text')).y + 1);
});

test('a tap on a printed number asks for its new one', async () => {
  const page = await marking('renum');
  await page.locator('[data-tool="renum"][aria-pressed="true"]').waitFor();
  const at = (x: number, y: number) => [8 + (x * 374) / 595, 8 + ((842 - y) * 374) / 595] as const;
  await page.touchscreen.tap(...at(60, 500));
  await page.getByText('No number there').waitFor();
  await page.touchscreen.tap(...at(246, 634));
  await page.locator('.sheet .tag', { hasText: '-K1' }).waitFor();
  const add = page.getByRole('button', { name: 'Add' });
  await page.getByRole('button', { name: 'Contact no.' }).tap();
  await page.keyboard.type('13');
  expect(await add.getAttribute('title')).toBe('The new number must differ from the current one.');
  await page.keyboard.press('Backspace');
  await page.keyboard.type('5');
  await page.keyboard.press('Enter');
  const [mark] = await marks(page);
  expect(mark).toMatchObject({
    tool: 'pin',
    kind: 'renumber',
    color: '#ef6c00',
    text: 'Renumber contact 13 → 15 (-K1)',
    rn: { from: '13', to: '15', tag: '-K1', what: 'contact' },
  });
  expect(mark.rect[0]).toBeCloseTo(240, 0);
  await page.locator('.pdf-page text', { hasText: '1  13 → 15' }).waitFor();
});

test('marks outlive the screen, and can be cleared when they come back', async () => {
  const page = await marking('pin', undefined, 'customer');
  await page.touchscreen.tap(150, 300);
  await done(page);
  expect(await page.locator('.pdf-page text', { hasText: 'Nora' }).count()).toBe(0);
  await page.reload();
  await page.getByText('1 marks restored').waitFor();
  await page.locator('.pdf-page [data-mk]').waitFor();
  await page.getByRole('button', { name: 'Clear', exact: true }).tap();
  await page.getByRole('button', { name: 'Remove marks' }).tap();
  expect(await marks(page)).toEqual([]);
});

test('kept marks are neither lost nor left out of a decision while the document does not come', async () => {
  const page = await marking('pin', undefined, 'customer');
  await page.touchscreen.tap(150, 300);
  await page.locator('.sheet textarea').fill('kept');
  await done(page);
  await page.route('**/doc/**', (route) => route.fulfill({ body: '' }), { times: 1 });
  await page.reload();
  await page.getByText('This document is unavailable.').waitFor();

  await page.tap('[data-do="decline"]');
  await page.locator('.sheet textarea').fill('See the marks');
  expect(await marks(page)).toMatchObject([{ text: 'kept' }]);
  await page.locator('.sheet footer .stop').tap();
  await page.getByText('The PDF is still loading').waitFor();
  await done(page);
  await page.getByText('Try again').tap();
  await page.locator('.pdf-page [data-mk]').waitFor();
});

test('a list that was opened while the file is shared can be used when that is over', async () => {
  const page = await marking('pin');
  await page.touchscreen.tap(150, 300);
  await done(page);
  const shares: Route[] = [];
  await page.route('**/app/call?*action=share*', (route) => void shares.push(route));
  for (const command of ['top-show', 'more', 'share', 'marks']) await page.tap(`[data-do="${command}"]`);
  const edit = page.getByRole('button', { name: 'Edit' });
  expect(await edit.isDisabled()).toBe(true);
  await expect.poll(() => shares.length).toBe(1);
  await shares[0].fulfill({ body: `${JSON.stringify({ reply: { ok: true } })}\n` });
  await expect.poll(() => edit.isDisabled()).toBe(false);
});

test('the question for a new number does not push away a sheet that was opened since the tap', async () => {
  const page = await marking('renum');
  await page.tap('[data-do="top-show"]');
  const { x, y } = (await page.locator('.pdf-page').boundingBox())!;
  const tapNumber = () => page.touchscreen.tap(x + (246 * 374) / 595, y + ((842 - 634) * 374) / 595);
  // Once, so that the words of the page are read.
  await tapNumber();
  await page.locator('.sheet[data-kind="rn"]').waitFor();
  await page.evaluate(() => window.__varoBack!());
  await page.locator('.sheet').waitFor({ state: 'hidden' });

  await page.clock.install({ time: 0 });
  await page.clock.pauseAt(60_000);
  await tapNumber();
  await page.locator('[data-do="marks"]').dispatchEvent('click');
  await page.clock.runFor(1000);
  expect(await page.locator('.sheet').getAttribute('data-kind')).toBe('list');
});
