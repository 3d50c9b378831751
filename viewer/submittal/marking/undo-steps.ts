// Undo among several people. A step is the marks as they were before it; what somebody else does to a mark is entered
// in every step as if it had always been so, and no step can take it back.
import { authorOf, gmSig } from '../../marks/group/transfer.ts';
import { placed } from '../../marks/numbers.ts';
import type { TeamMark } from '../../marks/record.ts';

export type MarkList = readonly TeamMark[];

const same = (a: TeamMark, b: TeamMark | undefined) => a === b || (!!b && gmSig(a) === gmSig(b));

const byId = (marks: MarkList) => new Map(marks.map((mark) => [mark.id, mark]));

/** The marks as they were before the last step. */
export function takenBack(marks: MarkList, before: MarkList): TeamMark[] {
  const then = byId(before);
  const here = byId(marks);
  const back = marks
    .filter(({ id }) => then.has(id))
    .map((mark) => {
      const was = then.get(mark.id)!;
      return same(mark, was) ? mark : { ...was, ...authorOf(was, mark) };
    });
  return before.filter(({ id }) => !here.has(id)).reduce(placed, back);
}

/**
 * The steps after somebody else made, changed or removed the marks `foreign`, which led to `marks`. Steps of which
 * nothing is left go.
 */
export function besideOthers(
  steps: readonly MarkList[],
  marks: MarkList,
  foreign: ReadonlySet<string>,
): MarkList[] {
  const theirs = byId(marks.filter(({ id }) => foreign.has(id)));
  const entered = steps.map((before) => {
    const had = byId(before);
    return [
      ...before
        .filter(({ id }) => theirs.has(id) || !foreign.has(id))
        .map((mark) => theirs.get(mark.id) ?? mark),
      ...[...theirs.values()].filter(({ id }) => !had.has(id)),
    ];
  });
  return entered.filter((before, i) => {
    const after = byId(entered[i + 1] ?? marks);
    return before.length !== after.size || !before.every((mark) => same(mark, after.get(mark.id)));
  });
}
