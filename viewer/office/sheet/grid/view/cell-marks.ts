// The small signs in cells: the corner that tells of a note, and a filter's buttons.
import type { ListFilter } from '../../../../codoc/grid.ts';
import { holds } from '../../model/ranges.ts';
import type { Brush } from './brush.ts';
import { type Area, COLOURS, hairline, type Scene } from './scene.ts';

/** The filter whose button the cell has. */
export const filterAt = ({ filters }: Pick<Scene, 'filters'>, r: number, c: number): ListFilter | undefined =>
  filters.find(({ range }) => r === range.row[0] && holds(range, r, c));

export const buttonSize = ({ x }: Scene): number => Math.round(18 * x.scale);

export function paintNoteMark(brush: Brush, scene: Scene, cell: Area): void {
  const [right, top, size] = [cell.x[1] - hairline(scene), cell.y[0], 7 * scene.x.scale];
  brush.fillShape(
    [
      [right - size, top],
      [right, top],
      [right, top + size],
    ],
    COLOURS.note,
  );
}

/** The outlines on a button, which is 18 across. */
const ARROW = [5, 7, 13, 7, 9, 12];
const FUNNEL = [4, 4, 14, 4, 10, 9, 10, 14, 8, 13, 8, 9];

/** In the bottom right corner. A column that filters shows a funnel on green. */
export function paintFilterButton(brush: Brush, scene: Scene, cell: Area, isOn: boolean): void {
  const hair = hairline(scene);
  const size = Math.min(buttonSize(scene), cell.x[1] - cell.x[0] - hair, cell.y[1] - cell.y[0] - hair);
  const [left, top] = [cell.x[1] - hair - size, cell.y[1] - hair - size];
  const inset = (by: number): Area => ({ x: [left + by, left + size - by], y: [top + by, top + size - by] });
  brush.fill(inset(0), COLOURS.headLine);
  brush.fill(inset(hair), isOn ? COLOURS.chosen : COLOURS.head);
  const outline = (isOn ? FUNNEL : ARROW).map((length) => (length * size) / 18);
  const points = outline.flatMap((x, i): [number, number][] =>
    i % 2 ? [] : [[left + x, top + outline[i + 1]]],
  );
  brush.fillShape(points, isOn ? COLOURS.paper : COLOURS.headText);
}
