/** The strip's texts in Arabic. Submittal: "مخططات الاعتماد", one of several "إصدار"; the maker's name stays Latin, as people say it. */
export const arabic: Readonly<Record<string, string>> = {
  'Submittal in use': 'المخططات قيد الاستخدام',
  'No submittal': 'لا توجد مخططات اعتماد',
  'Chosen by %n': 'اختاره %n',
  Pending: 'قيد الانتظار',
  'VARO only': 'VARO فقط',
  'Latest approved (VARO + customer)': 'آخر معتمد (VARO والعميل)',
  'Latest approved by VARO': 'آخر معتمد من VARO',
  'Not approved yet — the newest submittal': 'لم يُعتمد بعد، وهو أحدث إصدار',
  'Wire list': 'قائمة الأسلاك',
  '3D layout': 'المخطط ثلاثي الأبعاد',
  'older than the submittal': 'أقدم من مخططات الاعتماد',
  'made after a newer submittal': 'أُعدّ بعد إصدار أحدث من المخططات',
  'chosen by a manager': 'اختاره مدير',
  'Change…': 'تغيير…',
  'Show or hide these notices': 'إظهار هذه التنبيهات أو إخفاؤها',
  'Choose which submittal and 3D layout the workshop screens use (for everyone)':
    'اختيار ما تستخدمه شاشات الورشة من مخططات الاعتماد والمخطط ثلاثي الأبعاد (للجميع)',

  'Newer approved: %s': 'يوجد اعتماد أحدث: %s',
  'Switch to the latest': 'استخدام الأحدث',
  'Use the latest approved submittal and its 3D layout / wire list on both workshop screens, for everyone':
    'استخدام آخر إصدار معتمد مع مخططه ثلاثي الأبعاد وقائمة أسلاكه في شاشتي الورشة، للجميع',
  'Not approved yet — check with the engineer.': 'لم يُعتمد بعد. راجع المهندس.',
  'VARO only — check with the engineer.': 'اعتماد VARO فقط. راجع المهندس.',
  'Approved by VARO only — the customer has not approved this submittal yet. Check with the engineer before you start.':
    'معتمد من VARO فقط، ولم يعتمده العميل بعد. راجع المهندس قبل أن تبدأ.',
  'Orvel did not answer — the newest submittal and 3D layout are shown.':
    'لم يستجب Orvel، لذا يظهر أحدث إصدار من المخططات وأحدث مخطط ثلاثي الأبعاد.',
  'Wire list older than the submittal': 'قائمة الأسلاك أقدم من مخططات الاعتماد',
  '3D layout older than the submittal': 'المخطط ثلاثي الأبعاد أقدم من مخططات الاعتماد',
  '%n done wires not in this list (kept)': '%n من الأسلاك المنجزة ليست في هذه القائمة (محفوظة)',
  '%n marks not in this 3D (kept)': '%n من العلامات ليست في هذا المخطط ثلاثي الأبعاد (محفوظة)',
  'Match by tag': 'مطابقة حسب الرمز',
  'Give these marks to the items with the same tag and part number in this 3D layout (only when there is exactly one)':
    'نقل هذه العلامات إلى العناصر التي لها الرمز ورقم القطعة نفسهما في هذا المخطط ثلاثي الأبعاد (فقط إذا وُجد عنصر واحد مطابق)',

  'Approve for the customer': 'اعتماد نيابةً عن العميل',
  'Only holders of the Approve for the customer security can do this.':
    'هذا متاح فقط لمن لديه صلاحية «اعتماد نيابةً عن العميل».',
  'VARO has not approved this submittal yet — approve it first.':
    'لم تعتمد VARO هذا الإصدار بعد. اعتمده أولاً.',
  'The customer has already decided on this submittal.': 'سبق أن اتخذ العميل قراره في هذا الإصدار.',
  "Record the customer's approval of this submittal in Orvel, in your name (VARO) for the customer":
    'تسجيل اعتماد العميل لهذا الإصدار في Orvel، باسمك (VARO) نيابةً عن العميل',
  "Record the customer's approval of this submittal in Orvel? It is saved as approved by you (VARO) for the customer, and Wire one by one, Install one by one and the VARO app use it at once.":
    'هل تريد تسجيل اعتماد العميل لهذا الإصدار في Orvel؟ سيُحفظ على أنك اعتمدته (VARO) نيابةً عن العميل، وتستخدمه فوراً شاشتا «التوصيل سلكاً سلكاً» و«التركيب عنصراً عنصراً» وتطبيق VARO.',
  'Saved: approved by VARO and the customer.': 'تم الحفظ: معتمد من VARO والعميل.',

  'Switch both workshop screens to the latest approved submittal for everyone? Marks already made are kept.':
    'هل تريد أن تستخدم شاشتا الورشة آخر إصدار معتمد للجميع؟ ستبقى العلامات الموجودة محفوظة.',
  Cancel: 'إلغاء',
  'Close without changing anything': 'إغلاق دون أي تغيير',
  'Could not save. Try again.': 'تعذّر الحفظ. حاول مرة أخرى.',
  '%c marks carried over by tag; %n are still not matched (kept).':
    'تم نقل %c من العلامات حسب الرمز، وبقي %n منها بلا مطابق (محفوظة).',
  'Switched. %c marks carried over by tag; %n marks are not in this source (kept).':
    'تم التغيير. نُقل %c من العلامات حسب الرمز، وبقي %n منها خارج هذا المصدر (محفوظة).',

  'Submittal and 3D layout for the workshop': 'مخططات الاعتماد والمخطط ثلاثي الأبعاد للورشة',
  'Loading…': 'جارٍ التحميل…',
  'Could not load.': 'تعذّر التحميل.',
  'Install one by one and Wire one by one use this for everyone. By default: the latest submittal approved by VARO and the customer, and the 3D layout and wire list made for it.':
    'تستخدم شاشتا «التركيب عنصراً عنصراً» و«التوصيل سلكاً سلكاً» هذا الاختيار للجميع. الافتراضي: آخر إصدار معتمد من VARO والعميل، مع المخطط ثلاثي الأبعاد وقائمة الأسلاك المعدّين له.',
  'Only a workshop manager (the Workshop security) can choose another submittal for everyone.':
    'مدير الورشة فقط (صلاحية «الورشة») يمكنه اختيار إصدار آخر للجميع.',
  Default: 'الافتراضي',
  'In use': 'قيد الاستخدام',
  VARO: 'VARO',
  Customer: 'العميل',
  Approved: 'معتمد',
  Declined: 'مرفوض',
  'Choose this submittal': 'اختيار هذا الإصدار',
  'This project has no submittal yet.': 'لا توجد مخططات اعتماد لهذا المشروع بعد.',
  '%n other submittals are not approved or were declined by the customer; they cannot be used.':
    'إصدارات أخرى غير معتمدة أو رفضها العميل، ولا يمكن استخدامها: %n.',
  'Follow the submittal (default)': 'حسب مخططات الاعتماد (الافتراضي)',
  'for submittal %s': 'للإصدار %s',
  '%n panels': 'عدد اللوحات: %n',
  'Use the latest approved (default)': 'استخدام آخر معتمد (الافتراضي)',
  'Go back to the default: the latest approved submittal and the 3D layout / wire list made for it':
    'العودة إلى الافتراضي: آخر إصدار معتمد مع المخطط ثلاثي الأبعاد وقائمة الأسلاك المعدّين له',
  'Use the chosen': 'استخدام المختار',
  'The choice for everyone has changed meanwhile. Check it, then choose again.':
    'تغيّر الاختيار المطبّق على الجميع في هذه الأثناء. راجعه، ثم اختر من جديد.',
  'Use the submittal, 3D layout and wire list chosen above on both workshop screens, for everyone':
    'استخدام مخططات الاعتماد والمخطط ثلاثي الأبعاد وقائمة الأسلاك المختارة أعلاه في شاشتي الورشة، للجميع',
  'No answer came from the server. Check what was done before you try again.':
    'لم يصل ردّ من الخادم. تحقّق مما تم قبل أن تحاول مجدداً.',
};
