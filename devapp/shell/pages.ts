// What the home screen of the phone offers: every page that the project has.
import { pathOf } from '../host/phone.ts';

export interface PageEntry {
  /** Folder in viewer/, or an address. */
  name: string;
  title: { en: string; ar: string };
  about: { en: string; ar: string };
  /** What the app opens it with, for a screen that is there for something. */
  query?: Record<string, string>;
  /** Further things that the screen opens, each a small button below its row. */
  others?: Pick<PageEntry, 'title' | 'query'>[];
}

const other = (en: string, ar: string, query: PageEntry['query']) => ({ title: { en, ar }, query });

/** A document that several people edit at once, with a colleague at work in it. */
const live = (name: string) => ({ src: 'live', live: name, colleague: 'on' });

const told: Record<string, Omit<PageEntry, 'name'>> = {
  submittal: {
    title: { en: 'Submittal', ar: 'مخططات الاعتماد' },
    about: {
      en: 'Read, mark and approve the drawing set',
      ar: 'قراءة المخططات ووضع الملاحظات عليها واعتمادها',
    },
  },
  layout3d: {
    title: { en: '3D layout', ar: 'المخطط ثلاثي الأبعاد' },
    about: { en: 'The panels as 3D models', ar: 'اللوحات كنماذج ثلاثية الأبعاد' },
  },
  install: {
    title: { en: 'Install one by one', ar: 'التركيب عنصراً عنصراً' },
    about: { en: 'The next item, where it goes, done', ar: 'العنصر التالي وموضعه، ثم تسجيل تركيبه' },
  },
  wiring: {
    title: { en: 'Wire one by one', ar: 'التوصيل سلكاً سلكاً' },
    about: { en: 'The wire, its two ends, done', ar: 'السلك وطرفاه، ثم تسجيل إنجازه' },
  },
  pdraw: {
    title: { en: 'Panel drawing', ar: 'رسم اللوحة' },
    about: { en: 'Draw, correct and publish the offer’s panels', ar: 'رسم لوحات عرض السعر وتعديلها ونشرها' },
  },
  office: {
    title: { en: 'Word / Excel', ar: 'Word / Excel' },
    about: { en: 'Read, edit and save the English offer', ar: 'قراءة عرض السعر الإنجليزي وتعديله وحفظه' },
    others: [
      other('Arabic offer', 'عرض سعر بالعربية', { doc: 'offer-ar' }),
      other('Price list', 'قائمة الأسعار', { doc: 'prices' }),
      other('Arabic workbook', 'مصنف بالعربية', { doc: 'prices-ar' }),
      other('CSV', 'CSV', { doc: 'csv' }),
      other('DOC', 'DOC', { doc: 'doc' }),
      other('XLS', 'XLS', { doc: 'xls' }),
      other('ODS', 'ODS', { doc: 'ods' }),
      other('E-mail attachment', 'مرفق بريد', { doc: 'offer-ar', src: 'mail' }),
      other('File on the phone', 'ملف على الهاتف', { doc: 'prices', src: 'phone' }),
      other('Changed by a colleague meanwhile', 'غيّره زميل في هذه الأثناء', {
        doc: 'prices',
        mode: 'edit',
        meanwhile: 'changed',
      }),
      other('New document', 'مستند جديد', { src: 'new', template: 'word' }),
      other('New on the letterhead', 'جديد على ورق الشركة', { src: 'new', template: 'letter' }),
      other('New workbook', 'مصنف جديد', { src: 'new', template: 'sheet' }),
      other('New price sheet', 'جدول أسعار جديد', { src: 'new', template: 'boq' }),
      other('New numbered letter', 'خطاب مرقّم جديد', { src: 'letter', letter: 'new' }),
      other('Saved letter', 'خطاب محفوظ', { src: 'letter', letter: 'saved' }),
      other('Arabic letter', 'خطاب بالعربية', { src: 'letter', letter: 'saved-ar' }),
      other('Reserved number', 'رقم محجوز', { src: 'letter', letter: 'reserved' }),
      other('Older letter', 'خطاب قديم', { src: 'letter', letter: 'old' }),
      other('Live: English offer', 'مباشر: عرض السعر الإنجليزي', live('offer')),
      other('Live: Arabic offer', 'مباشر: عرض السعر العربي', live('offer-ar')),
      other('Live: price list', 'مباشر: قائمة الأسعار', live('prices')),
      other('Live: letter', 'مباشر: خطاب', live('letter')),
    ],
  },
};

const nameIn = (path: string) => path.split('/').at(-2)!;

/** A page without words of its own here goes by its folder's name. */
const entry = (name: string): PageEntry => ({
  name,
  ...(told[name] ?? { title: { en: name, ar: name }, about: { en: '', ar: '' } }),
});

/** Screens as only other screens open them. */
const variants: PageEntry[] = [
  {
    name: 'layout3d',
    title: { en: 'Route of a wire', ar: 'مسار سلك' },
    about: { en: 'A wire on its way through the ducts', ar: 'سلك في طريقه عبر المجاري' },
    query: { show: '52080', route: 'MDB-T1.S1-X1.1' },
  },
  {
    name: 'wiring',
    title: { en: 'One wire, view only', ar: 'سلك واحد، للعرض فقط' },
    about: {
      en: 'Where a wire is drawn; nothing is marked done',
      ar: 'موضع السلك على المخطط، دون تسجيل إنجازه',
    },
    query: { view: '1' },
  },
];

/** Screens told of above come first, in that order: the first one starts with a guide. */
const rank = (name: string) => Object.keys(told).indexOf(name) + 1 || 99;

/** The screens of the app, by the folders that have a page, and what they open each other for. */
export const screens: PageEntry[] = Object.keys(import.meta.glob('/viewer/*/index.html'))
  .map(nameIn)
  .sort((a, b) => rank(a) - rank(b))
  .flatMap((name) => [entry(name), ...variants.filter((variant) => variant.name === name)]);

const CALCULATORS: Record<string, PageEntry['title'] | undefined> = {
  'cable-sizing-calculator': { en: 'Cable sizing', ar: 'تحجيم الكابلات' },
  'voltage-drop-calculator': { en: 'Voltage drop', ar: 'هبوط الجهد' },
  'short-circuit-calculator': { en: 'Short circuit', ar: 'القصر الكهربائي' },
  'load-schedule-calculator': { en: 'Load schedule', ar: 'جدول الأحمال' },
  'transformer-sizing': { en: 'Transformer sizing', ar: 'تحجيم المحولات' },
  'motor-starter-calculator': { en: 'Motor starter', ar: 'بادئ المحرك' },
  'protection-relay-calculator': { en: 'Protection relay', ar: 'مرحّل الحماية' },
  'pfc-calculator': { en: 'Power factor correction', ar: 'تصحيح معامل القدرة' },
  'earthing-calculator': { en: 'Earthing', ar: 'التأريض' },
  'lighting-calculator': { en: 'Lighting', ar: 'الإضاءة' },
};

/** The calculators: documents that work without the app. */
export const calculators: Pick<PageEntry, 'name' | 'title'>[] = Object.keys(
  import.meta.glob('/engineering-tools/*/main.ts'),
)
  .map(nameIn)
  .map((name) => ({
    name: `/engineering-tools/${name}.html`,
    title: CALCULATORS[name] ?? { en: name, ar: name },
  }));

/** The address of an open page; screens get the choices, which put them into the app. */
export function addressOf(name: string, query: Record<string, string>): string {
  if (name.startsWith('/')) return query.lang === 'ar' ? `${name}?lang=ar` : name;
  return `${pathOf(name)}?${new URLSearchParams(query)}`;
}
