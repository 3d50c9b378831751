/*
 * Checks how typed text, names and keys turn into formula edits and selections, with no view
 * involved. The first tests hand plain strings and selections to the functions under test; in the
 * formula tables a bar marks the caret and is cut out before the call. The typing tests share a
 * helper that opens the editor on A2 of a small workbook. Two of them then apply a peer's change,
 * and the outcome is read from the cells and from the grid's typing state.
 */
import { expect, it, vi } from 'vitest';
import { workbookOf } from '../../../../../devapp/testing/workbook.ts';
import { createEmitter } from '../../../../kit/events.ts';
import { toast } from '../../../base/page.ts';
import { cellName, rangeName } from '../../formulas/addresses.ts';
import { mergeCells } from '../../model/commands/merging.ts';
import { nextCell } from '../../model/navigation.ts';
import type { Grid } from '../state.ts';
import { cycled, only, stretched, type Way } from './next-selection.ts';
import { placeNamed, takesReference, withNextAnchors } from './references.ts';
import { connectTyping, finishTyping, leaveTyping, startTyping } from './typing.ts';

// Vitest lifts this above the imports, so the modules under test get the mocked toast too, and its
// calls can be inspected.
vi.mock('../../../base/page.ts');

it.each([
  ['=|', true],
  ['=SUM(A1, |)', true],
  ['="a"&|', true],
  ['=A1|', false],
  ['=A1+|B1', false],
  ['="a, |', false],
  ['1+|', false],
])('knows whether %s waits for a reference', (text, expected) => {
  // The bar's index is also the caret's offset once the bar is gone: '=A1+|B1' becomes '=A1+B1'
  // with an empty caret range at 4.
  const at = text.indexOf('|');
  expect(takesReference(text.replace('|', ''), [at, at])).toBe(expected);
});

it.each([
  ['=d3|*E3', '=$d$3|*E3'],
  ['=SUM(Data!$A$1:$B|$19)', '=SUM(Data!A$1:B$19|)'],
  ['=2*|AA$11', '=2*$AA11|'],
  ['=$A1|', '=A1|'],
  ['=LOG10|(2)', null],
  ['="A1|"', null],
  ['A1|', null],
])('changes the anchors in %s', (typed, expected) => {
  // The result is written with its own bar at `end`, so each row checks both text and caret; null
  // passes through && unchanged.
  const next = withNextAnchors(typed.replace('|', ''), typed.indexOf('|'));
  expect(next && `${next.text.slice(0, next.end)}|${next.text.slice(next.end)}`).toBe(expected);
});

it('finds the place that the name box names', () => {
  // Inside a quoted sheet name an apostrophe is doubled, so this points at the sheet B's. Looking
  // up 'rate' also shows that case does not matter.
  const names = [{ name: 'Rate', sheet: null, formula: "'B''s'!$C$2" }];
  const { book } = workbookOf({ A: [], "B's": [] }, { names });
  const places = ['b5', "B's!A1:B2", 'rate', 'None!A1', 'A0', ''].map((text) => placeNamed(book, text));
  expect(places.map((place) => place && `${place.sheet.name} ${rangeName(place.range)}`)).toEqual([
    'A B5',
    "B's A1:B2",
    "B's C2",
    null,
    null,
    null,
  ]);
});

it('stretches, shrinks and walks a selection across a merge', () => {
  const { book, at, run } = workbookOf({ A: [] });
  run(mergeCells(at('A3:A4')));
  let selection = only({ r: 1, c: 0 });
  const stretch = (by: Way['by']) => {
    selection = stretched(book.active, selection, { d: 'r', by }, (from) =>
      nextCell(book, book.active, from, 'r', by),
    );
    return rangeName(selection.ranges[0]);
  };
  // The first step reaches A3 and takes in the whole merge. The fourth passes over the merge in
  // one go, back to A2, and the sixth meets the sheet's edge and changes nothing.
  expect(([1, 1, -1, -1, -1, -1] as const).map(stretch)).toEqual([
    'A2:A4',
    'A2:A5',
    'A2:A4',
    'A2',
    'A1:A2',
    'A1:A2',
  ]);

  // Row 4 of column A lies inside the merge, so Enter skips it and goes to B3; after B4 it wraps
  // round to A3.
  selection = { ranges: [...at('A3:B4').ranges], active: { r: 2, c: 0 } };
  const enter = () => {
    selection = cycled(book, selection, { d: 'r', by: 1 });
    return cellName(selection.active.r, selection.active.c);
  };
  expect([enter(), enter(), enter()]).toEqual(['B3', 'B4', 'A3']);
});

/** Typing needs no view while the sheet stays the same. */
function typingIntoA2(text?: string) {
  const made = workbookOf({ A: [[1], [2]] });
  const { book } = made;
  const grid = {
    book,
    shown: 'A',
    selection: only({ r: 1, c: 0 }),
    editable: true,
    events: createEmitter(),
  } as unknown as Grid;
  book.listen((change) => grid.events.emit('changed', change));
  connectTyping(grid);
  startTyping(grid, text);
  return { ...made, grid };
}

it("moves the open editor and its formula with a peer's inserted row, and closes it with a deleted one", () => {
  const { grid, book, rows } = typingIntoA2('=A1*2');
  // The new first row pushes the edited cell to A3 and the formula's A1 to A2.
  book.apply([{ kind: 'lines', sheet: 'A', d: 'r', at: 0, n: 1 }], 'peer');
  finishTyping(grid);
  expect(rows('A1:A3')).toEqual(['', '1', '=A2*2']);

  startTyping(grid, 'late');
  book.apply([{ kind: 'lines', sheet: 'A', d: 'r', at: 1, n: -1 }], 'peer');
  expect(grid.typing).toBeNull();
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining('deleted'), 'warn');
});

it("keeps a peer's value under an editor that was only opened", () => {
  // Without a text the editor holds what the cell had, and finishing must not write that back over
  // the peer's 9.
  const { grid, book, rows } = typingIntoA2();
  book.apply([{ kind: 'cells', sheet: 'A', cells: [{ r: 1, c: 0, v: { v: 9 } }] }], 'peer');
  finishTyping(grid);
  expect(rows('A2')).toEqual(['9']);
});

it('keeps a malformed formula as a text when the editor has to close', () => {
  const { grid, cell } = typingIntoA2('=A1+*');
  // Finishing refuses the formula and can be tried again, while leaving cannot refuse: the text
  // lands in `v`, with no formula in `f`.
  expect(finishTyping(grid)).toBe(false);
  leaveTyping(grid);
  expect([grid.typing, cell('A2')?.v, cell('A2')?.f]).toEqual([null, '=A1+*', undefined]);
});
