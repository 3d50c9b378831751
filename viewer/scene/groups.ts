import type { ModelPart } from './record.ts';

/** Kinds of parts by the display group that switches them together. */
const KINDS: Record<string, readonly string[]> = {
  enclosure: ['enclosure'],
  plates: ['plate'],
  rails: ['rail', 'duct'],
  copper: ['copper'],
  devices: ['device'],
};

/** The display group of a kind: doors are a group of their own, and what no group lists belongs to "other". */
export function groupOf(kind: string): string {
  if (kind === 'door') return 'door';
  return Object.keys(KINDS).find((group) => KINDS[group].includes(kind)) ?? 'other';
}

/** Enclosure and doors can be made see-through; taps then reach what is behind them. */
export const isShell = ({ group }: Pick<ModelPart, 'group'>): boolean =>
  group === 'enclosure' || group === 'door';
