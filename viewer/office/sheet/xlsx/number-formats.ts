// The number formats that a file names by number alone, and which formats show a date.

/** These two follow the reader's region. The grid shows them day first, as it reads what is typed. */
export const REGIONAL_DATES: Readonly<Record<number, string>> = { 14: 'd/m/yyyy', 22: 'd/m/yyyy h:mm' };

export const BUILT_IN_FORMATS: Readonly<Record<number, string>> = {
  0: 'General',
  1: '0',
  2: '0.00',
  3: '#,##0',
  4: '#,##0.00',
  5: '"$"#,##0_);\\("$"#,##0\\)',
  6: '"$"#,##0_);[Red]\\("$"#,##0\\)',
  7: '"$"#,##0.00_);\\("$"#,##0.00\\)',
  8: '"$"#,##0.00_);[Red]\\("$"#,##0.00\\)',
  9: '0%',
  10: '0.00%',
  11: '0.00E+00',
  12: '# ?/?',
  13: '# ??/??',
  15: 'd-mmm-yy',
  16: 'd-mmm',
  17: 'mmm-yy',
  18: 'h:mm AM/PM',
  19: 'h:mm:ss AM/PM',
  20: 'h:mm',
  21: 'h:mm:ss',
  37: '#,##0_);(#,##0)',
  38: '#,##0_);[Red](#,##0)',
  39: '#,##0.00_);(#,##0.00)',
  40: '#,##0.00_);[Red](#,##0.00)',
  41: '_(* #,##0_);_(* \\(#,##0\\);_(* "-"_);_(@_)',
  42: '_("$"* #,##0_);_("$"* \\(#,##0\\);_("$"* "-"_);_(@_)',
  43: '_(* #,##0.00_);_(* \\(#,##0.00\\);_(* "-"??_);_(@_)',
  44: '_("$"* #,##0.00_);_("$"* \\(#,##0.00\\);_("$"* "-"??_);_(@_)',
  45: 'mm:ss',
  46: '[h]:mm:ss',
  47: 'mm:ss.0',
  48: '##0.0E+0',
  49: '@',
  ...REGIONAL_DATES,
};

export const PLAIN_DATE = 'yyyy-mm-dd';

/** The numbers from 27 to 36 and from 50 to 58 are dates and times of East Asian regions. */
export function builtInFormat(id: number): string {
  if (id === 32 || id === 33) return 'h:mm:ss';
  return BUILT_IN_FORMATS[id] ?? ((id >= 27 && id <= 36) || (id >= 50 && id <= 58) ? PLAIN_DATE : 'General');
}

/** A format without its literal texts and bracketed parts. */
export const placeholdersOf = (format: string): string => format.replace(/"[^"]*"|\[[^\]]*\]|[\\_*]./g, '');

/** A date or a time. */
export const isDateFormat = (format: string): boolean => /[dmyhs]/i.test(placeholdersOf(format));

/** A date, and not only a time or a duration. */
export function namesDay(format: string): boolean {
  const placeholders = placeholdersOf(format);
  return (
    /[dy]|mmm/i.test(placeholders) ||
    (/m/i.test(placeholders) && !/[hs]/i.test(placeholders) && !/\[h/i.test(format))
  );
}

const DAYS_TO_1904 = 1462;

/** How much higher a number of this format is in the grid than in a file that counts days from 1904. */
export const daysFrom1904 = (format: string): number => (namesDay(format) ? DAYS_TO_1904 : 0);
