// The shared state of a workbook: sheets with their cells and settings, that change by ops only.
import type { SheetModel } from '../engine.ts';
import type { ApplyResult, AuthorStamp, SheetOp, SheetRecord, SheetState } from '../records.ts';
import { entry, put } from './entries.ts';
import { keyRC, rcCfg, shiftIdx, shiftKey, shiftRange } from './lines.ts';
import { replaceState } from './reset.ts';
import { clone, whole } from './stable.ts';
import { transform } from './transform.ts';

/**
 * The settings that a `cfg` op may write; any other name is refused. `rcCfg` moves these same six,
 * so a new name that holds row or column numbers needs a step there too.
 */
const CFG = ['merge', 'rowlen', 'columnlen', 'rowhidden', 'colhidden', 'borderInfo'] as const;

const failed = (code: 'gone' | 'exists' | 'bad'): ApplyResult => ({ ok: false, code });
/**
 * Only null and undefined become null: a previous value of 0 or an empty text is kept.
 */
const done = (prev: unknown = null): ApplyResult => ({ ok: true, prev: prev ?? null });

const empty = (): SheetState => ({ v: 1, k: 'sheet', s: {}, a: {} });

/** A sheet's key in the state. */
const sk = (sid: string): string => `#${sid}`;
const sheet = (state: SheetState, sid: string): SheetRecord | null => entry(state.s, sk(sid)) ?? null;
/**
 * Takes the `#` off again. With it, ids like 10 and 2 keep the order in which they were added;
 * bare whole numbers would be listed in ascending order.
 */
const sids = (state: SheetState): string[] => Object.keys(state.s).map((key) => key.slice(1));

/** A null or absent value removes the entry. Answers the value before. */
function replaceEntry<Value>(map: Record<string, Value>, key: string, value: Value | null | undefined) {
  const prev = entry(map, key);
  if (value === null || value === undefined) delete map[key];
  else put(map, key, clone(value));
  return prev;
}

/**
 * Fills in what a new sheet lacks and copies the rest, so the state shares nothing with the op. A
 * size of -4 or one that is no number becomes 0.
 */
const wholeSheet = (record: Partial<SheetRecord> | undefined): SheetRecord => ({
  m: clone(record?.m) ?? ({} as SheetRecord['m']),
  rows: Math.max(0, whole(record?.rows)),
  cols: Math.max(0, whole(record?.cols)),
  cfg: clone(record?.cfg) ?? {},
  c: clone(record?.c) ?? {},
});

/** `c` and the members of `cfg` are replaced, never changed. */
function moveLines(record: SheetRecord, d: 'r' | 'c', at: number, n: number): void {
  if (n === 0) return;
  // A new map, because moving inside the old one could overwrite a cell not yet moved: with one
  // row inserted at 0, `0,0` lands on `1,0`.
  const cells: SheetRecord['c'] = {};
  for (const key of Object.keys(record.c)) {
    const moved = shiftKey(key, d, at, n);
    if (moved !== null) cells[moved] = record.c[key]!;
  }
  record.c = cells;
  rcCfg(record.cfg, d, at, n);
  const size = d === 'r' ? 'rows' : 'cols';
  record[size] = Math.max(0, record[size] + n);
}

/** Changes the state in place; an op that fails changes nothing. Without a stamp nobody is noted as the author. */
function apply(state: SheetState, op: SheetOp, stamp: AuthorStamp | null): ApplyResult {
  const sign = (key: string) => stamp && put(state.a, key, stamp);
  // This first switch settles the ops that need no existing sheet and refuses unknown kinds; the
  // second can then rely on `record`.
  switch (op.o) {
    case 'reset':
      replaceState(state, op.s);
      return done();
    case 'evt':
      return done();
    case 'sadd':
      if (sheet(state, op.s)) return failed('exists');
      put(state.s, sk(op.s), wholeSheet(op.v));
      sign(`${op.s}|m`);
      return done();
    case 'cell':
    case 'cfg':
    case 'meta':
    case 'sdel':
    case 'rc':
      break;
    default:
      return failed('bad');
  }
  const record = sheet(state, op.s);
  if (!record) return failed('gone');
  switch (op.o) {
    case 'cell':
      sign(`${op.s}|${op.k}`);
      return done(replaceEntry(record.c, op.k, op.v));
    case 'cfg':
      // Must come before `sign`, or a refused op would still leave a stamp.
      if (!CFG.includes(op.k)) return failed('bad');
      sign(`${op.s}|cfg|${op.k}`);
      return done(replaceEntry(record.cfg as Record<string, unknown>, op.k, op.v));
    case 'meta': {
      const prev = record.m;
      record.m = clone(op.v) ?? ({} as SheetRecord['m']);
      sign(`${op.s}|m`);
      return done(prev);
    }
    case 'sdel':
      delete state.s[sk(op.s)];
      sign(`${op.s}|m`);
      // The whole removed sheet is the previous value, cells and settings included.
      return done(record);
    case 'rc':
      // Any `d` other than `c` counts as rows, and an `n` without a leading number becomes 0,
      // which moves nothing.
      moveLines(record, op.d === 'c' ? 'c' : 'r', whole(op.at), whole(op.n));
      return done();
  }
}

export const Sheet: SheetModel = {
  CFG,
  empty,
  apply,
  sk,
  sheet,
  sids,
  keyRC,
  shiftIdx,
  shiftRange,
  shiftKey,
  rcCfg,
  transform,
};
