import { expect, it } from 'vitest';
import { askService } from '../../../devapp/server/office/codoc/paths.ts';
import { freshService, type Paths } from '../../../devapp/server/office/codoc/service.ts';
import { type Content, workbookOf } from '../../../devapp/testing/workbook.ts';
import type { Edit } from '../grid.ts';
import { lsSheets } from '../model/grid-sheets.ts';
import type { SheetState } from '../records.ts';
import type { SyncRequest } from '../service.ts';
import { sheetAdapter } from '../sheet/adapter.ts';
import { Clock } from '../testing/clock.ts';
import { plainGrid } from '../testing/grid.ts';
import { Session } from './session.ts';

const PEOPLE = ['Samir', 'Lina'].map((name, i) => ({ eid: i + 1, name }));

/** A live workbook with two people in it. */
async function meet(sheets: Record<string, Content[][]>) {
  const clock = new Clock();
  const service = freshService(PEOPLE);
  const state = sheetAdapter(plainGrid(workbookOf(sheets).book.sheets())).initial();
  const ask = <Name extends keyof Paths>(who: number, path: Name, fields: Partial<Paths[Name]['ask']>) =>
    askService(
      service,
      PEOPLE[who]!,
      path,
      fields as Paths[Name]['ask'],
      clock.now(),
    ) as Paths[Name]['answer'];
  const members = JSON.stringify([{ eid: 2, role: 'edit' }]);
  const { id } = ask(0, 'create', {
    kind: 'sheet',
    name: 'P',
    state: JSON.stringify(state),
    src: '',
    members,
  }).doc;

  const join = (who: number) => {
    const { rev, state } = structuredClone(ask(who, 'open', { id })) as { rev: number; state: SheetState };
    const grid = plainGrid(lsSheets(state));
    const adapter = sheetAdapter(grid);
    const sent: string[] = [];
    const window = {
      grid,
      adapter,
      sent,
      online: true,
      texts: () => session.notKept.map(({ text, why, who }) => `${text} (${why}${who && ` ${who}`})`),
      run: (...edits: Edit[]) => grid.apply(edits, 'person'),
      /** The first column of a sheet, as formulas and values. */
      column: (sheet = 'S', c = 0) =>
        Array.from(grid.book.sheet(sheet)!.data!, (row) => row?.[c]?.f ?? row?.[c]?.v ?? null),
      session: null as unknown as Session,
    };
    const session = new Session({
      kind: 'sheet',
      id,
      client: `c${who}`,
      rev,
      state,
      me: PEOPLE[who]!,
      adapter,
      timers: clock,
      async request(_path: string, body: SyncRequest) {
        if (!window.online) return undefined;
        if (body.ops !== '[]') sent.push(body.ops);
        return structuredClone(askService(service, PEOPLE[who]!, 'sync', body, clock.now()));
      },
    });
    window.session = session.start();
    return window;
  };
  const [samir, lina] = [join(0), join(1)] as const;
  await clock.run(1000);
  return { samir, lina, service, clock, ask, id, join, settle: () => clock.run(30_000) };
}

const cell = (r: number, v: Content, sheet = 'S', c = 0): Edit => ({
  kind: 'cells',
  sheet,
  cells: [
    {
      r,
      c,
      v: v === null ? null : typeof v === 'string' && v.startsWith('=') ? { f: v } : { v: v as string },
    },
  ],
});
const rows = (at: number, n: number, sheet = 'S'): Edit => ({ kind: 'lines', sheet, d: 'r', at, n });

it('formulas that one of them types or keeps follow the rows that the other inserts meanwhile', async () => {
  const { samir, lina, settle } = await meet({ S: [[1], [2], [3], ['=A3']], Sum: [['=S!A3']] });
  samir.online = lina.online = false;
  samir.run(rows(0, 1), cell(5, '=A4*2'));
  lina.run(rows(2, 2), cell(7, '=A5*3'));
  samir.online = true;
  await settle();
  lina.online = true;
  await settle();
  expect(samir.column()).toEqual(lina.column());
  expect([samir.column('Sum'), lina.column('Sum')]).toEqual([['=S!A6'], ['=S!A6']]);
  expect(samir.column()).toEqual([null, 1, 2, null, null, 3, '=A6', '=A6*2', '=A6*3']);
});

it('a sheet that is removed and brought back at once still has the rows that were inserted in it', async () => {
  const { samir, lina, settle } = await meet({ S: [[1], [2], [3]], T: [[]] });
  samir.online = false;
  samir.run(rows(1, 1), cell(1, 'new'));
  samir.run({ kind: 'remove', sheet: 'S' });
  samir.grid.undo();
  lina.run(rows(0, 1));
  await settle();
  samir.online = true;
  await settle();
  expect(samir.column()).toEqual([null, 1, 'new', 2, 3]);
  expect(lina.column()).toEqual(samir.column());
});

it('a cell that was emptied before its row was deleted and brought back is still emptied for all', async () => {
  const { samir, lina, settle } = await meet({ S: [[1], [2], [3]] });
  samir.run(cell(1, null));
  samir.run(rows(1, -1));
  samir.grid.undo();
  await settle();
  expect([samir.column(), lina.column()]).toEqual([
    [1, null, 3],
    [1, null, 3],
  ]);
});

it('finds every change of a very long list that was sorted', () => {
  const grid = plainGrid(workbookOf({ S: [[1]] }).book.sheets());
  const adapter = sheetAdapter(grid);
  const state = adapter.initial();
  const cells = Array.from({ length: 130_000 }, (_, i) => ({ r: i >> 3, c: i & 7, v: { v: `cell ${i}` } }));
  grid.apply([{ kind: 'cells', sheet: 'S', cells }], 'person');
  expect(adapter.changes.diff(state).ops).toHaveLength(cells.length);
});
