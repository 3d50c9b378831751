// Parts for which the library has neither a symbol nor the plain box. Their place in the drawing stays blank.
import type { Layout, LayoutNote } from '../base/layout.ts';
import { symbolOrBox } from '../rules/library.ts';
import type { Computed } from './state.ts';

type Drawn = Pick<Computed, 'lib' | 'model'> & { auto: Pick<Layout, 'views'> };

export const BLANK_DRAWING =
  'The drawing would be blank: the library has no symbol for any part of this panel.';

/** The placements of the panel's parts: how many there are, and the keys of the parts whose place stays blank. */
function partPlacements({ auto, lib }: Drawn) {
  const parts = Object.values(auto.views).flatMap(({ items }) => items.filter(({ pk }) => pk));
  return { count: parts.length, blank: parts.filter(({ sym }) => !lib.get(symbolOrBox(lib, sym))) };
}

/** Such a drawing must not take the place of a real one. A panel without parts is none. */
export function isBlank(drawn: Drawn): boolean {
  const { count, blank } = partPlacements(drawn);
  return count > 0 && blank.length === count;
}

export function missingSymbolsNote(drawn: Drawn): LayoutNote | null {
  const keys = new Set(partPlacements(drawn).blank.map(({ pk }) => pk));
  const tags = drawn.model.parts.filter(({ key }) => keys.has(key)).map(({ tag }) => tag);
  if (!keys.size) return null;
  return {
    code: 'no_symbol',
    sev: 'warn',
    en: `The library has no symbol for these parts — their place in the drawing is blank: ${tags.join(', ')}`,
    ar: `لا يوجد في المكتبة رمز لهذه القطع — موضعها في الرسم فارغ: ${tags.join('، ')}`,
  };
}
