// The page that the grid view's browser test looks at: a view with a selection, and no input or bars.
import '../../viewer/kit/theme.css';
import '../../viewer/office/sheet/grid/grid.css';
import type { GridSheet } from '../../viewer/codoc/grid.ts';
import { parseRange } from '../../viewer/office/sheet/formulas/addresses.ts';
import { freshGrid, type Grid, select } from '../../viewer/office/sheet/grid/state.ts';
import { Workbook } from '../../viewer/office/sheet/model/workbook.ts';

const bare = {
  grid: null as unknown as Grid,
  show(sheets: readonly GridSheet[]): void {
    bare.grid?.view.destroy();
    bare.grid = freshGrid(new Workbook(sheets), true);
    document.body.replaceChildren(bare.grid.root);
    bare.grid.view.paintNow();
  },
  range: (address: string) => parseRange(address)!,
  select: (address: string) => select(bare.grid, address.split(',').map(bare.range)),
};

declare global {
  interface Window {
    bare: typeof bare;
  }
}
window.bare = bare;
