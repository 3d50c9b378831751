// The 3D pane as a technician sees it: judged by the pixels of its stage.
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { panelItems, project } from '../../../devapp/sample/index.ts';
import { setPages } from '../../../devapp/sample/pages.ts';
import { openGated } from '../../../devapp/testing/gate.ts';
import { oddModel, REFUSED, SHOWN } from '../../../devapp/testing/odd-models.ts';
import type { OpenOptions } from '../../../devapp/testing/open.ts';
import { PATIENCE } from '../../../devapp/testing/timeouts.ts';
import { swipe } from '../../../devapp/testing/touch.ts';

/** What a picture of the stage holds. Places are pixels from its middle, to the right and up. */
interface Seen {
  orange: { x: number; y: number; count: number };
  green: number;
  red: number;
  /** The sum of all colour values in the last tenth of its width. */
  rim: number;
  height: number;
}
declare function see(picture: CanvasImageSource & { width: number; height: number }): Seen;

/** Runs in the page. */
function putSee() {
  const look: typeof see = (picture) => {
    const { width, height } = picture;
    const surface = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
    surface.drawImage(picture, 0, 0);
    const { data } = surface.getImageData(0, 0, width, height);
    const seen = { orange: { x: 0, y: 0, count: 0 }, green: 0, red: 0, rim: 0, height };
    for (let i = 0; i < width * height; i++) {
      const [r, g, b] = data.subarray(4 * i, 4 * i + 3);
      if (i % width > 0.9 * width) seen.rim += r + g + b;
      if (g > r + 30 && g > b + 20) seen.green++;
      if (r > g + 100 && Math.abs(g - b) < 10) seen.red++;
      if (r < g + 50 || g < b + 30) continue;
      seen.orange.count++;
      seen.orange.x += (i % width) + 0.5 - width / 2;
      seen.orange.y += height / 2 - Math.floor(i / width) - 0.5;
    }
    seen.orange.x /= seen.orange.count;
    seen.orange.y /= seen.orange.count;
    return seen;
  };
  Object.assign(window, { see: look });
}

const { rows, surfaces } = panelItems(project.panels[0], []);
const rowOf = (k: string) => rows.find((row) => row.k === k)!;

async function open(query: OpenOptions['query'] = {}, size: OpenOptions['size'] = 'small') {
  const options = { size, query: { loc: 'MDB', plates: 'off', colleague: 'off', ...query } };
  const screen = await openGated('install', { role: 'technician', ...options });
  const { page } = screen;
  await page.locator('[data-done]').first().waitFor();
  await page.evaluate(putSee);
  return {
    ...screen,
    show: () => page.locator('[data-tab="3d"]').tap(),
    ready: () => page.locator('[data-d3="all"]:enabled').waitFor(),
    press: (action: string) => page.locator(`[data-d3="${action}"]`).tap(),
    says: (text: string) => page.locator('#d3msg', { hasText: text }).waitFor(),
  };
}

async function seen(page: Page): Promise<Seen> {
  const png = await page.locator('#d3stage').screenshot({ style: '#notices, #snack { display: none }' });
  return page.evaluate(
    async (text) =>
      see(await createImageBitmap(new Blob([Uint8Array.from(atob(text), (c) => c.charCodeAt(0))]))),
    png.toString('base64'),
  );
}

/** A finger turns the model; the turn goes on for a while after it has lifted. */
async function turn(page: Page, dx: number, dy: number): Promise<Seen> {
  const { x, y, width, height } = (await page.locator('#d3stage').boundingBox())!;
  const [fromX, fromY] = [x + width / 2, y + height / 2];
  await swipe(
    page,
    [
      [fromX, fromY],
      [fromX + dx, fromY + dy],
    ],
    2,
  );
  await page.evaluate(async () => {
    for (let i = 0; i < 5; i++) await new Promise(requestAnimationFrame);
  });
  return seen(page);
}

