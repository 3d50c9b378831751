// A workbook that four people change, each in a grid of their own.

import type { SheetSettings } from '../../../viewer/codoc/grid.ts';
import { lsSheets, recordOf, sharedSetting } from '../../../viewer/codoc/model/grid-sheets.ts';
import { Sheet } from '../../../viewer/codoc/model/sheet.ts';
import { stable } from '../../../viewer/codoc/model/stable.ts';
import type { SheetRecord, SheetState } from '../../../viewer/codoc/records.ts';
import { sheetAdapter } from '../../../viewer/codoc/sheet/adapter.ts';
import type { Session } from '../../../viewer/codoc/sync/session.ts';
import { plainGrid } from './grid.ts';
import type { Meeting } from './meeting.ts';
import type { Hands, Screen } from './person.ts';
import { calculate, firstSheets, type Habits, SheetWriter } from './sheet-writer.ts';

/** A sheet's units by name. The grid offers more rows and columns than are shared. */
function unitsOf({ m, cfg, c }: SheetRecord): Map<string, string> {
  const units = new Map([['name and tab', stable(m)]]);
  for (const key of Object.keys(cfg) as (keyof SheetSettings)[]) {
    const value = sharedSetting(cfg, key);
    if (value) units.set(key, stable(value));
  }
  for (const [key, cell] of Object.entries(c)) units.set(key, stable(cell));
  return units;
}

function differencesOf(sid: string, wanted: SheetRecord | null, shown: SheetRecord | null): string[] {
  if (!wanted || !shown) return [`sheet ${sid} is ${wanted ? 'missing' : 'too many'}`];
  const [a, b] = [unitsOf(wanted), unitsOf(shown)];
  return [...new Set([...a.keys(), ...b.keys()])]
    .filter((key) => a.get(key) !== b.get(key))
    .map((key) => `${sid} ${key} is ${b.get(key)}, not ${a.get(key)}`);
}

/** A cell by the labels of its row and column, which stay when lines move; empty without them. */
function nameOf(sid: string, cells: SheetRecord['c'], key: string): string {
  const [r, c] = Sheet.keyRC(key);
  const [row, column] = [cells[`${r},0`]?.v, cells[`0,${c}`]?.v];
  return r > 0 && c > 0 && row && column ? `${sid} ${row} ${column}` : '';
}

/** `moves`: the server moves pushes. */
function screen(
  first: SheetState,
  hands: Hands,
  { formulas = 0, sorts = false, moves = true }: Partial<Habits & { moves: boolean }>,
): Screen {
  const grid = plainGrid(lsSheets(first));
  const adapter = sheetAdapter(grid);
  calculate(grid.book, hands.wait);
  const writer = new SheetWriter(grid, hands, { formulas, sorts });
  let session: Session;
  let failsAfter = Number.POSITIVE_INFINITY;
  const { apply } = grid;
  grid.apply = (edits, by) => {
    if (by === 'peer' && failsAfter-- <= 0) {
      failsAfter = Number.POSITIVE_INFINITY;
      throw new Error('The grid broke.');
    }
    apply(edits, by);
  };
  return {
    adapter,
    open(started) {
      session = started;
    },
    act: () => writer.act(),
    text: () => writer.text(),
    units() {
      const units = new Map<string, string>();
      for (const sheet of grid.sheets()) {
        const { c } = recordOf(sheet);
        for (const key in c) units.set(nameOf(sheet.index, c, key), stable(c[key]));
      }
      return units;
    },
    // Labels tell who changed a cell. But formulas also change by themselves, and a sort changes cells that keep their labels.
    unitOf(op) {
      const record =
        formulas === 0 && !sorts && moves && op.o === 'cell' && Sheet.sheet(session.view as SheetState, op.s);
      return record ? nameOf(op.s, record.c, op.k) : '';
    },
    commit: () => grid.enter(),
    breakPainting() {
      failsAfter = hands.chance.below(2);
    },
    differences(state) {
      const shown = new Map(grid.sheets().map((sheet) => [sheet.index, recordOf(sheet)]));
      const sids = new Set([...Sheet.sids(state as SheetState), ...shown.keys()]);
      const differences = [...sids].flatMap((sid) =>
        differencesOf(sid, Sheet.sheet(state as SheetState, sid), shown.get(sid) ?? null),
      );
      return moves ? [...differences, ...writer.faults] : differences;
    },
  };
}

const TYPED = /^(?:=")?(w\d+)@(R\d+)@(C\d+)(?:@(R\d+)"&(?:A(\d+)|#REF!))?$/;

/** The texts that do not stand in the row and column that they were typed for, or stand twice; formulas that read another row. */
function misplaced(state: SheetState): string[] {
  const seen = new Set<string>();
  return Sheet.sids(state).flatMap((sid) => {
    const { c } = Sheet.sheet(state, sid)!;
    const texts = new Set(Object.values(c).map(({ v }) => v));
    // Somebody may have taken the label back.
    const isWrong = (label: string, there: unknown) =>
      there !== label && (there !== undefined || texts.has(label));
    return Object.entries(c).flatMap(([key, { f, v }]) => {
      const text = String(f ?? v);
      const [, word, row, column, read, from] = TYPED.exec(text) ?? [];
      if (!word) return [];
      const [r, at] = Sheet.keyRC(key);
      const [beside, below] = [c[`${r},0`]?.v, c[`0,${at}`]?.v];
      const faults = seen.has(word) ? [`${text} stands twice`] : [];
      seen.add(word);
      if (isWrong(row!, beside)) faults.push(`${text} stands beside ${beside}`);
      if (isWrong(column!, below)) faults.push(`${text} stands below ${below}`);
      // Without a row it read one that was deleted, which may have been brought back.
      const there = c[`${Number(from) - 1},0`]?.v;
      if (from && isWrong(read!, there)) faults.push(`${text} reads ${there}`);
      return faults;
    });
  });
}

const firstState = () => sheetAdapter(plainGrid(firstSheets())).initial() as SheetState;

/**
 * A server that does not move pushes over lines puts texts beside others, and no server can move them over a sort: then only
 * the screens must agree with it.
 */
export const sheetMeeting = ({ moves = true, sorts = false }): Meeting => ({
  state: firstState(),
  screen: (state, _, hands) => screen(state as SheetState, hands, { moves, sorts }),
  moves,
  sorts,
  ...(moves && !sorts && { faults: (state) => misplaced(state as SheetState) }),
});

/**
 * The server knows nothing of formulas: for a moment after lines have moved they still read others. Whoever gets the whole
 * state just then can only take them as they are.
 */
export const formulaMeeting = (): Meeting => ({
  state: firstState(),
  screen: (state, _, hands) => screen(state as SheetState, hands, { formulas: 0.2 }),
  moves: true,
  onlyNetwork: true,
  faults: (state) => misplaced(state as SheetState),
});
