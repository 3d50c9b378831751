import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { chance, GroupMember, mark, type Network, newRoom } from '../../../devapp/testing/group-member.ts';
import { mayChange } from '../../marks/group/known-marks.ts';
import { utcSecond } from '../../marks/new-mark.ts';
import { placed } from '../../marks/numbers.ts';
import type { TeamMark } from '../../marks/record.ts';
import { besideOthers, type MarkList, takenBack } from './undo-steps.ts';

beforeEach(() => void vi.useFakeTimers({ now: Date.UTC(2027, 0, 2) }));
afterEach(() => void vi.useRealTimers());

/** Every value that a person gives a mark tells who gave it. */
const giver = (value: string | number) => Math.floor(Number(value) / 10_000);
const fieldsOf = ({ text, color, rect }: TeamMark) => [text, color, rect[0]];

/** A person with an Undo button. */
class Person extends GroupMember {
  steps: MarkList[] = [];
  /** Marks that others have removed from this screen. */
  readonly removed = new Set<string>();

  override took(marks: readonly TeamMark[], foreign: ReadonlySet<string>) {
    const stay = new Set(marks.map(({ id }) => id));
    for (const { id } of this.marks) if (!stay.has(id)) this.removed.add(id);
    for (const id of stay) this.removed.delete(id);
    super.took(marks, foreign);
    if (foreign.size > 0) this.steps = besideOthers(this.steps, marks, foreign);
  }

  change(marks: TeamMark[]) {
    this.steps = [...this.steps, this.marks];
    this.marks = marks;
    this.group.schedule();
  }

  /** Takes the last step back, which may touch nothing but what this person did. */
  undo() {
    const before = this.marks;
    const step = this.steps.pop();
    if (!step) return;
    this.marks = takenBack(before, step);
    this.group.schedule();
    const now = new Map(this.marks.map((one) => [one.id, one]));
    for (const was of before) {
      const is = now.get(was.id);
      const lost = fieldsOf(was).filter((value, i) => !is || fieldsOf(is)[i] !== value);
      expect(lost.map(giver)).toEqual(lost.map(() => this.eid));
      now.delete(was.id);
    }
    for (const id of now.keys()) expect(this.removed).not.toContain(id);
  }
}

test.each(Array.from({ length: 12 }, (_, i) => i + 1))(
  'whatever people change, remove and undo, they see the same, and nobody’s Undo touches what others did (%s)',
  async (seed) => {
    const random = chance(seed);
    let bad = false;
    const network: Network = () => {
      const lost = bad && random(6) === 0 ? (random(2) ? 'there' : 'back') : undefined;
      return { there: random(bad ? 1500 : 50), back: random(bad ? 1500 : 50), lost };
    };
    const room = newRoom();
    const people = [1, 2, 3].map((eid) => new Person(room, eid, eid === 1, network));
    for (const person of people) person.open();
    await vi.advanceTimersByTimeAsync(500);
    bad = true;
    for (let step = 0; step < 80; step++) {
      const person = people[random(3)];
      const { marks } = person;
      const free = marks.filter((one) => mayChange(one, person.state));
      const one = free[random(free.length)];
      const value = person.eid * 10_000 + step * 10;
      const rect: TeamMark['rect'] = [value, 0, value + 5, 5];
      const change = (fields: object) =>
        person.change(marks.map((other) => (other === one ? { ...one, ...fields } : other)));
      const what = random(10);
      if (!one || what < 3) {
        const made = {
          id: `m${Date.now().toString(36)}${step}`,
          created: utcSecond(),
          color: `${value}`,
          rect,
        };
        person.change(placed(marks, { ...mark('', `${value}`), ...made }));
      } else if (what === 3) person.change(marks.filter((other) => other !== one));
      else if (what === 4) change({ text: `${value}` });
      else if (what === 5) change({ color: `${value}` });
      else if (what === 6) change({ rect });
      else person.undo();
      await vi.advanceTimersByTimeAsync(random(4) === 0 ? random(12_000) : random(900));
    }
    bad = false;
    await vi.advanceTimersByTimeAsync(30_000);
    const [first, ...others] = people.map(({ marks }) => marks.map((one) => [one.id, ...fieldsOf(one)]));
    for (const seen of others) expect(seen).toEqual(first);
  },
);
