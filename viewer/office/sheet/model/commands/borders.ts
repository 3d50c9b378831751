// Drawing borders.
import type { BorderEntry } from '../../../../codoc/grid.ts';
import { type BorderLine, type BorderType, borderLookup, eachSide } from '../borders.ts';
import type { BookEdit } from '../edits.ts';
import { needRoom, rangesOf, type Target } from './target.ts';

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
  const erases = type === 'border-none';
  const entries: BorderEntry[] = [{ rangeType: 'range', borderType: type, range: ranges, ...line }];
  for (const range of ranges)
    eachSide(erases || type === 'border-all' ? 'border-outside' : type, range, (r, c, side) => {
      const [down, across, facing] = FACING[side];
      const [row_index, col_index] = [r + down, c + across];
      if (now(row_index, col_index)?.[facing])
        entries.push({ rangeType: 'cell', value: { row_index, col_index, [facing]: erases ? null : line } });
    });
  return [
    {
      kind: 'settings',
      sheet: index,
      config: { ...config, borderInfo: (config?.borderInfo ?? []).concat(entries) },
    },
  ];
}
