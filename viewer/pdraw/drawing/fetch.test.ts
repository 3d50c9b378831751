import { describe, expect, it } from 'vitest';
import { drawnState, unloadedState } from '../../../devapp/testing/drawing-state.ts';
import { vkParse } from '../model/variants.ts';
import { openDrawing } from './compute.ts';
import { fetchPanel, refetchPanel } from './fetch.ts';

const PANEL = '/paneldraw/panel';
const inSlots = (...slots: number[]) => slots.map((slot) => ({ id: slot + 1, vk: '', slot }));
const moved = { v: 2, items: { 'in:x': { dx: 5 } } };
const inside = (options: object) => ({ v: 2, view_opts: { inside: options } });

function heldAnswer() {
  let give: (answer: object) => void = () => {};
  return { answer: new Promise<object>((resolve) => (give = resolve)), give };
}

describe('fetching a panel', () => {
  it('names variant, drawing and offer only when they are set, and no drawing for a new one', async () => {
    const { S, server } = unloadedState({
      orvel_id: 7,
      variant: '10|41,34',
      drawing_id: 3,
      web_project_id: 55,
    });
    await fetchPanel(S);
    Object.assign(S, { variant: '', drawingId: 3, asNew: true, webProjectId: 0 });
    await fetchPanel(S);
    expect(server.asked.filter((path) => path.startsWith(PANEL))).toEqual([
      `${PANEL}?orvel_id=7&variant=9%7C34%2C41&drawing_id=3&web_project_id=55`,
      `${PANEL}?orvel_id=7`,
    ]);
  });

  it.each([
    ['takes the key of the server', '2|0', { key: '10|41,34' }, '9|34,41'],
    ['keeps one that the server does not know', '2|4', { key: '', source: 'x' }, '2|4'],
    ['opens the default for a key that is none', 'ABB', { key: '' }, ''],
  ])('%s', async (_, variant, answered, expected) => {
    const { S } = await drawnState({ variant, answer: { variant: answered } });
    expect([S.variant, vkParse(S.model.variant.key).key]).toEqual([expected, expected]);
  });

  it('labels variants by their badges in the language', async () => {
    const drawings = [{ vk: '9|0', badge: 'Plain' }, { vk: '2|0', badge: { en: 'Old' } }, { vk: '3|0' }];
    const variant = { key: '2|0', badge: { en: 'New', ar: 'جديد' } };
    const { S } = await drawnState({ host: { lang: 'ar' }, answer: { drawings, variant } });
    expect(S.vkLabels).toEqual({ '9|0': 'Plain', '2|0': 'جديد' });
  });

  it.each([
    [
      { drawing: { id: '4', id_slot: '2', title: 'A' } },
      { drawingId: 4, slot: 2, title: 'A', isDefault: true },
    ],
    [{ drawing: { id: 4, slot: 0, is_default: '0' } }, { slot: 0, isDefault: false }],
    [
      { drawings: [...inSlots(0, 1, 3), { vk: '9|0', slot: 2, is_default: 1 }] },
      { drawingId: 0, slot: 2, isDefault: true },
    ],
    [{ drawings: [{ variant_key: '', slot: 0, is_default: 'true' }] }, { slot: 1, isDefault: false }],
    [{ drawings: inSlots(0, 1, 2, 3, 4, 5, 6, 7, 8, 9) }, { slot: -1 }],
    [{ drawing: 'none', drawings: [null, 5] } as never, { drawingId: 0, slot: 0 }],
  ])('settles the drawing of %j', async (answer, expected) => {
    expect((await drawnState({ answer })).S).toMatchObject(expected);
  });

  it.each([{ panel: undefined }, { lines: undefined }, { lines: null as never }])(
    'fails when the answer has %j, but not for an empty list of lines',
    async (answer) => {
      await expect(fetchPanel(unloadedState({ answer }).S)).rejects.toThrow('The drawing could not be made');
      expect(await fetchPanel(unloadedState({ answer: { lines: [] } }).S)).toBe(true);
    },
  );

  it("fails with the server's words and code, but not for a panel that was left", async () => {
    const answer = { ok: false, code: 'not_found', error: 'Gone', error_ar: 'غير موجودة' };
    const { S } = unloadedState({ host: { lang: 'ar' }, answer });
    await expect(fetchPanel(S)).rejects.toMatchObject({ message: 'غير موجودة', code: 'not_found' });
    S.current = S.loads.begin();
    const late = fetchPanel(S);
    S.current = S.loads.begin();
    expect([await late, S.data]).toEqual([false, undefined]);
  });
});

