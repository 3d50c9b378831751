import type { Page } from 'playwright-core';
import {
  type Change,
  type Changes,
  keepOffline,
  type ScreenOnLine,
  testLostAnswers,
} from '../../devapp/testing/lost-answers.ts';
import { atRest, tapInSheet } from '../../devapp/testing/picture-view.ts';
import { middleOf, swipe } from '../../devapp/testing/touch.ts';
import type { InstallActions } from './actions.ts';
import type { InstallRow, Plates, WorkshopNote } from './record.ts';

const ITEM = 'MDB/K6';

const opened = (query: Record<string, string> = {}, role: 'technician' | 'manager' = 'technician') =>
  ({
    open: { role, size: 'tablet', query: { plates: 'off', k: ITEM, ...query } },
    async ready({ page }) {
      await page.locator('[data-done]').first().waitFor();
      await page.evaluate(() => {
        window.phone!.openScreen = async () => {};
      });
    },
  }) satisfies Partial<Change>;

/** What the person has done once: the screen keeps it and sends it again by itself. */
const once = (act: Change['act']): Change['act'] => {
  const done = new Set<number>();
  return async (page, n) => {
    if (!done.has(n)) await act(page, n);
    done.add(n);
  };
};

/** Whether the server has the nth item that was tapped as installed. */
const installed =
  (action: 'done' | 'done_many') =>
  async ({ ask, calls }: ScreenOnLine, n: number) => {
    const taps = (await calls(action)).map((call) => (call.ask as { k: string }).k);
    const { row } = await ask('item', { k: [...new Set(taps)][n] });
    return (row as InstallRow).d ?? 0;
  };

const noteOf = (n: number) => `Note ${n}.`;

async function notesOnServer({ ask }: ScreenOnLine, n: number): Promise<number> {
  const { notes } = await ask('item', { k: ITEM });
  return (notes as WorkshopNote[]).filter(({ text }) => text === noteOf(n)).length;
}

async function openNotes(page: Page) {
  if (!(await page.locator('#notes textarea, .sheet textarea').first().isVisible()))
    await page.tap('[data-a="note"]');
}

const HEIGHT = 2000;

async function marksOnServer({ ask }: ScreenOnLine): Promise<number> {
  const { marks } = await ask('gm_get', { since: 0, aid: 4117 });
  return (marks as unknown[]).length;
}

/** A stroke on the page picture, each in a place of its own. */
async function draw(page: Page, n: number) {
  const [x, y] = await middleOf(page, '#view');
  await swipe(page, [
    [x - 100, y - 80 + 20 * n],
    [x, y - 80 + 20 * n],
  ]);
}

const marking = {
  ...opened({ k: 'MDB/F2' }),
  async ready({ page }: ScreenOnLine) {
    await page.locator('#labs').getByText('-F2').waitFor();
    await atRest(page);
    await page.tap('[data-mk="on"]');
  },
  unsure: '',
  refused: '',
};

type Question =
  | 'items'
  | 'item'
  | 'catalogue'
  | 'wsn_file'
  | 'glb'
  | 'panels'
  | 'page'
  | 'pending'
  | 'pdf'
  | 'haptic'
  | 'gm_get';

const CHANGES: Changes<InstallActions, Question> = {
  done: {
    ...opened(),
    act: once((page) => page.tap('[data-done="one"]')),
    unsure: '',
    refused: '',
    offline: 'Saved on the phone — it is sent when the network is back.',
    stored: installed('done'),
  },
  done_many: {
    ...opened({ loc: 'MCC-1', k: '' }),
    async ready({ page }) {
      await tapInSheet(page, '[data-pk="ok"]');
      await page.locator('[data-done="all"]').waitFor();
    },
    act: once((page) => page.tap('[data-done="all"]')),
    unsure: '',
    refused: '',
    stored: installed('done_many'),
  },
  plate: {
    ...opened({ plates: 'on' }),
    // The first plate without a size is asked for.
    ready: ({ page }) => page.locator('.sheet[data-kind="plate"]').waitFor(),
    async act(page, n) {
      const sheet = page.locator('#sheetwrap:not(.leaving) .sheet[data-kind="plate"]');
      const button = page.locator('[data-plsz]');
      if ((await button.textContent())?.includes(`${HEIGHT + n}`)) return;
      if (!(await sheet.isVisible())) await button.tap();
      await sheet.locator('[name="h"]').fill(`${HEIGHT + n}`);
      await tapInSheet(page, '[data-pl="ok"]');
    },
    unsure: 'Plate size saved:',
    async stored({ ask }, n) {
      const { plates } = await ask('items', { loc: 'MDB' });
      return Object.values(plates as Plates).filter(({ h }) => h === HEIGHT + n).length;
    },
  },
  note: {
    ...opened(),
    async act(page, n) {
      await openNotes(page);
      if (await page.locator('.note-card', { hasText: noteOf(n) }).count()) return;
      await page.locator('textarea').fill(noteOf(n));
      await page.tap('[data-nadd]');
    },
    unsure: '✓ Note',
    stored: notesOnServer,
  },
  note_delete: {
    ...opened({}, 'manager'),
    async ready({ page, ask }) {
      for (let n = 0; n < 9; n++)
        await ask('note', { k: ITEM, text: noteOf(n), issue: 0, pp: 0, cguid: `${n}` });
      await page.reload();
      await openNotes(page);
      await page.locator('.note-card').first().waitFor();
    },
    async act(page, n) {
      const card = page.locator('.note-card', { hasText: noteOf(n) });
      if (!(await card.count())) return;
      await card.locator('[data-ndel]').tap();
      await card.locator('[data-ndelyes]').tap();
    },
    stored: async (screen, n) => 1 - (await notesOnServer(screen, n)),
  },
  flush: {
    ...opened({ queue: 'manual' }),
    async act(page) {
      await keepOffline(page, 'done', () => page.tap('[data-done="one"]'));
      await page.tap('[data-a="flush"]');
    },
    offline: 'Still no network.',
  },
  wsn_open: {
    ...opened(),
    openEnded: true,
    async act(page) {
      await openNotes(page);
      await page.locator('[data-nwsn]').first().tap();
    },
  },
  gm_put: {
    ...marking,
    act: once(draw),
    stored: async (screen, n) => (await marksOnServer(screen)) - n,
  },
  gm_del: {
    ...marking,
    async ready(screen) {
      await marking.ready(screen);
      for (let n = 0; n < 9; n++) await draw(screen.page, n);
      await screen.page.waitForFunction(() => window.onbeforeunload === null);
    },
    act: once((page) => page.tap('[data-mk="undo"]')),
    stored: async (screen, n) => 9 - n - (await marksOnServer(screen)),
  },
};

testLostAnswers('install', CHANGES);
