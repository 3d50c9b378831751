// How a wire's number, ends and time are written.
import type { WireRow } from './record.ts';

/** The number reads as another one when the sleeve is upside down (86 and 98), so it is shown underlined. */
export function u69(number: string | number | undefined): boolean {
  const printed = String(number ?? '').trim();
  return /^[01689]+$/.test(printed) && /[69]/.test(printed);
}

/** On a connection without a number the CAD export may name a pin twice: -X1:PE:PE reads -X1:PE. */
export function pinOnce(text: string, row: Pick<WireRow, 'n'>): string {
  const [tag, pin, again, ...more] = text.split(':');
  const twice = !row.n && more.length === 0 && pin === again && /\p{L}/u.test(pin ?? '');
  return twice ? `${tag}:${pin}` : text;
}

/** A wire's FROM or TO end as the list has it, else as the CAD export names it. */
export const endText = (row: WireRow, end: 'f' | 't'): string => row[end] || row[`${end}e`] || '';

/** That end as it is shown: tag and terminal. */
export const wireEnd = (row: WireRow, end: 'f' | 't'): string => pinOnce(endText(row, end), row);

/** When a wire was done, as people read it: date and minutes of the site's own time. */
export const doneAt = ({ at }: Pick<WireRow, 'at'>): string => (at ?? '').replace('T', ' ').slice(0, 16);
