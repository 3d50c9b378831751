// What the line-up of a main distribution board tells the user.
import { LRM, note, RLM } from '../../layout/placement.ts';
import { tagsNote } from '../pieces/notes.ts';

export const MDB_NOTES = {
  // `priced` is the number of cubicles drawn, and the plan adds this note only when there are more
  // bays than that. The marks around the numbers keep them in place within the right-to-left text.
  packed: (bays: number, priced: number) =>
    note(
      'v3d_mdb_packed',
      `Varo 3D would use ${bays} bays; Orvel prices ${priced} — neighbouring bays share an Orvel cubicle.`,
      `يستخدم Varo 3D ${LRM}${bays}${LRM} خلايا؛ ويسعّر Orvel ${RLM}${priced}${RLM} — الخلايا المتجاورة تتشارك خلية Orvel.`,
    ),
  // `kinds` has an entry for each set of devices without a bay, so one kind can come more than
  // once.
  noBay: (kinds: readonly string[]) =>
    tagsNote(
      'v3d_mdb_nobay',
      kinds,
      (list) => `No stock bay holds part of this MDB (${list}) — those devices are not drawn.`,
      (list) => `لا توجد خلية في المخزون تتسع لجزء من هذه اللوحة (${list}) — لم تُرسم تلك الأجهزة.`,
    ),
  byRating: (tags: readonly string[]) =>
    tagsNote(
      'v3d_by_rating',
      tags,
      (list) =>
        `Size by rating (the part after the transformation is not in Varo 3D's MDB table) for ${list}.`,
      (list) => `المقاس حسب التيار (القطعة بعد التحويل غير موجودة في جدول Varo 3D لـ MDB) لـ ${list}.`,
    ),
};
