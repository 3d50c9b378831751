/*
 * Opens one letter on two screens that share a `room`, and checks what each person sees when the
 * other types, changes a detail, saves or signs. A test either starts from a letter that is
 * already live, or shares one first and takes the document's id from the `co_open` call, with
 * which the second screen joins. After each action the test waits for its effect on the other
 * screen before it goes on, since changes travel between the two with a delay.
 */
import { expect, it } from 'vitest';
import { type OfficePageOptions, openOfficePage } from '../../../devapp/testing/office-page.ts';

async function openLetter(options: OfficePageOptions) {
  const screen = await openOfficePage({ ...options, query: { converter: 'off', ...options.query } });
  const { page } = screen;
  return {
    ...screen,
    body: page.frameLocator('.oframe').frameLocator('iframe').locator('body'),
    tap: (selector: string) => page.locator(selector).tap(),
    shows: (selector: string, text: string | RegExp) => page.locator(selector, { hasText: text }).waitFor(),
  };
}

it('two people write one letter: its details field by field, one save at a time, until its number is released', async () => {
  const samir = await openLetter({ query: { src: 'letter', letter: 'reserved' } });
  const { room, calls } = samir;
  await samir.shows('#sheet', 'Letter details');
  await samir.tap('#sheet [data-yes]');
  await samir.tap('[data-a=menu]');
  await samir.tap('[data-a=lshare]');
  await samir.page.getByRole('combobox', { name: 'Lina Farouk' }).selectOption('edit');
  await samir.tap('#sheet [data-yes]');
  await samir.shows('#toast', 'Shared live with');
  // Sharing opens the new live document on this screen, so its own `co_open` call carries the id
  // that the colleague needs.
  const [{ ask }] = await calls('co_open');
  const { id } = ask as { id: number };
  const lina = await openLetter({ room, role: 'engineer', query: { src: 'live', codoc: id } });
  // The revision is read only once the colleague is seen here. Read earlier, it would say nothing
  // about what her joining does.
  await samir.page.getByRole('img', { name: 'Lina Farouk' }).waitFor();
  // As it was created: sharing and opening a letter change nothing in it.
  expect((await samir.live.get('open', { id })).rev).toBe(1);

  await samir.tap('[data-a=ldetails]');
  // The cursor stays in this empty field while the colleague changes the same detail, which sets
  // up the conflict below.
  await samir.tap('[data-f=attn]');
  await lina.tap('[data-a=ldetails]');
  await lina.page.fill('[data-f=attn]', 'Stores');
  await lina.page.selectOption('[data-f=lang]', 'ar');
  await lina.page.fill('[data-f=subject]', 'Pumps');
  // The subject is the last of her three changes, so once it shows here the other two can be
  // checked as well. The field that he is in still reads empty, so her "Stores" does not replace
  // it under his cursor.
  await samir.shows('#ltr', 'Pumps');
  const details = ['subject', 'lang', 'attn'].map((key) => samir.page.inputValue(`[data-f=${key}]`));
  expect(await Promise.all(details)).toEqual(['Pumps', 'ar', '']);
  // He types into the field that never showed "Stores". His text is the later change, so "Gate"
  // replaces her value on her screen too.
  await samir.page.keyboard.type('Gate');
  await expect.poll(() => lina.page.inputValue('[data-f=attn]')).toBe('Stores');
  await lina.page.locator('[data-f=subject]').tap();
  await expect.poll(() => lina.page.inputValue('[data-f=attn]')).toBe('Gate');
  await samir.tap('#sheet [data-yes]');
  await lina.tap('#sheet [data-yes]');

  await samir.tap('[data-a=menu]');
  await samir.tap('[data-a=lrelease]');
  await samir.tap('#sheet [data-yes]');
  // A release by one person ends the letter for both: she is told of it and can no longer edit the
  // details.
  await lina.shows('#toast', 'was released by');
  await lina.shows('#head', 'Letter number released');
  await lina.tap('[data-a=ldetails]');
  expect(await lina.page.isDisabled('[data-f=subject]')).toBe(true);
  expect([samir.errors, lina.errors]).toEqual([[], []]);
});

it('a live letter is saved by one person at a time, and what came later counts as unsaved', async () => {
  const samir = await openLetter({ query: { src: 'live', live: 'letter' } });
  const lina = await openLetter({
    room: samir.room,
    role: 'engineer',
    query: { src: 'live', live: 'letter' },
  });
  // The words end in a blank so that they stay apart from what follows the cursor, and can be
  // looked for one by one.
  const type = async ({ body, page }: typeof lina, words: string) => {
    await body.getByText('Dear Sir').tap();
    await page.keyboard.type(words);
  };
  // People have written in it, but nobody has saved it yet.
  await lina.shows('#head', 'Unsaved changes');
  await type(lina, 'QUAY ');
  await samir.body.getByText('QUAY').waitFor();
  await samir.tap('[data-a=coauth]');
  // His save is held after `save-begin` has reserved the letter for him, so her attempt is
  // answered with `busy` and never reaches `letter_save`.
  await samir.hold('letter_save');
  await samir.tap('[data-a=lsave]');
  await samir.answered('letter_save');
  await lina.tap('[data-a=lsave]');
  await lina.shows('#toast', 'is saving this document right now');
  // This word reaches his screen after his payload was sent. When the save is released, the file
  // has "QUAY" but not "BERTH", so both screens still have to count the letter as unsaved.
  await type(lina, 'BERTH ');
  await samir.body.getByText('BERTH').waitFor();
  await samir.release('letter_save');
  // The dot lets any one character stand between "by" and the name.
  await lina.shows('#co', /Saved by .Samir/);
  for (const { shows } of [samir, lina]) await shows('#head', 'Unsaved changes');
  const { body_html } = JSON.parse(new TextDecoder().decode(await samir.sent('letter_save', 'payload')));
  expect(body_html).toContain('QUAY');
  // Besides the later word, the saved text must be free of the editor's own attributes and class
  // names.
  expect(body_html).not.toMatch(/BERTH|data-|class=|varo/);

  await lina.tap('[data-a=lsave]');
  for (const { shows } of [samir, lina]) await shows('#head', '✓ Saved');
  await lina.body.getByText('Dear Sir').tap();
  // Undo changes the letter after the save, so it counts as unsaved again although nothing new was
  // typed.
  await lina.page.keyboard.press('Control+z');
  await lina.shows('#head', 'Unsaved changes');
});

