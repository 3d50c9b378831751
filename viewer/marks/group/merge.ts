// What an answer of the group's server does to the marks here. State in, state out.
import { placed } from '../numbers.ts';
import type { TeamMark } from '../record.ts';
import {
  differs,
  type GroupSet,
  isOwn,
  known,
  type Member,
  mayChange,
  sentBefore,
  since,
} from './known-marks.ts';
import { changedBetween, gmCopy, gmSig } from './transfer.ts';

/** An answer to `gm_get`, its marks already checked. */
export interface ServerChanges {
  marks: readonly TeamMark[];
  deleted: readonly string[];
  rev?: number;
  round: string;
}

interface Merged {
  set: GroupSet;
  marks: readonly TeamMark[];
  /** Something on the screen changed. */
  changed: boolean;
  /** The marks that somebody else made, changed or removed. */
  foreign: ReadonlySet<string>;
}

/**
 * Takes in the answer to a read from `since(set)` on: the whole set, or what changed. Null when it shows that a new
 * round has begun; then the set must be read whole. `member` already has the answer's word on who leads.
 *
 * A change made here and not yet sent, a removal too, is never overwritten by what the server has; what somebody else
 * changed of the same mark joins it. On the first read marks without an author are claimed, and other people's that the
 * group lacks are left-overs.
 */
export function merge(
  set: GroupSet,
  marks: readonly TeamMark[],
  changes: ServerChanges,
  member: Member,
  first = false,
): Merged | null {
  const whole = since(set) === 0;
  const round = changes.round || set.round;
  if (!whole && set.round !== '' && round !== set.round) return null;

  const list = new Map(marks.map((mark) => [mark.id, mark]));
  const base = new Map(whole ? [] : set.base);
  const arrived = new Map<string, TeamMark>();
  const foreign = new Set<string>();
  let changed = false;
  const unsent = (mark: TeamMark) => known(set, mark.id) && differs(set, mark) && mayChange(mark, member);

  /** The group no longer has this mark: deleted there, or drawn into the file by a new round. */
  function gone(id: string) {
    const ours = list.get(id);
    if (ours && unsent(ours)) return;
    list.delete(id);
    changed = true;
    // Without an answer to the own removal nobody knows whose it was.
    if (!set.unsure.has(id)) foreign.add(id);
  }

  if (whole) {
    const has = new Set(changes.marks.map((mark) => mark.id));
    for (const mark of marks) {
      if (has.has(mark.id) || known(set, mark.id)) continue;
      if (first && !isOwn(mark, member)) gone(mark.id);
      else if (first && !mark.author_eid) {
        list.set(mark.id, claimed(mark, member));
        changed = true;
      }
    }
    for (const id of set.base.keys()) if (!has.has(id)) gone(id);
  }

  for (const theirs of changes.marks) {
    const { id } = theirs;
    const ours = list.get(id);
    if (!ours) {
      base.set(id, gmSig(theirs));
      if (known(set, id)) continue; // removed here; the next push tells the group
      arrived.set(id, theirs);
      foreign.add(id);
      changed = true;
      continue;
    }
    const edited = unsent(ours);
    // What nobody knows of it counts as if it were still so.
    const before = edited ? { ...theirs, ...sentBefore(set, id) } : ours;
    const copy = gmCopy(ours, theirs, before);
    base.set(id, gmSig(edited ? theirs : copy));
    list.set(id, copy);
    if (changedBetween(before, theirs)) foreign.add(id);
    if (gmSig(copy) !== gmSig(ours) || copy.author !== ours.author || copy.author_eid !== ours.author_eid)
      changed = true;
  }

  for (const id of changes.deleted) {
    base.delete(id);
    if (known(set, id)) gone(id);
  }

  return {
    set: {
      ...set,
      rev: changes.rev ?? set.rev,
      round,
      base,
      unsure: new Map(),
      whole: false,
    },
    marks: [...arrived.values()].reduce(placed, [...list.values()]),
    changed,
    foreign,
  };
}

/** The mark with this member as its author, if it has none. */
export function claimed(mark: TeamMark, { eid, name }: Member): TeamMark {
  return mark.author_eid ? mark : { ...mark, author: mark.author || name, author_eid: eid };
}
