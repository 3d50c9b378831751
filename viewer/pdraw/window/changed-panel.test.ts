// A colleague changes the panel while its drawing is open, or has changed it since the drawing was saved. The window has
// the editor's own record behind it, and the stand-in's server before it.
import { describe, expect, it, vi } from 'vitest';
import { samplePanel } from '../../../devapp/sample/offer/panels.ts';
import { hostInRoom } from '../../../devapp/testing/drawing-host.ts';
import { openWindow } from '../../../devapp/testing/drawing-window.ts';
import { openRoom } from '../../../devapp/testing/room.ts';
import type { Placement } from '../base/layout.ts';
import type { PricedLine } from '../base/record.ts';
import { int } from '../base/values.ts';
import { drawSave } from '../drawing/headless.ts';
import type { PanelAnswer, SaveRequest, Scene } from '../drawing/record.ts';
import { counts, edit, resetMoves, undo } from '../editor/editing.ts';
import { clashNote } from '../layout/clashes.ts';
import { partRef } from '../moves/rekey.ts';
import { relayout } from './loading.ts';
import { orvelWrite } from './orvel/write.ts';
import { publish, save } from './saving.ts';
import type { ShellState } from './state.ts';
import { stateItems } from './status/items.ts';

vi.mock('../output/jpg.ts', () => ({ renderJPG: async () => ({ b64: btoa('\xff\xd8 picture') }) }));
vi.mock('../output/pdf.ts', () => ({ renderPDF: async () => new TextEncoder().encode('%PDF-1.7') }));

// The first room loads the services, which must not count as a test's time.
await openRoom();

async function openPanel(name: string) {
  const room = await hostInRoom({ role: 'manager' });
  const { api } = room.host;
  let change = (lines: PricedLine[]) => lines;
  room.host.api = async (path, options) => {
    const answer = await api(path, options);
    const panel = answer as unknown as PanelAnswer;
    const lines = path.startsWith('/paneldraw/panel?') && panel.lines_hash && change(panel.lines ?? []);
    if (lines && lines !== panel.lines) {
      const lines_hash = JSON.stringify(lines);
      const stale = Boolean(panel.drawing) && panel.drawing?.lines_hash !== lines_hash;
      Object.assign(panel, { lines, lines_hash, stale });
    }
    return answer;
  };
  const window = await openWindow(room, { orvel_id: samplePanel(name).id });
  const { S, editor } = window;
  const parts = () => S.view!.views.inside.items.filter(({ pk }) => pk);
  return {
    ...room,
    ...window,
    /** What a colleague makes of the panel's lines from now on. */
    reprice: (by: typeof change) => void (change = by),
    move(tag: string, dy: number) {
      const { skey } = parts().find(({ attrs }) => attrs?.TAG === tag)!;
      edit(editor, 'move', (moves) => (moves.items[skey!] = { dy }));
    },
    /** The moved parts: what each feeds, and how far it was moved. */
    moved: () =>
      parts()
        .flatMap(({ skey, attrs }) => {
          const move = S.moves.items[skey!];
          return move ? [`${attrs?.LOAD} ${move.dy}`] : [];
        })
        .sort(),
  };
}

/** What the drawn parts feed. */
const fed = (items: readonly Placement[]) =>
  items.flatMap(({ pk, attrs }) => (pk && attrs.LOAD) || []).sort();

/** One unit more or less in the line that feeds this load. */
const withQuantity = (load: string, by: 1 | -1) => (lines: PricedLine[]) =>
  lines.map((line) => {
    if (!line.loads?.some(({ load_name }) => load_name === load)) return line;
    const loads = by > 0 ? [...line.loads, { load_name: 'New' }] : line.loads.slice(0, by);
    return { ...line, qty: int(line.qty) + by, loads };
  });

/** The unit that feeds this load is taken out; the line's others move up. */
const withoutLoad = (load: string) => (lines: PricedLine[]) =>
  lines.map((line) => {
    const loads = line.loads?.filter(({ load_name }) => load_name !== load);
    return loads?.length === line.loads?.length ? line : { ...line, qty: int(line.qty) - 1, loads };
  });

