// A part's wires as records: what they are searched and filtered by, who may undo a mark, what finds them on the drawing.
import type { ModelPart } from '../../scene/record.ts';
import type { PartWireRow } from '../actions.ts';
import { type CardWire, S } from '../state.ts';

export interface WireFilter {
  s: string;
  c: string;
  ty: string;
}

/** The filters of a part's wire list: the field of a row, and its name in both languages. */
export const WF = [
  { key: 's', en: 'Size', ar: 'المقاس' },
  { key: 'c', en: 'Colour', ar: 'اللون' },
  { key: 'ty', en: 'Type', ar: 'النوع' },
] as const;

/** The filters chosen for a part, '' = all; they stay while the page is open. */
export const wfOf = (partKey: string): WireFilter => (S.wf[partKey] ??= { s: '', c: '', ty: '' });

/** Everything a row is found by, in small letters. */
const wireText = ({ n, f, t, fe, te, c, s, ty, pg, fx, tx }: PartWireRow): string =>
  [n, f, t, fe, te, c, s, ty, pg, fx, tx].join(' ').toLowerCase();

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

/** The part's tag as the drawing prints it: =A1+CP1-2S6 stands there as -2S6. */
export function drawTag({ dt, tag }: ModelPart): string {
  const whole = (dt || tag).trim();
  const last = whole.lastIndexOf('-');
  return last === -1 || last === whole.length - 1 ? whole : whole.slice(last);
}

/** The mark is the user's own, or the user may undo everybody's. */
export const mayUndo = ({ mine }: CardWire): boolean => Boolean(mine) || S.wiresUndoAll;

/** Why somebody else's mark stays. */
export const ONLY_OWNER =
  'Only the person who marked this wire, or someone who may undo every mark, can undo it.';
