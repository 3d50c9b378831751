// Moves the ops that two sides made without knowing of each other over one another, so that both end with the same lines.
import type { LinesOp, SheetOp } from '../records.ts';
import { whole } from './stable.ts';
import { transform } from './transform.ts';

type Crossed = { earlier: SheetOp[]; later: SheetOp | null };

/** How many lines the deletion has before the place where the insertion falls into it; 0 when it does not. */
function linesBefore(insertion: LinesOp, deletion: LinesOp): number {
  const [added, deleted] = [whole(insertion.n), -whole(deletion.n)];
  const before = whole(insertion.at) - whole(deletion.at);
  return added > 0 && deleted > 0 && before > 0 && before < deleted ? before : 0;
}

const meet = (a: LinesOp, b: LinesOp) => String(a.s) === String(b.s) && (a.d === 'c') === (b.d === 'c');

/**
 * Two ops for the same state, each as it reads after the other. The later one decides: its deletion takes in the lines
 * that the earlier one inserted inside it; its insertion stays, and the earlier deletion becomes two around it.
 */
function cross(earlier: SheetOp, later: SheetOp): Crossed {
  const moved = transform(later, earlier as LinesOp, false);
  if (earlier.o === 'rc' && later.o === 'rc' && meet(earlier, later)) {
    if (linesBefore(earlier, later)) return { earlier: [], later: moved };
    const before = linesBefore(later, earlier);
    if (before) {
      const behind = { ...earlier, at: whole(later.at) + whole(later.n), n: whole(earlier.n) + before };
      return { earlier: [behind, { ...earlier, n: -before }], later: moved };
    }
  }
  const left = transform(earlier, later as LinesOp, true);
  return { earlier: left ? [left] : [], later: moved };
}

/**
 * `own` was made without knowing of `others`, which were sequenced before it; each list is in the order made. Answers
 * the others as they read once all of `own` has happened, and `own` as it reads after the others: null, in its place,
 * for an op with nothing left. A screen moves an arriving op over its pending lines so, a server a push over the lines
 * that its sender did not know of.
 */
export function weave<Own extends SheetOp>(
  others: readonly SheetOp[],
  own: readonly Own[],
): { others: SheetOp[]; own: (Own | null)[] } {
  let waiting = [...others];
  const moved = own.map((op) => {
    let late: SheetOp | null = op;
    waiting = waiting.flatMap((other) => {
      if (!late) return [other];
      const both = cross(other, late);
      late = both.later;
      return both.earlier;
    });
    return late as Own | null;
  });
  return { others: waiting, own: moved };
}
