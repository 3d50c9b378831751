// A part's wires as records: which of them are left by search and filters, and what is looked for on the drawing.
import type { PartWireRow } from '../../actions.ts';
import { wireText } from '../wire-words.ts';

export interface WireFilter {
  s: string;
  c: string;
  ty: string;
}

const cellOf = (row: PartWireRow, field: keyof WireFilter): string => String(row[field] ?? '').trim();

/** The wires that hold every word of the search and have the chosen size, colour and type. */
export function matching<Row extends PartWireRow>(
  rows: readonly Row[],
  filter: Readonly<WireFilter>,
  search: string,
): Row[] {
  const words = search.toLowerCase().split(/\s+/).filter(Boolean);
  const chosen = (['s', 'c', 'ty'] as const).filter((field) => filter[field]);
  return rows.filter((row) => {
    const text = wireText(row);
    return (
      words.every((word) => text.includes(word)) &&
      chosen.every((field) => cellOf(row, field) === filter[field])
    );
  });
}

/** The values that a filter offers: numbers by size, words by the alphabet. */
export function valuesOf(rows: readonly PartWireRow[], field: keyof WireFilter): string[] {
  const values = new Set(rows.map((row) => cellOf(row, field)).filter(Boolean));
  return [...values].sort((a, b) => {
    const by = Number(a) - Number(b);
    return Number.isFinite(by) && by !== 0 ? by : a.localeCompare(b);
  });
}

/** What frames a wire on its page: its number, else the tag of the device at one of its ends. */
export function findTerm({ n, f, fe, fp, fx, t, te, tp, tx }: PartWireRow): string {
  if (n) return n;
  const end = f || (!fp && fe) || fx || t || (!tp && te) || tx || '';
  const [tag] = end.split(':');
  const last = tag.lastIndexOf('-');
  return last > 0 ? tag.slice(last) : tag;
}
