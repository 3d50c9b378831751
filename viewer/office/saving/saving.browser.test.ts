/*
 * Drives the office page through saving: replacing a folder file, putting an attachment into a
 * folder, and meeting a live document. `open` adds short helpers for tapping and reading;
 * `openEdited` builds on it, types into the document and plays the converter. `hold` keeps a
 * request's answer back until `release`, so a test decides what happens in between. After
 * `openEdited` the next conversion is already held, so a save that gets that far waits for `made`,
 * which then holds the one after it.
 */
import { expect, it } from 'vitest';
import { type OfficePageOptions, openOfficePage, untilSettled } from '../../../devapp/testing/office-page.ts';

const text = (bytes?: Uint8Array) => bytes && new TextDecoder().decode(bytes);

/** The screen, with what tests of saving do again and again. */
async function open(options: OfficePageOptions) {
  const screen = await openOfficePage({ size: 'small', ...options });
  const { page } = screen;
  const sheet = page.locator('#sheet');
  return {
    ...screen,
    sheet,
    // Polls, since the words may appear only after requests have been answered.
    sees: (where: string, words: string | RegExp) =>
      expect.poll(() => page.locator(where).textContent()).toMatch(words),
    tap: (command: string) => page.locator(`[data-a=${command}]`).last().tap(),
    answer: (button: 'yes' | 'no') => sheet.locator(`[data-${button}]`).tap(),
  };
}

/** A document in the editor. The test plays the converter: `made` hands over a file that holds the given text. */
async function openEdited(query: Record<string, string>) {
  const screen = await open({ query: { converter: 'fails', ...query } });
  const { page, hold, release } = screen;
  // The last part of the address is the file's content: `/made/first` answers with `first`.
  await page.route('**/made/*', (route) => route.fulfill({ body: route.request().url().split('/').at(-1) }));
  await hold('convert');
  await screen.tap('edit');
  await release('convert', { ok: true, html: '<p>Price</p>' });
  await untilSettled(page);
  const body = page.frameLocator('.oframe').frameLocator('iframe').locator('body');
  const type = (words: string) => body.pressSequentially(words);
  // Leaves the document changed from the start, so that there is something to save.
  await type('1');
  await hold('convert');
  const made = async (content: string) => {
    await release('convert', { ok: true, url: `/made/${content}` });
    await hold('convert');
  };
  return { ...screen, type, made, stored: async () => text(await screen.folder.read(screen.path)) };
}

it('overwrites nothing unasked, and counts what is typed during a save as not saved', async () => {
  const { page, folder, path, stored, type, made, answered, tap, answer, sees, errors } = await openEdited(
    {},
  );
  await folder.write(path, new TextEncoder().encode('theirs'));
  await tap('save');
  await sees('#sheet', 'Keep a copy of the file as it was');
  await page.locator('[data-a=menu]').press('Enter');
  await untilSettled(page);
  await tap('save');
  await answer('yes');
  await made('first');
  await sees('#sheet', 'This file was changed in the folder after you opened it');
  // True says that the page itself dealt with going back. The file is still `theirs` afterwards,
  // so this counts as Cancel.
  expect(await page.evaluate(() => window.__varoBack!())).toBe(true);
  await untilSettled(page);
  expect(await stored()).toBe('theirs');
  await sees('#head', 'Unsaved changes');

  await tap('save');
  await answer('yes');
  await answered('convert');
  // Typed while the conversion is under way: the count of edits no longer equals the one taken
  // with the bytes, so `second` is written and the document still counts as changed.
  await type('2');
  await made('second');
  await answer('yes');
  await sees('#toast', /Saved to the project folder\. Copy: .*before edit/);
  expect(await stored()).toBe('second');
  const copy = (await folder.list('Offers')).find(({ name }) => name.includes('before edit'))!;
  expect(text(await folder.read(`Offers/${copy.name}`))).toBe('theirs');
  await sees('#head', 'Unsaved changes');

  // No question is answered here: this screen has saved the file before and nobody has touched it
  // since, so the save goes straight to the conversion.
  await page.keyboard.press('Control+s');
  await made('third');
  await sees('#head', /Saved \d\d:\d\d/);
  expect([await stored(), errors]).toEqual(['third', []]);
});

