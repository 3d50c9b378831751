// What a press on the cells means, whether by a finger or by the mouse.
import type { Point } from '../../../../kit/geometry.ts';
import { showAddress } from '../../../base/links.ts';
import { contains, keyOf } from '../../model/ranges.ts';
import type { Grid } from '../state.ts';
import type { Hit } from '../view/hits.ts';
import type { Selection } from '../view/selection.ts';
import { focusCells } from './actions.ts';
import { only, wholeLines, wholeSheet } from './next-selection.ts';
import { choose } from './selection-moves.ts';
import { finishTyping, isPointing } from './typing.ts';

/** What a hit selects. The active cell of a whole line is one that is on the screen. */
export function selectionAt({ book, view }: Grid, hit: Hit): Selection {
  if ('r' in hit) return only(hit);
  const active = view.cellNear({ x: 0, y: 0 });
  if (hit.kind === 'corner') return { ranges: [wholeSheet(book.active)], active };
  return {
    ranges: [wholeLines(book.active, hit.d, hit.line, hit.line)],
    active: { ...active, [hit.d]: hit.line },
  };
}

/** Whether the press belongs to something that lies over the cells: the editor, a note, the row below the last. */
export function isForOther({ view }: Grid, event: MouseEvent): boolean {
  const target = event.target as Element;
  if (!target.matches('.typing-field')) return view.footer.contains(target) || !!target.closest('.note-card');
  // The web view hands a field the touches near it, too.
  const { left, top, right, bottom } = target.getBoundingClientRect();
  return event.clientX >= left && event.clientX <= right && event.clientY >= top && event.clientY <= bottom;
}

/** Before a press selects: closes the editor, unless the press is to give it a reference. False when the cell refuses the text. */
export const makeWay = (grid: Grid): boolean => isPointing(grid) || finishTyping(grid);

export function showLink({ book, selection: { active } }: Grid): void {
  const link = book.active.hyperlink?.[keyOf(active.r, active.c)];
  if (link) showAddress(link.linkAddress);
}

/** The menu is for the selection when that was hit, else for what was hit. */
export function askForMenu(grid: Grid, at: Point, hit: Hit): void {
  if (!finishTyping(grid)) return;
  const selection = selectionAt(grid, hit);
  if (!grid.selection.ranges.some((range) => contains(range, selection.ranges[0]))) choose(grid, selection);
  focusCells(grid);
  grid.events.emit('menuAsked', at, hit);
}

export function setPointer(grid: Grid, pointer: Grid['pointer']): void {
  if (grid.pointer === pointer) return;
  grid.pointer = pointer;
  grid.events.emit('handlesChanged');
}
