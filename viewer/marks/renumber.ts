// The words of a renumbering, and when one can be added.
import { ltr } from '../kit/texts.ts';
import { isRtlText, withLtrArrows } from './direction.ts';
import type { RenumberChange } from './record.ts';

/** The longest number that is kept. */
export const RN_LONGEST = 40;

/** A printed number's change as the user typed it. */
export function rnChange(
  what: RenumberChange['what'],
  from: string,
  to: string,
  tag: string,
): RenumberChange {
  const [first, next, device] = [from, to, tag].map((text) => text.trim().slice(0, RN_LONGEST));
  return { from: first, to: next, tag: device, what };
}

type WireChange = Pick<RenumberChange, 'from' | 'to' | 'c_from' | 'c_to' | 's_from' | 's_to'>;

const becomes = (from: string | undefined, to: string) => `${from || '?'} → ${to}`;
const colourChange = ({ c_from, c_to }: WireChange) => (c_to && c_to !== c_from ? becomes(c_from, c_to) : '');
const sectionChange = ({ s_from, s_to }: WireChange) =>
  s_to && s_to !== s_from ? `${becomes(s_from, s_to)} mm²` : '';
const numberChange = ({ from, to }: WireChange) => (to && to !== from ? `${from} → ${to}` : '');

/** What changes on a wire: its number, which always comes first, then colour and cross-section if they change. */
export function rnWireParts(change: WireChange): string[] {
  return [numberChange(change) || change.from, colourChange(change), sectionChange(change)].filter(
    (part, i) => i === 0 || part,
  );
}

/** The sentence a renumber mark carries as its text. Always English: the as-built process reads it. */
export function rnText(change: RenumberChange): string {
  if (change.what === 'wire') {
    const parts = [
      ['number', numberChange(change)],
      ['colour', colourChange(change)],
      ['cross-section', sectionChange(change)],
    ];
    const changed = parts.filter(([, part]) => part).map(([name, part]) => `${name} ${part}`);
    return `Change wire ${change.from}: ${changed.join(', ')}`;
  }
  const what = change.what === 'contact' ? 'contact' : 'terminal';
  return `Renumber ${what} ${change.from} → ${change.to}${change.tag ? ` (${change.tag})` : ''}`;
}

/** A change as it is shown beside its number: "13 → 14". */
export const rnTold = (change: RenumberChange): string =>
  withLtrArrows(change.what === 'wire' ? rnWireParts(change).join(' · ') : `${change.from} → ${change.to}`);

/** What the user reads of a change; `t` looks words up in their language. */
export function rnLabel(change: RenumberChange, t: (english: string) => string): string {
  const wire = change.what === 'wire';
  const what = t(wire ? 'Wire' : change.what === 'contact' ? 'Contact no.' : 'Terminal no.');
  const told = `${rnTold(change)}${!wire && change.tag ? ` (${change.tag})` : ''}`;
  // Within Arabic words the arrow would point from the new number to the old one.
  return `${what} ${isRtlText(what) ? ltr(told) : told}`;
}

/** Why a renumbering cannot be added yet, in English; '' when it can. */
export function rnWhy(current: string, next: string): string {
  if (!current.trim()) return 'Type the current number.';
  if (!next.trim()) return 'Type the new number first.';
  if (current.trim() === next.trim()) return 'The new number must differ from the current one.';
  return '';
}
