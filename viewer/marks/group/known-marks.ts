// What is known of the group's marks on the server.
import type { TeamMark } from '../record.ts';
import { alike, gmSig } from './transfer.ts';

/**
 * What this device knows of the group's set of marks. The difference between it and the marks on the screen is what
 * still has to be sent. Every step makes a new one.
 */
export interface GroupSet {
  /** The last revision that was read; 0 = none. Only reads move it: what others did before an own push comes later. */
  readonly rev: number;
  /** The round the set belongs to; '' before the first answer. */
  readonly round: string;
  /** Per mark the group has: its signature as last read from or accepted by the server. */
  readonly base: ReadonlyMap<string, string>;
  /**
   * Sent, but the answer got lost: the server may or may not have taken these changes. By id, what it has of the mark in
   * either case.
   */
  readonly unsure: ReadonlyMap<string, Partial<TeamMark>>;
  /** Signatures that the server refused. They are sent again only after the mark changed. */
  readonly refused: ReadonlyMap<string, string>;
  /** The set has to be read whole before anything else is read or sent. */
  readonly whole: boolean;
}

/** The set of a screen that has read nothing yet, or has to forget what it read. */
export function unknownSet(): GroupSet {
  return {
    rev: 0,
    round: '',
    base: new Map(),
    unsure: new Map(),
    refused: new Map(),
    whole: true,
  };
}

/** What the group had when the marks were last kept on this device: a signature by id, '' = the mark as it was kept. */
export type SyncedMarks = ReadonlyMap<string, string>;

/** The set of a screen that was just opened with marks that this device had kept. */
export function keptSet(marks: readonly TeamMark[], synced: SyncedMarks): GroupSet {
  const had = marks.filter(({ id }) => synced.has(id));
  return { ...unknownSet(), base: new Map(had.map((mark) => [mark.id, synced.get(mark.id) || gmSig(mark)])) };
}

/** What keeps `keptSet` able to tell which of these marks were changed here and not yet sent. */
export function syncedMarks(set: GroupSet, marks: readonly TeamMark[]): SyncedMarks {
  const here = new Map(marks.map((mark) => [mark.id, mark]));
  return new Map(
    [...set.base].map(([id, signature]) => {
      const mark = here.get(id);
      return [id, mark && gmSig(mark) !== signature ? signature : ''];
    }),
  );
}

/** The revision to ask from. 0 asks for the whole set, which is also all there is after the revision 0. */
export function since(set: GroupSet): number {
  return set.whole ? 0 : set.rev;
}

/** The person at this device. */
export interface Member {
  /** Employee id, 0 = unknown. */
  eid: number;
  name: string;
  /** Leads the group and may change everybody's marks. */
  lead: boolean;
}

/** Made by this person, or here and not yet accepted. */
export function isOwn(mark: TeamMark, { eid }: Member): boolean {
  return !mark.author_eid || mark.author_eid === eid;
}

export function mayChange(mark: TeamMark, member: Member): boolean {
  return member.lead || isOwn(mark, member);
}

/** Whether the group has, or may have, a mark of this id. */
export function known(set: GroupSet, id: string): boolean {
  return set.base.has(id) || set.unsure.has(id);
}

/** A mark as the group had it before it was changed here: each field that is known, also those that it lacks. */
export function sentBefore({ base, unsure }: GroupSet, id: string): Partial<TeamMark> | undefined {
  const had = base.has(id) && JSON.parse(base.get(id)!);
  return unsure.get(id) ?? (had ? alike(had, had) : undefined);
}

/** Whether the mark here differs from what the group has of it, as far as this device knows. */
export function differs(set: GroupSet, mark: TeamMark): boolean {
  return set.unsure.has(mark.id) || set.base.get(mark.id) !== gmSig(mark);
}
