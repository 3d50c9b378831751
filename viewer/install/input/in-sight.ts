// Whether somebody can have meant the current item. When the page stands still, it hears of their taps only afterwards, and
// the first of them may have brought an item that nobody has seen yet.
import { cur } from '../list/rows.ts';

let k: string | undefined;
/** When the current item came into sight; null until it was painted. */
let inSightAt: number | null = null;

/** Another item may have become the current one. */
export function followCurrent(): void {
  const before = k;
  const shown = cur()?.k;
  if (shown === before) return;
  k = shown;
  // Before the first of a panel there was none that a tap could have meant.
  inSightAt = before === undefined ? performance.now() : null;
  if (inSightAt !== null) return;
  requestAnimationFrame(() => {
    if (shown === k) inSightAt = performance.now();
  });
}

/** The tap or key press was made when the current item could be seen. */
export const wasInSight = ({ timeStamp }: Event): boolean => timeStamp >= (inSightAt ?? performance.now());
