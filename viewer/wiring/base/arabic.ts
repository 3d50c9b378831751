// The Arabic of the screen's texts, by their English wording. Counts follow their noun, which then needs no agreement.
import { WORKSHOP_AR } from '../../workshop/arabic.ts';

/** The words for FROM and TO are prepositions; a sentence about an end needs a noun. */
export const AR_ENDS = { f: 'المصدر', t: 'الوجهة' };

export const AR: Readonly<Record<string, string>> = {
  ...WORKSHOP_AR,

  // Routes in 3D
  'Route in 3D': 'المسار في 3D',
  'Show the route of this wire in the 3D layout (Close returns here)':
    'عرض مسار هذا السلك في المخطط ثلاثي الأبعاد («إغلاق» يعيدك إلى هنا)',
  'No route for this panel type: %r': 'لا مسارات لهذا النوع من اللوحات: %r',
  'Varo 3D could not give the routes of this panel: %r': 'تعذّر على Varo 3D إعطاء مسارات هذه اللوحة: %r',
  'No route for this wire: its length comes from the rule, so there are no points to draw.':
    'لا مسار لهذا السلك: طوله محسوب بالقاعدة، فلا نقاط لرسمها.',
  'No certain match between this wire and the routes, so no route is shown.':
    'لا تطابق مؤكداً بين هذا السلك والمسارات، لذلك لا يظهر أي مسار.',

  // Cut lengths, and connections left out of the list
  'cut %m m': 'القص %m م',
  'The cut length of this wire, from the Varo 3D cut list': 'طول قص هذا السلك، من قائمة القص في Varo 3D',
  '%n open ends: customer connects at the device, no wire':
    'النهايات المفتوحة: %n (يوصّلها العميل عند الجهاز، بلا سلك)',
  '%n connections with no wire definition': 'توصيلات بلا تعريف سلك: %n',
  'Lines that end open with no terminal. The customer connects straight to the device, so they are not wires: they are left out of the list, the counts and the numbers.':
    'خطوط تنتهي مفتوحة بلا طرف توصيل. يوصّل العميل إلى الجهاز مباشرة، فهي ليست أسلاكاً ولا تدخل في القائمة ولا في العدّ ولا في الترقيم.',
  'Connections that have no wire definition in EPLAN. Only wires with a definition are shown: these are left out of the list, the counts and the numbers.':
    'توصيلات ليس لها تعريف سلك في EPLAN. لا تظهر إلا الأسلاك المعرَّفة، أما هذه فلا تدخل في القائمة ولا في العدّ ولا في الترقيم.',

  // View only
  'View only: nothing can be marked from here.': 'للعرض فقط: لا يمكن تسجيل أي إنجاز من هنا.',
  'Close the wiring diagram and go back': 'إغلاق مخطط التوصيل والرجوع',
  'This wire is not on the wire list any more. Refresh the window you came from.':
    'لم يعد هذا السلك في قائمة الأسلاك. حدّث النافذة التي جئت منها.',

  // Classes, the filter, the head and the bar
  'This connection has no wire number': 'هذه التوصيلة بلا رقم سلك',
  'A bridge between two terminals': 'جسر بين طرفَي توصيل',
  'A protective earth wire': 'سلك تأريض وقائي',
  Bridge: 'جسر',
  Bridges: 'الجسور',
  Wires: 'الأسلاك',
  Type: 'النوع',
  'Show the connections of this type (tick several to combine)':
    'إظهار توصيلات هذا النوع (يمكن اختيار أكثر من نوع)',
  'Leave this type out of the filter': 'إخراج هذا النوع من التصفية',
  'This connection has no wire number. Its place in the order is shown — jump to another wire of this panel':
    'هذه التوصيلة بلا رقم سلك، فيظهر موضعها في الترتيب — انتقل إلى سلك آخر في هذه اللوحة',
  'Ticked: Next and Previous go in the EPLAN list order, page by page. Not ticked: they follow the wire path — the wires joined at the same terminal one after the other, then the nearest wire on the page. Remembered for you on this device.':
    'عند التفعيل يسير «التالي» و«السابق» بترتيب قائمة EPLAN، صفحةً صفحةً. ومن دونه يتبعان مسار التوصيل: الأسلاك الملتقية عند طرف التوصيل نفسه واحداً بعد الآخر، ثم أقرب سلك في الصفحة. يُحفظ اختيارك على هذا الجهاز.',
  'This wire’s place in the EPLAN list order (In sequence)': 'موضع هذا السلك في ترتيب قائمة EPLAN (بالتسلسل)',
  'Mark this wire connected correctly, then the next wire':
    'تسجيل أن هذا السلك موصَّل توصيلاً صحيحاً، ثم الانتقال إلى السلك التالي',
  'The route of this wire could not be traced on the drawing — its ends are boxed instead.':
    'تعذّر تتبّع مسار هذا السلك على المخطط، فوُضع إطار حول طرفيه.',
  'Wire one by one': 'التوصيل سلكاً سلكاً',
  Filter: 'تصفية',
  'Filter the wires by colour and cross-section': 'تصفية الأسلاك حسب اللون والمقاس',
  'Cross-section': 'المقاس',
  'All wires': 'كل الأسلاك',
  'Show every wire again': 'إظهار كل الأسلاك من جديد',
  Apply: 'تطبيق',
  Clear: 'مسح',
  'Filtered: %v of %n wires': 'الأسلاك بعد التصفية: %v من %n',
  'Every wire of this filter is done.': 'أُنجزت كل أسلاك هذه التصفية.',
  'No wire matches this filter.': 'لا يوجد سلك يطابق هذه التصفية.',
  'Show all wires': 'إظهار كل الأسلاك',
  'Tap to choose; several can be chosen. Prev / Next, Done and the jump list follow the filter.':
    'اضغط للاختيار، ويمكنك اختيار أكثر من قيمة. تتبع التصفيةَ أزرارُ «السابق» و«التالي» و«تم» وقائمةُ الانتقال.',
  WIRE: 'السلك',
  FROM: 'من',
  TO: 'إلى',
  Wire: 'السلك',
  '%n open': 'بقي %n',
  'Done here': 'تم هنا',
  'Done on all %n': 'تم في الكل (%n)',

  // Notes, stepping, Done and its sending, pages and errors
  Note: 'ملاحظة',
  'Write a note on this wire, or a general note for the panel — with pictures or PDFs (N)':
    'اكتب ملاحظة على هذا السلك أو ملاحظة عامة للوحة، مع صور أو ملفات PDF \u200f(N)',
  '%n open notes on this wire': 'الملاحظات المفتوحة على هذا السلك: %n',
  Skip: 'تخطي',
  'Next open wire': 'السلك المتبقي التالي',
  'Next wire': 'السلك التالي',
  'Previous wire': 'السلك السابق',
  Close: 'إغلاق',
  'Loading…': 'جارٍ التحميل…',
  'Loading the page…': 'جارٍ تحميل الصفحة…',
  'No match.': 'لا توجد نتائج.',
  'Jump to another wire of this panel': 'الانتقال إلى سلك آخر في هذه اللوحة',
  'Leave this wire open and go to the next one': 'ترك هذا السلك دون إنجاز والانتقال إلى التالي',
  'Mark this wire done on this panel and on the panels together, then the next wire':
    'تسجيل إنجاز هذا السلك في هذه اللوحة وفي اللوحات التي معها، ثم الانتقال إلى السلك التالي',
  'Mark this wire done on this panel only, then the next wire':
    'تسجيل إنجاز هذا السلك في هذه اللوحة فقط، ثم الانتقال إلى السلك التالي',
  'Mark this wire numbered and connected correctly, then the next wire':
    'تسجيل أن هذا السلك مرقَّم وموصَّل توصيلاً صحيحاً، ثم الانتقال إلى السلك التالي',
  'No other panel is an exact copy of this one. You may still tick panels: only the wires that match exactly are marked on them.':
    'لا توجد لوحة أخرى مطابقة تماماً لهذه اللوحة. يمكنك مع ذلك اختيار لوحات، ولن تُسجَّل فيها إلا الأسلاك المطابقة تماماً.',
  'Not marked on:': 'لم يُسجَّل في:',
  'One panel': 'لوحة واحدة',
  'Open the full PDF': 'فتح ملف PDF كاملاً',
  'Show the whole page': 'عرض الصفحة كاملة',
  'The destination device is not on this page.': 'جهاز الوجهة ليس في هذه الصفحة.',
  'The terminal of the source was not found on this page — only its device is boxed.':
    'لم يُعثر على طرف توصيل المصدر في هذه الصفحة، فوُضع إطار حول جهازه فقط.',
  'The terminal of the destination was not found on this page — only its device is boxed.':
    'لم يُعثر على طرف توصيل الوجهة في هذه الصفحة، فوُضع إطار حول جهازها فقط.',
  'The source device is not on this page.': 'جهاز المصدر ليس في هذه الصفحة.',
  'The ticked panels are exact copies of this panel (every wire the same number, ends, colour, cross-section and page). Done on all marks the same wire on each of them.':
    'اللوحات المحدَّدة نسخ مطابقة لهذه اللوحة (لكل سلك الرقم والطرفان واللون والمقاس والصفحة نفسها). يسجّل زر «تم في الكل» السلك نفسه في كل منها.',
  'The wire number is not printed with its colour on this page — every match is shown faintly.':
    'رقم السلك غير مطبوع مع لونه في هذه الصفحة، فتظهر كل المواضع المطابقة باهتة.',
  'This wire is not on that panel': 'هذا السلك ليس في تلك اللوحة',
  'Together: %n panels': 'اللوحات معاً: %n',
  'Try again': 'إعادة المحاولة',
  'Wire number, device…': 'رقم السلك، الجهاز…',
  'Wire the same wire on identical panels at once — choose the panels':
    'توصيل السلك نفسه في اللوحات المتطابقة دفعة واحدة — اختر اللوحات',
  'Wire these panels together': 'توصيل هذه اللوحات معاً',
  'Zoom in': 'تكبير',
  'Zoom out': 'تصغير',
  "Zoom to this wire's marks again": 'التقريب إلى مواضع هذا السلك من جديد',
  'Zoom to the source on the drawing': 'التقريب إلى المصدر في المخطط',
  'Zoom to the destination on the drawing': 'التقريب إلى الوجهة في المخطط',
  'marked by someone else': 'سجّله شخص آخر',
  'the wire is not on it': 'السلك ليس فيها',
  'The page picture could not be made right now — open the full PDF instead.':
    'تعذّر تجهيز صورة الصفحة الآن — افتح ملف PDF كاملاً.',
  'This page was not found in the latest submittal PDF.':
    'لم يُعثر على هذه الصفحة في أحدث ملف PDF لمخططات الاعتماد.',
  'Panel 100% wired.': 'اكتمل توصيل اللوحة \u2066100%\u2069.',
  'No wire in this panel.': 'لا توجد أسلاك في هذه اللوحة.',
  'Could not load.': 'تعذّر التحميل.',
  'It could not be saved.': 'تعذّر الحفظ.',
  'Only a workshop technician can mark this.': 'لا يسجّل هذا إلا فني الورشة.',
  'Only the person who marked this wire, or a user with the undo-all right, can undo it.':
    'لا يتراجع عن هذا السلك إلا من سجّله، أو مستخدم له صلاحية التراجع عن الكل.',
  'Saved on the phone — it is sent when the network is back.': 'حُفظ على الهاتف، وسيُرسل عند عودة الاتصال.',
  '%n waiting to send': 'بانتظار الإرسال: %n',
  'In sequence': 'بالتسلسل',
  'Wire path': 'المسار',
  'Ticked: Next and Previous go by wire number (9, 10, 11 …). Not ticked: they follow the wire path — the wires joined at the same terminal one after the other, then the nearest wire on the page. Remembered for you on this device.':
    'عند التفعيل يسير «التالي» و«السابق» حسب رقم السلك (9، 10، 11 …). ومن دونه يتبعان مسار التوصيل: الأسلاك الملتقية عند طرف التوصيل نفسه واحداً بعد الآخر، ثم أقرب سلك في الصفحة. يُحفظ اختيارك على هذا الجهاز.',
  'This wire’s place along the wire path Next and Previous follow':
    'موضع هذا السلك في مسار التوصيل الذي يتبعه «التالي» و«السابق»',
  'This wire’s place in the number order (In sequence)': 'موضع هذا السلك في ترتيب الأرقام (بالتسلسل)',
  'from the drawing': 'من المخطط',
  "Read from the drawing, not from EPLAN's list.": 'مقروء من المخطط، لا من قائمة EPLAN.',
  "Read from the drawing, not from EPLAN's list. This device has several lines without pin names: they are shown one by one, top first.":
    'مقروء من المخطط، لا من قائمة EPLAN. لهذا الجهاز عدة خطوط بلا أسماء أطراف، فتُعرض واحداً واحداً بدءاً من الأعلى.',
  'Several lines leave this device and the list does not say which one: only what is known is boxed.':
    'تخرج من هذا الجهاز عدة خطوط ولا تحدّد القائمة أيّها المقصود، فوُضع إطار حول المعروف فقط.',
  'Saving %n…': 'جارٍ حفظ %n…',
  'Not saved yet (%n) — trying again': 'لم يُحفظ بعد (%n)، تُعاد المحاولة',
  'Wire %n is not in the wire list now in use.': 'السلك %n غير موجود في قائمة الأسلاك المستخدمة الآن.',
  'Wire %n was not saved: %e': 'لم يُحفظ السلك %n: %e',
  'Wires %n were not saved: %e': 'لم تُحفظ الأسلاك %n: %e',
  'Wire %n: %e': 'السلك %n: %e',
  'Wires %n: %e': 'الأسلاك %n: %e',
  'Your Done marks are being saved in the background — keep working.':
    'يجري حفظ ما أنجزته في الخلفية — تابع عملك.',
  'No answer from the server right now. Your Done marks are kept here and sent again by themselves — keep this window open until it is gone.':
    'لا يردّ الخادم الآن. ما أنجزته محفوظ هنا ويُعاد إرساله تلقائياً — أبقِ هذه النافذة مفتوحة حتى يختفي هذا التنبيه.',
  'Everything is sent.': 'أُرسل كل شيء.',
  'Still no network.': 'لا يوجد اتصال بعد.',
  'Done: wire %w': 'تم: السلك %w',
  'Open again: wire %w': 'عاد السلك %w غير منجز',
  'waiting to send': 'بانتظار الإرسال',
  'Page %p': 'الصفحة %p',
  'Back to the panel list': 'العودة إلى قائمة اللوحات',
  'Underlined: it reads differently upside down': 'تحته خط لأنه يُقرأ رقماً آخر إذا انقلب',

  // Team marks: renumbering
  'Mark taken back.': 'تم التراجع عن العلامة.',
  'This mark was already removed.': 'أُزيلت هذه العلامة من قبل.',
  "The team's marks on this drawing are refreshed every 5 seconds":
    'تُحدَّث علامات الفريق على هذا المخطط كل 5 ثوانٍ',
  'Terminal no.': 'رقم الطرف',
  'Contact no.': 'رقم الملامس',
  'Current number': 'الرقم الحالي',
  'New number': 'الرقم الجديد',
  'What is renumbered': 'ما الذي يُعاد ترقيمه',
  'A terminal number (L1, PE, X1:5 …)': 'رقم طرف توصيل (\u2066L1, PE, X1:5 …\u2069)',
  'A contact number (13, 14, A1 …)': 'رقم ملامس (\u206613, 14, A1 …\u2069)',
  'Tap a terminal or contact number on the drawing to renumber it.':
    'اضغط على رقم طرف توصيل أو ملامس في المخطط لإعادة ترقيمه.',
  'Renumber: tap a terminal or contact number (L1, 13 …) and type its new number':
    'إعادة الترقيم: اضغط على رقم طرف توصيل أو ملامس (\u2066L1, 13 …\u2069) واكتب رقمه الجديد',
  'Add this renumber to the team markings (everyone sees it; the as-built takes it)':
    'إضافة إعادة الترقيم إلى علامات الفريق (يراها الجميع وتدخل في مخططات As-Built)',
  'Type the new number first.': 'اكتب الرقم الجديد أولاً.',
  'The new number must differ from the current one.': 'يجب أن يختلف الرقم الجديد عن الحالي.',

  // Changing a wire's number, colour or cross-section
  'Change the wire': 'تغيير السلك',
  'The wire: its number, colour and cross-section': 'السلك: رقمه ولونه ومقاسه',
  'Wire number now': 'رقم السلك الحالي',
  'The wire number now': 'رقم السلك كما هو الآن',
  'New wire number': 'رقم السلك الجديد',
  'Same number': 'الرقم نفسه',
  'The new wire number — leave it as it is to change only the colour or the cross-section':
    'رقم السلك الجديد — اتركه كما هو لتغيير اللون أو المقاس فقط',
  Red: 'أحمر',
  Brown: 'بني',
  White: 'أبيض',
  Yellow: 'أصفر',
  Blue: 'أزرق',
  Black: 'أسود',
  Grey: 'رمادي',
  Orange: 'برتقالي',
  'Colour %c': 'اللون %c',
  'the wire’s colour now': 'لون السلك الحالي',
  'The wire’s colour now (not in the list)': 'لون السلك الحالي (ليس في القائمة)',
  'Cross-section (mm²)': 'المقاس (مم²)',
  '%s mm²': '%s مم²',
  'the wire’s cross-section now': 'مقاس السلك الحالي',
  'Other…': 'غير ذلك…',
  'Another cross-section (mm²)': 'مقاس آخر (مم²)',
  'The wire’s cross-section now is not in the list — it is kept here; type another value if needed':
    'مقاس السلك الحالي ليس في القائمة، فأُبقي هنا؛ اكتب قيمة أخرى عند الحاجة',
  'The label as it will be drawn': 'التسمية كما ستُرسم',
  'Change the number, the colour or the cross-section first.': 'غيّر الرقم أو اللون أو المقاس أولاً.',
  'Type the cross-section as a number (for example 2.5).': 'اكتب المقاس رقماً (مثل 2.5).',
  'Add this wire change to the team markings (everyone sees it; the as-built takes it)':
    'إضافة تغيير السلك إلى علامات الفريق (يراه الجميع ويدخل في مخططات As-Built)',
  'A change of this wire is marked in the team markings (the as-built takes it)':
    'لهذا السلك تغيير مسجَّل في علامات الفريق (يدخل في مخططات As-Built)',
  'Type the current number.': 'اكتب الرقم الحالي.',
  'Close without a change': 'إغلاق بلا تغيير',
  'No number there — tap right on the terminal or contact number.':
    'لا يوجد رقم هنا — اضغط على رقم طرف التوصيل أو الملامس نفسه.',
  'Renumber is for the team markings only.': 'إعادة الترقيم لعلامات الفريق فقط.',

  // Ends on other pages and in 3D
  'Go to page %n': 'الانتقال إلى الصفحة %n',
  'p. %n': 'ص %n',
  '%k on page %n': '%k في الصفحة %n',
  "Back to the wire's own page": 'العودة إلى صفحة السلك',
  'The source is on page %n.': 'المصدر في الصفحة %n.',
  'The destination is on page %n.': 'الوجهة في الصفحة %n.',
  'The source device is not on this page — looking for its page…':
    'جهاز المصدر ليس في هذه الصفحة — جارٍ البحث عن صفحته…',
  'The destination device is not on this page — looking for its page…':
    'جهاز الوجهة ليس في هذه الصفحة — جارٍ البحث عن صفحته…',
  'Looking for the page of this end…': 'جارٍ البحث عن صفحة هذا الطرف…',
  'The source device was not found on any page of the submittal.':
    'لم يُعثر على جهاز المصدر في أي صفحة من مخططات الاعتماد.',
  'The destination device was not found on any page of the submittal.':
    'لم يُعثر على جهاز الوجهة في أي صفحة من مخططات الاعتماد.',
  'The page of this end could not be looked up — try again later.':
    'تعذّر البحث عن صفحة هذا الطرف — حاول مرة أخرى لاحقاً.',
  "Go back to the wire's own page to mark it up.": 'عُد إلى صفحة السلك لوضع العلامات عليها.',
  'No 3D layout for this panel yet.': 'لا يوجد مخطط ثلاثي الأبعاد لهذه اللوحة بعد.',
  'This end is not in the 3D layout.': 'هذا الطرف ليس في المخطط ثلاثي الأبعاد.',
  'Show the source device in the 3D layout (Back returns here)':
    'عرض جهاز المصدر في المخطط ثلاثي الأبعاد («رجوع» يعيدك إلى هنا)',
  'Show the destination device in the 3D layout (Back returns here)':
    'عرض جهاز الوجهة في المخطط ثلاثي الأبعاد («رجوع» يعيدك إلى هنا)',
  '%k in 3D': '%k في 3D',
  'No size': 'بلا مقاس',
  'No colour': 'بلا لون',

  // Done wires
  'Show done wires': 'إظهار الأسلاك المنجزة',
  'Show who did each wire and when': 'إظهار من أنجز كل سلك ومتى',
  'Show or hide who marked each done wire and when, beside its number — this device remembers it':
    'إظهار أو إخفاء من سجّل كل سلك منجز ومتى، بجانب رقمه — يتذكّر هذا الجهاز اختيارك',
  'Turn on “Show done wires” first': 'فعّل «إظهار الأسلاك المنجزة» أولاً',
  'Show or hide the done wires in green (who marked each one and when) — this device remembers it':
    'إظهار أو إخفاء الأسلاك المنجزة بالأخضر (من سجّل كلّاً منها ومتى) — يتذكّر هذا الجهاز اختيارك',
  '1 wire done by others since you opened': 'أنجز غيرك سلكاً واحداً منذ فتحت الشاشة',
  '%n wires done by others since you opened': 'الأسلاك التي أنجزها غيرك منذ فتحت الشاشة: %n',
  'ends only': 'الطرفان فقط',
  'Saving…': 'جارٍ الحفظ…',
  'The route of this wire could not be traced on the drawing — its ends and label are boxed instead.':
    'تعذّر تتبّع مسار هذا السلك على المخطط، فوُضع إطار حول طرفيه وتسميته.',

  // The route update
  'Update routes': 'تحديث المسارات',
  "Ask Varo 3D to route this panel's wires again on its current 3D layout — no new drawing, no new revision (about 1-4 minutes)":
    'اطلب من Varo 3D إعادة حساب مسارات أسلاك هذه اللوحة على مخططها ثلاثي الأبعاد الحالي — بلا مخطط جديد ولا مراجعة جديدة (من دقيقة إلى 4 دقائق تقريباً)',
  'You do not have permission to ask Varo 3D: this needs the EPLAN draw security.':
    'ليست لديك صلاحية الطلب من Varo 3D: يلزم لذلك إذن الرسم في EPLAN.',
  'No 3D layout for this panel yet, so there is no route to update.':
    'لا يوجد مخطط ثلاثي الأبعاد لهذه اللوحة بعد، فلا مسار لتحديثه.',
  'Checking whether a Varo 3D request is open…': 'جارٍ التحقق من وجود طلب مفتوح لدى Varo 3D…',
  'A Varo 3D details request is already open for this project (task #%t): wait for it to finish.':
    'يوجد طلب تفاصيل مفتوح لدى Varo 3D لهذا المشروع (المهمة رقم %t): انتظر حتى ينتهي.',
  'Sending the request…': 'جارٍ إرسال الطلب…',
  'Ask Varo 3D to route the wires of this panel again on its current 3D layout? No new drawing and no new revision are made. It takes about 1-4 minutes; the routes shown now stay until the new ones come.':
    'هل تريد أن يعيد Varo 3D حساب مسارات أسلاك هذه اللوحة على مخططها ثلاثي الأبعاد الحالي؟ لن يُنشأ مخطط جديد ولا مراجعة جديدة. يستغرق ذلك من دقيقة إلى 4 دقائق تقريباً، وتبقى المسارات الحالية حتى تصل الجديدة.',
  'Varo 3D was asked to update the routes (task #%t).': 'طُلب من Varo 3D تحديث المسارات (المهمة رقم %t).',
  'Varo 3D is already updating the routes of this project (task #%t).':
    'يجري بالفعل تحديث مسارات هذا المشروع في Varo 3D (المهمة رقم %t).',
  'A Varo 3D details request is already open for this project (task #%t) and it does not update the routes. Ask again when it ends.':
    'يوجد طلب تفاصيل مفتوح لدى Varo 3D لهذا المشروع (المهمة رقم %t)، وهو لا يحدّث المسارات. أعد الطلب بعد انتهائه.',
  'The request could not be sent. Try again.': 'تعذّر إرسال الطلب. حاول مرة أخرى.',
  'No clear answer from the server: the request may have been sent. Its progress is checked now.':
    'لم يصل ردّ واضح من الخادم، وربما أُرسل الطلب. يجري التحقق من تقدّمه الآن.',
  'Updating the routes: waiting for a robot to take task #%t · %e':
    'تحديث المسارات: بانتظار روبوت يتولى المهمة رقم %t · %e',
  'Updating the routes: Varo 3D is routing (task #%t) · %e':
    'تحديث المسارات: يحسبها Varo 3D الآن (المهمة رقم %t) · %e',
  'Updating the routes: task #%t waits for an answer in the EPLAN tasks · %e':
    'تحديث المسارات: المهمة رقم %t تنتظر ردّاً في مهام EPLAN · %e',
  'Varo 3D details task #%t is running · %e': 'مهمة التفاصيل رقم %t قيد التنفيذ في Varo 3D · %e',
  'Varo 3D could not update the routes (task #%t): %w': 'تعذّر على Varo 3D تحديث المسارات (المهمة رقم %t): %w',
  'Varo 3D could not update the routes (task #%t). Ask again.':
    'تعذّر على Varo 3D تحديث المسارات (المهمة رقم %t). أعد الطلب.',
  'The routes were updated (task #%t).': 'حُدّثت المسارات (المهمة رقم %t).',
  'Routes refreshed %a · Varo 3D %c': 'حُدّثت المسارات %a · \u2066Varo 3D %c\u2069',
  'Routes refreshed %a': 'حُدّثت المسارات %a',
  'The routes Varo 3D made again on the current 3D layout, without a new drawing':
    'المسارات التي أعاد Varo 3D حسابها على المخطط ثلاثي الأبعاد الحالي، بلا مخطط جديد',
  'Varo 3D could not re-route this panel: %r': 'تعذّر على Varo 3D إعادة حساب مسارات هذه اللوحة: %r',
  '%n s': '%n ث',
  '%n min': '%n د',

  // The folding head
  'Hide the top bar — pull it down again from the wire pill at the top':
    'إخفاء الشريط العلوي — لإعادته اسحب شارة السلك في الأعلى إلى أسفل',
  'Show the top bar — tap or pull down': 'إظهار الشريط العلوي — اضغط أو اسحب إلى أسفل',
  'The top bar is hidden while you work — pull the wire pill down to bring it back.':
    'الشريط العلوي مخفي أثناء عملك — اسحب شارة السلك إلى أسفل لإعادته.',

  // Compact layout and Full screen
  'Full screen: the drawing takes the whole screen — tap the drawing once to hide or show the buttons':
    'ملء الشاشة: يشغل المخطط الشاشة كلها — اضغط عليه مرة واحدة لإخفاء الأزرار أو إظهارها',
  'Leave full screen: bring back the head and the buttons under the drawing':
    'الخروج من ملء الشاشة: إعادة الشريط العلوي والأزرار أسفل المخطط',
  'More tools: zoom in / out, whole page, done wires, labels, mark up':
    'أدوات أخرى: التكبير والتصغير، الصفحة كاملة، الأسلاك المنجزة، التسميات، وضع العلامات',
  'Fewer tools': 'أدوات أقل',
  Details: 'التفاصيل',
  Submittal: 'مخططات الاعتماد',
  Here: 'هنا',
  'All %n': 'الكل %n',
  'Show or hide the order, the filter, the panels together and the submittal in use':
    'إظهار أو إخفاء الترتيب والتصفية واللوحات التي تُوصَّل معاً ومخططات الاعتماد المستخدمة',
  'A warning about the submittal or wire list in use — open Details to read it':
    'تنبيه بشأن مخططات الاعتماد أو قائمة الأسلاك المستخدمة — افتح «التفاصيل» لقراءته',
  'Show the 3D buttons: FROM in 3D, TO in 3D, Route in 3D, Update routes':
    'إظهار أزرار العرض ثلاثي الأبعاد: المصدر، الوجهة، المسار، تحديث المسارات',
  'Hide the 3D buttons': 'إخفاء أزرار العرض ثلاثي الأبعاد',
  'Undo: mark this wire not done again': 'تراجع: إعادة هذا السلك إلى غير المنجز',
  'Show the head and the buttons again (or tap the drawing once)':
    'إظهار الشريط العلوي والأزرار من جديد (أو اضغط على المخطط مرة واحدة)',
  'Tap the drawing once to hide or show the buttons.': 'اضغط على المخطط مرة واحدة لإخفاء الأزرار أو إظهارها.',

  // Picking a wire on the page
  'Which wire?': 'أيّ سلك؟',
  'Go to this wire': 'الانتقال إلى هذا السلك',
  'outside the filter': 'خارج التصفية',
  "This wire is not in the filter: you went to it on the drawing. Next and Previous go on with the filter's wires.":
    'هذا السلك خارج التصفية، وقد انتقلت إليه من المخطط. يتابع «التالي» و«السابق» مع أسلاك التصفية.',

  // A mouse pointer's tips
  'Wire %n — click to go to it': 'السلك %n — اضغط للانتقال إليه',
  'This connection — click to go to it': 'هذه التوصيلة — اضغط للانتقال إليها',
  'This is the wire you are on': 'هذا هو السلك الحالي',
  '%n wires here — click to choose': 'الأسلاك هنا: %n — اضغط للاختيار',

  // The page pill
  'Previous page (p. %n)': 'الصفحة السابقة (ص %n)',
  'Next page (p. %n)': 'الصفحة التالية (ص %n)',
  'Previous page': 'الصفحة السابقة',
  'Next page': 'الصفحة التالية',
  'no wires of this panel on p. %s': 'لا أسلاك لهذه اللوحة في ص %s',
  'No earlier page has a wire of the filter.': 'لا توجد صفحة سابقة فيها سلك من التصفية.',
  'No later page has a wire of the filter.': 'لا توجد صفحة لاحقة فيها سلك من التصفية.',
  'This is the first page with wires of this panel.': 'هذه أول صفحة فيها أسلاك لهذه اللوحة.',
  'This is the last page with wires of this panel.': 'هذه آخر صفحة فيها أسلاك لهذه اللوحة.',
  'p. %a / %b': 'ص \u2066%a / %b\u2069',
  'PDF page %a of %b': 'الصفحة %a من %b في ملف PDF',
  'PDF page %n': 'الصفحة %n في ملف PDF',
  'page %a of %b with wires': 'الصفحة %a من %b بين الصفحات التي فيها أسلاك',
  'No wires of this panel on p. %s — skipped.': 'لا أسلاك لهذه اللوحة في ص %s — تم التخطي.',
  'The filter hides the wires on p. %s — skipped.': 'تخفي التصفية أسلاك ص %s — تم التخطي.',
  Pages: 'الصفحات',
};
