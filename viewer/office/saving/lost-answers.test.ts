// Saves into a project folder whose answer, or whose question before them, is lost.
import { beforeEach, expect, it, vi } from 'vitest';
import { SAMPLE_PATHS, SAMPLE_PROJECT } from '../../../devapp/sample/office/paths.ts';
import type { Trouble } from '../../../devapp/server/troubles.ts';
import { openRoom } from '../../../devapp/testing/room.ts';
import { toast } from '../base/page.ts';
import { C, type DocSource, freshState, S } from '../state.ts';
import { askExisting, askReplace } from './questions.ts';
import { saveDocument, saveToFolder } from './saves.ts';

vi.mock('../base/page.ts', () => ({ $: () => ({}), toast: vi.fn() }));
// `askReplace` gets its answer anew before each test. The other two questions are answered with
// yes throughout.
vi.mock('./questions.ts', () => ({
  askReplace: vi.fn(),
  askExisting: vi.fn(async () => true),
  mayLose: async () => true,
}));
// Whoever asks for a place gets Prices/Copy.docx, so two saves in one test aim at the same file.
vi.mock('./picker.ts', () => ({
  picker: async () => ({ pid: 118, plabel: '', dir: 'Prices', name: 'Copy', fmt: 'docx' }),
}));

const LOST = ['lost', 'network', 'html', 'empty', 'status'] as const;
const ROADS = ['on', 'off'] as const;

/**
 * The first group is greedy, so the path is split at its last slash: "a/b/c.docx" gives "a/b" and
 * "c.docx".
 */
const [, dir, name] = /(.*)\/(.*)/.exec(SAMPLE_PATHS.offer)!;

beforeEach(() => {
  vi.stubGlobal('document', {});
  // The person says yes and leaves the box for the copy as it was offered. Whether a copy is kept
  // thus depends on what the save proposed.
  vi.mocked(askReplace)
    .mockReset()
    .mockImplementation(async ({ backup }) => ({ keep: !!backup?.ticked }));
  // Forgets the recorded calls only. The answer given in the mock above stays.
  vi.mocked(askExisting).mockClear();
});

/** A document that was saved once already. `appSave` "off" is the app's older upload. */
async function openSaved(appSave: string, src = 'folder') {
  // The clock moves on a minute whenever it is read, so two saves never get the same time, however
  // fast the test runs.
  let clock = Date.UTC(2026, 11, 20);
  const room = await openRoom({ now: () => (clock += 60_000) });
  const app = room.open('office', { app_save: appSave, src });
  const computer = room.open('office', { who: 'Computer' });
  let troubled: string[] = [];
  let trouble: Trouble;
  // Takes the place of the app's bridge and passes the calls on to the room. Only actions listed
  // in `troubled` meet the trouble, the others are answered as usual.
  async function call(action: 'stamp', ask: never, slots: typeof app.slots) {
    app.slots = slots;
    return app.call(action, ask, troubled.includes(action) ? trouble : '');
  }
  vi.stubGlobal('window', { VaroBridge: { call, log() {}, setDirty() {} } });
  Object.assign(C, await app.config());
  Object.assign(S, freshState(), {
    ...{ ready: true, kind: 'word', ext: 'docx', name, stamp: C.stamp },
    src: { kind: 'folder', pid: SAMPLE_PROJECT, plabel: '', dir, name, rel: SAMPLE_PATHS.offer },
  });

  /** Saves this text as the document, while the answers of some actions go wrong. */
  async function save(text: string, actions: string[] = [], how: Trouble = 'network', run = saveDocument) {
    // Earlier questions and messages are dropped, so `asked()` and the returned message speak of
    // this save alone.
    vi.mocked(askReplace).mockClear();
    vi.mocked(toast).mockClear();
    Object.assign(S, { orig: new TextEncoder().encode(text), dirty: true });
    [troubled, trouble] = [actions, how];
    // `run` is `saveDocument` unless a test passes another way of saving. The trouble lasts
    // through the wait below, so it also meets what is asked after the save.
    await run();
    // What is asked after the save.
    await new Promise((go) => setTimeout(go));
    troubled = [];
    return vi.mocked(toast).mock.lastCall!;
  }
  // Each test starts from a document that this window has saved before, so later questions are not
  // those of a first save.
  await save('first');
  // Reads through the second window, which shows what the server stores and not what this screen
  // believes.
  const read = async (path: string) => {
    const file = await computer.call('folder_read', { pid: SAMPLE_PROJECT, path, work: 1 });
    return new TextDecoder().decode(await computer.read(file.url));
  };
  const list = async (path: string) =>
    (await computer.call('folder_list', { pid: SAMPLE_PROJECT, path })).entries!;
  return {
    save,
    list,
    stored: () => read(SAMPLE_PATHS.offer),
    /** Without a text, the colleague removes the file. */
    async colleagueSaves(text?: string) {
      computer.slots = text ? { file: new TextEncoder().encode(text) } : {};
      await computer.call('folder_put', { pid: SAMPLE_PROJECT, path: SAMPLE_PATHS.offer });
    },
    async copies() {
      const entries = await list(dir);
      const kept = entries.filter((entry) => entry.name.includes('before edit'));
      return Promise.all(kept.map((entry) => read(`${dir}/${entry.name}`)));
    },
    // The questions of the latest save, since `save` clears the older ones.
    asked: () => vi.mocked(askReplace).mock.calls.map(([question]) => question),
  };
}

/**
 * Both ways of saving with each of the five troubles, ten cases in all.
 */
const roadsAndTroubles = ROADS.flatMap((road) => LOST.map((trouble) => [road, trouble] as const));