it('compares the stamps itself where the app only uploads, and says nothing is saved when it is refused', async () => {
  const { folder, path, stored, type, made, tap, answer, sees, hold, release } = await openEdited({
    app_save: 'off',
  });
  await tap('save');
  await answer('yes');
  // Held only after the question was answered: the comparison before it has had its stamp, so this
  // catches the one asked for after the upload.
  await hold('stamp');
  await made('first');
  await release('stamp');
  await sees('#head', /Saved \d/);
  expect((await folder.list('Offers')).filter(({ name }) => name.includes('before edit'))).toHaveLength(1);

  // 14 bytes against the 5 of `first`, so the size alone gives the change away, even if both times
  // read the same.
  await folder.write(path, new TextEncoder().encode('theirs, longer'));
  await type('2');
  await tap('save');
  await sees('#sheet', 'This file was changed in the folder');
  await answer('no');
  expect(await stored()).toBe('theirs, longer');

  await tap('save');
  await answer('yes');
  await hold('upload');
  await made('second');
  // A lost connection leaves open whether the file was written, so the screen must neither claim a
  // save nor clear the changes.
  await release('upload', { ok: false, code: 'network' });
  await sees('#toast', 'Check what was done');
  await sees('#head', 'Unsaved changes');
});

it('saves an attachment into a folder that is walked to, and a copy of it under a new name', async () => {
  const { page, sheet, folder, path, calls, tap, answer, sees, hold, answered, release, errors } = await open(
    { query: { src: 'mail' } },
  );
  const name = sheet.locator('[data-f=name]');
  await tap('menu');
  await tap('tofolder');
  await sheet.getByText('Change project').tap();
  await answer('yes');
  await sees('#sheet [data-er]', 'Please choose a project.');
  await sheet.locator('[data-q]').fill('26118');
  await sheet.locator('.entry.folder').tap();

  await hold('folder_list');
  await sheet.getByText('Prices').tap();
  await answered('folder_list');
  await sheet.locator('.crumbs > button').first().tap();
  await sheet.getByText('Offers').tap();
  // The answer for Prices arrives after Offers was tapped. It must not fill the list, or the file
  // looked for next would not be there.
  await release('folder_list');
  await sheet.locator('.entry.file', { hasText: 'Offer P-26118' }).tap();
  await answer('yes');
  await sees('#sheet', 'already exists in this folder');
  await answer('yes');
  await sees('#head', /Saved \d.*Offers/s);
  // One call that met the existing file, and one after the person agreed to replace it.
  expect((await calls('mail_to_folder')).length).toBe(2);

  await tap('menu');
  await tap('saveas');
  // Differs from the present name in case only, which `saveAsName` ignores.
  await name.fill('OFFER p-26118');
  await answer('yes');
  await sees('#sheet [data-er]', 'That is the name it has now');
  // The dot in `1.2` must not pass for an extension: `.docx` still has to be added.
  await name.fill('Offer rev 1.2');
  await answer('yes');
  await sees('#head .name', 'Offer rev 1.2.docx');
  expect(await folder.read('Offers/Offer rev 1.2.docx')).toEqual(await folder.read(path));
  expect([await page.title(), errors]).toEqual(['Offer rev 1.2.docx', []]);
});

it('offers a copy or the live document when colleagues edit the file live', async () => {
  const { made, tap, answer, sees, calls } = await openEdited({ refuse: 'live' });
  const refusedSave = async () => {
    await tap('save');
    await answer('yes');
    await made('mine');
    await sees('#sheet', 'is being edited live by');
  };
  await refusedSave();
  await answer('yes');
  await expect.poll(() => calls('open_live')).toHaveLength(1);
  // Opening the live document saved nothing, so Save begins again with its first question.
  await refusedSave();
  await answer('no');
  await sees('#sheet', 'Save as a new name…');
});
