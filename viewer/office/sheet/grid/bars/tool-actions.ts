// What the screen's sheet tools do in the grid, on the first selected range.
import type { GridTool } from '../../../../codoc/grid.ts';
import { t } from '../../../base/texts.ts';
import { clearContents } from '../../model/commands/clearing.ts';
import { type Switch, setNumberFormat, setStyle, toggleStyle } from '../../model/commands/formats.ts';
import { freeze, insertLines } from '../../model/commands/lines.ts';
import { mergeCells, mergeLosesValues, unmergeCells } from '../../model/commands/merging.ts';
import type { Target } from '../../model/commands/target.ts';
import type { BookEdit } from '../../model/edits.ts';
import { frozenCounts } from '../../model/moves.ts';
import { redo, targetOf, undo } from '../input/actions.ts';
import type { Grid } from '../state.ts';
import { confirmLoss } from './dialog.ts';
import { clearFilter, startFilter } from './filter.ts';
import { sortAfterAsking } from './sort.ts';
import { addAndShowSheet } from './tabs.ts';

type Action = (grid: Grid, value: string) => void;

const firstRange = (grid: Grid): Target => ({ ...targetOf(grid), ranges: grid.selection.ranges.slice(0, 1) });

/** Asks first when values would be lost. Throws a `Refusal`. */
export function mergeAfterAsking(grid: Grid, target: (grid: Grid) => Target): void {
  const edits = mergeCells(target(grid));
  if (!mergeLosesValues(target(grid))) grid.book.apply(edits, 'person');
  else
    confirmLoss(
      grid,
      t('Merge the cells?'),
      t('Only the first value is kept. The others are deleted.'),
      t('Merge'),
      () => grid.book.apply(mergeCells(target(grid)), 'person'),
    );
}

const editing =
  (command: (target: Target, value: string) => BookEdit[]): Action =>
  (grid, value) =>
    grid.book.apply(command(firstRange(grid), value), 'person');

const toggling = (key: Switch) => editing((target) => toggleStyle(target, key));

const sorting =
  (descending: boolean): Action =>
  (grid) =>
    sortAfterAsking(grid, firstRange, descending, grid.selection.ranges[0].column[0]);

const ACTIONS: Record<GridTool, Action> = {
  undo,
  redo,
  find: ({ events }) => events.emit('dialogAsked', 'replace'),
  clear: editing(clearContents),
  frow: editing((target) => freeze(target, 1, frozenCounts(target.sheet.frozen).c)),
  fcol: editing((target) => freeze(target, frozenCounts(target.sheet.frozen).r, 1)),
  funf: editing((target) => freeze(target, 0, 0)),
  rabove: editing((target) => insertLines(target, 'r', 'before', 1)),
  rbelow: editing((target) => insertLines(target, 'r', 'after', 1)),
  cleft: editing((target) => insertLines(target, 'c', 'before', 1)),
  cright: editing((target) => insertLines(target, 'c', 'after', 1)),
  sheet: addAndShowSheet,
  link: ({ events }) => events.emit('dialogAsked', 'link'),
  comment: ({ events }) => events.emit('dialogAsked', 'note'),
  bold: toggling('bl'),
  italic: toggling('it'),
  underline: toggling('un'),
  strike: toggling('cl'),
  // The kind after the bar is not needed: a cell's kind follows from its value and the code.
  num: editing((target, value) => setNumberFormat(target, value.split('|')[0])),
  wrap: editing((target) => setStyle(target, { tb: '2' })),
  merge: (grid) => mergeAfterAsking(grid, firstRange),
  unmerge: editing(unmergeCells),
  align: editing((target, value) => setStyle(target, { ht: String(Number.parseInt(value, 10) || 0) })),
  sorta: sorting(false),
  sortd: sorting(true),
  filter: (grid) => startFilter(firstRange(grid)),
  nofilter: clearFilter,
};

export const runTool = (grid: Grid, key: GridTool, value: string): void => ACTIONS[key](grid, value);
