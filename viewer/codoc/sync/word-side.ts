// A live Word document in its editor: finds what the person changed, shows what others did, and takes refused changes
// back. A change is a whole block; the page setup and a letter's details are units of their own.
import { entry } from '../model/entries.ts';
import { Word } from '../model/word.ts';
import type {
  ApplyResult,
  AuthorStamp,
  CaretRecord,
  Leases,
  PresenceEntry,
  Pushed,
  WordLocal,
  WordOp,
  WordState,
} from '../records.ts';
import { Details, detailKey, isDetail } from './details.ts';
import { isEnd, losesAny, splitOff, wordsOf } from './moved-text.ts';
import type { LostText, News, Refused, Side } from './side.ts';
import { UndoSteps } from './undo.ts';
import type { WordEditorAdapter, WordSession } from './word-editor.ts';

const blockIds = (ops: readonly WordOp[]): string[] => ops.flatMap((op) => ('id' in op ? [op.id] : []));

const unitOf = (op: WordOp): string => ('id' in op ? `b|${op.id}` : isDetail(op) ? detailKey(op) : '');

/** The document has that very value, so nothing is lost. */
function isShared(base: WordState, op: WordOp): boolean {
  if (op.o === 'fld') return entry(base.fd ?? {}, op.k) === op.v;
  return 'h' in op && entry(base.b, op.id) === op.h;
}

function textOf(op: WordOp): string {
  if (op.o === 'fld') return op.v ?? '';
  return 'h' in op ? Word.text(op.h).trim() : '';
}

export class WordSide implements Side<WordState, WordOp, WordLocal> {
  readonly #steps: UndoSteps;
  readonly #details: Details;
  /** The two forms of the blocks in the push that is out, as they were before it. */
  #before = new Map<string, { r: string | undefined; f: string | undefined }>();
  /** By new block: what it has at its end because somebody else's paragraph was split, which was refused. */
  readonly #copies = new Map<string, string>();

  constructor(
    private readonly session: WordSession,
    private readonly editor: WordEditorAdapter,
  ) {
    this.#steps = new UndoSteps(editor, () => session.now());
    this.#details = new Details(editor);
  }

  apply(state: WordState, op: WordOp, stamp: AuthorStamp | null): ApplyResult {
    return Word.apply(state, op, stamp);
  }

  copyFor(state: WordState): WordState {
    const copy = { ...state, order: [...state.order], b: { ...state.b }, a: { ...state.a } };
    if (state.fd) copy.fd = { ...state.fd };
    return copy;
  }

  attach(): void {
    this.#details.attach(this.session.base);
    this.editor.attach(this.session);
  }

  detach(): void {
    this.editor.detach();
  }

  readOnly(on: boolean): void {
    this.editor.readOnly(on);
  }

  caret(): CaretRecord | null {
    return this.editor.caret();
  }

  presence(others: PresenceEntry[], leases: Leases): void {
    this.editor.presence(others, leases);
  }

  /** What was typed since the last push is the first to be taken back. */
  undo(redo: boolean): boolean {
    this.#steps.note(this.diff());
    return this.#steps.take(redo);
  }

