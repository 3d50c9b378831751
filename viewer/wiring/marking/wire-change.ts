// A change of a wire's number, colour or cross-section: what can be chosen, and whether what is chosen can be added.
import type { RenumberChange } from '../../marks/record.ts';
import { RN_LONGEST } from '../../marks/renumber.ts';
import { colourCode } from '../../wires/colours.ts';
import type { WireRow } from '../../wires/record.ts';

/** The colours on offer, with their English names. */
export const WIRE_COLORS = new Map([
  ['RD', 'Red'],
  ['BN', 'Brown'],
  ['WH', 'White'],
  ['YE', 'Yellow'],
  ['BU', 'Blue'],
  ['BK', 'Black'],
  ['GY', 'Grey'],
  ['OG', 'Orange'],
]);

/** In mm². */
export const WIRE_SIZES = ['0.75', '1', '1.5', '2.5', '4', '6', '10', '16', '25', '35', '50'];

export const SIZE_LONGEST = 10;
const COLOUR_LONGEST = 8;

/** A wire's label: number, colour code and cross-section. */
export interface WireLabel {
  n: string;
  c: string;
  s: string;
}

/** What the user has typed and chosen; `other` is a typed cross-section, null while that box is untouched. */
export interface WireDraft extends WireLabel {
  other: string | null;
}

export const labelOf = ({ n = '', c, s = '' }: WireRow): WireLabel => ({
  n,
  c: colourCode(c),
  s: String(s)
    .trim()
    .replace(/\s*mm²?$/i, '')
    .replace(',', '.'),
});

/** A typed cross-section with a decimal point; '' when it is no positive number. */
function rnSize(typed: string): string {
  const size = typed.trim().replace(',', '.');
  return /^\d+(\.\d+)?$/.test(size) && Number(size) > 0 ? size : '';
}

/** The label as it will be drawn. */
export const newLabel = (now: WireLabel, { n, c, s, other }: WireDraft): WireLabel => ({
  n: n.trim() || now.n,
  c,
  s: other?.trim() ? rnSize(other) : s,
});

/** Why the change cannot be added yet, in English; '' when it can. */
export function wireWhy(now: WireLabel, draft: WireDraft): string {
  const { n, c, s } = newLabel(now, draft);
  if (draft.other?.trim() && !s) return 'Type the cross-section as a number (for example 2.5).';
  return n === now.n && c === now.c && s === now.s
    ? 'Change the number, the colour or the cross-section first.'
    : '';
}

export const wireChange = (now: WireLabel, next: WireLabel): RenumberChange => ({
  what: 'wire',
  from: now.n.slice(0, RN_LONGEST),
  to: next.n.slice(0, RN_LONGEST),
  tag: '',
  c_from: now.c.slice(0, COLOUR_LONGEST),
  c_to: next.c.slice(0, COLOUR_LONGEST),
  s_from: now.s.slice(0, SIZE_LONGEST),
  s_to: next.s.slice(0, SIZE_LONGEST),
});
