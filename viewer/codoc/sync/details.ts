// The page setup and a letter's details in a live document: values that the screen holds beside the editor's text.
import { entry } from '../model/entries.ts';
import { stable } from '../model/stable.ts';
import type { WordOp, WordState } from '../records.ts';
import type { WordEditorAdapter } from './word-editor.ts';

type DetailOp = Extract<WordOp, { o: 'page' | 'fld' }>;

export const isDetail = (op: WordOp): op is DetailOp => op.o === 'page' || op.o === 'fld';

export const detailKey = (op: DetailOp): string => (op.o === 'page' ? 'page' : `fld|${op.k}`);

/** The value now as the op that would share it. */
function sharedOp(state: WordState, op: DetailOp): DetailOp {
  if (op.o === 'page') return { o: 'page', page: state.page ?? null };
  return { o: 'fld', k: op.k, v: entry(state.fd ?? {}, op.k) ?? null };
}

export class Details {
  /** What the screen made of a shared value, where it is not the same: an empty text of a missing one, say. */
  readonly #forms = new Map<string, { shared: string; shown: string }>();

  constructor(private readonly editor: WordEditorAdapter) {}

  /** What the screen shows at first is its form of the state: to open a document changes nothing. */
  attach(state: WordState): void {
    for (const op of this.#shown()) this.#remember(sharedOp(state, op), op);
  }

  diff(view: WordState): DetailOp[] {
    return this.#shown().filter((op) => !this.#isShown(sharedOp(view, op), op));
  }

  /** Shows the shared values, but for those that the person is changing. `arrived` may name more than the screen has. */
  show(base: WordState, arrived: readonly WordOp[], mine: readonly WordOp[]): void {
    const changing = new Set(mine.filter(isDetail).map(detailKey));
    const known = this.#shown();
    const keys = new Set(known.map(detailKey));
    for (const op of known) {
      const shared = sharedOp(base, op);
      if (!changing.has(detailKey(op)) && !this.#isShown(shared, op)) this.#put(shared);
    }
    for (const op of arrived) if (isDetail(op) && !keys.has(detailKey(op))) this.#put(sharedOp(base, op));
  }

  #shown(): DetailOp[] {
    const page = this.editor.pageNow();
    const fields = Object.entries(this.editor.fieldsNow() ?? {});
    return [
      ...(page ? [{ o: 'page', page: { ...page } } as const] : []),
      ...fields.map(
        ([k, v]) => ({ o: 'fld', k, v: v === null || v === undefined ? null : String(v) }) as const,
      ),
    ];
  }

  #isShown(shared: DetailOp, shown: DetailOp): boolean {
    const [wanted, now] = [stable(shared), stable(shown)];
    const form = this.#forms.get(detailKey(shown));
    return wanted === now || (form?.shared === wanted && form.shown === now);
  }

  #remember(shared: DetailOp, shown: DetailOp): void {
    this.#forms.set(detailKey(shown), { shared: stable(shared), shown: stable(shown) });
  }

  #put(shared: DetailOp): void {
    if (shared.o === 'page') this.editor.setPage(shared.page);
    else this.editor.setField(shared.k, shared.v);
    const shown = this.#shown().find((op) => detailKey(op) === detailKey(shared));
    if (shown) this.#remember(shared, shown);
  }
}
