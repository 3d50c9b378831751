// The person's ops that the server's stream has not brought yet, against the lines that arrive in it. The grid holds both:
// so what arrives has to be moved over these ops before it is shown, and they over what arrives.
import { weave } from '../model/crossing.ts';
import { rcCfg } from '../model/lines.ts';
import { transform } from '../model/transform.ts';
import type { LinesOp, Pushed, SheetOp } from '../records.ts';
import { inverse, linesOf, sheetOf } from './sheet-ops.ts';

/** Ops in the order made: the moved lines, then all others as they read after those. */
interface Layer {
  lines: LinesOp[];
  rest: SheetOp[];
}

const layerOf = (ops: readonly SheetOp[]): Layer => ({
  lines: linesOf(ops),
  rest: ops.filter(({ o }) => o !== 'rc'),
});

/** The op as it reads after moved lines; null when its own are gone. A setting moves like the sheet's own. */
export function follow(op: SheetOp, moves: readonly LinesOp[]): SheetOp | null {
  if (op.o !== 'cfg')
    return moves.reduce<SheetOp | null>((moved, move) => moved && transform(moved, move, false), op);
  const cfg = { [op.k]: op.v ?? undefined };
  for (const { s, d, at, n } of moves) if (s === op.s) rcCfg(cfg, d, at, n);
  return { ...op, v: cfg[op.k] ?? null };
}

const isOf = (c: string) => (op: LinesOp) => (op as Pushed<LinesOp>).c === c;

export class PendingOps {
  readonly #pushed: Layer;
  readonly #unsent: Layer;
  /** The unsent ops whose lines were deleted since this was last emptied. */
  lost: SheetOp[] = [];

  /** `pushed` without what the stream has brought already, but with what the server refused. */
  constructor(pushed: readonly Pushed<SheetOp>[], unsent: readonly SheetOp[]) {
    this.#pushed = layerOf(pushed);
    this.#unsent = layerOf(unsent);
  }

  get unsent(): SheetOp[] {
    return [...this.#unsent.lines, ...this.#unsent.rest];
  }

  /** Whether any of them is on that sheet. */
  changes(sid: string): boolean {
    return [this.#pushed, this.#unsent].some(({ lines, rest }) =>
      [...lines, ...rest].some((op) => sheetOf(op) === sid),
    );
  }

  /** The server has decided on a pushed op. Answers how it reads now; null when its lines are gone. */
  settle(c: string): SheetOp | null {
    const { rest } = this.#pushed;
    const place = rest.findIndex((op) => (op as Pushed<SheetOp>).c === c);
    return place < 0 ? null : rest.splice(place, 1)[0]!;
  }

  /** Somebody else moved lines. Answers how they move in the grid. */
  arrive(op: LinesOp): LinesOp[] {
    return this.#pass([op], 0);
  }

  /** The stream brings pushed lines. Answers what the grid must move, when the server placed them elsewhere than it has them. */
  confirm(op: Pushed<LinesOp>): LinesOp[] {
    const own = this.#pushed.lines.find(isOf(op.c));
    if (own?.at === op.at && own.n === op.n) {
      this.#pushed.lines = this.#pushed.lines.filter((one) => one !== own);
      return [];
    }
    return [...this.takeBack(op.c), ...this.arrive(op)];
  }

  /** The server refused pushed lines. Answers how they leave the grid. */
  takeBack(c: string): LinesOp[] {
    const place = this.#pushed.lines.findIndex(isOf(c));
    return place < 0 ? [] : this.#pass(inverse(this.#pushed.lines.splice(place, 1)), place);
  }

  /** Moves what happened after the first `known` pushed lines over all that came later. */
  #pass(moves: readonly LinesOp[], known: number): LinesOp[] {
    const late = this.#pushed.lines.splice(known);
    const afterPushed = this.#over(moves, late);
    this.#pushed.lines.push(...afterPushed.own);
    this.#pushed.rest = this.#pushed.rest.flatMap((op) => follow(op, afterPushed.moves) ?? []);
    const { own, moves: shown } = this.#over(afterPushed.moves, this.#unsent.lines);
    this.#unsent.lines = own;
    this.#unsent.rest = this.#unsent.rest.flatMap((op) => {
      const moved = follow(op, shown);
      if (!moved) this.lost.push(op);
      return moved ?? [];
    });
    return shown;
  }

  #over(moves: readonly LinesOp[], lines: readonly LinesOp[]): { moves: LinesOp[]; own: LinesOp[] } {
    const { others, own } = weave(moves, lines);
    return { moves: linesOf(others), own: own.filter((op) => op !== null) };
  }
}
