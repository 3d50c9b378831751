/** Words that most pages share, with their Arabic. */
const COMMON = {
  Calculate: 'احسب',
  Reset: 'إعادة تعيين',
  Results: 'النتائج',
  Standard: 'المعيار',
  Voltage: 'الجهد',
  Current: 'التيار',
  Power: 'القدرة',
  Phase: 'الطور',
  Cable: 'الكابل',
  Length: 'الطول',
  Temperature: 'درجة الحرارة',
  Frequency: 'التردد',
  'Power Factor': 'معامل القدرة',
  Efficiency: 'الكفاءة',
  Result: 'النتيجة',
  Warning: 'تحذير',
  Value: 'القيمة',
  Unit: 'الوحدة',
  Type: 'النوع',
  Size: 'الحجم',
  Rating: 'التصنيف',
  Method: 'الطريقة',
  Material: 'المادة',
  Conductor: 'الموصل',
  Insulation: 'العزل',
  'Cross Section': 'المقطع العرضي',
  'Ambient Temperature': 'درجة الحرارة المحيطة',
  'Derating Factor': 'عامل التخفيض',
  'Installation Method': 'طريقة التركيب',
  'Cable Type': 'نوع الكابل',
  'Voltage Drop': 'هبوط الجهد',
  'Fault Current': 'تيار القصر',
  Load: 'الحمل',
  '3-Phase': 'ثلاثي الطور',
  '1-Phase': 'أحادي الطور',
} as const;

export type CommonWord = keyof typeof COMMON;

/** The shared words of a page's dictionary: all of them but the ones left out. */
export function commonWords(...without: CommonWord[]): Record<string, string> {
  return Object.fromEntries(Object.entries(COMMON).filter(([word]) => !without.includes(word as CommonWord)));
}
