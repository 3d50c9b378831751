export type AlertKind = 'success' | 'warning' | 'danger' | 'info';

/** One line of a page's alert list. */
export interface Alert {
  kind: AlertKind;
  icon: string;
  text: string;
}

/** A need that the largest size of a table does not meet, each value with its unit. */
export interface Shortfall {
  item: string;
  need: string;
  largest: string;
}

/** The last alert of a page: names everything for which no listed size was large enough, if anything. */
export function tooSmallAlert(shortfalls: readonly Shortfall[]): Alert[] {
  if (shortfalls.length === 0) return [];
  const items = shortfalls.map(({ item, need, largest }) => `${item} (${need} needed, largest ${largest})`);
  return [
    {
      kind: 'danger',
      icon: '⚠',
      text: `No listed size is large enough for: ${items.join(', ')}. The sizes shown are too small.`,
    },
  ];
}