describe('reading the open panel again', () => {
  it('keeps a title and a default flag that are not saved yet', async () => {
    const { S } = await drawnState({ answer: { drawing: { id: 4, title: 'Saved' } } });
    const reading = refetchPanel(S);
    Object.assign(S, { title: 'Typed', isDefault: false });
    await reading;
    expect(S).toMatchObject({ drawingId: 4, title: 'Typed', isDefault: false });
  });

  it('does not undo a save or a newer reading that ended before it', async () => {
    const { S, server } = await drawnState();
    const record = await server.answers[PANEL];
    const [first, second] = [heldAnswer(), heldAnswer()];
    const readings = [first, second].map(({ answer }) => {
      server.answers[PANEL] = answer;
      return refetchPanel(S);
    });
    Object.assign(S, { drawingId: 9, slot: 0 }).data.drawing = { id: 9 };
    second.give({ ...record, lines_hash: 'newer' });
    await readings[1];
    first.give({ ...record, lines_hash: 'older' });
    await readings[0];
    expect(S).toMatchObject({ drawingId: 9, data: { lines_hash: 'newer', drawing: { id: 9 } } });
  });
});

describe("a drawing's choices", () => {
  it.each([
    ['a new drawing', null, { layoutMode: '', deadFront: null, engine: 'new' }],
    ['an old edited one', { moves: moved }, { layoutMode: 'drovik', deadFront: false, engine: 'current' }],
    [
      'one that names them',
      { moves: { ...moved, ...inside({ layout_mode: 'varo3d', dead_front: true }), engine: 'new' } },
      { layoutMode: 'varo3d', deadFront: true, engine: 'new' },
    ],
    [
      'one with nonsense',
      { moves: inside({ layout_mode: 7, dead_front: 'yes' }) },
      { layoutMode: '', deadFront: false },
    ],
  ])('of %s', async (_, drawing, expected) => {
    const { S } = await drawnState({ panel: 'SMDB-1', answer: { drawing } });
    expect(S).toMatchObject({ ...expected, dirty: false, moves: { engine: S.engine } });
  });

  it("of a new drawing beside a saved one are that one's, without its edits and in a slot of its own", async () => {
    const drawing = { id: 1, slot: 0, moves: { ...moved, ...inside({ dead_front: true }) } };
    const { S } = await drawnState({ panel: 'MCC-F4', answer: { drawing, drawings: inSlots(0) } });
    Object.assign(S, { drawingId: 0, asNew: true });
    await fetchPanel(S);
    openDrawing(S);
    expect(S).toMatchObject({ slot: 1, layoutMode: '', auto: { dead_front: true }, dirty: false });
    expect([S.moves.items, S.moves.view_opts.inside]).toEqual([{}, { dead_front: true }]);
  });

  it.each([
    ['MCC-F4-DF', null, undefined, true, false],
    ['MCC-F4-DF', { id: 1 }, undefined, undefined, false],
    ['MCC-F4', { id: 1 }, true, true, true],
    ['MCC-F4', { id: 1 }, false, false, false],
    ['MCC-F4', null, true, true, false],
    ['SMDB-1', { id: 1 }, true, undefined, false],
  ])(
    '%s with the drawing %j and dead front %s asked stores %s; unsaved: %s',
    async (panel, drawing, asked, stored, dirty) => {
      const { S } = await drawnState({ panel, dead_front: asked, answer: { drawing } });
      expect([S.moves.view_opts.inside?.dead_front, S.dirty]).toEqual([stored, dirty]);
      if (S.auto.profile === 'F4') expect(Boolean(S.auto.dead_front)).toBe(Boolean(stored));
    },
  );
});
