// How many changes a push may have. One that the server cannot take, such as a huge picture, spoils the whole push: so after
// such a refusal halves are sent, until that change stands alone.

/** After so many refusals without an accepted push it is not one change that spoils the others. */
const MOST_REFUSALS = 20;

export class PushSize {
  #most = Number.POSITIVE_INFINITY;
  #refusals = 0;

  /** The changes that go into the next push; the others have to wait. `belongs`: one must not go without the one before it. */
  take<Op>(ops: readonly Op[], belongs?: (op: Op, before: Op) => boolean): Op[] {
    if (ops.length <= this.#most) this.#most = Number.POSITIVE_INFINITY;
    let count = Math.min(this.#most, ops.length);
    while (count < ops.length && belongs?.(ops[count]!, ops[count - 1]!)) count++;
    return ops.slice(0, count);
  }

  accepted(): void {
    this.#refusals = 0;
    this.#most *= 2;
  }

  /** A push of so many changes was refused whole. Answers whether a part of it is worth a try. */
  refused(count: number): boolean {
    const isWorth = count > 1 && this.#most > 1 && this.#refusals < MOST_REFUSALS;
    if (isWorth) this.#refusals++;
    this.#most = isWorth ? Math.floor(count / 2) : Number.POSITIVE_INFINITY;
    return isWorth;
  }
}
