/** The texts of the wire routes, from English to Arabic. */
export const AR: Readonly<Record<string, string>> = {
  'Wire %n': 'السلك %n',
  Connection: 'توصيلة',
  FROM: 'من',
  TO: 'إلى',
  Colour: 'اللون',
  Size: 'المقاس',
  'Route length': 'طول المسار',
  Slack: 'الزيادة',
  'Door swing': 'حركة الباب',
  'Cut length': 'طول القص',
  'Ducts in order': 'المجاري بالترتيب',
  '%m m': '%m م',
  'No duct: the wire runs free.': 'بلا مجرى: يمر السلك حرّاً.',
  'EPLAN route': 'مسار من EPLAN',
  "Corrected by Varo 3D: this path was computed, it is not EPLAN's.":
    'صحّحه Varo 3D: هذا المسار محسوب، وليس مسار EPLAN.',
  "Computed by Varo 3D, not EPLAN's path: measured to the device, EPLAN has no route to the pin.":
    'حسبه Varo 3D وليس مسار EPLAN: قيس حتى الجهاز، إذ لا يوجد في EPLAN مسار إلى الطرف.',
  'A straight line: the two ends are close together.': 'خط مستقيم: الطرفان متقاربان.',
  'The minimum wire length is used here, so the wire is longer than this line.':
    'استُخدم هنا الحد الأدنى لطول السلك، لذلك فالسلك أطول من هذا الخط.',
  'On the door. The door is shown closed and faded; the swing is in the cut length, not in the drawing.':
    'على الباب. يظهر الباب مغلقاً وباهتاً، وحركته محسوبة في طول القص لا في الرسم.',
  'On the door. The door is shown closed and faded.': 'على الباب. يظهر الباب مغلقاً وباهتاً.',
  'The previous wire': 'السلك السابق',
  'The next wire': 'السلك التالي',
  'Zoom to the whole route of this wire': 'تقريب العرض إلى مسار هذا السلك كاملاً',
  'Hide the details': 'إخفاء التفاصيل',
  'Show the details': 'إظهار التفاصيل',
  'Close the route and go back to the wire': 'إغلاق المسار والعودة إلى السلك',
  'Opened from the duct list: the wire is not on the list of this window.':
    'فُتح من قائمة المجرى: هذا السلك ليس في قائمة هذه النافذة.',
  'Wires in %n': 'الأسلاك في %n',
  Show: 'إظهار',
  'Search From, To, size, colour…': 'ابحث بالطرفين أو المقاس أو اللون…',
  Close: 'إغلاق',
  'No wire is listed in this duct.': 'لا يوجد سلك مدرج في هذا المجرى.',
  'Fill: %n %': 'الامتلاء: %n %',
  'The fill is not known yet for this duct.': 'نسبة امتلاء هذا المجرى غير معروفة بعد.',
  'Tap a duct on the 3D to list its wires.': 'اضغط على مجرى في النموذج لعرض أسلاكه.',
  Route: 'المسار',
  'Ducts of this route': 'مجاري هذا المسار',
  'No route for this wire: its length comes from the rule, so there are no points to draw.':
    'لا مسار لهذا السلك: طوله محسوب بالقاعدة، فلا نقاط لرسمها.',
  'No certain match between this wire and the routes, so no route is shown.':
    'لا تطابق مؤكداً بين هذا السلك والمسارات، لذلك لا يظهر أي مسار.',
  'The route is not drawn: the 3D model and the route data are %n mm apart. A wrong route is worse than none.':
    'لم يُرسم المسار: بين النموذج وبيانات المسار فرق %n مم. المسار الخاطئ أسوأ من عدم وجوده.',
  'The route is not drawn: nothing could prove it fits this 3D model. A wrong route is worse than none.':
    'لم يُرسم المسار: لا شيء يثبت أنه يطابق هذا النموذج. المسار الخاطئ أسوأ من عدم وجوده.',
  'The route is not drawn: its points leave the 3D model by %n mm.':
    'لم يُرسم المسار: نقاطه تخرج عن النموذج بمقدار %n مم.',
  'The route is not drawn: Varo 3D does not say the door is closed in these points.':
    'لم يُرسم المسار: لا يذكر Varo 3D أن الباب مغلق في هذه النقاط.',
  'Ask Varo 3D for the details again after the last 3D run.':
    'اطلب التفاصيل من Varo 3D مجدداً بعد آخر تصدير للنموذج.',
  'Another panel was chosen, so the route was taken off the 3D.':
    'اختيرت لوحة أخرى، فأُزيل المسار عن النموذج.',
  'No route for this panel type: %r': 'لا مسارات لهذا النوع من اللوحات: %r',
  'Varo 3D could not give the routes of this panel: %r': 'تعذّر على Varo 3D إعطاء مسارات هذه اللوحة: %r',
  'There are no routes for this panel.': 'لا توجد مسارات لهذه اللوحة.',
  'Could not load.': 'تعذّر التحميل.',
  'Loading…': 'جارٍ التحميل…',
};
