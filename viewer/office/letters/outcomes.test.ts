// What the person is told of each answer of the stand-in's server.
import { beforeEach, expect, it, vi } from 'vitest';
import { openRoom } from '../../../devapp/testing/room.ts';
import type { OfficeConfig } from '../actions.ts';
import { toast } from '../base/page.ts';
import { C, freshState, S } from '../state.ts';
import { askChoices } from './choices.ts';
import { freshLetter } from './letter.ts';
import { fetchLetter } from './lookup.ts';
import { LETTER_COMMANDS } from './menu.ts';
import { ltrMustAsk } from './release.ts';

vi.mock('../base/page.ts', () => ({ $: () => ({}), toast: vi.fn() }));
vi.mock('../base/ask.ts', () => ({
  ask: async () => ({ to: ' 555123@example.com ', cc: '', subject: '', message: '', attach: 'pdf' }),
  confirmBox: async () => true,
}));
vi.mock('../word/edit/editor.ts', () => ({ tinyShow() {} }));
vi.mock('./directions.ts', async (original) => ({
  ...(await original<object>()),
  ltrResolveDirs: (html: string) => html,
}));

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  return () => vi.useRealTimers();
});

/** Opens a letter without its editor; `changed` overrules fields of every later answer. */
async function opened(address: Record<string, string>, changed: object = {}) {
  const room = await openRoom();
  const app = room.open('office', { src: 'letter', converter: 'off', ...address });
  let overruling = {};
  async function call(action: 'letters', ask: never, slots: typeof app.slots) {
    app.slots = slots;
    return { ...(await app.call(action, ask)), ...overruling };
  }
  const bridge = { call, log() {}, setDirty() {}, close: vi.fn() };
  vi.stubGlobal('window', { VaroBridge: bridge });
  Object.assign(C, await app.config());
  const L = freshLetter(await fetchLetter(C.letterId!, C.letterInit?.row ?? {}));
  Object.assign(S, freshState(), { ready: true, L });
  overruling = changed;
  /** What the latest save sent. */
  const sent = () => app.slots.payload && JSON.parse(new TextDecoder().decode(app.slots.payload));
  return { room, app, L, bridge, sent };
}

it.each<[keyof typeof LETTER_COMMANDS, Record<string, string>, object, string, string]>([
  ['lsave', { letter: 'old' }, {}, 'and the register. The server has no converter', 'warn'],
  ['lsave', { letter: 'old', broken: 'letter_save' }, {}, 'may have been saved', 'err'],
  ['lsave', { letter: 'old', refuse: 'letter_save' }, {}, 'locked', 'err'],
  ['lpreview', { letter: 'old' }, { error: '' }, 'could not be converted', 'err'],
  [
    'lemail',
    { letter: 'saved' },
    { ok: true, to: null },
    'e-mailed to \u2066555123@example.com\u2069.',
    'ok',
  ],
  ['lemail', { letter: 'saved', broken: 'send-email' }, {}, 'may have been sent', 'err'],
  ['lemail', { letter: 'saved', refuse: 'send-email' }, {}, 'locked', 'err'],
  ['lwa', { letter: 'saved' }, { ok: true }, 'was sent by WhatsApp', 'ok'],
  ['lwa', { letter: 'saved' }, { ok: true, uncertain: true }, 'may have been sent', 'err'],
  ['lwa', { letter: 'saved' }, { code: 'unknown' }, 'may have been sent', 'err'],
  ['lwa', { letter: 'saved', whatsapp: 'unsent' }, {}, 'could not be sent', 'err'],
  ['lrelease', { letter: 'reserved', release: 'void' }, {}, '(VOID)', 'ok'],
  ['lrelease', { letter: 'reserved' }, { freed: false, already_void: true }, 'already cancelled', 'ok'],
  ['lrelease', { letter: 'reserved', broken: 'cancel' }, {}, 'may have been released', 'err'],
])('%s with %j and %j says "%s"', async (command, address, changed, text, kind) => {
  await opened(address, changed);
  await LETTER_COMMANDS[command]();
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining(text), kind);
});

it.each(['lost', 'network', 'html', 'empty', 'status', 'silent'] as const)(
  'says what may have been done when the server acts and its answer goes wrong: %s',
  async (trouble) => {
    const { app, L } = await opened({ letter: 'old' });
    const told = async (command: keyof typeof LETTER_COMMANDS) => {
      app.trouble = trouble;
      const done = LETTER_COMMANDS[command]();
      await vi.advanceTimersByTimeAsync(300_000);
      await done;
      return vi.mocked(toast).mock.lastCall![0];
    };
    expect(await told('lsave')).toMatch('the letter may have been saved');
    expect(await told('lemail')).toMatch('the e-mail may have been sent');
    expect(await told('lwa')).toMatch('it may have been sent');
    L.saved = false;
    expect(await told('lrelease')).toMatch('the number may have been released');
    expect(ltrMustAsk()).toBe(false);
  },
);

it('a new letter whose list of templates never comes takes the usual one, and keeps it', async () => {
  const { L, sent } = await opened({ letter: 'reserved', broken: 'templates' });
  askChoices(L);
  await L.tplAsked;
  for (const isNew of [true, false]) {
    expect(L.isNew).toBe(isNew);
    await LETTER_COMMANDS.lsave();
    expect(sent()).toMatchObject({ template_id: 1 });
  }
});

it('a signature that cannot stay goes only after the person could read so', async () => {
  const { app, L, sent } = await opened({ letter: 'saved', role: 'engineer' });
  app.trouble = 'network';
  askChoices(L);
  await L.signChecked;
  app.trouble = '';
  await LETTER_COMMANDS.lsave();
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining('removes the signature'), 'err');
  expect(sent()).toBeUndefined();
  await LETTER_COMMANDS.lsave();
  expect(sent()).toMatchObject({ sign: 0 });
});

it('opens a number reserved elsewhere from its row; released, the next letter takes it', async () => {
  const { room, L, bridge } = await opened({ letter: 'reserved' });
  expect(L).toMatchObject({ isNew: true, contactName: 'Harbour Foods', projLabel: 'P-25096 — Cold Store 3' });
  await LETTER_COMMANDS.lrelease();
  expect(bridge.close).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1400);
  expect(bridge.close).toHaveBeenCalled();
  const next: OfficeConfig = await room.open('office', { src: 'letter' }).config();
  expect(next.letterInit?.letter?.ref.slice(-4)).toBe(L.letter.ref.slice(-4));
});

it('keeps the number of a letter whose save ended while the question stood', async () => {
  const { L } = await opened({ letter: 'reserved' });
  const asking = LETTER_COMMANDS.lrelease();
  L.saved = true;
  await asking;
  expect(L.cancelled).toBe(false);
});

it('tells why a letter cannot be opened', async () => {
  await expect(opened({ letter: '0' })).rejects.toThrow('Could not open this file.');
  await expect(opened({ letter: 'old', refuse: 'html' })).rejects.toThrow('locked');
});
