// A sheet's list of border entries, worked out cell by cell.
import type { BorderEntry, BorderSide, GridSheet, Range } from '../../../codoc/grid.ts';
import { keyOf } from './ranges.ts';
import { oedNormHex } from './style.ts';

/** The file's name of each style number. */
export const OED_BORDER = [
  'none',
  'thin',
  'hair',
  'dotted',
  'dashed',
  'dashDot',
  'dashDotDot',
  'double',
  'medium',
  'mediumDashed',
  'mediumDashDot',
  'mediumDashDotDot',
  'slantDashDot',
  'thick',
] as const;

export const SIDES = ['l', 'r', 't', 'b'] as const;
export type Side = (typeof SIDES)[number];
export interface BorderLine {
  style: number;
  color: string;
}
export type CellBorders = { [S in Side]?: BorderLine };

/** For each type, the cells of a range that get each side. */
const PARTS = {
  'border-all': { l: 'all', r: 'all', t: 'all', b: 'all' },
  'border-none': { l: 'all', r: 'all', t: 'all', b: 'all' },
  'border-outside': { l: 'edge', r: 'edge', t: 'edge', b: 'edge' },
  'border-inside': { r: 'inner', b: 'inner' },
  'border-horizontal': { b: 'inner' },
  'border-vertical': { r: 'inner' },
  'border-top': { t: 'edge' },
  'border-bottom': { b: 'edge' },
  'border-left': { l: 'edge' },
  'border-right': { r: 'edge' },
} satisfies Record<string, { [S in Side]?: 'all' | 'edge' | 'inner' }>;
export type BorderType = keyof typeof PARTS;

/** Visits each side of each cell that a border type sets in a range. */
export function eachSide(
  type: string,
  range: Range,
  visit: (r: number, c: number, side: Side) => void,
  onlyRow?: number,
): void {
  if (!Object.hasOwn(PARTS, type)) return;
  for (const [side, part] of Object.entries(PARTS[type as BorderType]) as [Side, string][]) {
    const { row, column } = { row: [...range.row], column: [...range.column] };
    const across = side === 'l' || side === 'r' ? column : row;
    if (part === 'inner') across[1]--;
    else if (part === 'edge') across.fill(across[side === 'l' || side === 't' ? 0 : 1]);
    const [first, last] = [Math.max(row[0], onlyRow ?? 0), Math.min(row[1], onlyRow ?? Infinity)];
    for (let r = first; r <= last; r++) for (let c = column[0]; c <= column[1]; c++) visit(r, c, side);
  }
}

function workedOut(list: readonly BorderEntry[], onlyRow?: number): Record<string, CellBorders> {
  const cells: Record<string, CellBorders> = {};
  const colours = new Map<string | undefined, string>();
  const lineOf = ({ style, color }: BorderSide): BorderLine => {
    if (!colours.has(color)) colours.set(color, oedNormHex(color) || '#000000');
    return { style: Number(style) || 1, color: colours.get(color)! };
  };
  const set = (key: string, side: Side, line: BorderLine | null) => {
    if (line) (cells[key] ??= {})[side] = line;
    else if (cells[key]) {
      delete cells[key][side];
      if (Object.keys(cells[key]).length === 0) delete cells[key];
    }
  };
  for (const entry of list) {
    if (entry?.rangeType === 'cell' && entry.value) {
      const key = keyOf(entry.value.row_index, entry.value.col_index);
      for (const side of SIDES) {
        const given = entry.value[side];
        if (given !== undefined) set(key, side, given && Number(given.style) ? lineOf(given) : null);
      }
    } else if (entry?.rangeType === 'range') {
      const line = entry.borderType === 'border-none' ? null : lineOf(entry);
      for (const range of entry.range ?? [])
        if (range?.row && range.column)
          eachSide(entry.borderType, range, (r, c, side) => set(keyOf(r, c), side, line), onlyRow);
    }
  }
  return cells;
}

/** The borders by "r_c". Later entries override earlier ones. */
export const oedLsBorders = (list: readonly BorderEntry[] | undefined): Record<string, CellBorders> =>
  workedOut(list ?? []);

export type BordersAt = (r: number, c: number) => CellBorders | undefined;

function lookupFor(list: readonly BorderEntry[]): BordersAt {
  // Places in the list, so that a row's entries can be put in their order again.
  const ofRows: number[][] = [];
  const ofRanges: number[] = [];
  list.forEach((entry, i) => {
    if (entry?.rangeType === 'cell' && entry.value) (ofRows[entry.value.row_index] ??= []).push(i);
    else ofRanges.push(i);
  });
  const rows: Record<string, CellBorders>[] = [];
  const entriesFor = (r: number) =>
    ofRanges
      .concat(ofRows[r] ?? [])
      .sort((a, b) => a - b)
      .map((i) => list[i]);
  return (r, c) => (rows[r] ??= workedOut(entriesFor(r), r))[keyOf(r, c)];
}

const lookups = new WeakMap<readonly BorderEntry[], BordersAt>();

/** A sheet's borders as they are now, worked out only for the rows that are asked for, and once for each list. */
export function borderLookup({ config }: GridSheet): BordersAt {
  const list = config?.borderInfo;
  if (!list?.length) return () => undefined;
  if (!lookups.has(list)) lookups.set(list, lookupFor(list));
  return lookups.get(list)!;
}
