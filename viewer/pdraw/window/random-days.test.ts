// Days at random: somebody edits a drawing, saves, undoes, leaves and comes back, while a colleague changes the panel's
// lines. Every edit stays on its part, or its part is named as lost.
import { expect, test, vi } from 'vitest';
import { samplePanel } from '../../../devapp/sample/offer/panels.ts';
import { Dice, randomPanel } from '../../../devapp/sample/offer/random-panel.ts';
import { hostInRoom } from '../../../devapp/testing/drawing-host.ts';
import { openWindow } from '../../../devapp/testing/drawing-window.ts';
import { openRoom } from '../../../devapp/testing/room.ts';
import type { Placement } from '../base/layout.ts';
import type { PricedLine } from '../base/record.ts';
import { clone, int, str } from '../base/values.ts';
import { followTo } from '../drawing/following.ts';
import type { PanelAnswer } from '../drawing/record.ts';
import { keepDraft } from '../editor/autosave.ts';
import { edit, redo, undo } from '../editor/editing.ts';
import { offerDraft, restoreDraft } from '../editor/input/draft-banner.ts';
import type { DimensionEnd, MovesDocument } from '../moves/document.ts';
import { relayout } from './loading.ts';
import { save } from './saving.ts';

const DAYS = Number(process.env.SEEDS) || 25;
const STEPS =
  'move move move hide hide measure change change relayout save undo undo redo leave restore'.split(' ');

vi.mock('../output/jpg.ts', () => ({ renderJPG: async () => ({ b64: btoa('\xff\xd8 picture') }) }));
vi.mock('../output/pdf.ts', () => ({ renderPDF: async () => new TextEncoder().encode('%PDF-1.7') }));

// The first room loads the services, which must not count as a test's time.
await openRoom();

let loads = 0;
const newLoad = () => ({ load_name: `L${++loads}` });

/** Each unit feeds a load of its own, by which the test knows it. */
const withLoads = (line: PricedLine): PricedLine =>
  line.enclosure ? line : { ...line, loads: Array.from({ length: Math.max(1, int(line.qty)) }, newLoad) };

/** What a colleague does: a unit or a line more or less, or in another place. */
function repriced(lines: PricedLine[], dice: Dice): PricedLine[] {
  const place = dice.between(0, lines.length - 1);
  const [line, elsewhere] = [lines[place], dice.between(0, lines.length - 1)];
  if (line.enclosure || lines.length < 4) return lines;
  const units = line.loads!;
  const unit = dice.between(0, units.length - 1);
  const withUnits = (left: typeof units) =>
    left.length ? lines.with(place, { ...line, qty: left.length, loads: left }) : lines.toSpliced(place, 1);
  return dice.pick([
    withUnits(units.toSpliced(unit, 1)),
    withUnits(units.toSpliced(unit, 0, newLoad())),
    withUnits(units.toReversed()),
    lines.toSpliced(place, 1),
    lines.toSpliced(place, 1).toSpliced(elsewhere, 0, line),
    lines.toSpliced(elsewhere, 0, withLoads({ ...line, line_id: 1000 + ++loads })),
  ]);
}

/** The edits by their parts: a move, "hidden", or what a dimension measures. */
type Edits = Record<string, string>;

