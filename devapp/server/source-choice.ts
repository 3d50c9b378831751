// Which submittal and which runs the workshop reads: the newest that both the maker and the customer have approved,
// unless a manager chose another for everyone.
import type { SourceRun, Submittal } from '../../viewer/wsrc/record.ts';
import { project } from '../sample/index.ts';
import { inSample } from './project.ts';
import type { Room } from './types.ts';

export type WorkshopScreen = 'inst' | 'wire';

/** The submittal that the Submittal page opens as usual, and that the workshop reads on the first day. */
export const USUAL_SUBMITTAL = 4117;
/** The next revision, which only the maker has approved so far. */
export const NEWER_SUBMITTAL = 4130;

/** The submittals that an address's `doc` names, besides the usual one. */
const DOCS: Record<string, number | undefined> = {
  locked: 4118,
  long: 4119,
  change: 4120,
  newer: NEWER_SUBMITTAL,
};

export const submittalIdOf = (doc: string | null): number => DOCS[doc ?? ''] ?? USUAL_SUBMITTAL;

/** The revision letter that each submittal's pages print. */
export const REVISIONS: Record<number, string | undefined> = {
  4101: 'B',
  [USUAL_SUBMITTAL]: project.revision,
  [NEWER_SUBMITTAL]: 'D',
};

/** A run that made the 3D layouts or the wire list. */
export interface Run extends SourceRun {
  sub: number;
  at: string;
  /** The tag of a device that the drawings did not have when the run was made. */
  without?: string;
}

export interface Source {
  submittals: (Submittal & { at: string })[];
  runs: Record<WorkshopScreen, Run[]>;
  pinned: { aid: number; r3: number; rw: number; by: string } | null;
}

function firstDay(room: Room): Source {
  const submittal = (archiver_id: number, at: string, client: string) => ({
    archiver_id,
    rev: `Rev ${REVISIONS[archiver_id]}`,
    at,
    varo: 'approved',
    client,
  });
  const panels = project.panels.map(({ loc }) => loc);
  return {
    submittals: inSample(room, [
      submittal(4101, '2026-10-02T14:40:00', 'declined'),
      submittal(USUAL_SUBMITTAL, `${project.date}T08:05:00`, 'approved'),
      submittal(NEWER_SUBMITTAL, '2026-12-10T09:12:00', ''),
    ]),
    runs: {
      inst: [
        { task_id: 846, at: '2026-10-21T14:05:00', sub: 4101, panels: panels.slice(0, 2), without: '-Q12' },
        { task_id: 871, at: '2026-11-14T09:12:00', sub: USUAL_SUBMITTAL, panels },
        { task_id: 902, at: '2026-12-12T16:20:00', sub: NEWER_SUBMITTAL, panels, without: '-Q11' },
      ],
      wire: [
        { task_id: 851, at: '2026-10-22T07:30:00', sub: 4101, without: '-Q12' },
        { task_id: 880, at: '2026-11-15T07:30:00', sub: USUAL_SUBMITTAL },
      ],
    },
    pinned: null,
  };
}

export const sourceOf = (room: Room): Source => room.part('source', () => firstDay(room));

const latestOf = <T extends { at: string }>(list: readonly T[]): T | undefined =>
  list.reduce<T | undefined>((last, one) => (last && last.at > one.at ? last : one), undefined);

export const usable = (sub: Submittal) => sub.varo === 'approved' && sub.client !== 'declined';

/** The submittal that the workshop reads while nobody has chosen, and why that one. */
export function defaultOf({ submittals }: Source) {
  const byBoth = latestOf(submittals.filter((sub) => sub.varo === 'approved' && sub.client === 'approved'));
  if (byBoth) return { sub: byBoth, why: 'client_approved' };
  const byMaker = latestOf(submittals.filter(usable));
  return byMaker ? { sub: byMaker, why: 'varo_approved' } : { sub: latestOf(submittals)!, why: 'newest' };
}

export function inUse(source: Source) {
  const pinned = source.submittals.find((sub) => sub.archiver_id === source.pinned?.aid);
  return pinned ? { sub: pinned, why: 'chosen' } : defaultOf(source);
}

/** The id of the submittal that the workshop reads. */
export const submittalInUse = (room: Room): number => inUse(sourceOf(room)).sub.archiver_id;

/** The run that a screen reads: the chosen one, else the latest made for the submittal, else the latest. */
export function runInUse(source: Source, scr: WorkshopScreen) {
  const { sub } = inUse(source);
  const runs = source.runs[scr];
  const pinned = source.pinned?.[scr === 'wire' ? 'rw' : 'r3'];
  const chosen = runs.find((run) => run.task_id === pinned);
  const run = chosen ?? latestOf(runs.filter((made) => made.sub === sub.archiver_id)) ?? latestOf(runs)!;
  const older = run.at < sub.at;
  const why = chosen ? 'chosen' : run.sub === sub.archiver_id ? '' : older ? 'before' : 'after';
  return { run, older, why };
}
