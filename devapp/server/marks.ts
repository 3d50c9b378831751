// The marks that a group shares on a submittal.
import type { MarkActions, SentMark } from '../../viewer/marks/actions.ts';
import type { TeamMark } from '../../viewer/marks/record.ts';
import { submittalIdOf } from './source-choice.ts';
import type { Context, Person, Room, Service } from './types.ts';

interface KeptMark {
  mark: TeamMark;
  /** The revision of its last change, and whose change it was. */
  rev: number;
  by: number;
}

/** The marks of one submittal. Revisions only grow, also from round to round. */
export interface GroupMarks {
  rev: number;
  round: number;
  marks: Map<string, KeptMark>;
  /** Deleted marks: a mark that comes back keeps its author. */
  deleted: Map<string, KeptMark>;
  /** The last revision that each employee was given. */
  read: Map<number, number>;
}

/** The marks of a submittal in a room; the submittal goes by its archive id. */
export function groupMarks(room: Room, submittal: number): GroupMarks {
  return room.part(`marks of ${submittal}`, () => ({
    rev: 0,
    round: 1,
    marks: new Map(),
    deleted: new Map(),
    read: new Map(),
  }));
}

/**
 * Begins a new round after a person drew marks into the file. What somebody else made or changed while it was being
 * saved is not in it and lives on in the new round.
 */
export function startRound(group: GroupMarks, drawn: Iterable<string>, { eid }: Pick<Person, 'eid'>): void {
  const seen = group.read.get(eid) ?? 0;
  group.rev++;
  group.round++;
  group.deleted.clear();
  for (const id of drawn) {
    const kept = group.marks.get(id);
    if (kept && (kept.rev <= seen || kept.by === eid)) group.marks.delete(id);
  }
}

/** A submittal's page names no submittal: the app knows which one it opened. */
const groupOf = (ctx: Context, aid?: number) =>
  groupMarks(ctx.room, Number(aid) || submittalIdOf(ctx.query.get('doc')));

const mayChange = (person: Person, kept: KeptMark | undefined) =>
  !kept || kept.mark.author_eid === person.eid || person.can('lead');

function put(group: GroupMarks, sent: SentMark, person: Person): boolean {
  const before = group.marks.get(sent.id);
  if (!mayChange(person, before)) return false;
  const author = (before ?? group.deleted.get(sent.id))?.mark ?? {
    author: person.name,
    author_eid: person.eid,
  };
  const mark = { ...sent, author: author.author, author_eid: author.author_eid } as TeamMark;
  group.marks.set(sent.id, { mark, rev: group.rev, by: person.eid });
  group.deleted.delete(sent.id);
  return true;
}

export const actions: Service<MarkActions> = {
  gm_get({ since, aid }, ctx) {
    const group = groupOf(ctx, aid);
    group.read.set(ctx.person.eid, group.rev);
    const later = (kept: Map<string, KeptMark>) => [...kept.values()].filter(({ rev }) => rev > since);
    return {
      marks: later(group.marks).map(({ mark }) => ({ ...mark, mine: mark.author_eid === ctx.person.eid })),
      deleted: since > 0 ? later(group.deleted).map(({ mark }) => mark.id) : [],
      rev: group.rev,
      round: { id: group.round },
      can_lead: ctx.person.can('lead'),
    };
  },

  gm_put({ marks, aid }, ctx) {
    const group = groupOf(ctx, aid);
    group.rev++;
    const done = marks.filter((mark) => put(group, mark, ctx.person)).map(({ id }) => id);
    const failed = marks.filter(({ id }) => !done.includes(id)).map(({ id }) => ({ id, code: 'forbidden' }));
    return { done, failed, rev: group.rev };
  },

  gm_del({ ids, aid }, ctx) {
    const group = groupOf(ctx, aid);
    group.rev++;
    const done: string[] = [];
    const failed: { id: string; code: string }[] = [];
    for (const id of ids) {
      const kept = group.marks.get(id);
      if (!kept) failed.push({ id, code: 'not_found' });
      else if (!mayChange(ctx.person, kept)) failed.push({ id, code: 'forbidden' });
      else {
        done.push(id);
        group.marks.delete(id);
        group.deleted.set(id, { ...kept, rev: group.rev });
      }
    }
    return { done, failed, rev: group.rev };
  },
};
