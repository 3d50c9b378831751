// The few texts of the page itself and of its phone layer, which must read right even when the tool did not load.
import { createTexts } from '../../kit/texts.ts';

export const arabic = {
  'Try again': 'حاول مرة أخرى',
  'Orvel is busy': 'Orvel مشغول',
  Yes: 'نعم',
  No: 'لا',
  Cancel: 'إلغاء',
  Close: 'إغلاق',
  'Loading the drawing tool…': 'جارٍ تحميل أداة الرسم…',
  'The drawing tool could not start.': 'تعذّر تشغيل أداة الرسم.',
  'Draw panel': 'رسم اللوحة',
  More: 'المزيد',
  'More actions': 'إجراءات أخرى',
  'Tap a part to select it · drag it to move · two fingers: zoom and move the drawing · long-press: more for that part':
    'انقر على عنصر لتحديده · اسحبه لتحريكه · بإصبعين: تكبير وتحريك الرسم · ضغطة مطوّلة: خيارات العنصر',
  'Got it': 'حسناً',
  'Show the other drawing actions': 'إظهار إجراءات الرسم الأخرى',
};

export const texts = createTexts(arabic);
export const { t } = texts;

export const direction = () => (texts.language === 'ar' ? 'rtl' : 'ltr');
