// Where the sample documents lie in the sample project's folder, by the short names that a page's address uses.

export const SAMPLE_PROJECT = 118;

export const SAMPLE_PATHS = {
  offer: 'Offers/Offer P-26118.docx',
  'offer-ar': 'Offers/عرض سعر P-26118.docx',
  prices: 'Prices/Price list.xlsx',
  'prices-ar': 'Prices/جدول الكميات.xlsx',
  csv: 'Prices/Parts.csv',
  // These three are made of the others by the converter.
  doc: 'Offers/Archive/عرض سعر P-26118.doc',
  xls: 'Prices/Archive/Price list.xls',
  ods: 'Prices/Archive/Price list.ods',
} as const;

export type SampleName = keyof typeof SAMPLE_PATHS;
