import { PDFDict, PDFDocument, PDFHexString, PDFName } from '@cantoo/pdf-lib';
import type { Page } from 'playwright-core';
import {
  type Change,
  type Changes,
  type ScreenOnLine,
  testLostAnswers,
} from '../../devapp/testing/lost-answers.ts';
import type { SubmittalActions } from './actions.ts';

const drawn = ({ page }: ScreenOnLine) => page.locator('.pdf-page.drawn').first().waitFor();
const visible = (page: Page, selector: string) => page.locator(selector).first().isVisible();

const sheetOf = (name: string) => `.sheet-layer:not(.leaving) .sheet[data-kind="${name}"]`;

/** Opens a decision's sheet, unless it is open, and presses its main button. */
async function decide(page: Page, name: string, text = '', ready?: RegExp) {
  await page.locator('.sheet [aria-busy]').waitFor({ state: 'detached' });
  if (!(await visible(page, sheetOf(name)))) await page.tap(`[data-do="${name}"]`);
  if (text) await page.locator(`${sheetOf(name)} textarea`).fill(text);
  if (ready) await page.getByText(ready).waitFor();
  await page.locator(`${sheetOf(name)} footer .grow`).tap();
}

const textOf = (n: number) => `mark ${n}.`;

/** Writes a comment onto the page, each in a place of its own. */
async function comment(page: Page, n: number) {
  await page.locator('.pdf-page.drawn').first().waitFor();
  if (!(await visible(page, '.strip'))) await page.tap('[data-do="markup"]');
  await page.touchscreen.tap(60 + 30 * n, 250 + 20 * n);
  await page.locator('.sheet textarea').fill(textOf(n));
  await page.locator('.sheet footer .main').tap();
  await page.locator('.sheet').waitFor({ state: 'detached' });
}

async function marksOnServer({ ask }: ScreenOnLine, n: number) {
  const { marks } = await ask('gm_get', { since: 0 });
  return (marks as { text?: string }[]).filter(({ text }) => text === textOf(n)).length;
}

/** How often the submittal's file has the nth comment. */
async function marksInFile({ page, room }: ScreenOnLine, n: number) {
  const pdf = await PDFDocument.load(await (await page.request.get(`/doc/submittal?room=${room}`)).body());
  const texts = pdf.context
    .enumerateIndirectObjects()
    .flatMap(([, object]) => (object instanceof PDFDict ? [object.get(PDFName.of('Contents'))] : []));
  return texts.filter((text) => text instanceof PDFHexString && text.decodeText().endsWith(textOf(n))).length;
}

const sharing = (act: Change['act']): Change => ({
  open: { role: 'technician' },
  openEnded: true,
  async ready(screen) {
    await drawn(screen);
    await screen.page.evaluate(() => {
      window.phone!.share = async () => true;
    });
  },
  act,
});

type Question =
  | 'rvcaps'
  | 'wsn_count'
  | 'info'
  | 'openUrl'
  | 'page_stats'
  | 'wpaths'
  | 'open_wiring'
  | 'open'
  | 'minimize'
  | 'gm_get';

const customer: Pick<Change, 'open' | 'ready'> = {
  open: { role: 'customer' },
  async ready(screen) {
    await drawn(screen);
    await screen.page.evaluate(() => {
      window.phone!.pickFile = async () => new File(['A photo'], 'site.jpg');
    });
  },
};
const attached = '.sheet .files li';

async function attach(page: Page) {
  if (!(await visible(page, '.sheet'))) await page.tap('[data-do="decline"]');
  await page.getByRole('button', { name: 'Attach files' }).tap();
}

/** The things that the person has done once and, believing the screen, does not do again. */
const made = { save: new Set<number>(), gm_put: new Set<number>() };

const CHANGES: Changes<SubmittalActions, Question> = {
  approve: { ...customer, act: (page) => decide(page, 'approve') },
  decline: { ...customer, act: (page) => decide(page, 'decline', 'Too wide') },
  ccr_attach: { ...customer, act: attach, unsure: 'The file could not be attached.' },
  ccr_attach_remove: {
    ...customer,
    async act(page) {
      if (!(await visible(page, attached))) await attach(page);
      await page.locator(`${attached} button`).first().tap();
    },
  },
  save: {
    open: { role: 'manager' },
    ready: drawn,
    async act(page, n) {
      if (!made.save.has(n)) await comment(page, n);
      made.save.add(n);
      if (await page.locator('[data-do="save"]').isEnabled()) await decide(page, 'save');
    },
    unsure: 'The marks are saved in the submittal.',
    stored: marksInFile,
  },
  rework: {
    open: { role: 'manager' },
    ready: drawn,
    act: (page) => decide(page, 'rework', 'A wider door', /^Include workshop notes/),
    // A second request cannot be told from the first. Its revision can, and the notes that it takes along.
    async stored({ calls }) {
      const asks = (await calls('rework')).map(
        ({ ask }) => ask as { revise_first: string; ws_notes: string },
      );
      const asked = (name: keyof (typeof asks)[0]) => asks.filter((ask) => ask[name] === '1').length;
      return Math.max(asked('revise_first'), asked('ws_notes'));
    },
  },
  reject: {
    open: { role: 'manager', query: { doc: 'change' } },
    async ready(screen) {
      await drawn(screen);
      await comment(screen.page, 0);
    },
    act: (page) => decide(page, 'reject'),
  },
  share: sharing((page) => page.tap('[data-do="share"]')),
  whatsapp: sharing((page) => page.tap('[data-do="whatsapp"]')),
  gm_put: {
    open: { role: 'manager' },
    ready: drawn,
    async act(page, n) {
      if (!made.gm_put.has(n)) await comment(page, n);
      made.gm_put.add(n);
    },
    unsure: '',
    refused: '',
    stored: marksOnServer,
  },
  gm_del: {
    open: { role: 'manager' },
    async ready(screen) {
      await drawn(screen);
      const marks = Array.from({ length: 9 }, (_, n) => ({
        id: `mark-${n}`,
        page: 1,
        tool: 'pin',
        kind: 'comment',
        text: textOf(n),
        rect: [90, 100 + 60 * n, 90, 100 + 60 * n],
      }));
      await screen.ask('gm_put', { marks });
      await screen.page.tap('[data-do="top-show"]');
      await screen.page.tap('[data-do="marks"]');
      // The screen reads what others changed every 5 s.
      await screen.page.locator('.marks-list li').nth(8).waitFor();
    },
    async act(page, n) {
      const remove = page
        .locator('.marks-list li', { hasText: textOf(n) })
        .getByRole('button', { name: 'Remove' });
      if (await remove.count()) await remove.tap();
    },
    unsure: '',
    refused: '',
    stored: async (screen, n) => 1 - (await marksOnServer(screen, n)),
  },
};

testLostAnswers('submittal', CHANGES);
