// The neutral and the earth bar. They look the same in every layout; where they lie is each layout's own rule.
import type { Placement } from '../../base/layout.ts';
import type { Rect } from '../../base/primitive.ts';
import { boxPl } from '../frame.ts';

export function nBar(box: Rect, fields?: Partial<Placement>): Placement {
  return boxPl('in:nbar', 'N_BAR', box, { layer: 'infra', role: 'nbar', attrs: { NAME: 'N' }, ...fields });
}

export function peBar(box: Rect, fields?: Partial<Placement>): Placement {
  return boxPl('in:pebar', 'PE_BAR', box, {
    layer: 'infra',
    role: 'pebar',
    attrs: { NAME: 'PE' },
    ...fields,
  });
}

/** The N bar, then the PE bar, lying flat over the same span with their tops at `nTop` and `peTop`. */
export function flatBars(span: Omit<Rect, 'y'>, nTop: number, peTop: number): Placement[] {
  return [nBar({ ...span, y: nTop }), peBar({ ...span, y: peTop })];
}
