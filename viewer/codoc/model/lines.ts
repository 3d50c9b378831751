// Where rows and columns go when `n` lines are inserted before `at`, or for a negative `n` deleted from `at` on.
import { isRecord } from '../../kit/json-values.ts';
import type { BorderEntry, Merge, SheetSettings } from '../grid.ts';
import { whole } from './stable.ts';

/** The line's new index; null when it was deleted. */
export function shiftIdx(index: number, at: number, n: number): number | null {
  if (index < at) return index;
  return index < at - n ? null : index + n;
}

/** The new first and last line of a range: it takes in lines inserted inside it. Null when all of it was deleted. */
export function shiftRange(
  [first, last]: readonly [number, number],
  at: number,
  n: number,
): [number, number] | null {
  const from = shiftIdx(first, at, n) ?? at;
  const to = shiftIdx(last, at, n) ?? at - 1;
  return to < from ? null : [from, to];
}

/** A cell key's row and column. */
export function keyRC(key: string): [row: number, column: number] {
  const [row, column] = String(key).split(',');
  return [whole(row), whole(column)];
}

/** The cell's new key; null when it was deleted. */
export function shiftKey(key: string, d: 'r' | 'c', at: number, n: number): string | null {
  const place = keyRC(key);
  const line = d === 'r' ? 0 : 1;
  const moved = shiftIdx(place[line], at, n);
  if (moved === null) return null;
  place[line] = moved;
  return `${place[0]},${place[1]}`;
}

function shiftMap(map: Record<string, number>, at: number, n: number): Record<string, number> {
  const moved: Record<string, number> = {};
  for (const [key, value] of Object.entries(map)) {
    const index = shiftIdx(Number(key), at, n);
    if (index !== null) moved[index] = value;
  }
  return moved;
}

function shiftMerges(
  merges: Record<string, Merge>,
  rows: boolean,
  at: number,
  n: number,
): Record<string, Merge> {
  const [start, span] = rows ? (['r', 'rs'] as const) : (['c', 'cs'] as const);
  const moved: Record<string, Merge> = {};
  for (const merge of Object.values(merges)) {
    const range = merge && shiftRange([merge[start], merge[start] + (merge[span] || 1) - 1], at, n);
    if (!range) continue;
    const copy = { ...merge, [start]: range[0], [span]: range[1] - range[0] + 1 };
    moved[`${copy.r}_${copy.c}`] = copy;
  }
  return moved;
}

function shiftBorder(entry: BorderEntry, rows: boolean, at: number, n: number): BorderEntry[] {
  if (!entry) return [];
  if (entry.rangeType === 'cell' && entry.value) {
    const key = rows ? 'row_index' : 'col_index';
    const index = shiftIdx(entry.value[key], at, n);
    if (index === entry.value[key]) return [entry];
    return index === null ? [] : [{ ...entry, value: { ...entry.value, [key]: index } }];
  }
  if (!('range' in entry) || !Array.isArray(entry.range)) return [entry];
  const key = rows ? 'row' : 'column';
  const range = entry.range.flatMap((one) => {
    if (!Array.isArray(one?.[key])) return one ? [one] : [];
    const pair = shiftRange(one[key], at, n);
    return pair ? [{ ...one, [key]: pair }] : [];
  });
  return range.length > 0 ? [{ ...entry, range }] : [];
}

/**
 * Moves a sheet's sizes, hidden lines, merges and borders. The members of `cfg` are replaced, never changed. Settings also
 * come from the server and from other people: what has not the expected shape stays as it is.
 */
export function rcCfg(cfg: SheetSettings, d: 'r' | 'c', at: number, n: number): void {
  const rows = d === 'r';
  for (const key of rows ? (['rowlen', 'rowhidden'] as const) : (['columnlen', 'colhidden'] as const))
    if (isRecord(cfg[key])) cfg[key] = shiftMap(cfg[key], at, n);
  if (isRecord(cfg.merge)) cfg.merge = shiftMerges(cfg.merge, rows, at, n);
  if (Array.isArray(cfg.borderInfo))
    cfg.borderInfo = cfg.borderInfo.flatMap((entry) => shiftBorder(entry, rows, at, n));
}
