// The Arabic of the sizing explanation. Direction marks keep a number apart from the Latin word before it.
import type { Dictionary } from '../base/texts.ts';

export const SZ_AR: Dictionary = {
  // The tab and the popup
  'How it was sized': 'كيف حُسب الحجم',
  'Ask again': 'اسأل مجدداً',
  'Ask Orvel again how this panel was sized': 'سؤال Orvel مرة أخرى عن كيفية حساب حجم هذه اللوحة',
  Variant: 'المتغيّر',
  'Panel default': 'افتراضي اللوحة',
  'Show this after Auto-generate': 'اعرض هذا بعد التوليد التلقائي',
  'Asking how the panel was sized…': 'جارٍ السؤال عن طريقة حساب مقاس اللوحة…',
  'The explanation could not be loaded.': 'تعذّر تحميل الشرح.',
  Fit: 'ملاءمة',
  'Fit this diagram in its box': 'ملاءمة هذا المخطط في إطاره',
  Enlarge: 'تكبير النافذة',
  'Show this diagram larger': 'عرض هذا المخطط بحجم أكبر',
  'Items Orvel sized from': 'البنود التي حسب منها Orvel المقاس',
  'Open in drawing window': 'افتح في نافذة الرسم',
  'Open this panel in the drawing window': 'فتح هذه اللوحة في نافذة الرسم',
  Close: 'إغلاق',
  'Close this window': 'إغلاق هذه النافذة',

  // The header
  Branch: 'الفرع',
  'Sizes used': 'المقاسات المستخدمة',
  'brand / transformation sizes': 'مقاسات العلامة / التحويل',
  "the variant's sizes": 'مقاسات المتغيّر',
  'base (definition sizes)': 'الأساسية (مقاسات التعريف)',
  "Orvel's own explanation of its automatic mode.": 'شرح Orvel نفسه لوضعه التلقائي.',
  "Computed by the website from Orvel's formula; Orvel's own explanation will replace it.":
    'حسبه الموقع من معادلة Orvel؛ وسيحل محله شرح Orvel نفسه.',
  "Line order follows Orvel's line list (assumed to be Orvel's own order).":
    'ترتيب البنود يتبع قائمة بنود Orvel (يُفترض أنه ترتيب Orvel نفسه).',
  'Boxes of equal area are in no fixed order in Orvel.':
    'الخزائن المتساوية في المساحة ليس لها ترتيب ثابت في Orvel.',
  "The website's recomputation matches the box on the panel (%1).":
    'إعادة حساب الموقع تطابق الخزانة الموجودة على اللوحة (%1).',
  "The website's recomputation gives %1; Orvel chose %2 — Orvel's explanation is needed.":
    'إعادة حساب الموقع تعطي %1؛ واختار Orvel \u200f%2 — يلزم شرح Orvel.',
  "Orvel's note": 'ملاحظة Orvel',
  "Orvel's automatic mode did not complete": 'لم يكتمل الوضع التلقائي في Orvel',

  // Notes
  'Manual mode: Orvel does not size this panel automatically.':
    'الوضع اليدوي: لا يحسب Orvel مقاس هذه اللوحة تلقائياً.',
  'Orvel does not size this panel type automatically.': 'لا يحسب Orvel مقاس هذا النوع من اللوحات تلقائياً.',
  'DB enclosures are chosen by ways, not millimetres.': 'تُختار خزائن DB حسب عدد المخارج وليس بالمليمتر.',
  "The website cannot recompute this panel type; Orvel's explanation will show it once Orvel is updated.":
    'لا يستطيع الموقع إعادة حساب هذا النوع؛ سيعرضه شرح Orvel بعد تحديث Orvel.',
  'Orvel does not itemise this branch yet: the items and the boxes it adds are shown.':
    'لا يفصّل Orvel هذا الفرع بعد: تُعرض البنود والخزائن التي يضيفها.',
  'Chosen by hand: automatic sizing was skipped.': 'اختيرت يدوياً: تم تخطي الحساب التلقائي للمقاس.',
  'No incomer: Orvel cannot size this panel.': 'لا يوجد قاطع رئيسي: لا يستطيع Orvel حساب مقاس اللوحة.',
  'No feeder: Orvel cannot size this panel.': 'لا توجد مخارج: لا يستطيع Orvel حساب مقاس اللوحة.',
  'The breakers do not fit a compact SMDB: Orvel switches to the MDB line-up layout (the type stays SMDB).':
    'القواطع لا تناسب SMDB مدمجة: ينتقل Orvel إلى ترتيب أقسام MDB (يبقى النوع SMDB).',
  'No wall box is big enough: Orvel takes the free-standing %1.':
    'لا توجد خزانة جدارية كافية: يأخذ Orvel الخزانة الأرضية %1.',
  'KWHr provision: Orvel adds a second box of the same size.':
    'تجهيز عداد KWHr: يضيف Orvel خزانة ثانية بالمقاس نفسه.',
  'Varo 3D raised the box from %1 to %2.': 'رفع Varo 3D مقاس الخزانة من %1 إلى %2.',
  'No wall box passes the Varo 3D check: Orvel keeps its box.':
    'لا توجد خزانة جدارية تجتاز فحص Varo 3D: يبقي Orvel خزانته.',
  'An ACB is in the panel: Orvel goes straight to the line-up of sections.':
    'يوجد قاطع ACB في اللوحة: ينتقل Orvel مباشرة إلى ترتيب الأقسام.',
  'The compact try found no box: Orvel builds the line-up of sections.':
    'لم تجد المحاولة المدمجة خزانة: يبني Orvel ترتيب الأقسام.',
  "No single box holds the items: Orvel splits them over several enclosures (Orvel's explanation shows which).":
    'لا تتسع خزانة واحدة للبنود: يوزعها Orvel على عدة خزائن (يبيّنها شرح Orvel).',
  'Orvel uses %1 enclosures for this MCC.': 'عدد الخزائن في Orvel للوحة MCC هذه: %1.',

  // The items table
  Tag: 'الرمز',
  Item: 'البند',
  Qty: 'الكمية',
  A: 'أمبير',
  Poles: 'الأقطاب',
  'Used W×H×D': 'المستخدم \u2066W×H×D\u2069',
  'Base W×H×D': 'الأساسي \u2066W×H×D\u2069',
  Source: 'المصدر',
  Role: 'الدور',
  'feeder used in the width': 'المخرج المستخدم في العرض',
  'counted in Σ feeder W': 'محسوب في مجموع عرض المخارج',
  '≥ 200 A: +120 once': '200 أمبير فأكثر: \u200e+120 مرة واحدة',
  'metering → CT': 'قياس ← محولات تيار',

  // The terms of the formulas
  'incomer W': 'عرض القاطع الرئيسي',
  '2 × feeder H': '2 × ارتفاع المخرج',
  'side space': 'مسافة جانبية',
  'between feeders': 'بين المخارج',
  'big feeders': 'المخارج الكبيرة',
  'safety 300': 'أمان 300',
  'incomer H': 'ارتفاع القاطع الرئيسي',
  'incomer H / 2 (safety)': 'ارتفاع القاطع الرئيسي / 2 (أمان)',
  'Σ feeder W / 2': 'مجموع عرض المخارج / 2',
  'top + bottom': 'أعلى + أسفل',
  CT: 'محولات التيار',
  'feeders ≥ 200 A': 'مخارج 200 أمبير فأكثر',

  // The diagrams
  'How Orvel chose the box': 'كيف اختار Orvel الخزانة',
  'Orvel adds these terms; it does not place them. The order is only for reading.':
    'يجمع Orvel هذه الحدود ولا يضعها في أماكن؛ الترتيب للقراءة فقط.',
  'Chosen box': 'الخزانة المختارة',
  Required: 'المطلوب',
  Width: 'العرض',
  Height: 'الارتفاع',
  'Wall boxes Orvel walks (smallest area first)': 'الخزائن الجدارية التي يمر عليها Orvel (الأصغر مساحة أولاً)',
  chosen: 'مختارة',
  'bigger, not needed': 'أكبر، غير لازمة',
  fits: 'تناسب',
  'too narrow': 'ضيقة',
  'too low': 'منخفضة',
  'Varo 3D mounting stack': 'ترتيب التركيب في Varo 3D',
  "Varo 3D's mounting stack, which Orvel checks the box against.":
    'ترتيب التركيب في Varo 3D الذي يتحقق Orvel من الخزانة على أساسه.',
  'plate %1 × %2': 'لوح %1 × %2',
  top: 'أعلى',
  'riser holder': 'حامل القضبان',
  'feeder columns': 'أعمدة المخارج',
  'CT band': 'شريط محولات التيار',
  'no CT: 10': 'بلا محولات: 10',
  incomer: 'القاطع الرئيسي',
  'cable entry (N/PE)': 'دخول الكوابل (N/PE)',
  'needs %1 mm': 'يحتاج %1 مم',
  'Fits the plate': 'يناسب اللوح',
  'Does not fit the plate': 'لا يناسب اللوح',
  'Depth rule: %1 mm needed for %2 A, box %3 mm': 'قاعدة العمق: يلزم %1 مم لـ %2 أمبير، والخزانة %3 مم',
  'Items area %1 cm² · usable (35 %) %2 cm²': 'مساحة البنود %1 سم² · المساحة المتاحة (35 %) %2 سم²',
  Depth: 'العمق',
  'The NEW sizer chose the box by rails, ducts and the entry zone (see above); this gauge shows the old 35 % area share for comparison.':
    'اختارت طريقة NEW الخزانة حسب السكك والمجاري ومنطقة الدخول (انظر أعلاه)؛ ويعرض هذا المقياس حصة 35 % القديمة من المساحة للمقارنة.',
  'Orvel fills 35 % of each enclosure face by area; there is no layout.':
    'يملأ Orvel \u200f35 % من مساحة واجهة كل خزانة؛ ولا يوجد ترتيب.',
  'Total width %1 mm': 'العرض الكلي %1 مم',
  'Orvel divides the total width into sections; items are not assigned to sections except ACBs.':
    'يقسم Orvel العرض الكلي إلى أقسام؛ ولا تُوزَّع البنود على الأقسام إلا قواطع ACB.',
  'How the drawing places it': 'كيف يضعها الرسم',
  "The red dashed box is the size Orvel's formula asks for, drawn on the panel as it is drawn.":
    'المستطيل الأحمر المتقطع هو المقاس الذي تطلبه معادلة Orvel، مرسوماً على اللوحة كما رُسمت.',
  'Orvel formula: %1 × %2': 'معادلة Orvel: \u200f%1 × %2',

  // Between the parts of a list
  ', ': '، ',

  // The one-box MCC sizer
  'MCC one-box sizer': 'طريقة تحجيم MCC ذات الخزانة الواحدة',
  'Varo 3D formulas: rails, ducts, entry zone and PE lift on the measured plate face':
    'معادلات Varo 3D: السكك والمجاري ومنطقة الدخول ورفع قضيب الأرضي على واجهة اللوح المقاسة',
  "the 35 % face rule (Orvel's old sizer)": 'قاعدة 35 % من مساحة الواجهة (طريقة Orvel القديمة)',
  'Box of the NEW rule': 'خزانة قاعدة NEW',
  'Varo 3D twin': 'المقابل في Varo 3D',
  'No single box fits the NEW rule: Orvel keeps the 35 % rule and its split.':
    'لا تتسع خزانة واحدة وفق قاعدة NEW: يبقي Orvel قاعدة 35 % وتقسيمها.',
  'Height needed %1 mm': 'الارتفاع المطلوب %1 مم',
  'plate face %1 mm': 'واجهة اللوح %1 مم',
  Rails: 'السكك',
  Flags: 'ملاحظات',
  'estimated footprint (definition %1)': 'مساحة تقديرية (التعريف %1)',
  'no footprint, counted as 0 (definition %1)': 'بلا مساحة، حُسبت 0 (التعريف %1)',
  'the NEW rule failed: %1': 'فشلت قاعدة NEW: \u200f%1',

  // Its rails
  breakers: 'قواطع',
  relays: 'مرحّلات',
  contactors: 'كونتاكتورات',
  'soft starters': 'بادئات ناعمة',
  VFDs: 'محوّلات تردد',
  terminals: 'أطراف توصيل',
};
