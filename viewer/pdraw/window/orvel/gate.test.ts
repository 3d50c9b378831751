/*
 * Tests the gate that decides whether the drawing may change items in Orvel, together with the
 * helpers for removal, draft offers, sections and box changes. Most tests start from `editing`,
 * which draws a sample panel with the right to edit, a live editor and a check that answers yes.
 * The gate cases let that check finish, change one thing in the state and read the gate again. The
 * tests of the check itself swap the server's answer between calls, because the gate answers from
 * what the state holds and starts a check when it needs one.
 */
import { expect, it } from 'vitest';
import { drawnState, type StateOptions } from '../../../../devapp/testing/drawing-state.ts';
import type { Placement } from '../../base/layout.ts';
import type { EditorHandle } from '../../editor/contract.ts';
import type { ShellState } from '../state.ts';
import { orvelSectionAt, orvelSections } from './addition.ts';
import { draftOffers } from './confirm.ts';
import { orvelCheck, orvelGate } from './gate.ts';
import { boxChangeNote } from './rekeying.ts';
import { groupByLine, removalOf } from './removal.ts';

/**
 * Serves as the key of the prepared answer and as the start of the requested paths, which go on
 * with the panel's id.
 */
const CHECK = '/paneldraw/orvel-check';

/**
 * A test's own `host` is spread after the default right, so it can take that right away.
 */
async function editing({ host, ...options }: StateOptions = {}) {
  const made = await drawnState({ panel: 'SMDB-1', host: { canOrvelEdit: () => true, ...host }, ...options });
  Object.assign(made.S, { ed: { alive: true } as EditorHandle, els: {} });
  made.server.answers[CHECK] = { ok: true, editable: '1' };
  return { ...made, feeders: made.S.view!.views.inside.items.filter(({ pk }) => pk?.startsWith('feeder')) };
}

/**
 * Swaps the stored answer inside the same check object. The check keeps its panel id and is not
 * marked as failed, so the gate starts no new request.
 */
const answered = (ans: object) => (S: ShellState) => Object.assign(S.orvelc!, { ans });
/**
 * Gives back an array, which is truthy, so a case can go on with `&&`.
 */
const automatic = (S: ShellState) => S.model.lines.map((line) => (line.auto = true));

// Each case has the start of the expected refusal, where an empty text means allowed.
// `JSON.parse('')` throws, and a right that cannot be read must count as no right.
it.each<[string, (S: ShellState, pl: Placement) => unknown]>([
  ['', () => {}],
  ['You do not have permission', (S) => (S.host.canOrvelEdit = () => JSON.parse(''))],
  ['View only on a phone', (S) => (S.phone = true)],
  ['The drawing editor could not be loaded', (S) => (S.ed = null)],
  ['Open the Front or Inside view first.', (S) => (S.tab = 'sld')],
  ['Released', answered({ ok: true, editable: 0, reason: 'Released' })],
  ['Orvel could not be asked', answered({ ok: false, editable: true })],
  ['Another change to this panel is running', (S) => (S.orvelWriting = true)],
  ['No Orvel item behind this part', (_S, pl) => (pl.added = true)],
  ['This part cannot be deleted', (_S, pl) => (pl.role = 'busbar')],
  ['No Orvel item behind this part', (_S, pl) => Object.assign(pl, { line_id: 0, pk: '' })],
  ['This item is no longer in the panel', (S) => (S.model.lines = [])],
  ['Automatic mode added this item', automatic],
  ['', (S) => automatic(S) && answered({ ok: true, editable: 1, manual_mode: 'true' })(S)],
  [
    'Save or discard',
    (S) => (S.host.orvelEditorState = () => ({ open: true, dirty: false, other_dirty: true })),
  ],
])('gates a part, case %#: "%s"', async (start, arrange) => {
  const { S, feeders } = await editing();
  // Has to finish before `arrange`: without an answer the gate would say only that it is checking,
  // and `answered` writes into the check made here.
  await orvelCheck(S);
  arrange(S, feeders[0]);
  const { ok, reason } = orvelGate(S, feeders[0].skey);
  // With an empty start the slice is empty too, so in those cases it is `ok` that proves the
  // result.
  expect([ok, reason.slice(0, start.length)]).toEqual([!start, start]);
});

it('asks Orvel once, and drops the answer of a check that was replaced', async () => {
  const { S, server } = await editing();
  let answerFirst = (_answer: object) => {};
  server.answers[CHECK] = new Promise((resolve) => (answerFirst = resolve));
  // The first call starts the check and the second finds it running, so one request is expected
  // below.
  expect([orvelGate(S).reason, orvelGate(S).ok]).toEqual(['Checking with Orvel…', false]);
  const first = orvelCheck(S);
  expect(server.asked.filter((path) => path.startsWith(CHECK))).toHaveLength(1);
  server.answers[CHECK] = { ok: true, reason: 'Released' };
  await orvelCheck(S, true);
  // The late yes belongs to a check that is no longer on the state, so it settles with nothing and
  // "Released" stays.
  answerFirst({ ok: true, editable: true });
  expect([await first, orvelGate(S).reason]).toEqual([undefined, 'Released']);
});

