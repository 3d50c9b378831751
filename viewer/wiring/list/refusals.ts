// Tells which taps were not saved. Refusals come in bunches, so one toast names all that came while it was up.
import { ltr } from '../../kit/texts.ts';
import type { WireRow } from '../../wires/record.ts';
import { haptic } from '../base/app.ts';
import { toast } from '../base/page.ts';
import { t } from '../base/texts.ts';
import { wireName } from './ends.ts';

/** As long as an error toast stays. */
const SHOWN_MS = 4200;
const MOST_NAMED = 12;

const names = new Set<string>();
let forgetting: ReturnType<typeof setTimeout> | undefined;

/** A refusal is on the screen: good news must not take its place. */
export const refusalShown = (): boolean => names.size > 0;

/** `why` is in the user's language. */
export function tellNotSaved(rows: readonly WireRow[], why: string): void {
  if (rows.length === 0) return;
  for (const row of rows) names.add(wireName(row));
  const latest = [...names].slice(-Math.max(MOST_NAMED, rows.length));
  const n = ltr(latest.join(', '));
  toast(
    t(names.size > 1 ? 'Wires %n were not saved: %e' : 'Wire %n was not saved: %e', { n, e: why }),
    'err',
  );
  haptic('long');
  clearTimeout(forgetting);
  forgetting = setTimeout(() => names.clear(), SHOWN_MS);
}
