/** The measuring module's own texts, from English to Arabic. */
export const AR: Readonly<Record<string, string>> = {
  Measure: 'قياس',
  Dimensions: 'الأبعاد',
  'Show the overall sizes and the sections': 'إظهار الأبعاد الكلية وأبعاد الأقسام',
  'Measure two points': 'قياس المسافة بين نقطتين',
  'Undo the last measure': 'التراجع عن آخر قياس',
  'Clear the measures': 'مسح القياسات',
  'Click two points on the panel — it snaps to corners and edge midpoints.':
    'اضغط على نقطتين في اللوحة، وسيلتقط المؤشر الزوايا ومنتصفات الحواف.',
  'Tap two points on the panel — it snaps to corners and edge midpoints.':
    'اضغط على نقطتين في اللوحة، وسيلتقط القياس الزوايا ومنتصفات الحواف.',
  'Now the second point.': 'والآن النقطة الثانية.',
  'Measured on the 3D (mm)': 'القياس على النموذج (مم)',
  W: 'العرض',
  H: 'الارتفاع',
  D: 'العمق',
  body: 'الهيكل',
  plinth: 'القاعدة',
  canopy: 'المظلة',
  Sections: 'الأقسام',
  'Catalogue size': 'مقاس الكتالوج',
  'approx. — no enclosure parts in this 3D': 'تقريبي، لا توجد أجزاء للخزانة في هذا النموذج',
};
