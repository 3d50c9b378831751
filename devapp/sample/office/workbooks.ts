// The sample project's workbooks and its CSV file, and the workbooks that a new one starts from.
import type { Project } from '../description.ts';
import { pricedPanels, pricedParts, VAT } from './prices.ts';
import { type Cell, type Sheet, xlsx } from './xlsx.ts';

/**
 * The order counts: `head` names columns A to F, `totals` matches the three formulas in
 * `priceSheet`, and the first of `units` is given to each line that has a text. The English sheet
 * name also stands in the formulas of the summary in `priceList`.
 */
const WORDS = {
  en: {
    sheet: 'Prices',
    head: ['No.', 'Description', 'Unit', 'Qty', 'Unit price', 'Total'],
    totals: ['Net total', 'VAT 15%', 'Total with VAT'],
    units: ['pcs', 'set', 'm'],
  },
  ar: {
    sheet: 'الأسعار',
    head: ['م', 'الوصف', 'الوحدة', 'الكمية', 'سعر الوحدة', 'الإجمالي'],
    totals: ['المجموع', 'ضريبة القيمة المضافة 15%', 'الإجمالي مع الضريبة'],
    units: ['عدد', 'طقم', 'م'],
  },
};

type Language = keyof typeof WORDS;

/** An empty one is there to be filled in. */
interface Line {
  text?: string;
  quantity?: number;
  price?: number;
  note?: string;
}

const head = (titles: string[]) => titles.map((value): Cell => ({ value, look: 'head' }));
/**
 * Without a value the cell still gets its border, which is what makes empty lines look like a
 * form.
 */
const boxed = (value?: string | number): Cell => ({ value, look: 'text' });
/**
 * Fifteen digits cut off the tail of binary fractions, so that the stored result matches what a
 * spreadsheet shows: 3 * 0.1 gives 0.3 and not 0.30000000000000004. An empty line counts as 0.
 */
const totalOf = ({ quantity = 0, price = 0 }: Line) => Number((quantity * price).toPrecision(15));
const netOf = (lines: Line[]) => Number(lines.reduce((sum, line) => sum + totalOf(line), 0).toPrecision(15));

/** Row 1 is the title and row 2 the head; then come the lines, and three totals in column F. */
function priceSheet(language: Language, title: string, lines: Line[]): Sheet {
  const words = WORDS[language];
  // The lines start in row 3, so 20 of them end in row 22 and the totals take rows 23 to 25.
  const last = lines.length + 2;
  const net = netOf(lines);
  // Each total has its formula and the result worked out here, and the two must agree. With 20
  // lines they are SUM(F3:F22), F23*0.15 and F23+F24.
  const totals: Cell[] = [
    { formula: `SUM(F3:F${last})`, value: net },
    { formula: `F${last + 1}*${VAT}`, value: net * VAT },
    { formula: `F${last + 1}+F${last + 2}`, value: net + net * VAT },
  ];
  return {
    name: words.sheet,
    rtl: language === 'ar',
    widths: [5, 44, 7, 7, 13, 14],
    rows: [
      [{ value: title, look: 'title' }],
      head(words.head),
      ...lines.map((line, i): Cell[] => [
        boxed(i + 1),
        boxed(line.text),
        boxed(line.text && words.units[0]),
        boxed(line.quantity),
        { value: line.price, look: 'money', note: line.note },
        { formula: `D${i + 3}*E${i + 3}`, value: totalOf(line), look: 'money' },
      ]),
      ...totals.map((total, i) =>
        [{ value: words.totals[i] }, {}, {}, {}, {}, total].map((cell): Cell => ({ ...cell, look: 'total' })),
      ),
    ],
    merges: ['A1:F1', ...totals.map((_, i) => `A${last + 1 + i}:E${last + 1 + i}`)],
    frozen: { rows: 2, columns: 1 },
    choices: { range: `C3:C${last}`, values: words.units },
    print: { orientation: 'portrait', titleRow: 2 },
  };
}

/** A date as spreadsheets count it: days since the end of 1899. */
const serial = (date: string) => Date.parse(date) / 86_400_000 + 25_569;

