// The notes of the DIN profile.
import type { PanelPart } from '../../base/model.ts';
import type { TransformedBox } from '../../base/record.ts';
import { num, str } from '../../base/values.ts';
import { LRM, note } from '../../layout/placement.ts';

/**
 * The code in brackets appears only when the box has one: 600 by 800 by 250 without a code reads
 * "W 600 × H 800 × D 250".
 */
function boxName({ w, h, d, code }: TransformedBox): string {
  return `W ${w} × H ${h} × D ${num(d)}${code ? ` (${str(code)})` : ''}`;
}

/**
 * Each note carries its English and Arabic wording side by side with the same figures, so a change
 * to one has to be made in the other.
 */
export const DIN_NOTES = {
  off: (profile: string) =>
    note(
      'din_off',
      `DIN layout switched off in the rules — drawn with the ${profile} rules.`,
      `ترتيب DIN متوقف في القواعد — رُسمت بقواعد ${profile}.`,
    ),

  terms: (count: number) =>
    note(
      'din_terms',
      `${count} terminals have no room beside the incomer.`,
      `لا يتّسع المكان بجانب القاطع الرئيسي لـ ${count} من أطراف التوصيل.`,
    ),

  merged(feeders: readonly PanelPart[]) {
    const count = feeders.length;
    const tags = feeders.map(({ tag }) => tag).join(', ');
    return note(
      'din_merged',
      `${count} feeder MCB${count > 1 ? 's' : ''} drawn as the starters’ MCBs (${tags}: no load, no cable, the same item as the starter’s MCB).`,
      `رُسم ${count} من قواطع MCB للمخارج كقواطع البادئات (${tags}: بلا حمل ولا كابل، والصنف نفسه لقاطع البادئ).`,
    );
  },

  packed: () =>
    note(
      'din_packed',
      'The plate is low for one device per row: some devices share a row with the row above.',
      'لوح التركيب لا يتّسع لصف مستقل لكل مجموعة: بعض الأجهزة تشارك الصف الذي فوقها.',
    ),

  // The count is an upper bound, the smaller of the starters still without a feeder and the
  // feeders left over: 3 starters with 1 merged and 5 feeders left give 2.
  mergeUnknown: (count: number) =>
    note(
      'din_merge_unknown',
      `${count} feeder MCBs have no load and no cable and may be the lighting starters’ MCBs — open a brand variant to check (they are drawn as feeders).`,
      `${count} من قواطع MCB للمخارج بلا حمل ولا كابل وقد تكون قواطع بادئات الإنارة — افتح متغيّر علامة تجارية للتحقق (رُسمت كمخارج).`,
    ),

  needs(neededHeight: number, boxHeight: number, suggested: TransformedBox | null) {
    // The need is rounded up because the fallback text names it as a minimum: 812.3 becomes 813,
    // where 812 would still be too low.
    const [needed, given] = [Math.ceil(neededHeight), Math.round(boxHeight)];
    // Without a suggested box the text falls back to the bare height. The marks around the box
    // name keep its Latin text in left-to-right order within the Arabic sentence.
    const [en, ar] = suggested
      ? [`suggested box ${boxName(suggested)}.`, `الخزانة المقترحة ${LRM}${boxName(suggested)}${LRM}.`]
      : [`choose a box at least ${needed} mm high.`, `اختر خزانة بارتفاع ${needed} مم على الأقل.`];
    return note(
      'din_needs',
      `Needs ${needed} mm of plate height; this box gives ${given} mm — ${en}`,
      `يحتاج ${needed} مم من ارتفاع لوح التركيب؛ وهذه الخزانة تعطي ${given} مم — ${ar}`,
    );
  },
};
