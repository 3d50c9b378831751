// The paragraphs that a person deleted. Most gave their text to another one, as when two are joined: so a deletion is sent
// only when the server has taken what was changed and written beside it. When one half is refused, the other must not leave
// the text nowhere, nor twice.
import type { WordOp } from '../records.ts';
import { type Piece, pieceOf } from './moved-text.ts';

type Deletion = Extract<WordOp, { o: 'del' }>;

/** A block that was changed or written, and its markup before that; empty for a new one. */
export type Change = Extract<WordOp, { o: 'set' | 'ins' }> & { old: string };

/** Text of a paragraph that another block took. */
export interface Gift extends Piece {
  from: string;
  to: string;
  /** Where the paragraph was deleted: its markup, and the other block's from before; empty for a new one. */
  deleted?: { markup: string; old: string };
}

interface Deleted {
  gifts: Gift[];
  /** The blocks before and behind it that were not deleted; empty at the ends of the document. */
  beside: [string, string];
}

export const isDeletion = (op: WordOp): op is Deletion => op.o === 'del';
const isChange = (op: WordOp) => op.o === 'set' || op.o === 'ins';

/** In a document that is replaced as a whole nobody looks for what went where: it would take seconds. */
const MOST_PAIRS = 10_000;

/** By deleted block: the two around it that were not deleted. */
function besides(
  deleted: ReadonlyMap<string, string>,
  order: readonly string[],
): Map<string, [string, string]> {
  const places = new Map<string, [string, string]>();
  let before = '';
  let run: string[] = [];
  for (const id of [...order, ''])
    if (deleted.has(id)) run.push(id);
    else {
      for (const one of run) places.set(one, [before, id]);
      before = id;
      run = [];
    }
  return places;
}

export class Deletions {
  /** What was changed beside these is on the server. */
  readonly #ready = new Set<string>();
  /** These are ready when the push that is out is taken. */
  #next: string[] = [];
  /** By deleted block, until the server has deleted it. */
  #deleted = new Map<string, Deleted>();

  /** The ops in the order in which they are sent. */
  sorted(ops: readonly WordOp[]): WordOp[] {
    const deleted = new Set(ops.filter(isDeletion).map(({ id }) => id));
    for (const id of this.#ready) if (!deleted.has(id)) this.#ready.delete(id);
    const waiting = new Set(this.#waiting(ops));
    return [...ops.filter((op) => !waiting.has(op)), ...waiting];
  }

  #waiting(ops: readonly WordOp[]): WordOp[] {
    return ops.some(isChange) ? ops.filter((op) => isDeletion(op) && !this.#ready.has(op.id)) : [];
  }

  /** How many of the sorted ops may be sent now. */
  countReady(ops: readonly WordOp[]): number {
    return ops.length - this.#waiting(ops).length;
  }

  /** A push is made; `rest` is what it has no room for, or what waits for it. */
  sent(pushed: readonly WordOp[], rest: readonly WordOp[]): void {
    for (const { id } of pushed.filter(isDeletion)) this.#ready.delete(id);
    this.#next = rest.some(isChange) ? [] : rest.filter(isDeletion).map(({ id }) => id);
  }

  /** These are back. When they are deleted once more, that is another matter. */
  forget(ids: readonly string[]): void {
    for (const id of ids) {
      this.#ready.delete(id);
      this.#deleted.delete(id);
    }
  }

  /** The push that was out is answered. */
  answered(): void {
    for (const id of this.#next) this.#ready.add(id);
    this.#next = [];
  }

  /** Finds out which blocks took text of the deleted ones, given with their markup. `order` has them in their places. */
  note(deleted: ReadonlyMap<string, string>, changes: readonly Change[], order: readonly string[]): void {
    const known = this.#deleted;
    const places = besides(deleted, order);
    const takers = deleted.size * changes.length > MOST_PAIRS ? [] : changes;
    this.#deleted = new Map();
    for (const [id, markup] of deleted) {
      const taken = takers.flatMap(({ id: to, old, h }): Gift[] => {
        const piece = pieceOf(markup, old, h);
        return piece ? [{ from: id, to, deleted: { markup, old }, ...piece }] : [];
      });
      const before = known.get(id);
      const gifts = (before?.gifts ?? []).filter(({ to }) => !taken.some((gift) => gift.to === to));
      const beside = before?.beside ?? places.get(id) ?? ['', ''];
      this.#deleted.set(id, { gifts: [...gifts, ...taken], beside });
    }
  }

  giftsOf(id: string): readonly Gift[] {
    return this.#deleted.get(id)?.gifts ?? [];
  }

  /** The deletions that fall with refused changes: those that gave them text, and those beside them that gave nobody any. */
  fallenWith(refused: readonly Change[]): string[] {
    const lost = new Set(refused.map(({ id }) => id));
    const behind = new Set(refused.flatMap((change) => (change.o === 'ins' ? [change.after ?? ''] : [])));
    return [...this.#deleted].flatMap(([id, { gifts, beside }]) => {
      const isNear = beside.some((one) => lost.has(one)) || behind.has(beside[0]);
      const falls = gifts.length > 0 ? gifts.some(({ to }) => lost.has(to)) : isNear;
      return falls ? [id] : [];
    });
  }
}
