// The bridge actions that Install and Wire both send. Each screen's own list extends these.
import type { MarkActions } from '../marks/actions.ts';
import type { NotePlace, PagePicture, PanelsAnswer } from './record.ts';

export interface WorkshopActions extends MarkActions {
  /** `bg` 1 marks a request that nobody waits for. The counts are those of the screen that asks. */
  panels: { ask: { bg: 0 | 1 }; answer: PanelsAnswer };
  /** `hi` 1 asks for the copy that is twice as sharp; with Install's `k` the answer has that item's hits. */
  page: { ask: { pp: number; hi: 0 | 1; aid: number; k?: string }; answer: PagePicture };
  /** How many taps wait in the app's offline queue. */
  pending: { ask: object; answer: { n?: number } };
  /** Sends the offline queue now; `n` taps still wait afterwards. */
  flush: { ask: object; answer: { n?: number } };
  /** Opens the submittal at a page. `find` holds the terms to frame, one a line. */
  pdf: { ask: { pp: number; find: string; aid?: number }; answer: object };
  /** Opens the app's Notes screen and answers when it closes. */
  wsn_open: { ask: NotePlace; answer: { changed?: boolean } };
  haptic: { ask: { kind: 'click' | 'long' }; answer: object };
}
