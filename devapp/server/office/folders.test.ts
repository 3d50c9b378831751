/*
 * Drives the folder actions through an office page and checks each save twice: by its answer and
 * by what the folder holds afterwards. The second check matters because a refusal must leave the
 * old file alone, while the answer `unknown` comes after the file was written. `opened` gives a
 * test its page, a `save` that sends the stamp from the page's config, and `startOf`, which reads
 * a file back.
 */
import { describe, expect, it } from 'vitest';
import type { OfficeConfig } from '../../../viewer/office/actions.ts';
import { SAMPLE_PROJECT as pid } from '../../sample/office/paths.ts';
import { openRoom } from '../../testing/room.ts';

const place = { pid, dir: 'Prices', name: 'Parts.csv' };
/**
 * The sample's first words. `startOf` cuts to this length, so the old content reads as exactly
 * this text and the shorter "new" comes back whole.
 */
const OLD = 'Part number';

/** The CSV sample is open, and the clock stands still: two saves in one second must still differ. */
async function opened(address: Record<string, string> = {}) {
  const room = await openRoom({ now: () => new Date(2026, 11, 20, 18, 27).getTime() });
  const app = room.open('office', { doc: 'csv', ...address });
  const config = (await app.config()) as OfficeConfig;
  app.slots.file = new TextEncoder().encode('new');
  // The stamp stays the one from opening, even after a save, so a second plain save is answered
  // with `changed`. `more` is spread last so that a test can override any field.
  const save = (more: object = {}) =>
    app.call('app_save', {
      ...place,
      plabel: '',
      stamp: JSON.stringify(config.stamp),
      keep_copy: 0,
      replace: 0,
      keepwork: 1,
      ...more,
    });
  /** How a file of the folder begins. */
  async function startOf(name = place.name) {
    const answer = await app.call('folder_read', { pid, path: `Prices/${name}`, work: 1 });
    // Undefined when the folder has no such file, which no expected text equals.
    return answer.ok ? new TextDecoder().decode(await app.read(answer.url)).slice(0, OLD.length) : undefined;
  }
  return { app, config, save, startOf };
}

describe('the save in one call', () => {
  // Columns: title, page address, changed fields of the call, expected part of the answer, and how
  // Parts.csv begins afterwards. The last is about Parts.csv even when another name is saved, so
  // the Mine.csv row expects the old text.
  it.each<[string, Record<string, string>, object, object, string]>([
    ['the same stamp', {}, {}, { saved: true, replaced: true, changed_over: false }, 'new'],
    [
      'changed meanwhile',
      { meanwhile: 'changed' },
      {},
      { code: 'changed', now: { modified: '2026-12-20 18:27:00' } },
      OLD,
    ],
    ['changed, and to be replaced', { meanwhile: 'changed' }, { replace: 1 }, { changed_over: true }, 'new'],
    ['gone meanwhile', { meanwhile: 'gone' }, {}, { saved: true, replaced: false }, 'new'],
    ['a taken name in other letters', {}, { stamp: '', name: 'PARTS.csv' }, { code: 'exists' }, OLD],
    ['a name that leaves the folder', {}, { name: '../Parts.csv' }, { code: 'bad_name' }, OLD],
    ['no right', { without: 'upload' }, {}, { code: 'no_upload' }, OLD],
    ['live', { refuse: 'live' }, { replace: 1 }, { code: 'live', by: 'Lina Farouk' }, OLD],
    ['live, under another name', { refuse: 'live' }, { stamp: '', name: 'Mine.csv' }, { saved: true }, OLD],
    ['busy', { refuse: 'busy' }, {}, { code: 'busy' }, OLD],
    ['no copy', { refuse: 'copy_failed' }, { keep_copy: 1 }, { code: 'copy_failed' }, OLD],
    ['no verdict', { refuse: 'unknown' }, {}, { code: 'unknown' }, 'new'],
  ])('%s', async (_, address, ask, answer, content) => {
    const { save, startOf } = await opened(address);
    expect(await save(ask)).toMatchObject(answer);
    expect(await startOf()).toBe(content);
  });

  it('lets one of two saves with the same stamp through, and never writes over a backup', async () => {
    const { save, startOf } = await opened();
    // Both may read the old file before either writes. `withOldFile` looks again after reading and
    // starts over if the file was exchanged, so the later save meets the new stamp.
    const both = await Promise.all([save({ keep_copy: 1 }), save({ keep_copy: 1 })]);
    const backup = 'Parts (before edit 2026-12-20 18-27).csv';
    expect(both).toMatchObject([{ backup }, { code: 'changed' }]);
    // The clock has not moved, so the backup's name is taken and `backUp` counts on from 2. Size 3
    // is the length of "new".
    expect(await save({ keep_copy: 1, replace: 1 })).toMatchObject({
      backup: backup.replace('.csv', ' (2).csv'),
      stamp: { size: 3, modified: '2026-12-20 18:27:01' },
    });
    // The second backup was made from "new"; under the first one's name it would have destroyed
    // the old text.
    expect(await startOf(backup)).toBe(OLD);
  });
});

it('uploads over a file only when told to, after its backup', async () => {
  const { app, startOf } = await opened();
  expect(await app.call('upload', { ...place, overwrite: 0, keep: 1 })).toMatchObject({ exists: true });
  expect(await startOf()).toBe(OLD);
  // The call fails with `network`, yet both files are expected to be written: a lost answer does
  // not undo an upload.
  expect(
    await app.call('upload', { ...place, overwrite: 1, keep: 1, bak: 'Old.csv' }, 'network'),
  ).toMatchObject({ code: 'network' });
  expect([await startOf(), await startOf('Old.csv')]).toEqual(['new', OLD]);
});

it('copies an attachment as it came, whatever was saved since', async () => {
  const { app, save, startOf } = await opened({ src: 'mail' });
  await save({ replace: 1 });
  expect(await app.call('mail_to_folder', { ...place, overwrite: 0 })).toMatchObject({ exists: true });
  // A free name, so `overwrite: 0` does not stop it. The bytes come from the opened attachment,
  // not from the saved file.
  await app.call('mail_to_folder', { ...place, name: 'Mailed.csv', overwrite: 0 });
  expect([await startOf(), await startOf('Mailed.csv')]).toEqual(['new', OLD]);
});
