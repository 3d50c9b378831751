/*
 * Runs the view in a real browser, on a page that Vite bundles once for all the tests here. Each
 * test opens its own phone-sized page and drives the view through `bare`, the global that the
 * page's script sets. The tests compare the pixels of tiles, ask the view where cells lie, or send
 * touches. What the browser does in its own time, such as scrolling, is polled for instead of read
 * once.
 */
import type { Page } from 'playwright-core';
import { build, type Rollup } from 'vite';
import { beforeAll, expect, it } from 'vitest';
import { openContext } from '../../../../../devapp/testing/open.ts';
import { fingersOn } from '../../../../../devapp/testing/touch.ts';
import type { Edit, GridCell, GridSheet } from '../../../../codoc/grid.ts';

declare const bare: Window['bare'];
let built: Rollup.RollupOutput['output'];

beforeAll(async () => {
  // Nothing is written to disk: the tests take the script and the style sheet from the build's
  // result in memory.
  const options = { write: false, rollupOptions: { input: 'devapp/testing/grid-view-page.ts' } };
  built = ((await build({ configFile: false, logLevel: 'error', build: options })) as Rollup.RollupOutput)
    .output;
});

async function openView(more: Partial<GridSheet>): Promise<Page> {
  const page = await (await openContext('phone')).newPage();
  const style = built.find(({ fileName }) => fileName.endsWith('.css')) as Rollup.OutputAsset;
  // Without the viewport tag a phone lays a page out at a wide desktop width, and the coordinates
  // in the tests would not hold.
  await page.setContent(
    '<!doctype html><meta name="viewport" content="width=device-width, initial-scale=1">',
  );
  await page.addStyleTag({ content: String(style.source) });
  await page.addScriptTag({ type: 'module', content: built[0].code });
  // A module script may run after its tag was added, so `bare` is waited for before its first use.
  await page.waitForFunction(() => window.bare);
  const sheet = { name: 'A', index: 'A', order: 0, status: 1, row: 100, column: 26, ...more };
  await page.evaluate((one) => bare.show([one]), sheet);
  return page;
}

/** The pictures of the tiles on the screen, by their places. */
const pictures = (page: Page) =>
  page.evaluate(() => {
    bare.grid.view.paintNow();
    const tiles = [...document.querySelectorAll('canvas')].map((canvas) => ({
      canvas,
      box: canvas.getBoundingClientRect(),
    }));
    // Only tiles that begin in the top 300 pixels and touch the screen count. The position in each
    // string makes a moved tile differ, and sorting takes out the order of the elements.
    return tiles
      .filter(({ box }) => box.top < 300 && box.bottom > 0 && box.left < innerWidth && box.right > 0)
      .map(({ canvas, box }) => `${box.left} ${box.top} ${canvas.toDataURL()}`)
      .sort();
  });

it('shows after each edit what a new view would, and leaves the other tiles alone', async () => {
  const put = (r: number, c: number, v: GridCell | null): Edit => ({
    kind: 'cells',
    sheet: 'A',
    cells: [{ r, c, v }],
  });
  const page = await openView({
    celldata: [{ r: 0, c: 0, v: { v: 'A long text that runs on into the next tile of its row' } }],
  });
  // The order matters: the line that goes in at row 1 pushes the wrapped text from row 3 to row 4,
  // where the last edit clears it.
  const edits: Edit[] = [
    put(0, 2, { v: 1 }),
    put(3, 1, { v: 'wrapped below the last used row', tb: 2 }),
    { kind: 'settings', sheet: 'A', config: { merge: { '4_0': { r: 4, c: 0, rs: 6, cs: 5 } } } },
    put(4, 0, { v: 'merged', bg: '#ffeeaa' }),
    { kind: 'lines', sheet: 'A', d: 'r', at: 1, n: 1 },
    put(4, 1, null),
  ];
  for (const edit of edits) {
    const before = await pictures(page);
    await page.evaluate((one) => bare.grid.book.apply([one], 'person'), edit);
    const edited = await pictures(page);
    await page.evaluate(() => bare.show(bare.grid.book.sheets()));
    // Compared as one boolean, so that a failure names the edit and does not print whole pictures.
    expect(String(edited) === String(await pictures(page)), JSON.stringify(edit)).toBe(true);
    // An edit that changed nothing visible would pass the check above without proving anything.
    expect(String(edited) === String(before)).toBe(false);
  }

  const repainted = await page.evaluate(
    (edit) => {
      // Each call also paints one tile ahead.
      for (let i = 0; i < 50; i++) bare.grid.view.paintNow();
      const { prototype } = CanvasRenderingContext2D;
      const { fillText } = prototype;
      const texts: string[] = [];
      // Replaced only after the tiles ahead are painted, or their texts would be recorded too.
      prototype.fillText = function (text, ...place) {
        texts.push(text);
        fillText.call(this, text, ...place);
      };
      bare.grid.book.apply([edit], 'person');
      bare.grid.view.paintNow();
      return texts;
    },
    put(22, 1, { v: 'new' }),
  );
  // Header labels would show up here if the edit had laid out the whole view, as would texts of
  // other rows' tiles.
  expect(repainted).toEqual(['new']);
});

