/*
 * Drives the letter editor in a browser page through taps and keys, and checks both what the page
 * shows and what its save sends. `openLetter` opens one letter and adds short helpers to the
 * screen it gets. Where timing matters, a test holds a kind of server answer, acts while it is
 * pending and then releases it, so the order of `hold`, `answered` and `release` is part of each
 * case. `payload` reads back what went to `letter_save`, which shows what would be stored and not
 * just what the head claims.
 */
import { expect, it } from 'vitest';
import { type OfficePageOptions, openOfficePage, untilSettled } from '../../../devapp/testing/office-page.ts';

/** Without the converter the stand-in saves into its register alone, which is quick. */
async function openLetter(letter: string, options: OfficePageOptions = {}) {
  // The query is merged by hand because a `query` key after `...options` replaces the one in
  // `options` whole. A test that adds only `broken` thus keeps `src` and `letter`. `size` stands
  // before the spread, so a test can override it.
  const screen = await openOfficePage({
    size: 'small',
    ...options,
    query: { src: 'letter', letter, converter: 'off', ...options.query },
  });
  const { page } = screen;
  // The letter's text lies two frames deep, so page locators do not reach it and `body` has to go
  // through both.
  return {
    ...screen,
    body: page.frameLocator('.oframe').frameLocator('iframe').locator('body'),
    tap: (selector: string) => page.locator(selector).tap(),
    shows: (selector: string, text: string) => page.locator(selector, { hasText: text }).waitFor(),
    back: () => page.evaluate(() => window.__varoBack!()),
    payload: async () => JSON.parse(new TextDecoder().decode(await screen.sent('letter_save', 'payload'))),
  };
}

it('takes a new letter from its details to the register, and keeps what is typed during the save unsaved', async () => {
  const { page, body, tap, shows, back, payload, hold, answered, release, errors } = await openLetter('new');
  await page.selectOption('[data-f=lang]', 'ar');
  expect(await body.innerText()).toContain('تحية طيبة');
  expect(await body.getByText('……').evaluate((dots) => getComputedStyle(dots).direction)).toBe('rtl');
  expect(await page.inputValue('[data-f=sign_title]')).toBe('المدير العام');
  // The blanks around the subject are deliberate: the payload below must hold it trimmed.
  await page.fill('[data-f=subject]', ' تسليم اللوحة ');
  await page.selectOption('[data-f=template]', '2');
  await tap('[data-f=sign]');

  await tap('[data-change=recipient]');
  // The answer for "harb" is held until "jetty" has been answered and shown, so the older answer
  // comes last. The tap must still hit an entry of the newer search, which the address then
  // proves.
  await hold('letters', { path: 'letters/contacts?q=harb' });
  await page.fill('.search', 'harb');
  await answered('letters');
  await page.fill('.search', 'jetty');
  await shows('.entry', 'North Jetty');
  await release('letters');
  await tap('.lined .entry');
  expect(await page.inputValue('[data-f=to_lines]')).toContain('P.O. Box 1740');
  await tap('[data-change=project]');
  await tap('.entry:has-text("Cold Store")');
  await shows('fieldset', 'P-25096 — Cold Store 3');

  // The array runs its calls one after the other: two steps back are both handled by the page, and
  // the question about the unsaved letter then stands. One more step back leaves the letter open,
  // as the typing below needs.
  expect([await back(), await back()]).toEqual([true, true]);
  await shows('#sheet', 'was never saved');
  await back();

  await body.locator('p').last().tap();
  await page.keyboard.press('Control+End');
  await page.keyboard.type('\nIEC 61439');
  // The save is caught between its request and its answer. "-2" is typed in that gap, so it is in
  // the letter but not in the payload, and the head must not report the letter as saved.
  await hold('letter_save');
  await page.keyboard.press('Control+s');
  await answered('letter_save');
  await page.keyboard.type('-2');
  await release('letter_save');
  await shows('#head', 'Unsaved changes');
  // The pattern ends right after "IEC 61439", so a "-2" that slipped into the save would fail it.
  // It also checks direction by paragraph: the dots stay right to left while the Latin line is set
  // left to right.
  expect(await payload()).toMatchObject({
    ...{
      subject: 'تسليم اللوحة',
      contact_id: 1084,
      project_id: 96,
      source: 'project',
      template_id: 2,
      sign: 1,
    },
    body_html: expect.stringMatching(
      /<p dir="rtl">…+<\/p>.*<p dir="ltr" style="direction:ltr;text-align:left">IEC 61439<\/p>$/s,
    ),
  });
  // This second save takes "-2" along. Only then does a step back find nothing more to ask.
  await tap('[data-a=lsave]');
  await shows('#head', '✓ Saved');
  expect(await back()).toBe(false);
  expect(errors).toEqual([]);
});

