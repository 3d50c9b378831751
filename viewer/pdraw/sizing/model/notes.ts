// The notes of a sizing explanation, as sentences.
import type { Translate } from '../../base/texts.ts';
import { own, str } from '../../base/values.ts';

/**
 * The keys are the codes that the model puts in its notes, so renaming one means changing the
 * places that push it. The English sentence itself is what goes to the translator, with %1 and %2
 * still in it.
 */
export const NOTES = {
  manual: 'Manual mode: Orvel does not size this panel automatically.',
  not_sized: 'Orvel does not size this panel type automatically.',
  db_ways: 'DB enclosures are chosen by ways, not millimetres.',
  website_cannot:
    "The website cannot recompute this panel type; Orvel's explanation will show it once Orvel is updated.",
  orvel_not_itemised: 'Orvel does not itemise this branch yet: the items and the boxes it adds are shown.',
  hand: 'Chosen by hand: automatic sizing was skipped.',
  no_incomer: 'No incomer: Orvel cannot size this panel.',
  no_feeder: 'No feeder: Orvel cannot size this panel.',
  upgraded:
    'The breakers do not fit a compact SMDB: Orvel switches to the MDB line-up layout (the type stays SMDB).',
  free_standing: 'No wall box is big enough: Orvel takes the free-standing %1.',
  kwhr: 'KWHr provision: Orvel adds a second box of the same size.',
  raised: 'Varo 3D raised the box from %1 to %2.',
  v3_kept: 'No wall box passes the Varo 3D check: Orvel keeps its box.',
  acb_full: 'An ACB is in the panel: Orvel goes straight to the line-up of sections.',
  compact_failed: 'The compact try found no box: Orvel builds the line-up of sections.',
  mcc_multi:
    "No single box holds the items: Orvel splits them over several enclosures (Orvel's explanation shows which).",
  mcc_split: 'Orvel uses %1 enclosures for this MCC.',
};

/** What stands before Orvel's own words. */
const QUOTED = { orvel: "Orvel's note", orvel_error: "Orvel's automatic mode did not complete" };

/** `a` and `b` fill the text's %1 and %2; `text` holds Orvel's own words. */
export interface SizingNote {
  /**
   * Drawn from the keys of both tables, so a new entry there is a valid code at once and a
   * misspelt one does not compile.
   */
  code: keyof typeof NOTES | keyof typeof QUOTED;
  a?: string | number;
  b?: string | number;
  text?: string;
}

/**
 * Quoted codes are tried first. Their heading is translated, but Orvel's words after it are passed
 * on untranslated. A code found in neither table is returned as it is, so the reader sees the code
 * instead of an empty line.
 */
export function noteText({ code, a, b, text }: SizingNote, T: Translate): string {
  const heading = own<string>(QUOTED, code);
  if (heading) return `${T(heading)}: ${str(text)}`;
  const sentence = own<string>(NOTES, code);
  return sentence ? T(sentence, a, b) : code;
}
