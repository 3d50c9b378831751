// What an answer of the group's server does to the marks here. State in, state out.
import type { TeamMark } from '../record.ts';
import { differs, type GroupSet, isOwn, known, type Member, mayChange, since } from './known-marks.ts';
import { authorOf, gmCopy, gmSig } from './transfer.ts';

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
  /** Something on the screen changed, and whether somebody else did it. */
  changed: boolean;
  foreign: boolean;
}

/**
 * Takes in the answer to a read from `since(set)` on: the whole set, or what changed. Null when it shows that a new
 * round has begun; then the set must be read whole. `member` already has the answer's word on who leads.
 *
 * A change made here and not yet sent, a removal too, is never overwritten by what the server still has. On the
 * first read marks without an author are claimed, and other people's that the group lacks are left-overs.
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
  let changed = false;
  let foreign = false;
  const unsent = (mark: TeamMark) => known(set, mark.id) && differs(set, mark) && mayChange(mark, member);

  if (whole) {
    const has = new Set(changes.marks.map((mark) => mark.id));
    for (const mark of marks) {
      if (has.has(mark.id)) continue;
      // Known to the group and gone: deleted there, or drawn into the file by a new round.
      if (known(set, mark.id) ? !unsent(mark) : first && !isOwn(mark, member)) {
        list.delete(mark.id);
        changed = foreign = true;
      } else if (first && !mark.author_eid) {
        list.set(mark.id, claimed(mark, member));
        changed = true;
      }
    }
  }

  for (const theirs of changes.marks) {
    const { id } = theirs;
    const ours = list.get(id);
    if (!ours) {
      base.set(id, gmSig(theirs));
      if (known(set, id)) continue; // removed here; the next push tells the group
      list.set(id, theirs);
      changed = foreign = true;
      continue;
    }
    const author = authorOf(ours, theirs);
    if (unsent(ours)) {
      base.set(id, gmSig(theirs));
      list.set(id, { ...ours, ...author });
    } else {
      const copy = gmCopy(ours, theirs);
      base.set(id, gmSig(copy));
      list.set(id, copy);
      if (gmSig(copy) !== gmSig(ours)) {
        changed = true;
        if (!set.accepted.has(id) || theirs.author_eid !== member.eid) foreign = true;
      }
    }
    if (author.author !== ours.author || author.author_eid !== ours.author_eid) changed = true;
  }

  for (const id of changes.deleted) {
    base.delete(id);
    const ours = list.get(id);
    if (!ours || unsent(ours) || !known(set, id)) continue;
    list.delete(id);
    changed = foreign = true;
  }

  return {
    set: {
      ...set,
      rev: changes.rev ?? set.rev,
      round,
      base,
      unsure: new Set(),
      accepted: new Set(),
      whole: false,
    },
    marks: [...list.values()],
    changed,
    foreign,
  };
}

/** The mark with this member as its author, if it has none. */
export function claimed(mark: TeamMark, { eid, name }: Member): TeamMark {
  return mark.author_eid ? mark : { ...mark, author: mark.author || name, author_eid: eid };
}
