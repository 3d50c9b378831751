// The chip that tells how far a panel's drawing has come, in the queue and in the side panel.
import { drawn } from '../../../kit/markup.ts';
import { unlessItThrows } from '../../base/host.ts';
import { isArabic, type Speaker } from '../../base/texts.ts';
import { str } from '../../base/values.ts';
import type { QueueStatus, ShellState } from '../state.ts';

const CHIP = {
  none: ['Not drawn', 'غير مرسومة'],
  draft: ['Draft', 'مسودة'],
  saved: ['Saved', 'محفوظة'],
  published: ['In Orvel', 'في Orvel'],
  stale: ['Panel changed', 'تغيّرت اللوحة'],
  not_current: ['Replaced in Orvel', 'استُبدلت في Orvel'],
} as const;

export type ChipKey = keyof typeof CHIP;

const asKey = (word: unknown) => (Object.hasOwn(CHIP, str(word)) ? (word as ChipKey) : undefined);

function keyOf(known: QueueStatus = {}): ChipKey {
  if (!known.status && !known.state) return 'none';
  if (known.not_current) return 'not_current';
  if (known.stale || known.changed_since_publish) return 'stale';
  return asKey(known.state) ?? asKey(known.status) ?? 'none';
}

/** The host may know better, but not of the open panel. */
export function chipOf(S: Pick<ShellState, 'host' | 'qstat' | 'orvelId'>, panelId: number): ChipKey {
  const told = panelId === S.orvelId() ? undefined : unlessItThrows(() => S.host.stateOf?.(panelId));
  return asKey(told) ?? keyOf(S.qstat[panelId]);
}

export const chipText = (host: Speaker, key: ChipKey) => CHIP[key][isArabic(host) ? 1 : 0];

export function chipHtml(host: Speaker, word: string): string {
  const key = asKey(word) ?? 'none';
  return String(drawn`<span class="pdr-chip pdr-chip-${key}">${chipText(host, key)}</span>`);
}
