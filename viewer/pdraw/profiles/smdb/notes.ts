// The notes of the SMDB layouts, in English and Arabic.
import { note } from '../../layout/placement.ts';

/** Why a board is not drawn the Varo 3D way. */
const DROVIK_WHY = {
  no_incomer: { en: 'no incomer', ar: 'لا يوجد قاطع رئيسي' },
  kwh: {
    en: 'a KWHr provision (Varo 3D draws it as MPANEL)',
    ar: 'تجهيز عداد KWHr (يرسمها Varo 3D كـ MPANEL)',
  },
  din: { en: 'MCB / RCCB / RCBO feeders on a DIN rail', ar: 'مخارج MCB / RCCB / RCBO على سكة DIN' },
  big: {
    en: 'two or more breakers of 250 A or more (Varo 3D pattern A)',
    ar: 'قاطعان أو أكثر بتيار 250 أمبير فأكثر (نمط A في Varo 3D)',
  },
};

/**
 * Taken from the keys, so a new reason needs its texts above before `reasonForDrovik` can return
 * it. The mode 'setting' is no key here, because a board drawn that way by choice gets no note.
 */
export type DrovikReason = keyof typeof DROVIK_WHY;

/**
 * Each entry builds one note from a code, the English text and the Arabic text. Tests and callers
 * can find a note by its code, so the wording may change more freely than the code. Both texts
 * must carry the same values.
 */
export const NOTES = {
  drovikLayout: (why: DrovikReason) =>
    note(
      'drovik_layout',
      `Drawn with the Drovik layout: ${DROVIK_WHY[why].en}.`,
      `رُسمت بترتيب Drovik: ${DROVIK_WHY[why].ar}.`,
    ),
  mpanelLater: () =>
    note(
      'mpanel_later',
      'MPANEL rules come in a later phase — drawn as an SMDB Form 2.',
      'قواعد MPANEL في مرحلة لاحقة — رُسمت كـ SMDB Form 2.',
    ),
  tooWide: (tag: string) =>
    note(
      'too_wide',
      `${tag} does not fit beside the incomer — check the enclosure width.`,
      `لا مكان لـ ${tag} بجانب القاطع الرئيسي — راجع عرض الخزانة.`,
    ),
  // Only the printed figures are rounded, to whole millimetres: 612.5 reads as 613. The caller
  // decides whether the plate is too narrow.
  tooNarrow: (needed: number, plate: number) =>
    note(
      'too_narrow',
      `Varo 3D needs a plate ${Math.round(needed)} mm wide; this one is ${Math.round(plate)} mm.`,
      `يحتاج Varo 3D لوح تركيب بعرض ${Math.round(needed)} مم؛ وهذا ${Math.round(plate)} مم.`,
    ),
  tooLow: (needed: number, plate: number) =>
    note(
      'too_low',
      `Varo 3D needs a plate ${Math.round(needed)} mm high; this one is ${Math.round(plate)} mm.`,
      `يحتاج Varo 3D لوح تركيب بارتفاع ${Math.round(needed)} مم؛ وهذا ${Math.round(plate)} مم.`,
    ),
  // `base` is a height in millimetres. Zero, which `smdbTwin` gives for a panel without a steel
  // base, drops the clause from both texts.
  twin: (base: number) =>
    note(
      'smdb_twin',
      `Two wall enclosures side by side: the incomer and the kWh provision on the left, the feeders on the right${base ? `, on a ${base} mm black steel base` : ''}.`,
      `خزانتان جداريتان متجاورتان: القاطع الرئيسي وتجهيز عداد kWh على اليسار، والمخارج على اليمين${base ? `، على قاعدة فولاذية سوداء بارتفاع ${base} مم` : ''}.`,
    ),
  twinTop: () =>
    note(
      'smdb_twin_top',
      'Top cable entry: the two boxes are drawn as for bottom entry.',
      'دخول الكوابل من الأعلى: رُسمت الخزانتان كدخول سفلي.',
    ),
};
