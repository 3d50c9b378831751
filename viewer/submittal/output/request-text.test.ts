/*
 * Checks the names given to output files and the text that lists a document's marks. Names and
 * notes are read from shared state, so each test fills `takeConfig` or `S` before it calls them.
 */
import { expect, test } from 'vitest';
import type { TeamMark } from '../../marks/record.ts';
import { numbers, sortedMarks } from '../marking/marks.ts';
import { noRights, S, takeConfig } from '../state.ts';
import { fileName, markedName, safeFileName } from './file-names.ts';
import { noteText, sbmkReason } from './request-text.ts';

// In the last title the space is the 120th character, and the name must end before it.
test.each([
  ['a/b\\c:d*e?"f"<g>|h\ti', 'a b c d e f g h i'],
  ['  Plan A . . ', 'Plan A'],
  ['???', 'document'],
  [`${'x'.repeat(119)} end`, 'x'.repeat(119)],
])('%j makes a safe file name', (title, name) => {
  expect(safeFileName(title, '.png')).toBe(`${name}.png`);
});

test('the copy is named after the document', () => {
  takeConfig({ can: noRights(), name: 'Plan.PDF' });
  expect([fileName(), markedName()]).toEqual(['Plan.pdf', 'Plan (marked).pdf']);
});

const mark = (id: string, page: number, text: string) =>
  ({ id, page, page_label: `A-${page}`, tool: 'pin', text }) as TeamMark;

test('marks are told in number order below the words, and a long text is cut', () => {
  // The mark on page 1 stands second here but is numbered 1; the empty text drops the colon too.
  S.marks = [mark('b', 3, ''), mark('a', 1, ' wrong\n  cable ')];
  const list = '1. Comment — Page A-1: wrong cable\n2. Comment — Page A-3';
  const reason = (words: string) => sbmkReason(words, sortedMarks(), numbers());
  expect(reason(' Too small. ')).toBe(`Too small.\n\nMarks on the PDF (see the marked copy):\n${list}`);
  expect(reason('')).toBe(`Marks on the PDF (see the marked copy):\n${list}`);
  expect(reason('x'.repeat(3000))).toBe(`${'x'.repeat(2998)}…`);
  S.note = 'y'.repeat(4000);
  expect(noteText()).toBe(`${'y'.repeat(3998)}…`);
  // Without marks the same 4000 characters come back whole; with them, 3998 and an ellipsis were
  // left.
  S.marks = [];
  expect(noteText()).toBe(S.note);
});
