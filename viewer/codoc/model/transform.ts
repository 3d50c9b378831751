// Moves an op over lines that moved before it, so that it still does what it was meant to do.
import type { LinesOp, SheetOp } from '../records.ts';
import { shiftKey, shiftRange } from './lines.ts';
import { whole } from './stable.ts';

const axis = (op: LinesOp) => (op.d === 'c' ? 'c' : 'r');

/** Of two inserts at the same place, the lines of the one sequenced first come first. */
function insertAt(at: number, over: number, n: number, first: boolean): number {
  if (n > 0) return at > over || (at === over && !first) ? at + n : at;
  return at <= over ? at : Math.max(over, at + n);
}

function movedLines(op: LinesOp, overAt: number, overN: number, first: boolean): LinesOp | null {
  const at = whole(op.at);
  const n = whole(op.n);
  if (n >= 0) return { ...op, at: insertAt(at, overAt, overN, first), n };
  const left = shiftRange([at, at - n - 1], overAt, overN);
  return left && { ...op, at: left[0], n: left[0] - left[1] - 1 };
}

/** The op as it has to be once `lines` have moved; null when it no longer applies. `first`: it was sequenced before them. */
export function transform(op: SheetOp, lines: LinesOp, first: boolean): SheetOp | null {
  if (lines?.o !== 'rc' || !('s' in op) || String(op.s) !== String(lines.s)) return op;
  const n = whole(lines.n);
  const at = whole(lines.at);
  if (n === 0) return op;
  switch (op.o) {
    case 'cell': {
      const k = shiftKey(op.k, axis(lines), at, n);
      return k === null ? null : { ...op, k };
    }
    case 'cfg':
      return null;
    case 'rc':
      return axis(op) === axis(lines) ? movedLines(op, at, n, first) : op;
    default:
      return op;
  }
}
