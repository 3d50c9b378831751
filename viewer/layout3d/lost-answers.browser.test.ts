/*
 * Describes, for actions of the 3D layout page, how a test reaches them and how their effect is
 * counted, and hands the table to `testLostAnswers`. `open` and `ready` bring the page into the
 * needed state, `act` makes change number n through the page's own buttons, and `stored`, where
 * given, asks the server for the count of that change. Several acts look before they press,
 * because the page may already show the change as made. `picked` and `wires` carry what one step
 * found to later ones.
 */
import type { Page } from 'playwright-core';
import {
  type Change,
  type Changes,
  type ScreenOnLine,
  testLostAnswers,
} from '../../devapp/testing/lost-answers.ts';
import type { Layout3dActions, PartWireRow } from './actions.ts';

/** The export of MCC-1, and devices of it that can be removed. */
const MCC = 52081;
/**
 * Change n works on `DEVICES[n]`, so no two changes touch the same device. The server takes these
 * names as they are; the page shows them with a dash in front.
 */
const DEVICES = ['B1', 'E1', 'F1', 'F2', 'F3', 'G1', 'K1', 'K9'];

// Without waiting for frames, which take their time where 3D is drawn without a graphics card.
const press = (page: Page, selector: string) => page.locator(selector).first().dispatchEvent('click');

/**
 * Waits until the card shows the tag, so that a press that follows meets this part and not the one
 * shown before.
 */
async function pick(page: Page, tag: string) {
  await press(page, '[data-act="find"]');
  await page.locator('#q').fill(tag);
  await page.locator('#q').press('Enter');
  await page.locator('#card .tag', { hasText: tag }).waitFor();
}

const onStage = async ({ page }: ScreenOnLine) => {
  await page.locator('#views').waitFor();
  await page.evaluate(() => {
    Object.assign(window.phone!, { share: async () => true, openScreen: async () => {} });
  });
};

const panel = { open: { role: 'manager', query: { show: MCC } }, ready: onStage } satisfies Partial<Change>;

/**
 * 1 when the device is in the server's list of removed parts, 0 when not; an entry made twice
 * would count as 2.
 */
async function removedOnServer({ ask }: ScreenOnLine, n: number): Promise<number> {
  const { ids } = await ask('l3d_removed', { export_id: MCC });
  return (ids as string[]).filter((id) => id === DEVICES[n]).length;
}

const picked = new Set<string>();
/** The keys of the terminals' open wires. */
let wires: string[] = [];

type Question =
  | 'l3d_list'
  | 'l3d_glb'
  | 'l3d_removed'
  | 'l3d_part'
  | 'l3d_datasheet'
  | 'l3d_amps'
  | 'l3d_routes'
  | 'route_k'
  | 'rfq_shots'
  | 'busbar_bend'
  | 'wiring_device'
  | 'wiring_pdf';

const CHANGES: Changes<Layout3dActions, Question> = {
  l3d_request: {
    open: { role: 'manager', query: { exports: 'none' } },
    anew: true,
    ready: ({ page }) => page.getByText('No 3D layout for this project yet').waitFor(),
    async act(page) {
      const request = page.getByRole('button', { name: 'Request 3D from EPLAN' });
      // `count()` does not wait: once the button has gone, the act does nothing instead of
      // hanging.
      if (await request.count()) await request.tap();
    },
    stored: async ({ ask }) => ((await ask('l3d_list', {})).open ? 1 : 0),
  },
  l3d_remove: {
    ...panel,
    openEnded: true,
    async act(page, n) {
      const tag = `-${DEVICES[n]}`;
      // Searching again would open the card anew, so a repeated act for the same device leaves the
      // page as it is.
      if (!picked.has(tag)) await pick(page, tag);
      picked.add(tag);
      // The card of a part that is gone closes.
      if (await page.locator('#card .tag', { hasText: tag }).isVisible())
        await press(page, '[data-act="rmperm"]');
    },
    // The app tells why.
    unsure: '',
    refused: '',
    stored: removedOnServer,
  },
  l3d_restore: {
    ...panel,
    openEnded: true,
    async ready(screen) {
      const { page, ask } = screen;
      // Something must be removed before it can be restored. The server is asked directly, and the
      // reload lets the page read the result.
      for (const node of DEVICES)
        await ask('l3d_remove', { export_id: MCC, node, tag: `-${node}`, desc: '' });
      await page.reload();
      await onStage(screen);
      await press(page, '#tbLayers');
      await press(page, '[data-act="removed"]');
    },
    async act(page, n) {
      const restore = page
        .locator('#layers li', { hasText: `-${DEVICES[n]}` })
        .locator('[data-act="restore"]');
      if (await restore.count()) await restore.dispatchEvent('click');
    },
    unsure: '',
    refused: '',
    // Turned round, so that a restored device counts as 1 and one still removed as 0.
    stored: async (screen, n) => 1 - (await removedOnServer(screen, n)),
  },
  l3d_gshare: {
    ...panel,
    open: { role: 'customer', query: { show: MCC } },
    openEnded: true,
    act: (page) => press(page, '[data-act="gshare"]'),
  },
  screenshot: { ...panel, openEnded: true, act: (page) => press(page, '[data-act="shot"]') },
  rfq_shot: {
    open: { role: 'manager', query: { capture: 0, show: MCC } },
    async ready({ page }) {
      await page.locator('#capShoot').waitFor();
      // The server would know the same picture again. Turning the panel for each takes long without a graphics card.
      await page.evaluate(() => {
        const { toBlob } = HTMLCanvasElement.prototype;
        // Puts the present time behind the picture's bytes, which makes two shots of the same view
        // differ.
        HTMLCanvasElement.prototype.toBlob = function (encoded, ...rest) {
          toBlob.call(this, (blob) => encoded(new Blob([blob!, `${performance.now()}`])), ...rest);
        };
      });
    },
    async act(page, n) {
      // The counter says "No" in words for zero; with "0" in its place `parseInt` can read it. For
      // n = 2 the button is pressed only while the counter shows 2, so a picture already counted
      // is not taken twice.
      const counted = (await page.locator('#capn').innerText()).replace('No', '0');
      if (Number.parseInt(counted, 10) === n) await press(page, '#capShoot');
    },
    // Takes off the n pictures of earlier changes: for n = 2, a count of 3 gives 1 and a count of
    // 2 gives 0.
    stored: async ({ ask }, n) => Number((await ask('rfq_shots', {})).count) - n,
  },
  wiring_done: {
    ...panel,
    offline: 'Saved — will send when online',
    async ready(screen) {
      await onStage(screen);
      await pick(screen.page, '-X1');
      const open = screen.page.locator('#card [data-act="wdone"]:not([aria-pressed])');
      await open.first().waitFor();
      // Read once, before any wire is done. The selector finds open wires only, so a later reading
      // would give other positions, and `wires[n]` would no longer mean the same wire.
      wires = await open.evaluateAll((buttons) => buttons.map((button) => button.dataset.k!));
    },
    async act(page, n) {
      // Leaves out a button that is already pressed, so that a repeated act cannot touch a wire
      // that shows as done.
      const done = page.locator(`#card [data-act="wdone"][data-k="${wires[n]}"]:not([aria-pressed])`);
      if (await done.count()) await done.dispatchEvent('click');
    },
    async stored({ ask }, n) {
      const { rows } = await ask('wiring_device', { export_id: MCC, node: 'X1' });
      return (rows as PartWireRow[]).find(({ k }) => k === wires[n])!.d ?? 0;
    },
  },
};

testLostAnswers('layout3d', CHANGES);
