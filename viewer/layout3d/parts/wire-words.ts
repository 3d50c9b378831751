// The wire list of a part: what it is searched and filtered by, and where the part stands on the drawing.
import type { ModelPart } from '../../scene/record.ts';
import type { PartWireRow } from '../actions.ts';
import { S } from '../state.ts';

/** The filters of a part's wire list: the field of a row, and its name in both languages. */
export const WF = [
  { key: 's', en: 'Size', ar: 'المقطع' },
  { key: 'c', en: 'Colour', ar: 'اللون' },
  { key: 'ty', en: 'Type', ar: 'النوع' },
] as const;

/** The filters chosen for a part, '' = all; they stay while the page is open. */
export const wfOf = (partKey: string): { s: string; c: string; ty: string } =>
  (S.wf[partKey] ??= { s: '', c: '', ty: '' });

/** Everything a row is found by, in small letters. */
export const wireText = ({ n, f, t, fe, te, c, s, ty, pg, fx, tx }: PartWireRow): string =>
  [n, f, t, fe, te, c, s, ty, pg, fx, tx].join(' ').toLowerCase();

/** The part's tag as the drawing prints it: =A1+CP1-2S6 stands there as -2S6. */
export function drawTag({ dt, tag }: ModelPart): string {
  const whole = (dt || tag).trim();
  const last = whole.lastIndexOf('-');
  return last === -1 || last === whole.length - 1 ? whole : whole.slice(last);
}