/** The orange part is where the item's box lies on its surface, which fills the stage's height. */
function expectAt({ orange, height }: Seen, k: string) {
  const { box, sf } = rowOf(k);
  const { u0, u1, v0, v1 } = surfaces.find(({ id }) => id === sf)!;
  const scale = height / 1.12 / (v1 - v0);
  // What stands out from the surface is seen a little larger.
  expect(Math.abs(orange.x - ((box!.u0 + box!.u1 - u0 - u1) / 2) * scale), 'across').toBeLessThan(2);
  expect(Math.abs(orange.y - ((box!.v0 + box!.v1 - v0 - v1) / 2) * scale), 'up').toBeLessThan(5);
}

test('the item is orange where its box says; Installed shows the next one in the same frame', async () => {
  const { page, show, ready, press, calls, errors } = await open({ k: 'MDB/F1' });
  expect(await calls('glb')).toEqual([]);
  await show();
  await ready();
  const after = (steps: number) => rows[rows.indexOf(rowOf('MDB/F1')) + steps].k;
  const first = await seen(page);
  expectAt(first, 'MDB/F1');
  expect(await page.locator('[data-d3="doors"]').getAttribute('aria-pressed')).toBe('false');

  // A canvas can be read only in the frame in which it was drawn.
  const watch = await page.evaluateHandle(() => ({
    frame: new Promise<Seen>((done) => {
      const read = () => done(see(document.querySelector<HTMLCanvasElement>('#d3stage canvas')!));
      addEventListener('click', () => requestAnimationFrame(read), { once: true });
    }),
  }));
  await page.locator('[data-done]').first().tap();
  const next = await watch.evaluate(({ frame }) => frame);
  expectAt(next, after(1));
  expect(next.green).toBeGreaterThan(first.green);

  // On one surface the camera stays where the user turned it. Frame also drops the turn that is still dying down.
  await turn(page, 40, 0);
  await page.locator('[data-go="1"]').first().tap();
  const turned = await seen(page);
  await press('frame');
  const framed = await seen(page);
  expectAt(framed, after(2));
  expect(Math.abs(turned.orange.x - framed.orange.x)).toBeGreaterThan(3);
  expect(await calls('glb')).toHaveLength(1);
  expect(errors).toEqual([]);
});

/** The middle of a shape as shares of another's width and height, from its top left corner. */
const middleOn = (page: Page, shape: string, ground: string) =>
  page.evaluate(
    (selectors) => {
      const [a, b] = selectors.map((one) => document.querySelector(one)!.getBoundingClientRect());
      return [(a.x + a.width / 2 - b.x) / b.width, (a.y + a.height / 2 - b.y) / b.height];
    },
    [shape, ground],
  );

test('the boxed tag, the rectangle in Position and the orange part are one item, also after Installed', async () => {
  const { page, show, ready, calls, errors } = await open({ k: 'MDB/F1' }, 'tablet');
  const printed = setPages(project);

  async function expectEverywhere(k: string) {
    const { tag, box, sf } = rowOf(k);
    await expect.poll(() => page.locator('#labs .label').allTextContents()).toEqual([tag]);
    const [x, y] = (await middleOn(page, '#svg rect.n', '#img')).map((share) => share * 10_000);
    const asked = (await calls('page')).map(({ ask }) => ask as { k: string; pp: number });
    const boxed = printed[asked.find((ask) => ask.k === k)!.pp - 1].words.filter(
      ([, left, top, w, h]) => x > left && x < left + w && y > top && y < top + h,
    );
    expect(boxed.map(([word]) => word)).toEqual([tag]);

    await page.locator('[data-tab="pos"]').tap();
    await page.locator(`#posdims .here[data-k="${k}"]`).waitFor();
    const { u0, u1, v0, v1 } = surfaces.find(({ id }) => id === sf)!;
    const [across, down] = await middleOn(page, '#posdims .here', '#possvg .face');
    // Within 5 mm, for the outlines' widths; neighbours are farther apart.
    expect(u0 + across * (u1 - u0)).toBeCloseTo((box!.u0 + box!.u1) / 2, -1);
    expect(v1 - down * (v1 - v0)).toBeCloseTo((box!.v0 + box!.v1) / 2, -1);

    await show();
    await ready();
    expectAt(await seen(page), k);
  }

  await expectEverywhere('MDB/F1');
  await page.locator('[data-done]').first().tap();
  await expectEverywhere('MDB/K9');
  expect(errors).toEqual([]);
});

