// Pairs the column feeders of a metered panel into rows, one on each side of the risers.

import type { PanelPart } from '../../base/model.ts';
import { groupBy } from '../pieces/lists.ts';

export interface ColumnFeeder {
  /** Its current. */
  A: number;
  /** The height that it takes in a column. */
  stack: number;
  /** Only feeders of one key share a row; one without stands alone. */
  key: string | null;
  tag: string;
}

export interface FeederRow<Feeder> {
  /** Left and right. */
  a: Feeder;
  b: Feeder | null;
  rowH: number;
}

/** The number of poles and the phase of each, −1 for the neutral. */
export function poleKey({ poles }: Pick<PanelPart, 'poles'>): string | null {
  return poles >= 4 ? '4:0,1,2,-1' : poles === 3 ? '3:0,1,2' : null;
}

/** The rows from the top down. */
export function mpRows<Feeder extends ColumnFeeder>(list: readonly Feeder[]): FeederRow<Feeder>[] {
  const sorted = [...list].sort((a, b) => b.stack - a.stack || a.A - b.A || byTag(a, b));
  const groups = groupBy(sorted, (feeder) => feeder.key || feeder);
  return [...groups.values()].flatMap((group) =>
    group.flatMap((a, i) => (i % 2 ? [] : [{ a, b: group[i + 1] ?? null, rowH: a.stack }])),
  );
}

/** As text: Q10 comes before Q2. */
function byTag(a: ColumnFeeder, b: ColumnFeeder): number {
  const [first, second] = [a.tag.toLowerCase(), b.tag.toLowerCase()];
  return Number(first > second) - Number(first < second);
}
