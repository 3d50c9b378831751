/*
 * Runs live editing in a browser page over sample documents: which engine script gets loaded, what
 * a failed opening shows, typing while offline, changing roles, saves by others, and the pace of
 * exchanges. Each test opens its window through openLive, which adds readers such as state, head
 * and pushes to what openOfficePage returns. Those readers are functions, so expect.poll can ask
 * again until the page has caught up. Where timing matters, a test holds back the answers to a
 * call and releases them with altered content, or moves the page's clock by hand.
 */
import { randomUUID } from 'node:crypto';
import { expect, it } from 'vitest';
import { type OfficePageOptions, openOfficePage, untilSettled } from '../../../devapp/testing/office-page.ts';

/** A window on a sample live document. */
async function openLive(live: string, options: OfficePageOptions = {}) {
  const screen = await openOfficePage({ ...options, query: { src: 'live', live, ...options.query } });
  const { page } = screen;
  /** What everybody in the room pushed. */
  const pushes = async () => {
    // The ops arrive as JSON text, so an exchange that carries nothing has the string '[]', and
    // flatMap drops it. The result has one name per pushing exchange, so a name can occur several
    // times.
    const sent = await screen.calls('codoc');
    return sent.flatMap(({ who, ask }) => {
      const { body } = ask as { body?: { ops?: string } };
      return body?.ops && body.ops !== '[]' ? [who] : [];
    });
  };
  return {
    ...screen,
    pushes,
    state: () => page.locator('#co .live').innerText(),
    people: () => page.locator('#co .avatar').evaluateAll((badges) => badges.map((badge) => badge.ariaLabel)),
    head: () => page.locator('#head .where').innerText(),
    text: page.frameLocator('.oframe').frameLocator('iframe').locator('body'),
    // The comparison runs inside the page because a function could not be handed back to the test
    // as a value.
    warnsOnLeaving: () => page.evaluate(() => window.onbeforeunload !== null),
  };
}

// A row gives the codoc_lib query, what is changed in the held answer, and whether the shipped
// vendor/codoc/codoc.js must be requested. Just the good row expects no request for it.
it.each([
  ['good', {}, false],
  ['changed', {}, true],
  ['changed', { sha256: 'AAAA' }, true],
  ['nodigest', {}, true],
])(
  'runs the app’s copy of the engine only when its digest vouches for it: %s, %o',
  async (codoc_lib, changed, shipped) => {
    const asked: string[] = [];
    const { page, release, state } = await openLive('offer', {
      held: ['codoc_lib'],
      query: { codoc_lib },
      prepare: async (page) => page.on('request', (request) => asked.push(request.url())),
    });
    await release('codoc_lib', changed);
    await expect.poll(state).toBe('Live');
    // The state is Live by now, so some engine is running. The first value tells whether the
    // shipped one was fetched, the second that the marker changedEngineRan was not set in the
    // page.
    expect([
      asked.some((address) => address.endsWith('vendor/codoc/codoc.js')),
      await page.evaluate(() => 'changedEngineRan' in window),
    ]).toEqual([shipped, false]);
  },
);

it.each<[text: string, answer: object, engine: string | null]>([
  ['This live document was not found, or it is not shared with you.', { ok: false }, ''],
  ['The live editing could not be loaded.', {}, 'window.VaroCodoc = {}'],
  ['The editor could not be loaded.', {}, null],
])(
  'shows why a live document did not open, and no ways to a file that is not there: %s',
  async (text, answer, engine) => {
    const { page, release } = await openLive('offer', {
      held: ['codoc'],
      // With a clock under the test's control, the 90 seconds in the last row pass without a real
      // wait.
      async prepare(page) {
        await page.clock.install();
        // For null neither branch runs, so the request stays open without an answer or an error,
        // like a script that hangs.
        await page.route('**/codoc.js', (route) => {
          if (engine) void route.fulfill({ body: engine, contentType: 'text/javascript' });
          else if (engine === '') void route.continue();
        });
      },
    });
    await expect.poll(() => page.locator('#msg').innerText()).toBe('Opening the live document…');
    await release('codoc', answer);
    // So long a script may take that never comes.
    if (engine === null) await page.clock.runFor(90_000);
    await untilSettled(page);
    // The split text must match as a whole: the sign, the reason and one button, Close. Another
    // way out in the message would add a line and fail here.
    expect((await page.locator('#msg').innerText()).split(/\n+/)).toEqual(['⚠', text, 'Close']);
    expect(await page.locator('[data-a=edit], #co:not([hidden])').count()).toBe(0);
  },
);

it('two windows: what is typed without a network waits, warns on leaving, and reaches the other later', async () => {
  // The shared room joins the two windows, and a new UUID keeps this run apart from others.
  const room = randomUUID();
  const samir = await openLive('offer', { room });
  const lina = await openLive('offer', { room, role: 'engineer', lang: 'ar' });
  // A window lists its own user first, as "you" in its own language, which is why Lina's Arabic
  // window is checked for another word.
  await expect.poll(samir.people).toEqual(['you', 'Lina Farouk']);
  expect(await lina.people()).toEqual(['أنت', 'Samir Haddad']);

  await samir.suffer('offline');
  await expect.poll(samir.state).toBe('Offline');
  await samir.text.getByText('Thank you for your enquiry').tap();
  await samir.page.keyboard.type('QUAY ');
  expect([await samir.head(), await samir.warnsOnLeaving()]).toEqual([
    expect.stringContaining('Sending…'),
    true,
  ]);
  await samir.page.locator('#co .live').tap();
  expect(await samir.page.locator('#toast').innerText()).toContain('sent when the connection is back');

  await samir.suffer('');
  await expect.poll(() => lina.text.innerText()).toContain('QUAY ');
  // Samir's window learns separately that his text has arrived, so the warning may outlast the
  // moment when Lina sees QUAY and has to be polled.
  await expect.poll(samir.warnsOnLeaving).toBe(false);
  expect(await samir.head()).not.toContain('Sending…');
  expect([await lina.warnsOnLeaving(), samir.errors, lina.errors]).toEqual([false, [], []]);
  // The typing may travel in several exchanges, so the names are compared as sets: Samir pushed,
  // and Lina's window sent nothing back.
  expect(new Set(await lina.pushes())).toEqual(new Set(['Samir Haddad']));
});

