import { expect, it } from 'vitest';
import { openOfficePage } from '../../../devapp/testing/office-page.ts';
import type { SheetOp, SheetState } from '../records.ts';

/** The live price list, with somebody at a computer in it. */
async function openPrices() {
  const screen = await openOfficePage({ size: 'phone', query: { src: 'live', live: 'prices' } });
  const { page, live } = screen;
  await expect.poll(() => page.locator('#co .live').innerText()).toBe('Live');
  const [{ ask }] = await screen.calls('codoc');
  const id = Number(new URLSearchParams(String((ask as { path: string }).path).split('?')[1]).get('id'));
  const state = async () => (await live.get('open', { id })).state as SheetState;
  const sid = Object.keys((await state()).s)[0]!.slice(1);
  /** Where the colleague's selection is. */
  async function pointAt(r: [number, number], c: [number, number]) {
    const { rev } = await live.get('open', { id });
    const caret = JSON.stringify({ k: 's', s: sid, r, c });
    await live.post('sync', { id, client: 'computer', rev, ops: '[]', caret });
  }
  const editor = page.locator('.cells .typing-field');
  return {
    ...screen,
    id,
    sid,
    cells: async () => (await state()).s[`#${sid}`]!.c,
    pointAt,
    editor,
    /** Opens the cell's editor. */
    async typeAt(r: number, c: number) {
      await pointAt([r, r], [c, c]);
      const { x, y } = (await page.locator('.varo-co-box').boundingBox())!;
      for (let tap = 0; tap < 2; tap++) await page.touchscreen.tap(x + 20, y + 5);
      await editor.waitFor();
    },
    async notKept() {
      await page.locator('#co button', { hasText: 'Not kept' }).tap();
      return page.locator('#sheet').innerText();
    },
  };
}

it("a colleague's box lies on the cells as they are drawn, lets taps through and keeps its name in sight", async () => {
  const { page, pointAt } = await openPrices();
  const box = page.locator('.varo-co-box');
  const selected = page.locator('.cells-selection:visible').first();
  const name = page.locator('.varo-co-sheet-layer b');
  await pointAt([12, 12], [1, 1]);
  const centre = async () => {
    const { x, y, width, height } = (await box.boundingBox())!;
    return [x + Math.min(width, 100) / 2, y + height / 2] as const;
  };
  for (const zoom of [false, true]) {
    if (zoom) await page.getByRole('button', { name: /zoom in/i }).tap();
    await expect.poll(() => box.count()).toBe(1);
    await page.touchscreen.tap(...(await centre()));
    const [theirs, mine] = [(await box.boundingBox())!, (await selected.boundingBox())!];
    for (const side of ['x', 'y', 'width', 'height'] as const)
      expect(Math.abs(theirs[side] - mine[side]), side).toBeLessThanOrEqual(2);
  }
  // The first row has no room above it, the last column none behind it.
  await pointAt([0, 0], [2, 2]);
  await expect
    .poll(async () => {
      const { x, y, width } = (await name.boundingBox())!;
      const top = (await page.locator('.cells-pane.across-scrolled.down-scrolled').boundingBox())!.y;
      return [y >= top, y < top + 20, x + width <= page.viewportSize()!.width];
    })
    .toEqual([true, true, true]);
});

it('marks who wrote the cells, also after rows have moved', async () => {
  const { page, live, id, sid } = await openPrices();
  await page.locator('#co button').last().tap();
  const marks = () =>
    page
      .locator('.varo-co-author')
      .evaluateAll((all) =>
        all.map((mark) => [(mark as HTMLElement).title, (mark as HTMLElement).offsetTop] as const),
      );
  await expect.poll(async () => (await marks()).length).toBeGreaterThan(1);
  const before = await marks();
  expect(before[0]![0]).toMatch(/^\D+ · \d\d-\d\d \d\d:\d\d$/);
  await live.write(id, { o: 'rc', s: sid, d: 'r', at: 0, n: 2 });
  await expect.poll(async () => (await marks())[0]![1]).toBe(before[0]![1] + 2 * 19);
});

it('what is being typed follows rows that others insert, and is kept for its typist when they sort or the sharing ends', async () => {
  const { page, live, id, sid, cells, editor, typeAt, notKept } = await openPrices();
  await typeAt(12, 1);
  const before = (await cells())['12,1']!.v;
  await page.keyboard.type(' plus');
  await live.write(id, { o: 'rc', s: sid, d: 'r', at: 3, n: 2 });
  await expect.poll(() => page.locator('.name-box').inputValue()).toBe('B15');
  await page.keyboard.press('Enter');
  await expect.poll(async () => (await cells())['14,1']?.v).toBe(`${before} plus`);

  await page.keyboard.press('F2');
  await page.keyboard.type(' for the spare panel');
  const now = await cells();
  const swap = (r: number, from: number) =>
    [0, 1, 2, 3, 4, 5].map(
      (c): SheetOp => ({
        o: 'cell',
        s: sid,
        k: `${r},${c}`,
        v: now[`${from},${c}`] ?? null,
      }),
    );
  await live.write(id, ...swap(14, 15), ...swap(15, 14));
  await editor.waitFor({ state: 'hidden' });
  await page.keyboard.type(' and on');
  await page.keyboard.press('Enter');

  await page.keyboard.type('unfinished');
  await live.post('end', { id });
  await expect.poll(() => page.locator('#co .live').innerText()).toBe('Ended');
  expect(await editor.isVisible()).toBe(false);
  expect((await cells())['15,1']?.v).toBe(`${before} plus`);
  expect(await notKept()).toMatch(/ for the spare panel[\s\S]*unfinished/s);
});

it('what is being typed on a sheet that somebody removes is kept for its typist', async () => {
  const { page, live, id, sid, editor, typeAt, notKept, errors } = await openPrices();
  await typeAt(12, 1);
  await page.keyboard.type(' lost');
  await live.write(id, { o: 'sdel', s: sid });
  await expect.poll(() => page.locator('.sheet-tabs [role=tab]').allInnerTexts()).toEqual(['Summary']);
  expect(await editor.isVisible()).toBe(false);
  // Whoever looks at the keyboard types on: the cell that is selected now keeps its text.
  const title = await page.locator('.formula textarea').inputValue();
  await page.keyboard.type(' words');
  await page.keyboard.press('Enter');
  expect(await page.locator('.formula textarea').inputValue()).toBe(title);
  expect(await notKept()).toContain(' lost');
  expect(errors).toEqual([]);
});

it('Undo says once that somebody else has changed the cell since, and has nothing to do then', async () => {
  const { page, live, id, sid, cells, typeAt } = await openPrices();
  await typeAt(12, 1);
  await page.keyboard.type(' plus');
  await page.keyboard.press('Enter');
  await expect.poll(async () => (await cells())['12,1']?.v).toContain(' plus');
  await live.write(id, { o: 'cell', s: sid, k: '12,1', v: { v: 'theirs' } });
  await page.keyboard.press('ArrowUp');
  await expect.poll(() => page.locator('.formula textarea').inputValue()).toBe('theirs');
  const undo = page.locator('.ed-tools').getByRole('button', { name: 'Undo' });
  await undo.tap();
  await page.getByText('Your last change cannot be taken back').waitFor();
  expect([await undo.isDisabled(), (await cells())['12,1']?.v]).toEqual([true, 'theirs']);
});
