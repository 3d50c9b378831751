// What a Form 4 drawing tells its user, in both languages.
import { note } from '../../layout/placement.ts';

/**
 * Each entry builds its note only when called, with the figures of that drawing put into the
 * English and the Arabic text alike. The first argument is the code by which a note is recognised,
 * so rewording a text leaves it intact.
 */
export const NOTES = {
  estimated: (sectionNo: number, count: number) =>
    note(
      'no_enclosure',
      `The panel has no Form 4 section line for section ${sectionNo} — ${count} compartment section(s) of 600 × 2000 are estimated.`,
      `لا يوجد بند قسم Form 4 للقسم ${sectionNo} — عدد أقسام الحجيرات المقدّرة بمقاس \u2066600 × 2000\u2069: ${count}.`,
    ),
  // f4Height sets guess also for a definition height below 100 or above P.body_h, not just for a
  // missing one.
  heightGuessed: () =>
    note(
      'f4_height_guess',
      'Some Form 4 parts have no definition height — their compartment height is guessed from the current.',
      'بعض قطع Form 4 بلا ارتفاع في التعريف — قُدّر ارتفاع حجيراتها من التيار.',
    ),
  // f4Order appends such compartments to its row and leaves their number in cc_unused.
  cableCompartmentsLeft: (sectionNo: number, count: number) =>
    note(
      'f4_cc_unused',
      `${count} cable compartment(s) of section ${sectionNo} are not next to a compartment section — drawn at the end.`,
      `${count} من حجيرات الكوابل في القسم ${sectionNo} ليست بجانب قسم حجيرات — رُسمت في النهاية.`,
    ),
  spaceDoorsLeft: (count: number) =>
    note(
      'f4_spaces_unused',
      `${count} space door(s) of the panel have no free compartment — not drawn.`,
      `${count} من أبواب الفراغ في اللوحة لا تجد حجيرة فارغة — لم تُرسم.`,
    ),
  deadFront: () =>
    note(
      'f4_dead_front',
      'Dead front: one door per section — the breakers are behind inner covers (see Inside (covers)).',
      'واجهة معزولة: باب واحد لكل قسم — القواطع خلف أغطية داخلية (انظر «الداخل (بالأغطية)»).',
    ),
  noHandle: (count: number) =>
    note(
      'f4_no_handle',
      `${count} breaker door(s) drawn without the rotary handle — the transformation removes it.`,
      `رُسم ${count} من أبواب القواطع بدون المقبض الدوّار — التحويل يزيله.`,
    ),
};
