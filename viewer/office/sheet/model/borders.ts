// A sheet's list of border entries, worked out cell by cell.
import type { BorderEntry, BorderSide, Range } from '../../../codoc/grid.ts';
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
): void {
  if (!Object.hasOwn(PARTS, type)) return;
  for (const [side, part] of Object.entries(PARTS[type as BorderType]) as [Side, string][]) {
    const { row, column } = { row: [...range.row], column: [...range.column] };
    const across = side === 'l' || side === 'r' ? column : row;
    if (part === 'inner') across[1]--;
    else if (part === 'edge') across.fill(across[side === 'l' || side === 't' ? 0 : 1]);
    for (let r = row[0]; r <= row[1]; r++) for (let c = column[0]; c <= column[1]; c++) visit(r, c, side);
  }
}

/** The borders by "r_c". Later entries override earlier ones. */
export function oedLsBorders(list: readonly BorderEntry[] | undefined): Record<string, CellBorders> {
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
  for (const entry of list ?? []) {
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
          eachSide(entry.borderType, range, (r, c, side) => set(keyOf(r, c), side, line));
    }
  }
  return cells;
}

const NO_ENTRIES: BorderEntry[] = [];
const indexed = new WeakMap<readonly BorderEntry[], Record<string, CellBorders>>();

/** `oedLsBorders`, worked out once for each list: a workbook replaces its lists and never changes one. */
export function bordersOf(list: readonly BorderEntry[] = NO_ENTRIES): Readonly<Record<string, CellBorders>> {
  if (!indexed.has(list)) indexed.set(list, oedLsBorders(list));
  return indexed.get(list)!;
}
