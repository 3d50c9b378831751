// The notes that more than one family gives, in both languages.
import type { LayoutNote } from '../../base/layout.ts';
import { note } from '../../layout/placement.ts';

/** A note that names tags, as a list to spread: empty when there are none. */
export function tagsNote(
  code: string,
  tags: readonly string[],
  en: (list: string) => string,
  ar: (list: string) => string,
): LayoutNote[] {
  return tags.length ? [note(code, en(tags.join(', ')), ar(tags.join('، ')))] : [];
}

export const noBrandNote = () =>
  note(
    'v3d_brand',
    'No brand on this panel — the Varo 3D sizes of the first brand that has the item are used.',
    'لا توجد ماركة لهذه اللوحة — استُخدمت مقاسات Varo 3D لأول ماركة لديها البند.',
  );

const SEARCHED = {
  own: { en: 'in this brand', ar: 'بهذه الماركة' },
  any: { en: 'in any brand', ar: 'في أي ماركة' },
};

/** Of the parts that are drawn at the current rules' size. */
export const estimatedNote = (tags: readonly string[], brands: keyof typeof SEARCHED = 'own') =>
  tagsNote(
    'v3d_est',
    tags,
    (list) => `Varo 3D has no size for ${list} ${SEARCHED[brands].en} — drawn with the current sizes.`,
    (list) => `لا يوجد لدى Varo 3D مقاس لـ ${list} ${SEARCHED[brands].ar} — رُسمت بالمقاسات الحالية.`,
  );
