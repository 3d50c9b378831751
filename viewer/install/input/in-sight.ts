// Whether somebody can have meant the current item. When the page stands still, it hears of their taps only afterwards, and
// the first of them may have brought an item that nobody has seen yet.
import { cur } from '../list/rows.ts';

let k: string | undefined;
/** When the current item was painted; null until then. */
let paintedAt: number | null = null;

/** Another item may have become the current one. */
export function followCurrent(): void {
  const shown = cur()?.k;
  if (shown === k) return;
  k = shown;
  paintedAt = null;
  requestAnimationFrame(() => {
    if (shown === k) paintedAt = performance.now();
  });
}

/** The tap or key press was made when the current item could be seen. */
export const wasInSight = ({ timeStamp }: Event): boolean => timeStamp >= (paintedAt ?? performance.now());