// Each row gives the role, the `sign` value that the save has to send and a text of the menu's
// sign entry afterwards.
it.each([
  ['manager', 1, 'On — my signature'],
  ['engineer', 0, 'Samir Haddad'],
] as const)(
  'a signed letter that the %s saves before the sign check answers goes with sign %i',
  async (role, sign, entry) => {
    const { page, tap, shows, payload, hold, answered, release } = await openLetter('saved', {
      role,
      held: ['letters'],
    });
    // The first answer is the letter, the second the sign check.
    await answered('letters');
    // The next hold is set before the first answer is let go. The other way round, the sign check
    // could be answered before anything holds it.
    await hold('letters');
    await release('letters');
    await untilSettled(page);
    // Save is tapped while the sign check is still pending, so the payload shows whether the save
    // took that answer into account.
    await tap('[data-a=lsave]');
    await release('letters');
    await shows('#toast', 'Saved —');
    expect(await payload()).toMatchObject({ sign, your_ref: 'PO-7731' });
    await tap('[data-a=menu]');
    await shows('[data-a=lsign]', entry);
  },
);

it('saves an older letter as a whole document, and only with a subject', async () => {
  const { page, tap, shows, payload } = await openLetter('old');
  await tap('[data-a=ldetails]');
  await page.fill('[data-f=subject]', '');
  await tap('[data-yes]');
  await tap('[data-a=lsave]');
  // The details accept an empty subject, but the save does not. The field is then filled without
  // opening the details again, so the refused save has to bring them back by itself.
  await shows('#toast', 'Enter the subject.');
  await page.fill('[data-f=subject]', 'Tests');
  await tap('[data-yes]');
  await tap('[data-a=lsave]');
  await shows('#head', '✓ Saved');
  const sent = await payload();
  expect(sent).toMatchObject({
    mode: 'document',
    page: { top: 1700 },
    html: expect.stringContaining('title="header"'),
  });
  expect(sent).not.toHaveProperty('sign');
});

it('questions that nobody answers change nothing of a letter, and a signature waits for its own', async () => {
  const { room, ...first } = await openLetter('saved');
  await first.tap('[data-a=ldetails]');
  await first.page.selectOption('[data-f=template]', '2');
  await first.tap('[data-yes]');
  await first.tap('[data-a=lsave]');
  await first.shows('#head', '✓ Saved');
  const before = await first.payload();

  // The second screen joins the same room, so it opens what the first one saved, but these three
  // questions fail there.
  const broken = 'sign-check,templates,contact';
  const { page, tap, shows, payload, calls, hold, release } = await openLetter('saved', {
    room,
    query: { broken },
  });
  await tap('[data-a=ldetails]');
  await tap('[data-change=recipient]');
  await page.fill('.search', 'jetty');
  await tap('.entry:has-text("North Jetty")');
  await shows('#toast', 'so the recipient stays as it was');
  await tap('#sheet [data-yes]');
  await tap('[data-a=lsave]');
  await shows('#toast', 'could not be checked whether you may sign');
  // The calls are counted for the room: the one found is the first screen's save, so the refused
  // save never went out.
  expect(await calls('letter_save')).toHaveLength(1);

  await hold('letters');
  await tap('[data-a=lsave]');
  await release('letters', { ok: true, can_sign: true });
  await shows('#head', '✓ Saved');
  // The whole payload is compared, so neither the failed template list nor the failed recipient
  // change may have altered a value.
  expect(await payload()).toEqual(before);

  await tap('[data-a=ldetails]');
  await page.locator('[data-f=sign]').uncheck();
  await tap('#sheet [data-yes]');
  await tap('[data-a=lsave]');
  await shows('#head', '✓ Saved');
  expect(await payload()).toEqual({ ...before, sign: 0 });
});

it('closing a letter whose first save got no answer does not say that it was never saved', async () => {
  const { page, tap, shows, back, suffer } = await openLetter('reserved');
  await tap('#sheet [data-yes]');
  // The save gets no usable answer, so the editor cannot know whether the letter is in the
  // register. The checks below follow from that doubt: no claim that it was never saved, a warning
  // on leaving the page, and no release of a number that may be in use.
  await suffer('empty');
  await tap('[data-a=lsave]');
  await shows('#toast', 'may have been saved');
  await untilSettled(page);
  expect(await back()).toBe(false);
  expect(await page.evaluate(() => window.onbeforeunload !== null)).toBe(true);
  await tap('[data-a=menu]');
  await shows('[data-a=lrelease]', 'look for it in the letters list');
  expect(await page.isDisabled('[data-a=lrelease]')).toBe(true);
});

it('shows the whole field that is typed in on a phone held sideways, above the keyboard', async () => {
  const { page, tap } = await openLetter('new', { size: 'smallSide' });
  await tap('[data-f=subject]');
  await page.evaluate(() => window.__varoKb(200));
  const isWhole = () =>
    page.locator('[data-f=subject]').evaluate((field) => {
      const { left, top, bottom } = field.getBoundingClientRect();
      // Asking which element lies at a point also catches a bar that covers the field, which its
      // rectangle alone would not show. The points lie 4 pixels inside the upper and lower edge.
      // With a window 360 high and a keyboard of 200, the field must end at 160 or above.
      const isSeen = (y: number) => document.elementFromPoint(left + 20, y) === field;
      return isSeen(top + 4) && isSeen(bottom - 4) && bottom <= innerHeight - 200;
    });
  await expect.poll(isWhole).toBe(true);
  await page.locator('[data-f=subject]').blur();
  await page.locator('#sheet [data-yes]').waitFor();
});
