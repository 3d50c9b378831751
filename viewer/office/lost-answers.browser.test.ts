/*
 * Hands `testLostAnswers` a table of changes that the office screen can ask for, keyed by action.
 * An entry tells how its page is opened, and its `act` makes change number `n` by taps and typing.
 * Where there is a `stored`, it asks the server how many records hold what change `n` wrote, so a
 * change that was made twice can be told from one made once. Actions without an entry are named in
 * the types beside the tables. The tables of the letters and of live documents are merged in under
 * the name of their carrier.
 */
import type { Page } from 'playwright-core';
import {
  type Change,
  type Changes,
  testLostAnswers,
  untilAnswered,
} from '../../devapp/testing/lost-answers.ts';
import { untilSettled } from '../../devapp/testing/office-page.ts';
import type { CodocPosts, CodocQueries } from '../codoc/service.ts';
import type { LetterPosts, OfficeActions } from './actions.ts';

/** The sample live offer. */
const ID = 501;

/**
 * `satisfies` checks the part against `Change` but keeps its exact type, so the entries below can
 * spread it and add their own `act`.
 */
const opened = (query: Record<string, string>, role: 'manager' | 'engineer' = 'manager') =>
  ({
    open: { role, size: 'small', query },
    async ready({ page }) {
      await untilSettled(page);
      // Sharing through the phone succeeds at once here, so the outcome does not hang on what the
      // browser itself can share.
      await page.evaluate(() => {
        window.phone!.share = async () => true;
      });
    },
  }) satisfies Partial<Change>;

const yes = (page: Page) => page.locator('#sheet [data-yes]').tap();

/**
 * Settles first, so the tap does not meet a screen that is still changing. `last()` picks one
 * element where several carry the same command.
 */
async function fromMenu(page: Page, command: string) {
  await untilSettled(page);
  await page.locator('[data-a=menu]').last().tap();
  await page.locator(`[data-a=${command}]`).last().tap();
}

/**
 * Actions that FILES has no entry for. They go into the second argument of `Changes`, next to
 * those of `Elsewhere`.
 */
type Question =
  | 'haptic'
  | 'caps'
  | 'convert'
  | 'pdf'
  | 'template'
  | 'pick_image'
  | 'projects'
  | 'folder_list'
  | 'stamp'
  | 'open_live'
  | 'codoc_lib'
  | 'co_open'
  | 'folder_read'
  | 'ltr_projects'
  | 'letter_preview'
  | 'letter_pdf'
  | 'openwith';

/** Driven through the same losses in Node.js: saving/lost-answers.test.ts and letters/outcomes.test.ts. */
type Elsewhere = 'app_save' | 'upload' | 'letter_save';

const FILES: Changes<OfficeActions, Question | Elsewhere | 'codoc' | 'letters'> = {
  share: { ...opened({}), openEnded: true, offline: '', act: (page) => fromMenu(page, 'share') },
  phone: { ...opened({}), openEnded: true, offline: '', act: (page) => fromMenu(page, 'phone') },
  mail_to_folder: {
    ...opened({ src: 'mail' }),
    async act(page, n) {
      await fromMenu(page, 'tofolder');
      // The number in the name keeps the attachments of different changes apart.
      await page.locator('#sheet [data-f=name]').fill(`Attachment ${n}`);
      await yes(page);
    },
  },
};

/** The letters' own test drives all of them. */
const LETTERS: Changes<LetterPosts, keyof LetterPosts> = {};

const live = { ...opened({ src: 'live', live: 'offer' }) };

/** A colleague who is not in the document at first. */
const COLLEAGUE = 'Daniel Reyes';

const LIVE: Changes<
  CodocPosts,
  // Repeated by the engine, which the server knows by the ids of what it sends.
  | 'sync'
  // live/sharing.browser.test.ts
  | 'create'
  | 'end'
  // live/looking-back.browser.test.ts
  | 'restore'
  // Around each save of a live document: a lost one keeps the others from saving for a moment, and changes nothing.
  | 'save-begin'
  | 'saved'
> = {
  members: {
    ...live,
    async act(page, n) {
      await untilSettled(page);
      await page.locator('#co [data-a=people]').tap();
      const role = page.locator(`#sheet select[aria-label="${COLLEAGUE}"]`);
      // Odd numbers give "edit" and even ones "view", so change 2 after change 1 is a real change
      // of the role and not the same one again.
      await role.selectOption(n % 2 ? 'edit' : 'view');
      await yes(page);
    },
    async stored({ ask }, n) {
      const { people, members } = (await ask('codoc', {
        m: 'GET',
        path: `codoc/people?id=${ID}`,
      })) as unknown as CodocQueries['people']['answer'];
      const { eid } = people.find(({ name }) => name === COLLEAGUE)!;
      // Gives 1 when the colleague holds the role that change `n` chose, and 0 when they are no
      // member or hold the other one.
      return members.filter((member) => member.eid === eid && member.role === (n % 2 ? 'edit' : 'view'))
        .length;
    },
  },
  leave: {
    ...opened({ src: 'live', live: 'offer' }, 'engineer'),
    anew: true,
    async act(page) {
      await page.locator('#co [data-a=people]').tap();
      await page.locator('#sheet').getByText('Leave').tap();
      await yes(page);
    },
    // What the next exchange tells.
    unsure: 'You are no longer in this live document.',
  },
  'version-save': {
    ...live,
    async act(page, n) {
      await untilSettled(page);
      // A version that was saved is shown in the list.
      await untilAnswered(page);
      const versions = page.locator('#sheet .version');
      // The list may still be open from the change before. It is opened only when no version is
      // visible.
      if (!(await versions.first().isVisible())) await page.locator('#co [data-a=cohist]').tap();
      await versions.first().waitFor();
      // The version is there although its answer was lost, so the sheet is closed instead of
      // saving a second one. The full stop matters: "Version 1" would also be found in "Version
      // 12.", but "Version 1." is not.
      if (await versions.filter({ hasText: `Version ${n}.` }).count())
        return page.locator('#sheet [data-x]').tap();
      await page.locator('#sheet').getByText('Save a version now').tap();
      await page.locator('#sheet [data-f=label]').fill(`Version ${n}.`);
      await yes(page);
    },
    async stored({ ask }, n) {
      const { versions } = await ask('codoc', { m: 'GET', path: `codoc/versions?id=${ID}` });
      // Compares whole labels and counts them, so a version that was saved twice gives 2.
      return (versions as { label: string }[]).filter(({ label }) => label === `Version ${n}.`).length;
    },
  },
};

/**
 * Puts the carrier before each key: `leave` behind `codoc` becomes `codoc/leave`.
 */
const behind = (carrier: string, changes: Record<string, Change>) =>
  Object.fromEntries(Object.entries(changes).map(([path, change]) => [`${carrier}/${path}`, change]));

testLostAnswers('office', { ...FILES, ...behind('letters', LETTERS), ...behind('codoc', LIVE) });