it.each([
  [{ noAnswer: true, error: 'No answer' }, 'Orvel could not be asked'],
  [{ code: 'offline', error: 'No connection.' }, 'No connection.'],
])(
  'tells an open menu that the check failed with %j, and asks again for the next one',
  async (failure, told) => {
    const { S, server } = await editing();
    const reasons: string[] = [];
    // Stands in for an open menu, which reads the gate again when the check has been answered.
    const ctxRefresh = () => reasons.push(orvelGate(S).reason);
    Object.assign(S, { ed: { alive: true, ctxRefresh } as unknown as EditorHandle });
    server.answers[CHECK] = { ok: false, ...failure };
    await orvelCheck(S);
    server.answers[CHECK] = { ok: true, editable: 1 };
    reasons.push(orvelGate(S).reason);
    await orvelCheck(S);
    // The menu is told the failure first. The next reading starts a new check, hence "Checking
    // with Orvel…", and its answer refreshes the menu with an empty reason.
    expect([reasons, orvelGate(S).ok]).toEqual([[told, 'Checking with Orvel…', ''], true]);
    expect(server.asked.filter((path) => path.startsWith(CHECK))).toHaveLength(2);
  },
);

// Unit 0 stands for the whole line, whether `all` is set or every unit was picked. A unit picked
// twice counts once: 3, 1, 3 gives two units, in the order of picking.
it.each([
  { picked: [2], all: false, units: 1, removed: [2], summary: '−Q4' },
  { picked: [3, 1, 3], all: false, units: 2, removed: [3, 1], summary: '−Q5, Q3' },
  { picked: [2], all: true, units: 0, removed: [0], summary: '−Q4 (3)' },
  { picked: [1, 2, 3], all: false, units: 0, removed: [0], summary: '−Q3, Q4, Q5 (3)' },
])('removes the units $picked of three (all: $all)', async ({ picked, all, units, removed, summary }) => {
  const { S, feeders } = await editing();
  const { line_id, def_id } = S.model.lines.at(-1)!;
  const selected = picked.map((unit) => feeders.find(({ pk }) => pk === `feeder:${line_id}:${unit}`)!);
  expect(groupByLine(S, selected).map((group) => removalOf(S, group, all))).toEqual([
    {
      item: { line_id, def_id, section: 1, parent: 0, units },
      removed: removed.map((unit) => ({ line_id, unit })),
      summary: `${summary} (line ${line_id})`,
    },
  ]);
});

it('names the draft offers that still hold the panel', () => {
  // A and the offer without a label stay, the latter named by its number. B is released, and C and
  // D no longer hold the panel.
  const offers = [
    { label: 'A', released: '0' },
    { web_project_id: 7, has_panel: 1 },
    { label: 'B', released: '1' },
    { label: 'C', has_panel: 0 },
    { label: 'D', has_panel: false },
  ];
  expect(draftOffers({ orvelc: { orvel_id: 1, busy: false, ans: { offers } } })).toEqual(['A', '#7']);
});

it('finds the section under a press', async () => {
  expect(orvelSections((await editing()).S)).toEqual([]);
  const { S } = await editing({ panel: 'MDB-F4' });
  const { key } = S.model.parts.find(({ section }) => section === 2)!;
  const { pid } = S.view!.views.inside.items.find(({ pk }) => pk === key)!;
  // Just inside the left edge of the last box, which is section 2.
  const x = S.auto.sections.at(-1)!.x + 1;
  const presses = [
    { view: 'inside', x },
    { view: 'front', x },
    { view: 'inside', x: -9 },
    { x: 0, pid },
    null,
  ];
  // The same x counts in the inside view but not in the front view. In the fourth press the part
  // decides, although x is 0.
  expect(presses.map((at) => orvelSectionAt(S, at))).toEqual([2, 1, 1, 2, 1]);
  expect(orvelSections(S)[1]).toEqual({ id: 2, label: 'Section 2' });
});

// A width off by 1 passes as the same box, a height off by 2 does not, and a depth of 0 is no
// change.
it.each([
  [{ w: 801 }, false],
  [{ h: 1202 }, true],
  [{ d: 0 }, false],
  [{ d: 400 }, true],
])('tells whether %j is another box', (change, told) => {
  const box = { w: 800, h: 1200, d: 300 };
  expect(boxChangeNote(box, { ...box, ...change }) !== null).toBe(told);
});
