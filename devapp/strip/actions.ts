import type { SourceBlock } from '../../viewer/wsrc/record.ts';

/** What the strip's page asks for itself; the strip sends its own actions. */
export interface StripPageActions {
  panels: { ask: { scr: 'inst' | 'wire' }; answer: { src: SourceBlock | null } };
}