it.each(['offer', 'prices'])(
  'a role that changes, and the end, lock and unlock what runs: %s',
  async (live) => {
    // The page belongs to Lina, the engineer, while owner changes her role and ends the sharing
    // from outside that page.
    const { page, live: owner, state, text, pushes, errors } = await openLive(live, { role: 'engineer' });
    const id = 501;
    const lina = (await owner.get('people', { id })).people.find(({ name }) => name === 'Lina Farouk')!;
    const give = (role: string) =>
      owner.post('members', { id, members: JSON.stringify([{ eid: lina.eid, role }]), note: '' });
    const bars = () =>
      live === 'offer'
        ? page.frameLocator('.oframe').locator('.tox-editor-header').isVisible()
        : page.locator('[data-a=xtools]').isVisible();
    // The letter is tapped at a known text, the grid at a fixed point inside it. The same keys
    // then follow in both.
    async function type() {
      if (live === 'offer') await text.getByText('Dear Sir').tap();
      else await page.locator('.sheet-grid').tap({ position: { x: 120, y: 300 } });
      await page.keyboard.type('7');
      await page.keyboard.press('Enter');
    }

    await expect.poll(state).toBe('Live');
    await give('view');
    await expect.poll(state).toBe('Read only');
    await type();
    // Playwright skips its checks for an actionable element with force, so the tap is made even if
    // the button counts as disabled.
    await page.locator('[data-a=save]').tap({ force: true });
    expect(await page.locator('#toast').innerText()).toBe('You can follow this document but not change it.');
    expect([await bars(), await pushes()]).toEqual([false, []]);

    await give('edit');
    await expect.poll(state).toBe('Live');
    expect(await bars()).toBe(true);
    await type();
    // What was typed under the view role left no push, so the first one recorded must come from
    // this second typing.
    await expect.poll(pushes).toEqual(['Lina Farouk']);

    await owner.post('end', { id });
    await expect.poll(state).toBe('Ended');
    await type();
    expect([await bars(), await page.evaluate(() => window.onbeforeunload), errors]).toEqual([
      false,
      null,
      [],
    ]);
  },
);

// The typing falls between the server's answer and its arrival here, so the save that the answer
// reports cannot hold it.
it('a save by somebody else makes a letter clean only once all that was typed here is in it', async () => {
  const { page, head, text, hold, answered, release } = await openLive('letter');
  /** The server tells of a save that holds all up to now. */
  async function saved(at: number, typed: string) {
    await hold('codoc', { path: 'codoc/sync' });
    await answered('codoc');
    if (typed) {
      await text.getByText('Yours faithfully').tap();
      await page.keyboard.type(typed);
    }
    await release('codoc', { info: { saved: { at, eid: 1, name: 'Lina Farouk', rev: 1e6 } } });
  }
  // The at values rise because coInfo ignores a save that is not newer than the last one seen. The
  // x is still unsent when save 1 arrives, so the letter stays unsaved; save 2 comes with nothing
  // typed and makes it clean.
  await saved(1, 'x');
  await expect.poll(head).toContain('Unsaved changes');
  await saved(2, '');
  await expect.poll(head).toContain('✓');
  expect(await page.locator('#toast').innerText()).toContain('saved the letter.');
});

it('in the background there are few exchanges; news and coming back bring the next one forward', async () => {
  const { page, calls, state } = await openLive('offer', { prepare: (page) => page.clock.install() });
  const count = async () => (await calls('codoc')).length;
  await expect.poll(state).toBe('Live');
  // The clock jumps ten minutes ahead and stops, and from here time passes in the page just
  // through runFor.
  await page.clock.pauseAt(Date.now() + 600_000);
  const push = (name: string, data: object) =>
    page.evaluate(([name, data]) => window.__varoPush!(name, data), [name, data] as const);
  /** Whether an exchange begins while so much time passes. */
  async function exchangeWithin(ms: number) {
    // Time moves in steps of 200 ms, with a look at the calls after each. Stopping at the first
    // new exchange leaves nearly the whole pause before the next one still to run.
    const before = await count();
    for (let passed = 0; passed < ms; passed += 200) {
      await page.clock.runFor(200);
      if ((await count()) > before) return true;
    }
    return false;
  }
  await push('bg', { on: true });
  // An exchange planned before the switch to the background may still come, so windows of 5
  // seconds are tried until one stays empty.
  await expect.poll(() => exchangeWithin(5000)).toBe(false);
  // Leaving the background has to come last, since the other two need the slow pace.
  for (const news of [
    () => push('codoc', { id: 1 }),
    () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange'))),
    () => push('bg', { on: false }),
  ]) {
    // The next one is 8 seconds away.
    expect(await exchangeWithin(10_000)).toBe(true);
    await news();
    // With about 8 seconds to the next regular exchange, one within 2 seconds can come just from
    // the news.
    expect(await exchangeWithin(2000)).toBe(true);
  }
});
