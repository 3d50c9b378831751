// The actions that read and write a submittal's team marks.
import type { TeamMark } from './record.ts';

/** What the group's server is told of a mark; the author fields are the server's to give. */
export type SentMark = Partial<TeamMark> & { id: string };

/** The group marks of a submittal. The workshop screens add `aid`, the submittal whose marks they read. */
export interface MarkActions {
  gm_get: {
    ask: { since: number; aid?: number };
    answer: {
      marks: TeamMark[];
      deleted: (string | { id: string })[];
      rev?: number;
      round?: { id: string | number };
      round_id?: string | number;
      can_lead?: boolean;
    };
  };
  gm_put: {
    ask: { marks: SentMark[]; aid?: number };
    answer: { done?: string[]; failed?: unknown[]; rev?: number };
  };
  gm_del: {
    ask: { ids: string[]; aid?: number };
    answer: { done?: string[]; failed?: (string | { id: string; code: string })[]; rev?: number };
  };
}
