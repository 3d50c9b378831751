// An empty sheet, as a new tab and a workbook without worksheets show it.
import type { GridSheet } from '../../../codoc/grid.ts';

export const blankSheet = (name = 'Sheet1', index = 'n1', order = 0): GridSheet => ({
  name,
  index,
  order,
  status: 1,
  celldata: [],
  row: 100,
  column: 26,
  defaultColWidth: 64,
  defaultRowHeight: 20,
  config: {},
  hyperlink: {},
});
