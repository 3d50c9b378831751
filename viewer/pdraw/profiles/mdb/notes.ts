// What the layouts of a main distribution board tell the user.
import type { EnclosureInfo } from '../../base/model.ts';
import { head, str } from '../../base/values.ts';
import { note } from '../../layout/placement.ts';

/**
 * Builds the board's user notes, each with a fixed code, an English text and an Arabic one; in the
 * list of unsized enclosures, an entry without text goes by its name, and `head` limits each to
 * 60.
 */
export const MDB_NOTES = {
  noSize(skipped: readonly EnclosureInfo[]) {
    const list = skipped.map(({ text, name }) => head(str(text || name), 60)).join('; ');
    return note(
      'encl_no_size',
      `Not drawn as a cubicle (no size in its text): ${list}.`,
      `لم يُرسم كخزانة (لا مقاس في نصّه): ${list}.`,
    );
  },
  acbSectionWidth: (tag: string, width: number) =>
    note(
      'acb_section_width',
      `${tag}: no section exactly its width — placed in a ${width} mm section.`,
      `${tag}: لا يوجد قسم بعرضه تماماً — وُضع في قسم بعرض ${width} مم.`,
    ),
};
