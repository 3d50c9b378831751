// A need beyond the largest listed size still shows that size; this alert says that it is too small.
import type { Alert } from './blocks.ts';
import { clean } from './numbers.ts';

/** Something of a result that its table may not reach. `item` is the name the page's own table gives it. */
export interface Listed {
  item: string;
  need: number;
  /** The largest entry of the table. */
  largest: number;
  /** Unit and decimals the two numbers are written with. */
  unit: string;
  decimals?: number;
}

/** The alert that names every item whose need is beyond its table, or none. It follows the page's own alerts. */
export function shortfallAlert(items: readonly Listed[]): Alert[] {
  const short = items.filter(({ need, largest }) => clean(need) > largest);
  if (short.length === 0) return [];
  const names = short.map(
    ({ item, need, largest, unit, decimals = 1 }) =>
      `${item} (${need.toFixed(decimals)} ${unit} needed, largest ${largest} ${unit})`,
  );
  return [
    {
      kind: 'danger',
      icon: '⚠',
      text: `No listed size is large enough for: ${names.join(', ')}. The sizes shown are too small.`,
    },
  ];
}