export function priceList(project: Project): Promise<Uint8Array> {
  const lines: Line[] = pricedParts(project.panels).map(({ desc, quantity, price }) => ({
    text: desc,
    quantity,
    price,
  }));
  // This needs at least one device in the project. It must come before `priceSheet`, which copies
  // the note into a cell.
  lines[0].note = "The maker's price holds until the end of the year.";
  const last = lines.length + 2;
  const prices = priceSheet('en', `Price list ${project.number}: ${project.title}`, lines);
  const net = netOf(lines);
  // The formulas name fixed rows: B5 is the net total, B6 the discount and B7 the result. A row
  // added above them means changing the formulas. The stored values repeat the 5% discount: a net
  // of 22,000 gives 20,900 and "Manager", while 21,000 gives 19,950 and "Engineer".
  const summary: Sheet = {
    name: 'Summary',
    widths: [24, 24],
    rows: [
      [{ value: 'Summary', look: 'title' }],
      [boxed('Customer'), boxed(project.customer)],
      [boxed('Date'), { value: serial(project.date), look: 'date' }],
      [boxed('Lines'), { formula: `COUNT(Prices!F3:F${last})`, value: lines.length, look: 'text' }],
      [boxed('Net total'), { formula: `Prices!F${last + 1}`, value: net, look: 'money' }],
      [boxed('Discount'), { value: 0.05, look: 'percent', note: 'Agreed by telephone.' }],
      [
        boxed('After discount'),
        { formula: 'ROUND(B5*(1-B6),2)', value: Math.round(net * 95) / 100, look: 'total' },
      ],
      [
        boxed('Approved by'),
        {
          formula: 'IF(B7>20000,"Manager","Engineer")',
          value: net * 0.95 > 20_000 ? 'Manager' : 'Engineer',
          look: 'text',
        },
      ],
      [],
      [
        { value: 'To the prices', link: 'Prices!A3', look: 'link' },
        { value: 'General terms', link: 'https://example.com/terms', look: 'link' },
      ],
    ],
    merges: ['A1:B1'],
  };
  // The red mark is added to a copy of the sheet, so the other price sheets do without it.
  return xlsx([{ ...prices, redAbove: { range: `F3:F${last}`, limit: 2000 } }, summary]);
}

export function arabicQuantities(project: Project): Promise<Uint8Array> {
  // Each panel is one line with quantity 1, followed by two services priced per unit: transport
  // comes to 2 * 850 = 1700.
  const lines: Line[] = [
    ...pricedPanels(project).map(({ panel, price }) => ({
      text: `${panel.titleAr} ${panel.name}`,
      quantity: 1,
      price,
    })),
    { text: 'النقل إلى الموقع', quantity: 2, price: 850, note: 'السعر للشاحنة الواحدة.' },
    { text: 'الاختبار والتشغيل في الموقع', quantity: 3, price: 1200 },
  ];
  return xlsx([priceSheet('ar', `جدول الكميات: ${project.titleAr}`, lines)]);
}

export function partsCsv(project: Project): Uint8Array {
  // Only values with a comma, a quote or a line break are wrapped, and quotes inside them are
  // doubled, so that a comma in a description does not start a new column.
  const quoted = (value: string | number) =>
    /[",\n]/.test(`${value}`) ? `"${`${value}`.replaceAll('"', '""')}"` : value;
  const rows = [
    ['Part number', 'Description', 'Maker', 'Qty', 'Unit price'],
    ...pricedParts(project.panels).map((part) => [
      part.partNumber,
      part.desc,
      part.maker,
      part.quantity,
      part.price,
    ]),
  ];
  return new TextEncoder().encode(rows.map((row) => `${row.map(quoted).join()}\r\n`).join(''));
}

/**
 * All 20 lines are the same empty object, which works because `priceSheet` only reads them. Their
 * totals are 0 until somebody fills them in.
 */
export const emptyPriceSheet = (language: Language): Promise<Uint8Array> =>
  xlsx([priceSheet(language, language === 'ar' ? 'جدول الأسعار' : 'Price sheet', Array(20).fill({}))]);

export const blankWorkbook = (language: Language): Promise<Uint8Array> =>
  xlsx([{ name: language === 'ar' ? 'ورقة1' : 'Sheet1', rtl: language === 'ar', widths: [], rows: [] }]);
