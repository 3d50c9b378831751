// What the measurements ask of a grid, and the price list that both grids are given.

export interface Contestant {
  /** Shows a price list. Settles when its first cells are painted. */
  show(list: PriceList): Promise<void>;
  /** Settles when the grid has finished starting. */
  settled(): Promise<void>;
  type(r: number, c: number, value: number): void;
  insertRow(before: number): void;
  /** Only of ours: the times in ms for deleting every other row, and for undoing that. */
  deleteAndUndo?(): { deleted: number; undone: number };
  cell(r: number, c: number): { v?: unknown; f?: unknown };
  /** How far down it is scrolled. */
  scrolled(): number;
}

declare global {
  interface Window {
    /** Loads the page's grid, which is part of the time to its first cells. */
    loadGrid(): Promise<Contestant>;
    contestant: Contestant;
    priceList: typeof priceList;
    until: typeof until;
  }
}

export interface PriceCell {
  v: string | number;
  f?: string;
  /** A head is bold on a fill; money has a number format. All cells have borders. */
  look?: 'head' | 'money';
}
export type PriceList = PriceCell[][];

export const MONEY = '#,##0.00';
export const QUANTITY = 2;
/** The total stands above the heads, in the first row. */
export const TOTAL = 3;

const HEADS =
  'Item Part Qty Price Sum Discount Net VAT Gross Maker Panel الوصف A kA Poles kg Stock Weeks Rack Note';

function itemRow(r: number): PriceCell[] {
  const [n, quantity, price] = [r + 1, 1 + (r % 9), 12.5 + ((r * 37) % 900)];
  const money = (v: number, f?: string): PriceCell => ({ v, f, look: 'money' });
  const sum = quantity * price;
  const plain = (...values: (string | number)[]) => values.map((v) => ({ v }));
  return [
    ...plain(`MCCB ${16 + (r % 60) * 10} A`, `P-${10_000 + r}`, quantity),
    money(price),
    money(sum, `=C${n}*D${n}`),
    money(sum * 0.1, `=E${n}*0.1`),
    money(sum * 0.9, `=E${n}-F${n}`),
    money(Math.round(sum * 13.5) / 100, `=ROUND(G${n}*0.15,2)`),
    money(sum * 0.9 + Math.round(sum * 13.5) / 100, `=G${n}+H${n}`),
    ...plain(
      `Maker ${r % 7}`,
      `DB-${r % 40}`,
      'قاطع رئيسي',
      16 + (r % 60),
      25,
      3,
      r % 13,
      r % 50,
      4,
      `R${r % 30}`,
      'Fixed',
    ),
  ];
}

/** 20 columns, five of them formulas, with their results as a file stores them. The first two rows are frozen. */
export function priceList(rows: number): PriceList {
  const items = Array.from({ length: rows }, (_, i) => itemRow(i + 2));
  const total = items.reduce((sum, row) => sum + Number(row[8].v), 0);
  return [
    [{ v: 'Total' }, { v: '' }, { v: '' }, { v: total, f: `=SUM(I3:I${rows + 2})`, look: 'money' }],
    HEADS.split(' ').map((v) => ({ v, look: 'head' })),
    ...items,
  ];
}

/** Settles in the frame in which the condition holds. */
export async function until(holds: () => unknown): Promise<void> {
  while (!holds()) await new Promise(requestAnimationFrame);
}
