/*
 * Checks which bytes a workbook gives in each format, with the real reader and writers at work
 * while the server's answers are mocked. Before every test a two-sheet .xlsx is read into a real
 * workbook behind a minimal grid, and the shared state `S` is filled anew with both. The tests of
 * a joined live workbook then empty `S` of its bytes and call `liveBase` before they ask for the
 * file, because the writer works onto `S.baseBytes`.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { workbookFile } from '../../../devapp/testing/workbook-file.ts';
import type { SheetGrid } from '../../codoc/grid.ts';
import { C, freshState, S } from '../state.ts';
import { sheetBytes } from './bytes.ts';
import { decodeCsv, oedCsv } from './csv.ts';
import { liveBase } from './live-base.ts';
import { Workbook } from './model/workbook.ts';
import { openXlsx } from './xlsx/file.ts';
import { readXlsx } from './xlsx/read.ts';
import { writeXlsx } from './xlsx/save/write.ts';

const { call } = vi.hoisted(() => ({ call: vi.fn() }));
// `fetchBytes` hands its url straight back, so an answer can carry the downloaded bytes themselves
// as `url`.
vi.mock('../base/app.ts', () => ({ call, log() {}, fetchBytes: async (url: string) => url }));
vi.mock('./file-jobs.ts', () => ({
  fileJob: async (job: 'readXlsx' | 'writeXlsx' | 'oedCsv', input: never) =>
    ({ readXlsx, writeXlsx, oedCsv })[job](input),
}));

const holding = (value: number) => `<sheetData><row><c><v>${value}</v></c></row></sheetData>`;
const RULE = '<dataValidations><dataValidation sqref="A1"/></dataValidations>';
let book: Workbook;

beforeEach(async () => {
  // Tabs count from 0, so the second sheet, holding 2, is the one shown. That lets the CSV test
  // tell the first tab from the shown one.
  const orig = await workbookFile({
    before: '<bookViews><workbookView activeTab="1"/></bookViews>',
    sheets: [{ xml: holding(1) + RULE }, { xml: holding(2) }],
  });
  book = new Workbook((await readXlsx(orig)).sheets);
  const grid: Partial<SheetGrid> = {
    commit: async () => {},
    sheets: () => book.sheets(),
    lineMoves: () => book.lineMoves(),
    names: () => book.names,
  };
  const converter = Promise.resolve({ ok: true, convert: true });
  Object.assign(S, freshState(), {
    ext: 'xlsx',
    name: 'A.xlsx',
    mode: 'edit',
    orig,
    baseBytes: orig,
    grid,
    capsP: converter,
  });
  C.canEdit = true;
});

const firstCell = async (bytes: Uint8Array) => (await readXlsx(bytes)).sheets[0].celldata![0];

it('gives an unchanged file as it came, unless a cell was still being typed in', async () => {
  expect(await sheetBytes('xlsx')).toBe(S.orig);
  // The change arrives only after a turn of the microtask queue. If `sheetBytes` looked at
  // `S.dirty` without awaiting the commit, it would still find it unset and return the old file.
  S.grid!.commit = async () => {
    await Promise.resolve();
    book.apply([{ kind: 'cells', sheet: 'x1', cells: [{ r: 0, c: 0, v: { v: 9 } }] }], 'person');
    S.dirty = true;
  };
  expect((await firstCell(await sheetBytes('xlsx'))).v.v).toBe(9);
});

it('moves the file by an inserted row once, however often it is saved', async () => {
  book.apply([{ kind: 'lines', sheet: 'x1', d: 'r', at: 0, n: 1 }], 'person');
  S.dirty = true;
  // `S.baseBytes` stays the file as opened while `S.orig` becomes the saved one. The log still
  // holds the inserted row, so writing onto the saved file would move the rule a second time, from
  // A2 to A3.
  S.orig = await sheetBytes('xlsx');
  const file = await openXlsx(await sheetBytes('xlsx'));
  expect(await file.package.text(file.worksheets[0].path)).toContain('sqref="A2"');
});

/** Joins a live workbook: its file was last saved at revision 3, the grid shows 7. */
function join(changed: object = {}) {
  const file = S.baseBytes!;
  const baseRead = vi.fn();
  Object.assign(S, {
    ...{ kind: 'sheet', name: 'A.xlsx', orig: null, baseBytes: null, stamp: { size: file.length } },
    src: { kind: 'folder', pid: 1, plabel: '', dir: 'B', name: 'A', rel: 'B/A', live: true },
    co: { S: { rev: 7 }, A: { kind: 'sheet', lineMoves: () => [], baseRead }, savedRev: 3 },
    ...changed,
  });
  return { file, baseRead };
}

