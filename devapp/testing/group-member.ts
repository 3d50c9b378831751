// A person who marks a submittal together with others: the real sharing of marks against the stand-in's server, over any
// network, without a browser. The clock is vitest's.

import { createGroup, type GroupHost, type GroupTimes } from '../../viewer/marks/group/group.ts';
import { freshGroup } from '../../viewer/marks/group/state.ts';
import type { TeamMark } from '../../viewer/marks/record.ts';
import { actions, groupMarks, startRound } from '../server/marks.ts';
import { USUAL_SUBMITTAL } from '../server/source-choice.ts';
import type { Context, Room } from '../server/types.ts';

const TIMES: GroupTimes = { change: 700, wholeRead: 50, again: 300, offline: 5000, cleared: 400, hand: 500 };

export function mark(id: string, text: string): TeamMark {
  return {
    id,
    page: 1,
    page_label: '1',
    tool: 'pin',
    kind: 'comment',
    color: '#e53935',
    width: 2,
    text,
    rect: [10, 10, 20, 20],
    points: [],
    created: '2027-01-02T03:04:05',
    author: '',
  };
}

export function newRoom(): Room {
  const parts = new Map<string, unknown>();
  return {
    name: 'test',
    sample: 'plain',
    part<T>(name: string, fresh: () => T) {
      if (!parts.has(name)) parts.set(name, fresh());
      return parts.get(name) as T;
    },
  };
}

export type Network = () => { there: number; back: number; lost?: 'there' | 'back' };

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));

/** A screen with its marks, in a room with others. */
export class GroupMember {
  marks: TeamMark[] = [];
  /** The mark in this person's hand, and the text they last gave a mark. */
  held = '';
  left = '';
  acting = false;
  pages = 10;
  refusals = 0;
  /** What somebody else has changed so far. */
  foreign = new Set<string>();
  calls: { name: string; ask: unknown }[] = [];
  synced = new Map<string, string>();
  readonly state = freshGroup();
  readonly group;

  constructor(
    room: Room,
    readonly eid: number,
    public lead: boolean,
    network: Network = () => ({ there: 10, back: 10 }),
    change: (name: string, answer: object) => object = (_name, answer) => answer,
  ) {
    const context = {
      room,
      query: new URLSearchParams(),
      person: { eid, name: `P${eid}`, can: () => this.lead },
    } as unknown as Context;
    const call = async (name: keyof typeof actions, ask: never) => {
      this.calls.push({ name, ask });
      const { there, back, lost } = network();
      await wait(there);
      if (lost === 'there') return { ok: false, code: 'offline' };
      const sent = structuredClone(ask);
      const answer = structuredClone({ ok: true, ...change(name, actions[name](sent, context)) });
      await wait(back);
      return lost === 'back' ? { ok: false, code: 'network' } : answer;
    };
    this.group = createGroup(
      this.state,
      {
        call: call as GroupHost['call'],
        marks: () => this.marks,
        pageCount: () => this.pages,
        free: () => this.held === '' && !this.acting,
        working: () => this.held,
        synced: () => this.synced,
        took: (marks, foreign) => this.took(marks, foreign),
        refused: () => {
          this.refusals++;
        },
        told: () => {},
      },
      TIMES,
    );
    setInterval(() => void this.group.poll(), 5000);
  }

  took(marks: readonly TeamMark[], foreign: ReadonlySet<string>) {
    this.marks = [...marks];
    for (const id of foreign) this.foreign.add(id);
  }

  open() {
    this.group.start({ eid: this.eid, name: `P${this.eid}`, lead: this.lead });
  }

  text = (id: string) => this.marks.find((one) => one.id === id)?.text;

  add(id: string, text: string) {
    this.marks = [...this.marks, mark(id, text)];
    this.group.schedule();
  }

  edit(id: string, text: string) {
    this.left = text;
    this.marks = this.marks.map((one) => (one.id === id ? { ...one, text } : one));
    this.group.schedule();
  }

  /** Closes the sheet of the mark in the hand. */
  release() {
    this.held = '';
    this.group.schedule();
  }

  remove(id: string) {
    this.marks = this.marks.filter((one) => one.id !== id);
    this.group.schedule();
  }

  /** As a successful save does it: the marks go into the file, and a new round begins. */
  save(room: Room) {
    const group = groupMarks(room, USUAL_SUBMITTAL);
    const drawn = this.marks.filter(({ id, text }) => group.marks.get(id)?.mark.text === text);
    startRound(
      group,
      drawn.map(({ id }) => id),
      this,
    );
    this.marks = [];
    this.group.clear();
  }

  sent = (name: string) => this.calls.filter((one) => one.name === name).length;
}

/** Numbers that look random and are the same in every run. */
export function chance(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (state * 1664525 + 1013904223) % 4294967296;
    return Math.floor((state / 4294967296) * below);
  };
}
