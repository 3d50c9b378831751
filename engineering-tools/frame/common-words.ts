/** Words on every page, with their Arabic. */
const EVERYWHERE = {
  Calculate: 'احسب',
  Reset: 'إعادة تعيين',
  Results: 'النتائج',
  Standard: 'المعيار',
  Voltage: 'الجهد',
  Current: 'التيار',
  Power: 'القدرة',
  Phase: 'الطور',
  Result: 'النتيجة',
  Warning: 'تحذير',
  Value: 'القيمة',
  Unit: 'الوحدة',
  Type: 'النوع',
  Rating: 'التصنيف',
  Light: 'فاتح',
  Dark: 'داكن',
  Engineer: 'هندسي',
} as const;

/** Words that some pages share. */
const SHARED = {
  Cable: 'الكابل',
  Length: 'الطول',
  Temperature: 'درجة الحرارة',
  Frequency: 'التردد',
  'Power Factor': 'معامل القدرة',
  Efficiency: 'الكفاءة',
  Size: 'الحجم',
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

/** The words of every page and the named ones. */
export function commonWords(...names: (keyof typeof SHARED)[]): Record<string, string> {
  return { ...EVERYWHERE, ...Object.fromEntries(names.map((name) => [name, SHARED[name]])) };
}

/** For the pages that carry every shared word. */
export const allCommonWords: Record<string, string> = { ...EVERYWHERE, ...SHARED };