it('a letter that was shared with an unsaved subject is not sent with the old one', async () => {
  const samir = await openLetter({ query: { src: 'letter', letter: 'saved' } });
  await samir.tap('[data-a=ldetails]');
  // The new subject is accepted in the details but not saved, so the file still has the old one
  // when the letter is shared.
  await samir.page.fill('[data-f=subject]', 'Pumps');
  await samir.tap('#sheet [data-yes]');
  await samir.tap('[data-a=menu]');
  await samir.tap('[data-a=lshare]');
  await samir.page.getByRole('combobox', { name: 'Lina Farouk' }).selectOption('edit');
  await samir.tap('#sheet [data-yes]');
  await samir.shows('#toast', 'Shared live with');
  const [{ ask }] = await samir.calls('co_open');
  const lina = await openLetter({
    room: samir.room,
    role: 'engineer',
    query: { src: 'live', codoc: (ask as { id: number }).id },
  });
  await lina.shows('#head', 'Pumps');
  // `ltrJoinLive` compares the words of the file with the shared ones and marks the letter as
  // changed when they differ and no save of the live document is known.
  await lina.shows('#head', 'Unsaved changes');
});

it('a signed letter that a colleague saves has to be saved by its signer again before it is sent', async () => {
  const samir = await openLetter({ query: { src: 'letter', letter: 'saved' } });
  await samir.body.getByText('Dear Sir').tap();
  await samir.page.keyboard.type('PIER ');
  await samir.tap('[data-a=menu]');
  await samir.tap('[data-a=lshare]');
  await samir.page.getByRole('combobox', { name: 'Lina Farouk' }).selectOption('edit');
  await samir.tap('#sheet [data-yes]');
  await samir.shows('#toast', 'Shared live with');
  const [{ ask }] = await samir.calls('co_open');
  const lina = await openLetter({
    room: samir.room,
    role: 'engineer',
    query: { src: 'live', codoc: (ask as { id: number }).id },
    // A notice is gone before a slow machine looks.
    prepare: (page) =>
      page.addInitScript(() => {
        // Installed before the page's own scripts run, this gathers each notice text it finds. It
        // watches the whole document because the notice element need not exist yet.
        const told = new Set<string>();
        Object.assign(window, { told });
        const look = () => told.add(document.getElementById('toast')?.textContent ?? '');
        new MutationObserver(look).observe(document, { subtree: true, childList: true });
      }),
  });
  await expect
    .poll(() => lina.page.evaluate(() => [...(Reflect.get(window, 'told') as Set<string>)].join()))
    .toContain('saving it here removes the signature');
  // It was shared with a word that the file lacks.
  await lina.shows('#head', 'Unsaved changes');
  await lina.body.getByText('Dear Sir').tap();
  await lina.page.keyboard.type('QUAY ');
  await samir.body.getByText('QUAY').waitFor();
  await samir.shows('#head', 'Unsaved changes');
  await lina.tap('[data-a=lsave]');
  await lina.shows('#head', '✓ Saved');
  await samir.shows('#co', /Saved by .Lina/);
  // Her save does not carry his signature, so his screen stays unsaved while hers reads as saved.
  // Sending is shut for him until he saves again, which puts `sign` back to 1.
  await samir.shows('#head', 'Unsaved changes');
  await samir.tap('[data-a=menu]');
  await samir.shows('#sheet [data-a=lemail]', 'Save the letter first.');
  await samir.tap('#sheet [data-a=lsave]');
  for (const { shows } of [samir, lina]) await shows('#head', '✓ Saved');
  const { body_html, sign } = JSON.parse(
    new TextDecoder().decode(await samir.sent('letter_save', 'payload')),
  );
  expect([sign, body_html]).toEqual([1, expect.stringContaining('QUAY')]);

  // It was signed after she joined.
  await lina.tap('[data-a=lsave]');
  // `mayUnsign` reads the file again before the save begins, so it finds a signature that was not
  // there when she joined.
  await lina.shows('#sheet', 'saving it here removes the signature');
  await lina.tap('#sheet [data-no]');
  // One save of hers and one of his: the one she declined sent nothing.
  expect(await samir.calls('letter_save')).toHaveLength(2);

  // She saves it so when he has left: he reads that before he sends it.
  await samir.page.close();
  await lina.tap('[data-a=lsave]');
  await lina.tap('#sheet [data-yes]');
  // The head already read "✓ Saved" before this save, so the count of calls is waited for first.
  await expect.poll(async () => (await lina.calls('letter_save')).length).toBe(3);
  await lina.shows('#head', '✓ Saved');
  const back = await openLetter({
    room: samir.room,
    query: { src: 'live', codoc: (ask as { id: number }).id },
  });
  await back.shows('#co', /Saved by .Lina/);
  await back.tap('[data-a=menu]');
  // He joins anew and finds the signature gone: he may put it back, and sending the letter as it
  // is brings up a question first.
  await back.shows('#sheet [data-a=lsign]:enabled', 'Put my signature');
  await back.tap('#sheet [data-a=lemail]');
  await back.shows('#sheet', 'The saved letter has no signature');
});
