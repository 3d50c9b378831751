// What the person is told of each answer of the stand-in's server.
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { Trouble } from '../../../devapp/server/troubles.ts';
import { openRoom } from '../../../devapp/testing/room.ts';
import type { OfficeConfig } from '../actions.ts';
import { confirmBox, type Question, type Values } from '../base/ask.ts';
import { toast } from '../base/page.ts';
import { C, freshState, type LiveDoc, S } from '../state.ts';
import { askChoices } from './choices.ts';
import { freshLetter } from './letter.ts';
import { fetchLetter } from './lookup.ts';
import { LETTER_COMMANDS } from './menu.ts';
import { ltrMustAsk } from './release.ts';

// Vitest moves these mocks above the imports, so the modules under test get them too. The toast
// records its calls, which is how the tests read what the person was told.
vi.mock('../base/page.ts', () => ({ $: () => ({}), toast: vi.fn() }));
/** What happens while the person fills in a question. */
const meanwhile = vi.hoisted(() => ({ work: () => {} }));
// Answers the question at once. The work of meanwhile runs before check, so check already sees
// what changed while the question stood. A complaint from check turns the answer into false, as if
// the question had been dismissed; without a check the values go through.
vi.mock('../base/ask.ts', () => ({
  async ask({ check }: Question<Values>) {
    // The spaces around the address are there on purpose: the e-mail case below expects it without
    // them in the message.
    const values = { to: ' 555123@example.com ', cc: '', subject: '', message: '', attach: 'pdf' };
    meanwhile.work();
    return !check?.(values) && values;
  },
  confirmBox: vi.fn(async () => true),
}));
// No editor is built in these tests, so there is nothing to show or hide.
vi.mock('../word/edit/editor.ts', () => ({ tinyShow() {} }));
// Only this one function is replaced, and it hands the text back unchanged; everything else in the
// module stays real.
vi.mock('./directions.ts', async (original) => ({
  ...(await original<object>()),
  ltrResolveDirs: (html: string) => html,
}));

// Only setTimeout is faked, so promises go on by themselves while delays wait for the test to
// advance them. Vitest runs the returned function after each test.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  return () => vi.useRealTimers();
});

/** Opens a letter without its editor; `changed` overrules fields of every later answer. */
async function opened(address: Record<string, string>, changed: object = {}) {
  const room = await openRoom();
  const app = room.open('office', { src: 'letter', converter: 'off', ...address });
  let overruling = {};
  let payload: Uint8Array | undefined;
  // Stands in for the app's bridge. A call without a payload leaves the remembered one alone, so a
  // later read does not wipe out what the save sent. The overruling fields are spread last and win
  // over the server's.
  async function call(action: 'letters', ask: never, slots: typeof app.slots) {
    app.slots = slots;
    payload = slots?.payload ?? payload;
    return { ...(await app.call(action, ask)), ...overruling };
  }
  const bridge = { call, log() {}, setDirty() {}, close: vi.fn() };
  vi.stubGlobal('window', { VaroBridge: bridge });
  // The configuration has to be in C before the next line, which takes the letter's id and row
  // from it.
  Object.assign(C, await app.config());
  const L = freshLetter(await fetchLetter(C.letterId!, C.letterInit?.row ?? {}));
  // A fresh state drops what the previous test left in S. It is marked ready by hand, since no
  // editor does so here and the commands are refused until then.
  Object.assign(S, freshState(), { ready: true, L });
  // Set only now, so that the answers which opened the letter were the server's own.
  overruling = changed;
  /** What the latest save sent. */
  const sent = () => payload && JSON.parse(new TextDecoder().decode(payload));
  return { room, app, L, bridge, sent };
}

