// The order and numbering of marks.
import type { TeamMark } from './record.ts';

/** Ids begin with the time as well, to the millisecond. */
const madeBefore = (a: TeamMark, b: TeamMark) =>
  a.created === b.created ? a.id < b.id : a.created < b.created;

/** The list with one more mark: by the time it was made, so that its number is the same on every screen. */
export function placed(marks: readonly TeamMark[], mark: TeamMark): TeamMark[] {
  const at = marks.findLastIndex((one) => madeBefore(one, mark)) + 1;
  return [...marks.slice(0, at), mark, ...marks.slice(at)];
}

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