it.each(roadsAndTroubles)(
  'a save whose answer is lost is not taken for somebody else’s: app_save %s, %s',
  async (appSave, trouble) => {
    const { save, stored, copies, asked } = await openSaved(appSave);
    // Both actions are named, so whichever way `appSave` leads to loses its answer.
    expect(await save('second', ['app_save', 'upload'], trouble)).toEqual([
      'No answer came from the server. Check what was done before you try again.',
      'err',
    ]);
    // The text has arrived, yet the document stays dirty, because nobody confirmed it to this
    // window.
    expect([await stored(), S.dirty]).toEqual(['second', true]);
    expect(await save('third')).toEqual([expect.stringMatching(/^Saved \d/), 'ok']);
    // The third save finds "second" in the folder, which this window never saw confirmed, and
    // still must not ask. After three saves there is one copy from before the edit.
    expect([await stored(), asked(), (await copies()).length]).toEqual(['third', [], 1]);
  },
);

it.each(ROADS)('nor when the line stays away until the next save: app_save %s', async (appSave) => {
  const { save, stored, copies, asked } = await openSaved(appSave);
  // With `stamp` lost as well, the window cannot find out after the save what became of the file.
  await save('second', ['app_save', 'upload', 'stamp']);
  await save('third');
  // A question is allowed here, but none that tells of a change by somebody else.
  expect(asked().filter(({ changedAt }) => changedAt !== undefined)).toEqual([]);
  // "second" must be among the copies. Others may lie beside it, hence `arrayContaining`.
  expect([await stored(), await copies()]).toEqual(['third', expect.arrayContaining(['second'])]);
});

it.each(ROADS)('what a colleague saved meanwhile is kept: app_save %s', async (appSave) => {
  const { save, stored, copies, asked, colleagueSaves } = await openSaved(appSave);
  await colleagueSaves('theirs');
  await save('second');
  // `changedAt` is set, so the question tells when the file was changed, and the copy is ticked
  // beforehand. That tick is what keeps "theirs" below.
  expect(asked()).toMatchObject([{ changedAt: expect.any(String), backup: { ticked: true } }]);
  expect([await stored(), await copies()]).toEqual(['second', expect.arrayContaining(['theirs'])]);
});

it.each(['offline', ...LOST] as const)(
  'where nobody tells whether the file was changed, the older upload asks and keeps a copy: %s',
  async (trouble) => {
    const { save, stored, copies, asked, colleagueSaves } = await openSaved('off');
    await colleagueSaves('theirs');
    await save('second', ['stamp'], trouble);
    // Without an answer about the file, the question must not claim a change: `changedAt` stays
    // undefined. The copy is offered ticked nevertheless.
    expect(asked()).toMatchObject([{ changedAt: undefined, backup: { ticked: true } }]);
    expect([await stored(), await copies()]).toEqual(['second', expect.arrayContaining(['theirs'])]);
  },
);

it('with no stamp to compare, the save in one call asks once, and keeps a copy', async () => {
  const { save, stored, copies, asked, colleagueSaves } = await openSaved('on');
  await colleagueSaves('theirs');
  // Taken away after the first save, so this window has nothing to tell the colleague's file from
  // its own.
  S.stamp = null;
  await save('second');
  // One entry means one question, and `askExisting` must not add a second.
  expect(asked()).toMatchObject([{ name, backup: { ticked: true } }]);
  expect(askExisting).not.toHaveBeenCalled();
  expect([await stored(), await copies()]).toEqual(['second', expect.arrayContaining(['theirs'])]);
});

it.each([
  ['that is gone', undefined, true],
  ['into a folder where this person may not look', 'theirs', false],
])('the older upload writes a file %s without a question', async (_file, theirs, canBrowse) => {
  const { save, stored, asked, colleagueSaves } = await openSaved('off');
  // In the first row `theirs` is undefined, which removes the file.
  await colleagueSaves(theirs);
  // Set only now, so that the first save in `openSaved` ran with the usual rights.
  C.canBrowse = canBrowse;
  await save('second');
  expect([await stored(), asked()]).toEqual(['second', []]);
});

it.each([
  ['on', 'phone', 'app_save'],
  ['off', 'phone', 'upload'],
  ['on', 'mail', 'mail_to_folder'],
] as const)(
  'a file that may lie in its new place already is replaced after a question: app_save %s, from %s',
  async (appSave, src, action) => {
    const { save, list } = await openSaved(appSave, src);
    const kind = src === 'mail' ? src : 'local';
    // The document now comes from outside any project folder, so saving it means choosing a place.
    // `openSaved` had set a folder as its source.
    S.src = { kind, pid: 0, plabel: '' } as DocSource;
    function toFolder() {
      // The server copies only an attachment that was not changed.
      S.dirty = src !== 'mail';
      return saveToFolder();
    }
    // Lists every name that begins with "Copy", so a second file under a varied name would show up
    // as well.
    const there = async () =>
      (await list('Prices')).filter((entry) => entry.name.startsWith('Copy')).map((entry) => entry.name);
    // The file is in the folder although its answer was empty. The document keeps its old source,
    // since the new place was not confirmed.
    expect((await save('second', [action], 'empty', toFolder))[0]).toMatch('Check what was done');
    expect([await there(), S.src.kind]).toEqual([['Copy.docx'], kind]);
    // No action is listed, so "empty" has no effect and this save is answered.
    await save('third', [], 'empty', toFolder);
    // `save` does not clear this mock, so the one question counts for both saves: none at the
    // first, one when Copy.docx was found.
    expect(askExisting).toHaveBeenCalledOnce();
    // Still a single file, and now the document belongs to it.
    expect([await there(), S.src]).toMatchObject([['Copy.docx'], { kind: 'folder', name: 'Copy.docx' }]);
  },
);