// Each case gives the command, the address that sets up the room, the fields overruled in the
// answers, a part of the expected message and its kind. For example, 'lwa' with ok: true reports a
// sent message, while uncertain: true beside the same ok turns it into a doubt, shown as an error.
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
      // The trouble starts after the letter has been opened, or opening it would fail already.
      app.trouble = trouble;
      const done = LETTER_COMMANDS[command]();
      // The command is started but not awaited, then five minutes of faked time go by, so that its
      // waiting can run out. Awaiting it first would hang on a timer that nobody advances.
      await vi.advanceTimersByTimeAsync(300_000);
      await done;
      return vi.mocked(toast).mock.lastCall![0];
    };
    expect(await told('lsave')).toMatch('the letter may have been saved');
    expect(await told('lemail')).toMatch('the e-mail may have been sent');
    expect(await told('lwa')).toMatch('it may have been sent');
    // The number of a saved letter cannot be released, so the letter is made to look unsaved for
    // the last command.
    L.saved = false;
    expect(await told('lrelease')).toMatch('the number may have been released');
    // The letter is neither saved nor cancelled now; the doubt that the failed release left in
    // L.doubt is what keeps the question away.
    expect(ltrMustAsk()).toBe(false);
  },
);

it('a new letter whose list of templates never comes takes the usual one, and keeps it', async () => {
  const { L, sent } = await opened({ letter: 'reserved', broken: 'templates' });
  askChoices(L);
  await L.tplAsked;
  // The first save puts the usual template's id into L.tplId and ends isNew. The second no longer
  // fills it in, so it sends 1 only because the id was kept.
  for (const isNew of [true, false]) {
    expect(L.isNew).toBe(isNew);
    await LETTER_COMMANDS.lsave();
    expect(sent()).toMatchObject({ template_id: 1 });
  }
});

it('a signature that cannot stay goes only after the person could read so', async () => {
  const { app, L, sent } = await opened({ letter: 'saved', role: 'engineer' });
  // Only the check of the signature fails. The trouble is over before the first save, so that save
  // stops because of the signature and not the network.
  app.trouble = 'network';
  askChoices(L);
  await L.signChecked;
  app.trouble = '';
  await LETTER_COMMANDS.lsave();
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining('removes the signature'), 'err');
  // The signature is settled before the payload is built, so the stopped save has sent nothing.
  expect(sent()).toBeUndefined();
  await LETTER_COMMANDS.lsave();
  expect(sent()).toMatchObject({ sign: 0 });
});

it('opens a number reserved elsewhere from its row; released, the next letter takes it', async () => {
  const { room, L, bridge } = await opened({ letter: 'reserved' });
  expect(L).toMatchObject({ isNew: true, contactName: 'Harbour Foods', projLabel: 'P-25096 — Cold Store 3' });
  await LETTER_COMMANDS.lrelease();
  expect(bridge.close).not.toHaveBeenCalled();
  // The screen closes 1400 ms after the release, so that the outcome can be read; until the faked
  // time moves, it stays open.
  vi.advanceTimersByTime(1400);
  expect(bridge.close).toHaveBeenCalled();
  // Opened in the same room, whose server remembers the released number. The last four characters
  // of both refs must agree.
  const next: OfficeConfig = await room.open('office', { src: 'letter' }).config();
  expect(next.letterInit?.letter?.ref.slice(-4)).toBe(L.letter.ref.slice(-4));
});

it.each(['lemail', 'lwa'] as const)(
  '%s does not send what lacks the words that a colleague has written since the tap',
  async (command) => {
    await opened({ letter: 'saved' });
    // Revision 6 is also the saved one, so the command may start. The colleague's change makes it
    // 7 while the question stands, and the file no longer holds everything.
    const session = { role: 'edit', rev: 6 } as LiveDoc['S'];
    S.co = { S: session, savedRev: 6 } as LiveDoc;
    meanwhile.work = () => Object.assign(session, { rev: 7 });
    // The work is shared by all tests here, so it is set back even when this one fails.
    onTestFinished(() => void (meanwhile.work = () => {}));
    vi.mocked(toast).mockClear();
    await LETTER_COMMANDS[command]();
    expect(toast).not.toHaveBeenCalled();
  },
);

