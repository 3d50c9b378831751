// Why nothing is written when a live document cannot be saved now.
import { expect, it, vi } from 'vitest';
import { toast } from '../base/page.ts';
import { C, freshState, type LiveDoc, S } from '../state.ts';
import { askReplace } from './questions.ts';
import { saveDocument } from './saves.ts';

// No real page is needed: `$` gives an empty object, and the messages are recorded for the checks.
vi.mock('../base/page.ts', () => ({ $: () => ({}), toast: vi.fn() }));
// The question is answered with null, so a save that gets as far as asking goes no further.
vi.mock('./questions.ts', () => ({ askReplace: vi.fn(async () => null) }));

// Each row names only what differs from a document that could be saved: first in the live
// document, then in the app's settings.
it.each([
  ['your changes are on their way', {}, {}, 'Your last changes are still being sent', 'err'],
  ['you only follow it', { S: { role: 'view' } }, {}, 'You can follow this document', 'warn'],
  ['the sharing has ended', { ended: true }, {}, 'You can follow this document', 'warn'],
  ['the app has no save for it', {}, { appSave: false }, 'You cannot save into project folders', 'warn'],
])('saves nothing when %s', async (_why, live, config, text, kind) => {
  const call = vi.fn();
  vi.stubGlobal('window', { VaroBridge: { call, log() {} } });
  // Sending never succeeds here, which is the whole reason in the first row.
  const flush = () => Promise.reject(new Error('timeout'));
  Object.assign(C, { canEdit: true, canFolder: true, appSave: true }, config);
  // `live` replaces the session as a whole. In the "view" row it has no `flush`, so the role has
  // to be checked before anything is sent.
  Object.assign(S, freshState(), {
    ...{ ready: true, kind: 'word', ext: 'docx', src: { kind: 'folder', pid: 1, dir: '', name: 'A.docx' } },
    co: { S: { role: 'edit', flush }, ...live } as Partial<LiveDoc>,
  });
  await saveDocument();
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining(text), kind);
  // Not even a reading call may reach the app.
  expect(call).not.toHaveBeenCalled();
});

it.each([
  ['xlsx', 'data validation'],
  ['csv', 'commas'],
])('asks at every save of a live workbook whose %s file cannot be read', async (ext, loss) => {
  // Whatever the app is asked fails as if the network were away, so the old file cannot be read.
  const call = vi.fn(async () => ({ ok: false, code: 'network' }));
  vi.stubGlobal('window', { VaroBridge: { call, log() {} } });
  Object.assign(C, { canEdit: true, canFolder: true, appSave: true });
  const src = { kind: 'folder', pid: 1, dir: '', name: `A.${ext}`, rel: `A.${ext}` };
  const session = { role: 'edit', flush: async () => 1 };
  // `okKey` already holds this very file, as after an earlier yes, and the question must come all
  // the same.
  Object.assign(S, freshState(), {
    ...{ ready: true, kind: 'sheet', ext, src, okKey: `1||A.${ext}` },
    co: { S: session, A: { kind: 'sheet' } } as Partial<LiveDoc>,
  });
  await saveDocument();
  expect(vi.mocked(askReplace).mock.lastCall).toMatchObject([
    { name: src.name, loss: expect.stringContaining(loss), backup: { ticked: true } },
  ]);
  // One attempt to read, and nothing after it: the null from `askReplace` ends the save before a
  // write.
  expect(call.mock.calls).toEqual([['folder_read', expect.anything(), {}, expect.anything()]]);
});
