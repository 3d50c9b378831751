// Drawing borders.
import type { BorderEntry, Range } from '../../../../codoc/grid.ts';
import { type BorderLine, type BorderType, borderLookup, eachSide, type Side } from '../borders.ts';
import type { BookEdit } from '../edits.ts';
import { heightOf } from '../ranges.ts';
import { linesIn, needRoom, rangesOf, sparedRows, type Target } from './target.ts';

/** The neighbour that shares a side, and its name for that side. */
const FACING = { l: [0, -1, 'r'], r: [0, 1, 'l'], t: [-1, 0, 'b'], b: [1, 0, 't'] } as const;

/** An edge belongs to two cells: where the neighbour has a line of its own on it, that one changes too. */
export function setBorders(
  target: Target,
  type: BorderType,
  line: BorderLine = { style: 1, color: '#000000' },
): BookEdit[] {
  const { index, config } = target.sheet;
  const ranges = rangesOf(target);
  ranges.forEach(needRoom);
  const now = borderLookup(target.sheet);
  const spared = sparedRows(target);
  const erases = type === 'border-none';
  const entries: BorderEntry[] = [];
  const set = (row_index: number, col_index: number, side: Side) =>
    entries.push({ rangeType: 'cell', value: { row_index, col_index, [side]: erases ? null : line } });
  const shownRows = (range: Range) => linesIn(range.row).filter((r) => !spared.has(r));
  const eachShown = (part: BorderType, range: Range, visit: (r: number, c: number, side: Side) => void) => {
    const rows = shownRows(range);
    if (rows.length === 0) return;
    eachSide(part, { ...range, row: [0, rows.length - 1] }, (r, c, side) => visit(rows[r], c, side));
  };
  const isWhole = (range: Range) => shownRows(range).length === heightOf(range);
  const whole = ranges.filter(isWhole);
  if (whole.length > 0) entries.push({ rangeType: 'range', borderType: type, range: whole, ...line });
  for (const range of ranges) if (!whole.includes(range)) eachShown(type, range, set);
  for (const range of ranges)
    eachShown(erases || type === 'border-all' ? 'border-outside' : type, range, (r, c, side) => {
      const [down, across, facing] = FACING[side];
      if (!spared.has(r + down) && now(r + down, c + across)?.[facing]) set(r + down, c + across, facing);
    });
  return [
    {
      kind: 'settings',
      sheet: index,
      config: { ...config, borderInfo: (config?.borderInfo ?? []).concat(entries) },
    },
  ];
}
