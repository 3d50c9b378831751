import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  giveStore,
  holdAnswer,
  type InstallScreen,
  killScreen,
  openInstall,
  pass,
  recordCalls,
  type TestRoom,
} from '../../../devapp/testing/install-screen.ts';
import { openRoom } from '../../../devapp/testing/room.ts';
import type { InstallRow } from '../record.ts';

let room: TestRoom;
let screen: InstallScreen;
let row: InstallRow;

beforeEach(async () => {
  vi.useFakeTimers();
  giveStore();
  room = await openRoom();
  screen = await openInstall(room, { loc: 'MCC-1' });
  screen.goK(screen.F.rows.find((one) => !one.d && !one.notes && one.pp?.length)!.k);
  row = screen.cur()!;
  await pass(250);
});
afterEach(() => void vi.useRealTimers());

const textsOf = (k: string) => screen.F.det.get(k)?.notes?.map(({ text }) => text);

it('sends one note for two taps, and gives it to its item when the user has gone on', async () => {
  const calls = recordCalls(screen);
  screen.editDraft(row.k, { text: ` ${'a'.repeat(2500)}`, issue: true });
  const release = holdAnswer(screen, 'note');
  void screen.noteAdd(row);
  void screen.noteAdd(row);
  screen.go(1, false);
  const next = screen.cur()!.k;
  expect(screen.draftOf(next).text).toBe('');
  screen.editDraft(next, { text: 'For the next one' });
  await release();

  const cguid = expect.stringMatching(/^wsn-\w+-\w{12}$/);
  const text = 'a'.repeat(2000);
  const place = { aid: screen.F.aid, pp: row.pp![0], px: -1, py: -1 };
  expect(calls).toEqual([['note', { k: row.k, text, issue: 1, ...place, cguid }]]);
  expect(screen.F.byK.get(row.k)).toMatchObject({ notes: 1, issue: 1 });
  expect([screen.draftOf(row.k).text, screen.draftOf(next).text]).toEqual(['', 'For the next one']);
});

it('keeps the text when the answer is lost, and the second try stores no second note', async () => {
  screen.editDraft(row.k, { text: 'Bent' });
  screen.phone.trouble = 'lost';
  await screen.noteAdd(row);
  expect(screen.draftOf(row.k).text).toBe('Bent');
  screen.phone.trouble = '';
  await screen.noteAdd(row);
  await screen.loadDet(row.k);
  expect(textsOf(row.k)).toEqual(['Bent']);
});

it('knows a note whose answer was lost, also when its text was changed before that could be found out', async () => {
  const { line } = screen;
  const lose = (...lost: string[]) => {
    screen.line = (action, ask, send) =>
      line(action, ask, () => send(lost.includes(action) ? 'lost' : undefined));
  };
  lose('note');
  screen.editDraft(row.k, { text: 'Bent' });
  await screen.noteAdd(row);
  expect([textsOf(row.k), screen.draftOf(row.k).text]).toEqual([['Bent'], '']);

  lose('note', 'item');
  screen.editDraft(row.k, { text: 'Loose' });
  await screen.noteAdd(row);
  screen.editDraft(row.k, { text: 'Loose, and too long' });
  await screen.noteAdd(row);
  expect(screen.toasts.at(-1)).toMatch(/^No answer came from the server/);
  lose();
  await screen.noteAdd(row);
  expect(screen.toasts.at(-1)).toBe('The note was saved before you changed it.');
  expect([textsOf(row.k), screen.draftOf(row.k).text]).toEqual([['Loose', 'Bent'], 'Loose, and too long']);
  await screen.noteAdd(row);
  expect(textsOf(row.k)).toHaveLength(3);
});

it('stays on the device for the one who typed it; the app asks only about what was typed on this visit', async () => {
  const reopen = async (who = 'Omar') => {
    killScreen(screen);
    screen = await openInstall(room, { loc: 'MCC-1', who });
    return [screen.draftOf(row.k).text, screen.dirty];
  };
  await reopen();
  screen.editDraft(row.k, { text: 'Bent' });
  expect(screen.dirty).toBe(true);
  expect([await reopen('Karim'), await reopen()]).toEqual([
    ['', false],
    ['Bent', false],
  ]);

  // The server gets it, but the page ends before the answer.
  holdAnswer(screen, 'note');
  void screen.noteAdd(row);
  await pass();
  await reopen();
  await screen.noteAdd(row);
  expect([screen.draftOf(row.k).text, screen.dirty, textsOf(row.k)]).toEqual(['', false, ['Bent']]);
  expect(await reopen()).toEqual(['', false]);
});

it('that was sent when the page ended and changed since does not become a second one', async () => {
  screen.editDraft(row.k, { text: 'Bent' });
  holdAnswer(screen, 'note');
  void screen.noteAdd(row);
  await pass();
  killScreen(screen);
  screen = await openInstall(room, { loc: 'MCC-1' });
  screen.editDraft(row.k, { text: 'Bent, and loose' });
  await screen.noteAdd(row);
  expect([screen.toasts.at(-1), textsOf(row.k)]).toEqual([
    'The note was saved before you changed it.',
    ['Bent'],
  ]);
});

it('that was sent when the page ended and then taken out of the form does not hold up a later one', async () => {
  const reopen = async () => {
    killScreen(screen);
    screen = await openInstall(room, { loc: 'MCC-1' });
  };
  screen.editDraft(row.k, { text: 'Bent' });
  holdAnswer(screen, 'note');
  void screen.noteAdd(row);
  await pass();
  await reopen();
  screen.editDraft(row.k, { text: '' });
  await reopen();
  screen.editDraft(row.k, { text: 'Loose' });
  await screen.noteAdd(row);
  await pass();
  expect(textsOf(row.k)).toEqual(['Loose', 'Bent']);
});

it('is not undone by details that were asked before; deleting takes the problem mark away', async () => {
  const release = holdAnswer(screen, 'item');
  void screen.loadDet(row.k);
  await pass();
  screen.editDraft(row.k, { text: 'Bent', issue: true });
  await screen.noteAdd(row);
  await release();
  expect([textsOf(row.k), screen.cur()!.issue]).toEqual([['Bent'], 1]);

  await screen.noteDel(String(screen.F.det.get(row.k)!.notes![0].id));
  expect([textsOf(row.k), screen.cur()!.notes, screen.cur()!.issue]).toEqual([[], 0, 0]);
});

it("places a note at its item's first hit, but not at that of the item shown before", () => {
  const pg = { url: '', w: 1, h: 1, hits: [[100, 200, 31, 10]] };
  Object.assign(screen.F, { pg, ppCur: row.pp![0], drawnKey: `${row.k}|${row.pp![0]}` });
  expect(screen.wsnPos(row)).toMatchObject({ px: 116, py: 205 });
  screen.F.drawnKey = `other|${row.pp![0]}`;
  expect(screen.wsnPos(row)).toMatchObject({ px: -1, py: -1 });
});