  diff(): WordLocal {
    const { view, r, f } = this.session;
    const live = (id: string) => Object.hasOwn(view.b, id);
    const now = this.editor.read((id) => live(id) || view.order.includes(id), live);
    const blocks = Word.diff(view, r, now);
    // Others changed the block while the person did: that is what an undo brings back, not the text from before.
    for (const entry of blocks.undo)
      if (entry.o !== 'ins' && f[entry.id] !== view.b[entry.id])
        Object.assign(entry, { old: view.b[entry.id], theirs: true });
    return { ...blocks, ops: [...blocks.ops, ...this.#details.diff(view)], now };
  }

  sent(ops: readonly Pushed<WordOp>[], local: WordLocal): void {
    const { r, f } = this.session;
    this.#steps.note(local);
    this.#steps.sent(ops);
    this.#before = new Map(blockIds(ops).map((id) => [id, { r: r[id], f: f[id] }]));
    for (const op of ops) {
      if (op.o === 'del') this.#forms(op.id, undefined, undefined);
      else if ('h' in op) this.#forms(op.id, op.h, op.h);
    }
  }

  unsent(ops: readonly WordOp[]): void {
    this.#steps.unsent(ops);
    for (const id of blockIds(ops)) {
      const before = this.#before.get(id);
      if (before) this.#forms(id, before.r, before.f);
    }
  }

  #forms(id: string, r: string | undefined, f: string | undefined): void {
    const { session } = this;
    if (r === undefined) delete session.r[id];
    else session.r[id] = r;
    if (f === undefined) delete session.f[id];
    else session.f[id] = f;
  }

  show({ arrived, pushed, refused, local }: News<WordOp, WordLocal>): void {
    const others = arrived.flatMap((one) => (one.applied && !one.own ? [one.op] : []));
    this.#findCopies(pushed, refused);
    this.#settle(refused, local, others);
    for (const [id, end] of this.#copies) {
      const before = this.editor.htmlOf(id);
      if (!this.editor.dropEnd(id, end)) continue;
      this.#copies.delete(id);
      if (before !== this.editor.htmlOf(id)) this.#steps.endDropped(id, end, before, this.session.r[id]);
    }
  }

  /** The paragraph stays whole when its holder does not let it be split: then its end must not stand in the new one, too. */
  #findCopies(pushed: readonly WordOp[], refused: readonly Refused<WordOp>[]): void {
    for (const { op } of refused) {
      if (op.o !== 'set' || !Object.hasOwn(this.session.base.b, op.id)) continue;
      const end = splitOff(this.#before.get(op.id)?.r ?? '', op.h);
      for (const one of pushed)
        if (one.o === 'ins' && one.after === op.id && end && isEnd(one.h, end)) this.#copies.set(one.id, end);
    }
  }

  refuse(refused: readonly Refused<WordOp>[], local: WordLocal | null): void {
    this.#settle(refused, local, []);
  }

  #settle(refused: readonly Refused<WordOp>[], local: WordLocal | null, others: readonly WordOp[]): void {
    const { base, f } = this.session;
    this.#keep(this.#takeOut(refused, local));
    const mine = local?.keys ?? {};
    const isPainted = (id: string) => !Object.hasOwn(mine, id) && f[id] !== entry(base.b, id);
    this.#steps.forget(blockIds([...others, ...refused.map(({ op }) => op)]), isPainted);
    this.editor.paint(base, mine);
    this.#details.show(base, others, local?.ops ?? []);
  }

  rebuild(changes: WordLocal | null, lost: readonly Refused<WordOp>[], drop?: string): void {
    const { base } = this.session;
    // When it fails it is done again, with the same changes.
    const local = changes && { ...changes, keys: { ...changes.keys } };
    const texts = this.#takeOut(lost, local);
    const unsent = local?.ops ?? [];
    this.#steps.clear();
    const made = new Set(unsent.flatMap((op) => (op.o === 'ins' ? wordsOf(op.h) : [])));
    this.editor.full(base, () => {
      for (const op of unsent) {
        const kept = !drop && (isDetail(op) || this.#putBack(op, made));
        if (!kept && !isShared(base, op)) texts.push({ text: textOf(op), why: drop ?? 'reset', who: '' });
      }
    });
    const fields = Object.entries(base.fd ?? {}).map(([k, v]): WordOp => ({ o: 'fld', k, v }));
    this.#details.show(base, [{ o: 'page', page: base.page }, ...fields], drop ? [] : unsent);
    this.#keep(texts);
  }

  /**
   * New paragraphs are not put back, since their neighbours may be others now. A paragraph whose words went over into those
   * (`made`), as when it was split, stays as it is shared: else they would be gone from the document.
   */
  #putBack(op: WordOp, made: ReadonlySet<string>): boolean {
    const shared = 'id' in op ? entry(this.session.base.b, op.id) : undefined;
    if (op.o !== 'set' || shared === undefined) return false;
    if (losesAny(made, shared, op.h)) return false;
    if (!this.editor.setHtml(op.id, op.h)) return false;
    // It was typed without knowing of what is shared now: an undo must not take that for this person's.
    delete this.session.f[op.id];
    return true;
  }

  /**
   * Takes refused units out of the person's unsent changes, so that they go back to the shared value. Answers their texts
   * as they stand in the editor now, with what was typed since the push. What the person removed meanwhile is not lost.
   */
  #takeOut(refused: readonly Refused<WordOp>[], local: WordLocal | null): LostText[] {
    const { base, r, f } = this.session;
    return refused.flatMap(({ op, code: why, by: who }) => {
      const unit = unitOf(op);
      const now = local?.ops.find((one) => unitOf(one) === unit) ?? op;
      if (local) local.ops = local.ops.filter((one) => unitOf(one) !== unit);
      if ('id' in op) {
        delete local?.keys[op.id];
        delete r[op.id];
        delete f[op.id];
      }
      return isShared(base, now) ? [] : [{ text: textOf(now), why, who }];
    });
  }

  #keep(texts: readonly LostText[]): void {
    for (const { text, why, who } of texts) this.session.keep(text, why, who);
  }
}
