/** The runner's texts in Arabic. The guides' own titles and texts come from the server in the user's language. */
export const arabic: Readonly<Record<string, string>> = {
  'Step {0} of {1}': 'الخطوة {0} من {1}',
  Skip: 'تخطي',
  'Stop this guide': 'إيقاف هذا الشرح',
  Close: 'إغلاق',
  Back: 'السابق',
  'This is the first step': 'هذه هي الخطوة الأولى',
  'Go back to the previous step': 'الرجوع إلى الخطوة السابقة',
  Next: 'التالي',
  'Go to the next step': 'الانتقال إلى الخطوة التالية',
  'Got it': 'فهمت',
  'Finish this guide': 'إنهاء هذا الشرح',

  'Skip this guide?': 'هل تريد تخطي هذا الشرح؟',
  'This feature has not been explained to you yet. Skip it anyway? You can watch it later from the ❓ button.':
    'لم تُشرح لك هذه الميزة بعد. هل تريد تخطيها على أي حال؟ يمكنك مشاهدة الشرح لاحقاً من زر ❓.',
  'Skip anyway': 'التخطي على أي حال',
  'Keep watching': 'متابعة المشاهدة',

  'Show how the new features on this screen work': 'عرض طريقة عمل الميزات الجديدة في هذه الشاشة',
  'Show how the new features on this screen work — press and hold to hide this button':
    'عرض طريقة عمل الميزات الجديدة في هذه الشاشة. اضغط مطولاً لإخفاء هذا الزر',
  'A guide is already open': 'يوجد شرح مفتوح الآن',
  'Nothing to show on this screen right now — open the part of the screen with the new feature and try again.':
    'لا يوجد ما يُعرض في هذه الشاشة الآن. افتح الجزء الذي فيه الميزة الجديدة ثم حاول مرة أخرى.',

  'Hide the ❓ button?': 'هل تريد إخفاء زر ❓؟',
  'The ❓ button shows how the new features work. Hide it on every screen?':
    'يعرض زر ❓ طريقة عمل الميزات الجديدة. هل تريد إخفاءه في كل الشاشات؟',
  'It comes back by itself when a new feature is added for you.': 'سيعود تلقائياً عند إضافة ميزة جديدة لك.',
  'To show it again sooner: Settings → Appearance → Guide button (❓).':
    'لإظهاره قبل ذلك: الإعدادات ← المظهر ← زر الشرح (❓).',
  'Keep it': 'إبقاؤه',
  'Close this and keep the ❓ button': 'إغلاق هذه النافذة وإبقاء زر ❓',
  'Hide it': 'إخفاؤه',
  'Hide the ❓ button on every screen until a new feature is added for you':
    'إخفاء زر ❓ في كل الشاشات حتى تُضاف ميزة جديدة لك',
  'The ❓ button is hidden. Bring it back from Settings → Appearance → Guide button (❓).':
    'تم إخفاء زر ❓. يمكنك إعادته من الإعدادات ← المظهر ← زر الشرح (❓).',
  'The ❓ button could not be hidden — try again.': 'تعذّر إخفاء زر ❓، حاول مرة أخرى.',
};
