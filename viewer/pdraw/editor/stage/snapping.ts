// From a pointer on the stage to the point that a tool uses: on an object, on the grid, or as it is.
import type { Point } from '../../base/primitive.ts';
import { DEFAULT_GRID, snapsToGrid, snapsToObjects } from '../preferences.ts';
import { curView, editable } from '../selection.ts';
import type { Editor } from '../state.ts';
import { nearest, type SnapResult, type SnapTarget, targets } from './snap-targets.ts';
import { pixelsToMm, s2m } from './viewport.ts';

/** The modifier keys of a pointer event. */
export type Modifiers = Partial<Pick<MouseEvent, 'altKey' | 'shiftKey' | 'ctrlKey' | 'metaKey'>>;

const SNAP_PIXELS = 8;

/** The nearest target within reach of a model point; none while objects are not snapped to. */
export function objectNear(editor: Editor, p: Point, excl?: ReadonlySet<string>): SnapTarget | null {
  const { S, x } = editor;
  const view = curView(editor);
  if (!view || !snapsToObjects(x.prefs)) return null;
  x.tg ??= targets(view, S.lib);
  return nearest(x.tg, p, pixelsToMm(editor, SNAP_PIXELS), excl);
}

export const gridStep = ({ x }: Editor) => x.prefs.grid || DEFAULT_GRID;

/** The nearest grid point; none while the grid is not snapped to. */
export function gridNear(editor: Editor, [x, y]: Point): Point | null {
  const step = gridStep(editor);
  return snapsToGrid(editor.x.prefs)
    ? [Math.round(x / step) * step + 0, Math.round(y / step) * step + 0]
    : null;
}

/** Alt snaps to nothing. */
export function snapAt(editor: Editor, keys: Modifiers, q: Point, excl?: ReadonlySet<string>): SnapResult {
  const p = s2m(editor, q);
  if (keys.altKey || !editable(editor)) return { p, anchor: null, mark: null };
  const target = objectNear(editor, p, excl);
  if (target) {
    const { k, ax = 0.5, ay = 0.5 } = target;
    return { p: [...target.p], anchor: k ? { k, ax, ay } : null, mark: target };
  }
  const onGrid = gridNear(editor, p);
  return { p: onGrid ?? p, anchor: null, mark: onGrid && { p: onGrid, kind: 'grid' } };
}