async function spendDay(seed: number): Promise<void> {
  const dice = new Dice(seed);
  const record = { ...randomPanel(seed), variant: undefined };
  let lines = record.lines!.map(withLoads);
  const drafts = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => drafts.get(key) ?? null,
    setItem: (key: string, text: string) => drafts.set(key, text),
    removeItem: (key: string) => drafts.delete(key),
  });
  const place = await hostInRoom({ role: 'manager' });
  const { api } = place.host;
  place.host.api = async (path, options) => {
    const answer = await api(path, options);
    if (!path.startsWith('/paneldraw/panel?')) return answer;
    const { panel, drawing } = answer as unknown as PanelAnswer;
    const lines_hash = JSON.stringify(lines);
    const stale = Boolean(drawing) && str(drawing?.lines_hash) !== lines_hash;
    return clone({ ...answer, ...record, panel: { ...record.panel, ...panel }, lines, lines_hash, stale });
  };

  async function open() {
    const window = await openWindow(place, { orvel_id: samplePanel('SMDB-1').id });
    window.editor.opts.onFollow = (keys) => followTo(window.S, keys);
    return window;
  }
  let { S, editor } = await open();

  const loadOf = ({ pk }: Placement) => S.model.parts.find(({ key }) => key === pk)?.load;
  /** Such as "in L12:contactor". */
  const nameOf = (pl: Placement) => `${pl.pid.slice(0, 2)} ${loadOf(pl)}${pl.pid.split(pl.pk!)[1]}`;
  const drawnParts = () => Object.values(S.auto.views).flatMap(({ items }) => items.filter(loadOf));
  const allParts = () => [
    ...drawnParts(),
    ...S.auto.notDrawn.flatMap(({ pl }) => (pl && loadOf(pl) ? pl : [])),
  ];

  function editsIn({ items, removed, shapes }: MovesDocument): Edits {
    const names = new Map(allParts().map((pl) => [pl.skey, nameOf(pl)]));
    const measured = ({ k }: DimensionEnd) => (k ? (names.get(k) ?? `? ${k}`) : 'nothing');
    const ofParts = [...names].flatMap(([skey = '', name]) =>
      removed.includes(skey) ? [[name, 'hidden']] : items[skey] ? [[name, str(items[skey].dx)]] : [],
    );
    const dimensions = (shapes.inside ?? []).flatMap((shape) =>
      shape.t === 'dim' ? [[shape.id, `${measured(shape.a)}, ${measured(shape.b)}`]] : [],
    );
    return Object.fromEntries([...ofParts, ...dimensions].sort());
  }

  /** What must be left of edits on the panel that is shown. */
  function leftOf(edits: Edits): Edits {
    const names = new Set(allParts().map(nameOf));
    const entries = Object.entries(edits).map(([name, edit]) => [
      name,
      edit.replace(/\b(?:in|fr) [^,]+/g, (part) => (names.has(part) ? part : 'nothing')),
    ]);
    return Object.fromEntries(entries.filter(([name]) => name.startsWith('s') || names.has(name)));
  }

  let [now, saved, draft]: Edits[] = [{}, {}, {}];
  let [past, future]: Edits[][] = [[], []];
  const log: string[] = [];
  for (let i = 0; i < 25; i++) {
    const step = dice.pick(STEPS);
    const free = drawnParts().filter((pl) => pl.pid.startsWith('in:') && !(nameOf(pl) in now));
    const known = now;
    if (/move|hide|measure/.test(step) && free.length) {
      const [{ skey = '' }, other] = [dice.pick(free), dice.pick(free)];
      edit(editor, step, ({ items, removed, shapes }) => {
        const end = (k = '') => ({ k, ax: 0, ay: 0, x: 0, y: 0 });
        if (step === 'move') items[skey] = { dx: (i + 1) / 100 };
        else if (step === 'hide') removed.push(skey);
        else
          shapes.inside!.push({ id: `s${i}`, t: 'dim', dt: 'h', off: 9, a: end(skey), b: end(other.skey) });
      });
      [past, future, now] = [[...past, now], [], editsIn(S.moves)];
    } else if (step === 'change') lines = repriced(lines, dice);
    else if (step === 'relayout') await relayout(S);
    else if (step === 'save' && (await save(S))) [saved, draft] = [now, {}];
    else if (step === 'undo' && undo(editor)) [future, now] = [[...future, now], past.pop()!];
    else if (step === 'redo' && redo(editor)) [past, now] = [[...past, now], future.pop()!];
    else if (step === 'leave') {
      if (editor.x.dirtyDraft) draft = now;
      keepDraft(editor);
      ({ S, editor } = await open());
      [past, future, now] = [[], [], saved];
    } else if (step === 'restore' && !S.dirty) {
      offerDraft(editor);
      if (editor.x.draftData) [past, future, now] = [[...past, now], [], draft];
      restoreDraft(editor);
    }
    log.push(step);
    [now, past, future] = [leftOf(now), past.map(leftOf), future.map(leftOf)];
    expect(editsIn(S.moves), `seed ${seed}: ${log.join(', ')}`).toEqual(now);
    const isLost = Object.keys(known).some((name) => !name.startsWith('s') && !(name in now));
    if (isLost && step === 'relayout') expect(S.lostEdits, `seed ${seed}: ${log.join(', ')}`).not.toEqual([]);
  }
}

// A test for each, as a busy machine takes longer for all of them than one test may.
test.each(Array.from({ length: DAYS }, (_, i) => i + 1))('every edit stays on its part on day %i', spendDay);