describe('Re-layout', () => {
  it.each<[string, (lines: PricedLine[]) => PricedLine[], string[], string[]]>([
    ['one feeder more before them', withQuantity('DB-FF', 1), ['Lift 40', 'Spare 70'], []],
    ['one of their own feeders less', withQuantity('Lift', -1), ['Lift 40'], ['Q5']],
    ['the first feeder of their line taken out', withoutLoad('Lift'), ['Spare 70'], ['Q3']],
    ['one taken out between them', withoutLoad('Fire pump jockey'), ['Lift 40', 'Spare 70'], []],
    [
      'their lines numbered anew',
      (lines) => lines.map((line, i) => ({ ...line, line_id: lines.at(i - 1)!.line_id })),
      ['Lift 40', 'Spare 70'],
      [],
    ],
  ])('with %s: the moves stay on their parts, and in the history too', async (_, change, left, lost) => {
    const { S, editor, move, moved, reprice } = await openPanel('SMDB-1');
    move('Q3', 40);
    move('Q5', 70);
    reprice(change);
    await relayout(S);
    expect([moved(), S.lostEdits, S.dirty, S.busy]).toEqual([left, lost, true, '']);
    expect(counts(editor).undo).toBe(2);
    undo(editor);
    expect(moved()).toEqual(left.filter((move) => move === 'Lift 40'));
  });
});

