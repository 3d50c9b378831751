// A wire's two ends: their words, what to look for on the page, and what is known of ends on other pages.
import { ltr } from '../../kit/texts.ts';
import { wireEnd } from '../../wires/names.ts';
import type { WirePathEntry, WireRow } from '../../wires/record.ts';
import { AR_ENDS } from '../base/arabic.ts';
import { t, texts } from '../base/texts.ts';
import { type End, type EndLookup, F } from '../state.ts';

export const ENDS = ['f', 't'] as const;

export const otherEnd = (end: End): End => (end === 'f' ? 't' : 'f');

export const endName = (end: End): string => t(end === 'f' ? 'FROM' : 'TO');

/** An end as the subject of a sentence. */
export const endNoun = (end: End): string => (texts.language === 'ar' ? AR_ENDS[end] : endName(end));

/** The device tag of an end (=A+B-K1:13 gives -K1), else the one that ends the hint; '' when neither has one. */
export function endTag(end: string, hint = ''): string {
  const [device] = end.split(':');
  const dash = device.lastIndexOf('-');
  if (dash >= 0 && dash < device.length - 1) return device.slice(dash);
  return hint.split(':')[0].match(/-[^-+=:\s]+$/)?.[0] ?? '';
}

export const pathsOf = (page: number): WirePathEntry[] => F.paths.get(page)?.list ?? [];

/** How a page draws the wire itself ("w") or one of its ends. */
export const svOf = (row: WireRow, page = row.pp ?? 0, part: End | 'w' = 'w'): WirePathEntry | null =>
  pathsOf(page).find(({ k, e }) => k === row.k && (e || 'w') === part) ?? null;

/** Both ends in a line. One that the list lacks is what the drawn line reached. */
export function endsLine(row: WireRow, entry = svOf(row)): string {
  return ENDS.map((end) => {
    const drawn = entry?.[`${end}f`];
    return wireEnd(row, end) || (drawn ? `${drawn} (${t('from the drawing')})` : '—');
  }).join(' → ');
}

/** What to look for on the page for an end. A named potential is no device, so it is never looked for. */
export function endFind(row: WireRow, end: End, entry: WirePathEntry | null): string {
  const exported = row[`${end}p`] ? '' : row[`${end}e`];
  const drawn = Number(entry?.[`${end}pt`]) ? '' : entry?.[`${end}f`];
  return row[end] || exported || drawn || '';
}

/** The wire in a message: its number, else its ends. */
export const wireName = (row: WireRow): string => row.n || ltr(endsLine(row));

export const cutWord = (row: WireRow): string => t('cut %m m', { m: (row.cm ?? 0).toFixed(2) });

/** The key of an end in `F.endPages`. */
export const epKey = (row: WireRow, end: End): string => `${row.k}|${end}`;

export const epOf = (row: WireRow | null, end: End): EndLookup | null =>
  (row && F.endPages.get(epKey(row, end))) ?? null;

/** The current wire's own page shows no terminal of this end. */
export const weak = (end: End): boolean => F.missing.includes(end) || F.loose.includes(end);

export type FoundEnd = Extract<EndLookup, { st: 'ok' }>;

/** The other page that shows this end of the current wire; null when none is needed or known. */
export function offPage(row: WireRow, end: End): FoundEnd | null {
  const lookup = epOf(row, end);
  return weak(end) && lookup?.st === 'ok' && lookup.pp !== row.pp ? lookup : null;
}

/** A page label as its drawing, with the last "/", and its sheet. */
function drawingAndSheet(label = ''): [string, string] {
  const cut = label.lastIndexOf('/') + 1;
  return [label.slice(0, cut), label.slice(cut)];
}

/** The label of an end's page: only the sheet, when it is of the same drawing as the wire's. */
export function pageLab(row: WireRow, { pp, pg }: FoundEnd): string {
  if (!pg) return `PDF ${pp}`;
  const [drawing, sheet] = drawingAndSheet(pg);
  return drawing === drawingAndSheet(row.pg)[0] ? sheet : pg;
}

export const ownLab = (row: WireRow): string => drawingAndSheet(row.pg)[1] || `PDF ${row.pp ?? 0}`;

/** Why an end is not boxed on the wire's page. */
export function endWhy(row: WireRow, end: End): string {
  switch (epOf(row, end)?.st) {
    case 'none':
      return end === 'f'
        ? t('The source device was not found on any page of the submittal.')
        : t('The destination device was not found on any page of the submittal.');
    case 'ok':
      return end === 'f'
        ? t('The source device is not on this page.')
        : t('The destination device is not on this page.');
    case 'err':
      return t('The page of this end could not be looked up — try again later.');
    default:
      return t('Looking for the page of this end…');
  }
}