it('asks before a save that wipes out what somebody else has saved since, and only then', async () => {
  const { room, app, L, sent } = await opened({ letter: 'saved' });
  const colleague = room.open('office', { src: 'letter', letter: 'saved', converter: 'off' });
  const lost = 'Replacing it loses those changes.';
  // Saves once and expects exactly that many questions about lost changes; 0 means none at all.
  async function save(expected: number, trouble: Trouble | '' = '') {
    vi.mocked(confirmBox).mockClear();
    app.trouble = trouble;
    const done = LETTER_COMMANDS.lsave();
    await vi.advanceTimersByTimeAsync(trouble ? 300_000 : 0);
    await done;
    app.trouble = '';
    const asked = vi.mocked(confirmBox).mock.calls.map(([, text]) => text);
    expect(asked).toEqual(Array(expected).fill(expect.stringContaining(lost)));
  }
  // After a save, what the server holds is read in the background. The next step waits for it, or
  // the comparison would have nothing to go by.
  const known = () => vi.waitFor(() => expect(L.stored).not.toBeNull());
  // Builds on the last payload of this screen, so it needs a save before it.
  async function colleagueSaves(body_html: string) {
    colleague.slots = { payload: new TextEncoder().encode(JSON.stringify({ ...sent(), body_html })) };
    expect(await colleague.call('letter_save', { name: '' })).toMatchObject({ ok: true });
  }
  await save(0);
  await known();
  await save(0);
  await known();
  await colleagueSaves('<p>Theirs</p>');
  // The refusal holds for one question only. It outlives the mockClear in save, which forgets
  // calls but not prepared answers.
  vi.mocked(confirmBox).mockResolvedValueOnce(false);
  L.f.subject = 'Mine';
  await save(1);
  // The refused save never reached the server, so the latest payload is still the one before it.
  expect(sent().subject).not.toBe('Mine');
  await save(1);
  expect(sent().subject).toBe('Mine');
  await known();
  // The server acts, but nobody knows: the letter there may be this screen's own.
  L.f.subject = 'Mine, too';
  await save(0, 'lost');
  await save(0);
});

it('asks before it replaces a letter that had no file when it was opened', async () => {
  const { room, L } = await opened({ letter: 'reserved' });
  const colleague = room.open('office', { src: 'letter', letter: 'reserved', converter: 'off' });
  const { letter_id } = L.letter;
  const theirs = {
    letter_id,
    mode: 'letter',
    lang: 'en',
    contact_id: 1096,
    subject: 'Theirs',
    body_html: '',
  };
  colleague.slots = { payload: new TextEncoder().encode(JSON.stringify(theirs)) };
  expect(await colleague.call('letter_save', { name: '' })).toMatchObject({ ok: true });
  vi.mocked(confirmBox).mockClear();
  await LETTER_COMMANDS.lsave();
  // The whole list of calls is compared, so a second question would fail the test as well.
  expect(vi.mocked(confirmBox).mock.calls).toEqual([
    [expect.anything(), expect.stringContaining('loses those changes'), 'Replace', true],
  ]);
});

it('keeps the number of a letter whose save ended while the question stood', async () => {
  const { L } = await opened({ letter: 'reserved' });
  // Not awaited, so that the letter becomes saved while the answer is pending. The release checks
  // the gate again after the answer and stops there.
  const asking = LETTER_COMMANDS.lrelease();
  L.saved = true;
  await asking;
  expect(L.cancelled).toBe(false);
});

it('tells why a letter cannot be opened', async () => {
  // The error comes out of opened itself, while it fetches the letter. In the second case the
  // server's own reason has to reach the person.
  await expect(opened({ letter: '0' })).rejects.toThrow('Could not open this file.');
  await expect(opened({ letter: 'old', refuse: 'html' })).rejects.toThrow('locked');
});