// MCC-3 was saved with "Sump pump" and "Sockets" moved by 10 mm, and a colleague has taken the pump's breaker out since.
describe('a drawing that was saved before its panel changed', () => {
  it('opens with its edits on their parts, and names what is lost', async () => {
    const { S, editor, move, moved } = await openPanel('MCC-3');
    expect([S.data.stale, moved(), S.lostEdits]).toEqual([true, ['Sockets 10'], ['Q3']]);
    expect([counts(editor).undo, S.dirty]).toEqual([0, false]);
    move('Q1', 33);
    await relayout(S);
    expect([moved(), S.lostEdits]).toEqual([['Sockets 10', 'Water treatment 33'], ['Q3']]);
    expect([S.data.stale, counts(editor).undo]).toEqual([false, 1]);
  });

  /** SMDB-1 was saved with "Lift" hidden. Then a colleague took "DB-FF" out, and all that follow have other tags. */
  async function withHiddenLift() {
    const opened = await openPanel('SMDB-1');
    const { S, editor, reprice } = opened;
    const lift = S.auto.views.inside.items.find(({ attrs }) => attrs.LOAD === 'Lift')!;
    edit(editor, 'hide', ({ removed }) => removed.push(lift.skey!));
    await save(S);
    reprice(withoutLoad('DB-FF'));
    return opened;
  }

  it('hides the part that the user hid, in the window and without one', async () => {
    const { S, host, load, sent } = await withHiddenLift();
    await load();
    expect([fed(S.view!.views.inside.items), S.lostEdits]).toEqual([
      ['DB-GF', 'Fire pump jockey', 'Spare'],
      [],
    ]);
    expect(await drawSave(host, S.orvelId())).toMatchObject({ ok: true });
    const { scene } = sent('save').at(-1) as unknown as SaveRequest;
    expect(fed(scene.views.inside)).toEqual(fed(S.view!.views.inside.items));
  });

  it('shows a hidden part again, and names it, when an older save does not tell which it is', async () => {
    const { S, host, load } = await withHiddenLift();
    const { api } = host;
    host.api = async (path, options) => {
      const answer = await api(path, options);
      if (path.includes('scene=1'))
        delete (answer as unknown as { drawing: { scene: Partial<Scene> } }).drawing.scene.keys;
      return answer;
    };
    await load();
    expect(fed(S.view!.views.inside.items)).toEqual(['DB-GF', 'Fire pump jockey', 'Lift', 'Spare']);
    expect(S.lostEdits).toEqual(['Q3']);
  });

  it('does not open when its scene cannot be read, but on a phone, which only views', async () => {
    const { S, host, load, answerNext } = await withHiddenLift();
    const offline = { ok: false, code: 'offline', error: 'No connection.' };
    answerNext('drawing', offline);
    await expect(load()).rejects.toThrow('No connection.');
    answerNext('drawing', offline);
    expect(await drawSave(host, S.orvelId())).toMatchObject({
      ok: false,
      step: 'load',
      error: 'No connection.',
    });
    answerNext('drawing', offline);
    S.phone = true;
    await load();
    expect(S.data.stale).toBe(true);
  });

  describe('with parts on each other', () => {
    const tagged = ({ auto }: ShellState, tag: string) =>
      auto.views.inside.items.find(({ attrs }) => attrs.TAG === tag)!;
    const warnings = (S: ShellState) =>
      stateItems(S).flatMap(({ k, full, lines }) =>
        [full, ...lines.map(({ text }) => text)].some((text) => text.includes('Some parts overlap')) ? k : [],
      );

    it('warns of two exchanged parts that lie on others now, and is not published without a look', async () => {
      const { S, editor, host, load, reprice } = await openPanel('SMDB-1');
      const [one, other] = [tagged(S, 'Q1'), tagged(S, 'Q4')];
      edit(editor, 'swap', ({ items }) => {
        items[one.skey!] = { dx: other.x - one.x, dy: other.y - one.y };
        items[other.skey!] = { dx: one.x - other.x, dy: one.y - other.y };
      });
      await save(S);
      expect(warnings(S)).toEqual([]);
      reprice(withoutLoad('Spare'));
      await load();
      expect(warnings(S)).toEqual(['stale', 'notes']);
      expect(await drawSave(host, S.orvelId())).toMatchObject({
        ok: false,
        step: 'draw',
        error: expect.stringContaining('Some parts overlap'),
      });
      resetMoves(editor);
      expect(warnings(S)).toEqual([]);
    });

    it('takes those for meant that lay so before', async () => {
      const { S, host, load, move, reprice } = await openPanel('SMDB-1');
      move('Q3', 20);
      await save(S);
      reprice(withQuantity('Lift', 1));
      await relayout(S);
      expect([clashNote(S.view!.views.inside, S.model)?.code, warnings(S)]).toEqual(['parts_clash', []]);
      await load();
      expect([S.data.stale, warnings(S)]).toEqual([true, []]);
      expect(await drawSave(host, S.orvelId())).toMatchObject({ ok: true });
    });
  });
});

/** The user deletes a breaker from Orvel. */
function deleteBreaker(S: ShellState, tag: string, keep: boolean) {
  const { line_id, unit } = partRef(S.view!.views.inside.items.find(({ attrs }) => attrs.TAG === tag));
  const { def_id, section, parent } = S.model.lines.find((line) => line.line_id === line_id)!;
  const items = [{ line_id, def_id, section, parent, units: 1 }];
  const request = { removed: [{ line_id, unit }], keep, summary: `−${tag}` };
  return orvelWrite(S, 'remove', { orvel_id: S.orvelId(), items, drawing_id: 0 }, request);
}

