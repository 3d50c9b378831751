// The colours of marks.
import type { TeamMark } from './record.ts';

/** The six markup colours, in the order of every colour row. New marks start with the first. */
export const COLORS = ['#e53935', '#1e88e5', '#2e7d32', '#ef6c00', '#8e24aa', '#212121'] as const;

/** The colour of every renumber mark. */
export const RN_COLOR = '#ef6c00';

/** The colour a mark is drawn in. Marks come from others unchecked: what is no colour counts as none. */
export function colourOf(mark: Pick<TeamMark, 'color'>): string {
  const [, digits] = /^#?([0-9a-f]{6})$/i.exec(mark.color) ?? [];
  return digits ? `#${digits}` : COLORS[0];
}