test('edge lines show on the item’s surface, and on the faint rest only with Show all', async () => {
  const { page, show, ready, press } = await open({ k: 'MDB/F1' });
  await show();
  await ready();
  const faint = await seen(page);
  await press('all');
  const solid = await seen(page);
  await press('all');
  await press('edges');
  await expect.poll(async () => (await seen(page)).green, { timeout: PATIENCE }).not.toBe(faint.green);
  expect((await seen(page)).rim).toBe(faint.rim);
  await press('all');
  expect((await seen(page)).rim).not.toBe(solid.rim);
});

test('the roof is seen from above with the front at the bottom, and tilts to the front under a finger', async () => {
  const roof = surfaces.find(({ type }) => type === 'roof')!;
  const { k, box } = rows.find(({ sf }) => sf === roof.id)!;
  const { page, show, ready } = await open({ k }, 'phone');
  await show();
  await ready();
  const { orange } = await seen(page);
  expect(Math.sign(orange.x)).toBe(Math.sign(box!.u0 + box!.u1 - roof.u0 - roof.u1));
  expect(Math.sign(orange.y)).toBe(Math.sign(box!.v0 + box!.v1 - roof.v0 - roof.v1));
  // Tilting keeps left and right, but for the perspective.
  const tilted = (await turn(page, 0, -100)).orange;
  expect(tilted.x / orange.x).toBeCloseTo(1, 0);
  expect(Math.abs(tilted.y - orange.y)).toBeGreaterThan(3);
});

test('each failure is told, and Try again loads afresh', async () => {
  const { page, show, ready, press, says, calls, hold, release } = await open();
  const NOT_LOADED = 'The 3D could not be loaded';
  await page.route('**/tiny.glb', (route) => route.fulfill({ body: '0123456789' }));
  await page.route('**/odd.glb', (route) =>
    route.fulfill({ body: Buffer.from(oddModel(REFUSED['no scene'][0])) }),
  );
  const failures: [answer: object, text: string][] = [
    [{ ok: false, error: 'Still converting.' }, 'Still converting.'],
    [{ url: '' }, NOT_LOADED],
    [{ url: 'https://models.example/a.glb' }, NOT_LOADED],
    [{ url: '/tiny.glb' }, NOT_LOADED],
    [{ url: '/odd.glb' }, 'The 3D file could not be read.'],
  ];
  for (const [i, [answer, text]] of failures.entries()) {
    await hold('glb');
    await (i ? press('retry') : show());
    await says('90 %');
    await release('glb', answer);
    await says(text);
    expect(await page.locator('[data-d3="edges"]').isDisabled()).toBe(true);
  }
  // The keyboard's coming and going is no wish to try again.
  const asked = (await calls('glb')).length;
  const { width, height } = page.viewportSize()!;
  await page.setViewportSize({ width, height: height - 40 });
  await page.evaluate(() => new Promise((painted) => requestAnimationFrame(() => setTimeout(painted))));
  expect(await calls('glb')).toHaveLength(asked);
  await press('retry');
  await ready();

  await page.evaluate(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('#d3stage canvas')!;
    canvas.getContext('webgl2')!.getExtension('WEBGL_lose_context')!.loseContext();
  });
  await says('The 3D view stopped');
  await press('retry');
  await ready();
  expect((await seen(page)).orange.count).toBeGreaterThan(0);
  expect(await page.locator('#d3stage canvas').count()).toBe(1);
});

test('the late model of the panel before is dropped; a model without the item says so', async () => {
  const { page, show, ready, press, hold, answered, release, errors } = await open(
    { loc: 'MCC-1' },
    'tablet',
  );
  await page.locator('#sheetwrap button').first().waitFor();
  await page.evaluate(() => window.__varoBack!());
  await hold('glb');
  await show();
  await answered('glb');
  await page.route(/\/model\/\d+/, (route) =>
    route.fulfill({ body: Buffer.from(oddModel(SHOWN['a texture'][0])) }),
  );
  await page.locator('[data-inst-panel]').selectOption('MDB');
  await page.getByText('This item is not in the 3D.').waitFor();
  await release('glb', { ok: false });
  await ready();
  // The picture in the file gets past the page's content security policy.
  await press('all');
  expect((await seen(page)).red).toBeGreaterThan(1000);
  expect(errors).toEqual([]);
});