it('reaches the last cell of the largest sheet with a few tiles, also above the keyboard', async () => {
  const page = await openView({ row: 1_048_576, column: 16_384, frozen: { type: 'row' } });
  const seen = await page.evaluate(() => {
    const { view } = bare.grid;
    const last = bare.range('XFD1048576');
    // The view reads this property as the keyboard's height when `reveal` measures it again, so no
    // event is needed.
    document.documentElement.style.setProperty('--kb', '300px');
    view.setZoom(3);
    view.reveal(last);
    view.paintNow();
    const { left, top, height } = view.clientBoxOf(last);
    const tiles = [...document.querySelectorAll<HTMLCanvasElement>('.across-scrolled.down-scrolled canvas')];
    // A tile that is white all down this one-pixel strip gives 255; a horizontal gridline crossing
    // it gives less.
    const darkest = (tile: HTMLCanvasElement) =>
      Math.min(...tile.getContext('2d')!.getImageData(9, 0, 1, tile.height).data);
    return {
      hits: [view.hitAt({ x: left + 5, y: top + 5 }), view.hitAt({ x: left + 5, y: 50 })],
      aboveKeyboard: Math.round(innerHeight - 300 - top - height),
      hasGridlines: tiles.every((tile) => darkest(tile) < 255),
      tiles: document.querySelectorAll('canvas').length,
    };
  });
  expect(seen).toMatchObject({
    hits: [
      { r: 1_048_575, c: 16_383 },
      { r: 0, c: 16_383 },
    ],
    hasGridlines: true,
  });
  // Some slack is needed because scroll positions are rounded to whole CSS pixels.
  expect(Math.abs(seen.aboveKeyboard)).toBeLessThan(2);
  expect(seen.tiles).toBeLessThan(40);
});

it('scrolls under a finger, and zooms about the cell between two', async () => {
  const page = await openView({});
  const fingers = await fingersOn(page);
  const cellAtMiddle = () => page.evaluate(() => bare.grid.view.cellNear({ x: 200, y: 300 }));
  await fingers.down([200, 500]);
  for (const y of [450, 400, 300, 300]) await fingers.move([200, y]);
  await fingers.cancel();
  await expect.poll(async () => (await cellAtMiddle()).r).toBeGreaterThan(18);

  const box = await page.evaluate(() => {
    const { r, c } = bare.grid.view.cellNear({ x: 200, y: 300 });
    return { r, c, ...bare.grid.view.clientBoxOf({ row: [r, r], column: [c, c] }) };
  });
  // The cell's centre leaves the most room for rounding before a neighbour would be hit.
  const [x, y] = [box.left + box.width / 2, box.top + box.height / 2];
  await fingers.down([x - 40, y], [x + 40, y]);
  await fingers.move([x - 60, y], [x + 60, y]);
  // The fingers go from 80 to 160 pixels apart about a fixed middle, which doubles the zoom.
  await fingers.move([x - 80, y], [x + 80, y]);
  await fingers.up();
  await expect.poll(() => page.evaluate(() => bare.grid.view.zoom)).toBe(2);
  expect(await page.evaluate((point) => bare.grid.view.cellNear(point), { x, y })).toEqual({
    r: box.r,
    c: box.c,
  });
});
