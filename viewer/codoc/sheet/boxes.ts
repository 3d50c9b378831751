// Other people in the grid: a box with a name around what each has selected, and a mark on each cell in its author's colour.
import type { SheetGrid } from '../grid.ts';
import type { SheetSession } from '../sync/sheet-editor.ts';

export function connectBoxes(_grid: SheetGrid) {
  return {
    attach(_session: SheetSession) {},
    detach() {},
    setAuthors(_on: boolean) {},
    paint() {},
  };
}