describe.each([true, false])('"Delete from Orvel", keep layout %s', (keep) => {
  async function withHidden(tag: string) {
    const opened = await openPanel('SMDB-1');
    const { S, editor } = opened;
    const { skey } = S.view!.views.inside.items.find(({ attrs }) => attrs.TAG === tag)!;
    edit(editor, 'hide', ({ removed }) => removed.push(skey!));
    return { ...opened, shown: () => fed(S.view!.views.inside.items) };
  }

  it('and Undo after it hides no other part', async () => {
    const { S, editor, shown } = await withHidden('Q4');
    await deleteBreaker(S, 'Q2', keep);
    expect(shown()).toEqual(['DB-GF', 'Lift', 'Spare']);
    while (counts(editor).undo > 1) undo(editor);
    expect(shown()).toEqual(['DB-GF', 'Lift', 'Spare']);
    undo(editor);
    expect(shown()).toEqual(['DB-GF', 'Fire pump jockey', 'Lift', 'Spare']);
  });

  it.each<[string, (lines: PricedLine[]) => PricedLine[], string[]]>([
    ['breaker', withoutLoad('Lift'), ['DB-GF', 'Fire pump jockey', 'Spare']],
    ['whole line', (lines) => lines.filter(({ loads }) => loads?.[0]?.load_name !== 'Lift'), ['DB-GF']],
  ])("while a colleague takes the hidden part's %s out: no other part is hidden", async (_, change, left) => {
    const { S, hold, reprice, shown } = await withHidden('Q3');
    const held = hold('orvel-remove');
    const written = deleteBreaker(S, 'Q2', keep);
    const release = await held;
    reprice(change);
    release();
    await written;
    expect([shown(), S.lostEdits]).toEqual([left, ['Q3']]);
  });
});

describe('Save and Publish after a colleague took a breaker out', () => {
  const withoutLift = withQuantity('Lift', -1);
  const notice = (S: ShellState) =>
    stateItems(S, { canEdit: true }).some(({ k }) => k === 'stale' && !S.alertHidden[k]);

  it.each<[string, string, (S: ShellState) => unknown]>([
    ['Save', 'save', save],
    ['Publish, with a save first', 'save publish', publish],
  ])('%s stops once, shows the new panel, and goes on after the choice', async (_, sent, press) => {
    const { S, calls, move, moved, reprice, toasts } = await openPanel('SMDB-1');
    const writes = () => calls.flatMap(({ path, body }) => (body ? path : [])).join(' ');
    move('Q3', 40);
    move('Q5', 70);
    Object.assign(S, { keepStale: true, alertHidden: { stale: 1 } });
    reprice(withoutLift);
    press(S);
    await vi.waitFor(() => expect(notice(S)).toBe(true));
    await vi.waitFor(() => expect(S.busy).toBe(''));
    expect([writes(), toasts, moved(), S.lostEdits]).toEqual(['', [], ['Lift 40'], ['Q5']]);
    S.keepStale = true;
    press(S);
    await vi.waitFor(() => expect(writes()).toBe(sent));
    await vi.waitFor(() => expect([S.busy, S.dirty]).toEqual(['', false]));
    expect(S.data.stale).toBe(false);
  });

  it('a saved drawing is not published either', async () => {
    const { S, calls, reprice } = await openPanel('SMDB-2');
    reprice((lines) => lines.slice(0, -1));
    const published = () => calls.filter(({ path }) => path === 'publish').length;
    publish(S);
    await vi.waitFor(() => expect([notice(S), S.busy]).toEqual([true, '']));
    expect(published()).toBe(0);
  });

  it.each([
    ['cannot be read', { ok: false, code: 'offline' }],
    ['comes without its hash', { ok: true, panel: {}, lines: [] }],
  ])('goes on as before when the panel %s', async (_, answer) => {
    const { S, answerNext, reprice } = await openPanel('SMDB-1');
    reprice(withoutLift);
    answerNext('panel', answer);
    expect(await save(S)).toBe(true);
  });

  it('tells of it when another panel was opened meanwhile, and changes nothing there', async () => {
    const { S, hold, load, reprice, toasts, sent } = await openPanel('SMDB-1');
    reprice(withoutLift);
    const held = hold('panel');
    const saving = save(S);
    const release = await held;
    S.ids = [samplePanel('DB-GF').id];
    await load();
    const state = () => JSON.stringify([S.moves, S.data, S.dirty, S.keepStale, S.busy]);
    const before = state();
    release();
    expect([await saving, state() === before, sent('save')]).toEqual([false, true, []]);
    expect(toasts).toEqual(['err: SMDB-1: The panel changed since this drawing was saved.']);
  });
});
