// The order and numbering of marks.
import type { TeamMark } from './record.ts';

/** The marks by page and, on one page, as they were drawn. */
export function inOrder(marks: readonly TeamMark[]): TeamMark[] {
  return [...marks].sort((a, b) => a.page - b.page);
}

/** The number of every mark by its id, from 1. Never stored: a mark on an earlier page moves the others up. */
export function numbersOf(marks: readonly TeamMark[]): Map<string, number> {
  return new Map(inOrder(marks).map((mark, i) => [mark.id, i + 1]));
}

/** The pages that hold marks, ascending. */
export function pagesOf(marks: readonly TeamMark[]): number[] {
  return [...new Set(inOrder(marks).map((mark) => mark.page))];
}