// The last column is what `baseRead` must be told: the file's revision 3 and the operations up to
// the grid's 7, so without 8. A file that no longer fits its stamp counts as revision 7, with
// nothing to catch up on.
it.each([
  ['xlsx', {}, [3, [{ rev: 4 }]]],
  ['ods', {}, [3, [{ rev: 4 }]]],
  // Somebody replaced it since the last save.
  ['xlsx', { stamp: { size: 1, modified: '' } }, [7]],
])('writes a joined workbook onto the file in its folder, read once: %s, %j', async (ext, changed, read) => {
  const { file, baseRead } = join({ ext, name: `A.${ext}`, ...changed });
  // The grid does not show the last one yet.
  call.mockReset().mockResolvedValue({ ok: true, url: file, ops: [{ rev: 4 }, { rev: 8 }] });
  // The second round must find the base in place: one read, and for .ods one conversion, serve
  // both saves.
  for (const _ of [1, 2]) {
    await liveBase();
    const { package: parts, worksheets } = await openXlsx(await sheetBytes('xlsx'));
    expect(await parts.text(worksheets[0].path)).toContain(RULE);
  }
  expect(call.mock.calls.flatMap(([action]) => (action === 'codoc' ? [] : [action]))).toEqual(
    ext === 'ods' ? ['folder_read', 'convert'] : ['folder_read'],
  );
  expect(baseRead.mock.calls).toEqual([read]);
});

it('takes a joined workbook’s file only when the server tells all that has moved in it since', async () => {
  const { file, baseRead } = join();
  const busy = { ok: false, code: 'busy', status: 503 };
  const overtaken = { ok: true, rev: 6, ops: [] };
  const forgotten = { ok: true, rev: 7, reset: {} };
  // Dealt out in this order over both calls of `liveBase`. The first three do not do: one fails,
  // one stands at revision 6, behind the grid's 7, and one has a reset in place of operations.
  const answers = [busy, overtaken, forgotten, { ok: true, rev: 7, ops: [{ rev: 7 }] }];
  call
    .mockReset()
    .mockImplementation(async (action) => (action === 'codoc' ? answers.shift() : { ok: true, url: file }));
  await liveBase();
  expect(S.baseBytes).toBeNull();
  await liveBase();
  expect([S.baseBytes, baseRead.mock.calls]).toEqual([file, [[3, [{ rev: 7 }]]]]);
  const asked = call.mock.calls.flatMap(([action, { body }]) => (action === 'codoc' ? [body.rev] : []));
  expect(asked).toEqual([0, 0, 0, 3]);
});

it.each([{ ok: false }, { ok: true, url: new Uint8Array(9) }])(
  'writes a joined workbook afresh when its file cannot be read: %j',
  async (answer) => {
    join();
    call.mockReset().mockResolvedValue(answer);
    await liveBase();
    expect((await firstCell(await sheetBytes('xlsx'))).v.v).toBe(1);
  },
);

it('writes the first tab as CSV, whichever is shown', async () => {
  expect(decodeCsv(await sheetBytes('csv'))).toBe('1\r\n');
});

it.each(['xlsx', 'csv'])('writes no %s without sheets', async (format) => {
  // An unchanged workbook asked for in its own format would be answered with `S.orig` before its
  // sheets are looked at.
  S.dirty = true;
  S.grid!.sheets = () => [];
  await expect(sheetBytes(format)).rejects.toThrow('The file could not be saved.');
  S.grid = null;
  await expect(sheetBytes(format)).rejects.toThrow('The file could not be saved.');
});

it('has other formats converted, and tells why that failed', async () => {
  call.mockResolvedValue({ ok: true, url: 'made' });
  expect(await sheetBytes('pdf')).toBe('made');
  expect(call.mock.lastCall![1]).toEqual({ from: 'xlsx', to: 'pdf', name: 'A.xlsx', fit: 1 });
  call.mockResolvedValue({ ok: false });
  await expect(sheetBytes('ods')).rejects.toThrow('The file could not be converted.');
  await expect(sheetBytes('pdf')).rejects.toThrow(
    'The PDF of the workbook could not be made: the converter on the server did not answer Save or share',
  );
});
