// What has to be sent to the group's server, and what its answers mean. State in, state out.
import type { TeamMark } from '../record.ts';
import { differs, type GroupSet, type Member, mayChange, sentBefore } from './known-marks.ts';
import { alike, gmSig } from './transfer.ts';

/** The difference between the marks here and the group's set. The mark `working` is not finished yet and waits. */
export function unsent(
  set: GroupSet,
  marks: readonly TeamMark[],
  member: Member,
  working: string,
): { put: TeamMark[]; del: string[] } {
  const here = new Set(marks.map((mark) => mark.id));
  const put = marks.filter(
    (mark) =>
      differs(set, mark) &&
      mayChange(mark, member) &&
      set.refused.get(mark.id) !== gmSig(mark) &&
      mark.id !== working,
  );
  const del = [...set.base.keys(), ...set.unsure.keys()].filter((id) => !here.has(id));
  return { put, del: [...new Set(del)] };
}

/** An entry of an answer's lists: a bare id, or an object that carries one. */
type Entry = string | { id: string; code?: string } | unknown;

export function idOf(entry: Entry): string {
  return String((entry as { id?: unknown } | null)?.id ?? entry);
}

const codeOf = (entry: Entry) => (entry as { code?: string } | null)?.code;

interface Answer {
  done?: readonly Entry[];
  failed?: readonly Entry[];
}

/** What an answer leads to: the new set, and whether the server refused something. A refusal wants a whole read. */
interface Settled {
  set: GroupSet;
  refused: boolean;
  /** The ids the server took. */
  done: string[];
}

/** Takes in the answer to marks that were sent with these signatures, by id. */
export function putSettled(set: GroupSet, sent: ReadonlyMap<string, string>, answer: Answer): Settled {
  const failed = (answer.failed ?? []).map(idOf).filter((id) => sent.has(id));
  const done = (answer.done?.map(idOf) ?? [...sent.keys()]).filter(
    (id) => sent.has(id) && !failed.includes(id),
  );
  const base = new Map(set.base);
  const unsure = new Map(set.unsure);
  const refusedNow = new Map(set.refused);
  for (const id of done) {
    base.set(id, sent.get(id)!);
    unsure.delete(id);
    refusedNow.delete(id);
  }
  for (const id of failed) {
    unsure.delete(id);
    refusedNow.set(id, sent.get(id)!);
  }
  const refused = !!answer.failed?.length;
  return {
    set: {
      ...set,
      base,
      unsure,
      refused: refusedNow,
      whole: set.whole || refused,
    },
    refused,
    done,
  };
}

/** Takes in the answer to deletions. */
export function delSettled(set: GroupSet, ids: readonly string[], answer: Answer): Settled {
  // An earlier request for the same deletion may have arrived although its answer did not.
  const refusals = (answer.failed ?? []).filter(
    (entry) => !(codeOf(entry) === 'not_found' && set.unsure.has(idOf(entry))),
  );
  const done = answer.done?.map(idOf) ?? [...ids];
  const base = new Map(set.base);
  const unsure = new Map(set.unsure);
  // What was refused is forgotten as well: the whole read that follows brings it back, or not if it is gone.
  for (const id of [...done, ...(answer.failed ?? []).map(idOf)]) {
    base.delete(id);
    unsure.delete(id);
  }
  const refused = refusals.length > 0;
  return { set: { ...set, base, unsure, whole: set.whole || refused }, refused, done };
}

/** These marks and removals were sent, and no answer came back. */
export function unanswered(
  set: GroupSet,
  marks: readonly TeamMark[],
  removed: readonly string[] = [],
): GroupSet {
  const unsure = new Map(set.unsure);
  for (const mark of marks) unsure.set(mark.id, alike(mark, sentBefore(set, mark.id) ?? mark));
  for (const id of removed) unsure.set(id, sentBefore(set, id) ?? {});
  return { ...set, unsure };
}
