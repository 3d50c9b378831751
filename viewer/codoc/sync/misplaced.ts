// A server may apply a push as it came, though others have moved lines that its sender did not know of. Then the push has
// changed other cells and lines than it was meant to.
import { weave } from '../model/crossing.ts';
import { whole } from '../model/stable.ts';
import type { Pushed, SheetOp } from '../records.ts';
import { linesOf } from './sheet-ops.ts';
import type { Arrived } from './side.ts';

/** Where an op changes something; empty when nowhere. */
function placeOf(op: SheetOp | null | undefined): string {
  if (op?.o === 'rc') return whole(op.n) === 0 ? '' : `${whole(op.at)} ${whole(op.n)}`;
  return op?.o === 'cell' ? op.k : (op?.o ?? '');
}

/** Whether the server has put an op of the push elsewhere than the lines call for that others had moved before it. */
export function isMisplaced(
  arrived: readonly Arrived<SheetOp>[],
  pushed: readonly Pushed<SheetOp>[],
): boolean {
  const first = arrived.findIndex(({ own }) => own);
  const before = linesOf(arrived.slice(0, Math.max(first, 0)).map(({ op }) => op));
  if (before.length === 0) return false;
  const { own } = weave(before, pushed);
  const meant = new Map(pushed.map(({ c }, i) => [c, own[i]]));
  return arrived.some(({ op, own }) => own && placeOf(op) !== placeOf(meant.get(op.c)));
}
