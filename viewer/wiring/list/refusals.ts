// Tells which taps were not saved. Refusals come in bunches, so one toast names all that came while it was up.
import { CHECK_FIRST } from '../../kit/failure.ts';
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
/** One of them may have been saved after all: its answer was lost. */
let unsure = false;
let forgetting: ReturnType<typeof setTimeout> | undefined;

/** A refusal is on the screen: good news must not take its place. */
export const refusalShown = (): boolean => names.size > 0;

/** `why` is in the user's language; null where nobody knows whether the tap was saved. */
export function tellNotSaved(rows: readonly WireRow[], why: string | null): void {
  if (rows.length === 0) return;
  for (const row of rows) names.add(wireName(row));
  unsure ||= why === null;
  const latest = [...names].slice(-Math.max(MOST_NAMED, rows.length));
  const n = ltr(latest.join(', '));
  const one = names.size === 1;
  const text = unsure
    ? t(one ? 'Wire %n: %e' : 'Wires %n: %e', { n, e: t(CHECK_FIRST) })
    : t(one ? 'Wire %n was not saved: %e' : 'Wires %n were not saved: %e', { n, e: why ?? '' });
  toast(text, 'err');
  haptic('long');
  clearTimeout(forgetting);
  forgetting = setTimeout(() => {
    names.clear();
    unsure = false;
  }, SHOWN_MS);
}
