// What the block editor writes: symbols with their versions, and the overrides of the rules.
import type { ServerWrites } from '../../../viewer/pdraw/actions.ts';
import type { StoredSymbol, SymbolGeometry } from '../../../viewer/pdraw/base/symbol.ts';
import { int, isObj, str, up } from '../../../viewer/pdraw/base/values.ts';
import { type Context, refuse, type Service } from '../types.ts';
import { timeOf } from './drawings.ts';
import { libraryOf, seedSymbols } from './store.ts';

type Paths = `/paneldraw/${'symbol-save' | 'symbol-delete' | 'symbol-reset' | 'rules-save'}`;

/**
 * English text, Arabic text and HTTP status, in the order that `refused` unpacks them.
 */
const REFUSALS = {
  forbidden: [
    'You may not change the drawing symbols and rules.',
    'لا يحق لك تغيير رموز الرسم وقواعده.',
    403,
  ],
  not_found: ['This symbol was not found.', 'لم يُعثر على هذا الرمز.', 404],
  bad_key: [
    'A key has 1 to 80 Latin letters, digits or underscores.',
    'يتكوّن المفتاح من حروف لاتينية وأرقام وشرطات سفلية، وطوله من 1 إلى 80.',
    400,
  ],
  duplicate: [
    'Another symbol has this key and brand.',
    'يوجد رمز آخر بالمفتاح نفسه والعلامة التجارية نفسها.',
    409,
  ],
  stale: [
    'Somebody else has saved this symbol since you opened it.',
    'حفظ شخص آخر هذا الرمز بعد أن فتحته.',
    409,
  ],
  bad_json: ['What was sent is not a JSON object.', 'ما أُرسل ليس كائن JSON.', 400],
} as const;

function refused(code: keyof typeof REFUSALS) {
  const [english, arabic, status] = REFUSALS[code];
  return refuse(code, english, arabic, status);
}

/**
 * Null stands both for text that does not parse and for JSON that is no object, so callers need
 * one check.
 */
function objectIn(text: string): object | null {
  try {
    const value: unknown = JSON.parse(text);
    return isObj(value) ? value : null;
  } catch {
    return null;
  }
}

const isNamed = (symbol: StoredSymbol, key: string, brand: string) =>
  symbol.key === key && symbol.brand === brand;

/** Gives a symbol new content as its next version. What it had can be had back once. */
function revise(ctx: Context, symbol: StoredSymbol, content: StoredSymbol, undoable: boolean): void {
  const { previous } = libraryOf(ctx.room);
  const { id, ver, deleted } = symbol;
  // A copy, because the symbol itself is changed in place below. After an undo, or for a new
  // symbol, nothing is left to go back to.
  if (undoable) previous.set(int(id), { ...symbol });
  else previous.delete(int(id));
  const stamp = { updated_by_name: ctx.person.name, updated_at: timeOf(ctx) };
  // The symbol's own id, deletion mark and next version come last, since the content may carry
  // older ones: undoing from version 3 to 2 gives 4, so a page still holding 2 is refused as
  // stale.
  Object.assign(symbol, content, stamp, { id, deleted, ver: int(ver) + 1, can_undo: undoable });
}

export const writes: Service<Pick<ServerWrites, Paths>> = {
  '/paneldraw/symbol-save'(sent, ctx) {
    if (!ctx.person.can('decide')) return refused('forbidden');
    const { symbols } = libraryOf(ctx.room);
    const [key, brand] = [up(sent.key).trim(), str(sent.brand).trim().toLowerCase()];
    const geom = objectIn(sent.geom) as SymbolGeometry | null;
    const stored = symbols.find(({ id }) => id === sent.id);
    if (!/^\w{1,80}$/.test(key)) return refused('bad_key');
    if (!geom) return refused('bad_json');
    if (sent.id && !stored) return refused('not_found');
    if (stored && stored.ver !== sent.ver) return refused('stale');
    // Deleted symbols are still in the list, so they keep their key and brand taken.
    if (symbols.some((other) => other !== stored && isNamed(other, key, brand))) return refused('duplicate');
    // One above the highest id, deleted ones included: 3 and 7 give 8, and an empty list gives 1.
    const symbol = stored ?? { id: Math.max(0, ...symbols.map(({ id }) => int(id))) + 1 };
    if (!stored) symbols.push(symbol);
    revise(ctx, symbol, { ...sent, key, brand, geom, edited: true }, Boolean(stored));
    return { symbol: { id: int(symbol.id), key } };
  },

  '/paneldraw/symbol-delete'({ id, restore }, { room, person }) {
    if (!person.can('decide')) return refused('forbidden');
    const symbol = libraryOf(room).symbols.find((entry) => entry.id === id);
    if (!symbol) return refused('not_found');
    // Only a mark, so that the symbol can be restored. The version stays as it is.
    symbol.deleted = !restore;
    return {};
  },

  '/paneldraw/symbol-reset'(ask, ctx) {
    if (!ctx.person.can('decide')) return refused('forbidden');
    const { symbols, previous } = libraryOf(ctx.room);
    // The field's presence decides, whatever its value: an undo finds the symbol by id, a reset by
    // exact key and brand.
    const undo = 'undo' in ask;
    const symbol = symbols.find((entry) => (undo ? entry.id === ask.id : isNamed(entry, ask.key, ask.brand)));
    // The seed is matched by id, so a symbol whose key was changed still finds its own. One added
    // in the editor has no seed and is refused.
    const earlier = undo ? previous.get(ask.id) : seedSymbols(ctx.room).find(({ id }) => id === symbol?.id);
    if (!symbol || !earlier) return refused('not_found');
    // `edited` comes before the spread, so an undo restores the earlier version's own value. A
    // reset can itself be undone, an undo cannot.
    revise(ctx, symbol, { edited: false, ...earlier }, !undo);
    return {};
  },

  '/paneldraw/rules-save'({ rules }, { room, person }) {
    if (!person.can('decide')) return refused('forbidden');
    const overrides = objectIn(rules);
    if (!overrides) return refused('bad_json');
    // Replaces the earlier overrides whole; nothing is merged.
    libraryOf(room).rules = overrides;
    return { rules: overrides };
  },
};
