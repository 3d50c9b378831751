// What the letters register starts with: contacts, letterheads, and the texts of its first letters.
import type { Contact, LetterTemplate, PageSetup } from '../../../viewer/office/actions.ts';

export interface ContactCard extends Contact {
  lines: string;
  fax: string;
  tel: string;
}

/**
 * An empty city leaves the country empty too, and without address lines there is no telephone
 * number, because `&&` hands back the empty string. Contact 1084 gets +966 13 555 1084; contact
 * 1203 has neither city nor lines, so both fields stay empty.
 */
const card = (
  cid: number,
  name: string,
  name_ar: string,
  city: string,
  lines: string,
  fax = '',
): ContactCard => ({
  cid,
  name,
  name_ar,
  city,
  country: city && 'Saudi Arabia',
  lines,
  fax,
  tel: lines && `+966 13 555 ${cid}`,
});

export const CONTACTS = [
  card(
    1084,
    'North Jetty Port Authority',
    'هيئة ميناء الرصيف الشمالي',
    'Dammam',
    'Projects Department\nP.O. Box 1740',
    '+966 13 555 0143',
  ),
  card(1127, '', 'شركة النخيل للتطوير', 'Riyadh', 'إدارة المشاريع\nص.ب 920، الرياض'),
  card(1121, 'City Health Cluster', 'تجمع المدينة الصحي', 'Khobar', 'Engineering Affairs\n14 Hospital Road'),
  card(1096, 'Harbour Foods', '', 'Jubail', 'Cold Store 3, Quay Street'),
  card(1203, 'Northern Cables Trading', '', '', ''),
];

/**
 * Both pages have the same size and differ in their margins: the first leaves 11906 - 1411 - 1555
 * = 8940 for the width of the text, the second 9638. Just one of them is the default.
 */
export const TEMPLATES: (LetterTemplate & { page: PageSetup })[] = [
  {
    id: 1,
    name: 'Varo letterhead',
    is_default: true,
    page: { w: 11906, h: 16838, top: 3291, right: 1555, bottom: 818, left: 1411, header: 576, footer: 293 },
  },
  {
    id: 2,
    name: 'Compact letterhead',
    is_default: false,
    page: { w: 11906, h: 16838, top: 1700, right: 1134, bottom: 1134, left: 1134, header: 576, footer: 400 },
  },
];

/**
 * The lines go in as markup without escaping. Blank paragraphs stand between them but not after
 * the last, so four lines give seven paragraphs.
 */
const paragraphs = (...lines: string[]) => lines.map((line) => `<p>${line}</p>`).join('<p>&nbsp;</p>');

export const BODIES = {
  en: paragraphs(
    'Dear Sir,',
    'Further to your order, we are pleased to tell you that the main distribution board has passed its routine tests.',
    'It leaves our works on 24 November. Please have a crane for 1.2 tonnes ready, and tell us who will receive it.',
    'Yours faithfully,',
  ),
  ar: paragraphs(
    'تحية طيبة وبعد،',
    'إشارةً إلى طلبكم، يسرّنا إعلامكم بأن لوحة التوزيع الرئيسية قد اجتازت الاختبارات الروتينية.',
    'ستغادر اللوحة مصنعنا في 24 نوفمبر، فنرجو تجهيز رافعة وإفادتنا باسم من سيستلمها.',
    'وتفضلوا بقبول فائق الاحترام،',
  ),
};
