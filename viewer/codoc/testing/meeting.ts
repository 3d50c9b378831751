// Four people in one live document over bad lines: three change it at random, one only watches. The sessions, what the
// editors decide and the server's service are the real ones. Afterwards nothing may be lost, doubled or misplaced.
import { forgetOps } from '../../../devapp/server/office/codoc/document.ts';
import { askService } from '../../../devapp/server/office/codoc/paths.ts';
import { freshService, type Paths } from '../../../devapp/server/office/codoc/service.ts';
import type { SessionOptions } from '../engine.ts';
import { stable } from '../model/stable.ts';
import type { SheetState, WordState } from '../records.ts';
import type { LiveRole, Person } from '../service.ts';
import { Session } from '../sync/session.ts';
import { Chance } from './chance.ts';
import { Clock } from './clock.ts';
import { Line } from './network.ts';
import { Words } from './words.ts';

type State = WordState | SheetState;

/** What somebody has on the screen, and what the person does there. */
export interface Screen {
  adapter: SessionOptions['adapter'];
  /** Before the session starts. */
  open(session: Session): void;
  /** Makes one change at random, and tells which. Null when it could not be made. */
  act(): string | null;
  /** All that can be read there. */
  text(): string;
  /** What it shows otherwise than the state has it. */
  differences(state: State): string[];
  /** One of the next changes to the editor fails. */
  breakPainting(): void;
}

export interface Hands {
  chance: Chance;
  word(): string;
  undo(redo: boolean): boolean;
  later(ms: number, work: () => void): void;
}

export interface Meeting {
  state: State;
  screen(state: State, index: number, hands: Hands): Screen;
  /** What is wrong with the document itself at the end. */
  faults?(state: State): string[];
  /** The server moves pushes over lines that others moved. */
  moves: boolean;
}

const STEPS = 100;
const PEOPLE = ['Samir', 'Lina', 'Omar', 'Nora'].map((name, i): Person => ({ eid: i + 1, name }));
const [OWNER] = PEOPLE as [Person];

const EVENTS = {
  change: 900,
  'the line is cut': 12,
  'an earlier version is restored': 6,
  'the server forgets its ops': 8,
  'a push is refused whole': 12,
  'the role is taken': 8,
  'painting fails': 12,
  'the sharing ends': 1,
};

/** Answers what went wrong, and everything that happened before. */
export async function meet(seed: number, meeting: Meeting): Promise<{ faults: string[]; steps: string[] }> {
  const chance = new Chance(seed);
  const clock = new Clock();
  const words = new Words();
  const steps: string[] = [];
  const faults: string[] = [];
  const service = freshService(PEOPLE);
  service.rules.moves = meeting.moves;
  const note = (what: string) => steps.push(`${((clock.now() % 3_600_000) / 1000).toFixed(3)} ${what}`);
  const ask = <Name extends keyof Paths>(who: Person, path: Name, fields: Partial<Paths[Name]['ask']>) =>
    askService(service, who, path, fields as Paths[Name]['ask'], clock.now()) as Paths[Name]['answer'];

  const give = (role: LiveRole, to = PEOPLE.slice(1)) => JSON.stringify(to.map(({ eid }) => ({ eid, role })));
  const { id } = ask(OWNER, 'create', {
    kind: meeting.state.k,
    name: 'Offer',
    state: JSON.stringify(meeting.state),
    src: '',
    members: give('edit'),
  }).doc;
  const doc = service.documents[0]!;

  let read = 0;
  const sequenced = new Set<string>();
  /** Looks at the ops that the server took since the last call. */
  const readOps = () => {
    for (const op of doc.ops) {
      if (op.rev <= read) continue;
      read = op.rev;
      note(
        `-> ${op.un} ${JSON.stringify({ ...op, ut: undefined, un: undefined, ue: undefined }).slice(0, 400)}`,
      );
      words.arrived(JSON.stringify(op));
      if (!op.c) continue;
      if (sequenced.has(`${op.cl} ${op.c}`)) faults.push(`${op.un}'s op ${op.c} was applied twice`);
      sequenced.add(`${op.cl} ${op.c}`);
      if (op.cl === 'cNora') faults.push(`The watcher sent ${JSON.stringify(op)}`);
    }
  };

  const windows = PEOPLE.map((me, index) => {
    const { state, rev } = ask(me, 'open', { id });
    const line = new Line(
      clock,
      chance,
      (body) => {
        const answer = askService(service, me, 'sync', body, clock.now());
        readOps();
        return answer;
      },
      (what) => note(`${me.name}: ${what}`),
    );
    let session: Session;
    /** Lets the person do something, and sees which words come and go by that. */
    const acts = (work: () => string | null) => {
      const before = screen.text();
      const what = work();
      words.changed(me.name, before, screen.text());
      if (what === null) return;
      note(`${me.name}: ${what}`);
      session.changed();
    };
    const screen = meeting.screen(state, index, {
      chance,
      word: () => words.fresh(me.name),
      undo: (redo) => session.undo(redo),
      later: (ms, work) =>
        clock.set(() => {
          acts(() => {
            work();
            return 'goes on';
          });
        }, ms),
    });
    session = new Session({
      kind: state.k,
      id,
      client: `c${me.name}`,
      rev,
      state,
      me,
      adapter: screen.adapter,
      request: line.request,
      timers: clock,
      on: {
        notkept(entries) {
          const entry = entries.at(-1);
          if (!entry) return;
          note(`${me.name}: not kept, ${JSON.stringify(entry)}`);
          words.notKept(me.name, entry.text);
        },
        status: (status) => note(`${me.name}: ${status}`),
      },
    });
    screen.open(session);
    session.start();
    return { me, line, screen, session, acts };
  });
  const writers = windows.slice(0, -1);

  const happen = (event: keyof typeof EVENTS) => {
    const { me, line, screen, session, acts } = chance.one(writers);
    if (event === 'change') {
      acts(screen.act);
      return;
    }
    note(`${event} (${me.name})`);
    switch (event) {
      case 'the line is cut':
        line.cut(1000 + chance.below(30_000));
        break;
      case 'an earlier version is restored': {
        const { versions } = ask(OWNER, 'versions', { id });
        ask(OWNER, 'restore', { id, vid: chance.one(versions).id });
        break;
      }
      case 'the server forgets its ops':
        forgetOps(doc);
        break;
      case 'a push is refused whole':
        service.rules.refuseNext.set(
          session.client,
          chance.one(['invalid', 'too_large', 'unsafe', 'too_many', 'busy']),
        );
        break;
      case 'the role is taken':
        if (me === OWNER) break;
        ask(OWNER, 'members', { id, members: give('view', [me]) });
        clock.set(() => {
          note(`the role is given back (${me.name})`);
          ask(OWNER, 'members', { id, members: give('edit', [me]) });
        }, chance.below(8000));
        break;
      case 'painting fails':
        screen.breakPainting();
        break;
      case 'the sharing ends':
        ask(OWNER, 'end', { id });
    }
    readOps();
  };

  for (let step = 0; step < STEPS; step++) {
    await clock.run(chance.below(700));
    if (chance.happens(0.02)) ask(OWNER, 'version-save', { id, label: '' });
    happen(chance.weighted(EVENTS));
  }
  note('all is calm');
  for (const { line } of windows) line.calm = true;
  await clock.run(60_000);
  const { rev } = doc;
  await clock.run(20_000);

  if (doc.rev !== rev) faults.push('Ops are still sent when nobody changes anything');
  const state = stable(doc.state);
  for (const { me, screen, session } of windows) {
    if (stable(session.base) !== state) faults.push(`${me.name}'s state is not the server's`);
    for (const difference of screen.differences(doc.state)) faults.push(`${me.name}'s screen: ${difference}`);
    if (session.status !== (doc.ended ? 'ended' : 'live')) faults.push(`${me.name} is ${session.status}`);
    if (session.pending()) faults.push(`${me.name} has changes that are not sent`);
    session.stop();
  }
  for (const word of words.lost()) faults.push(`The word ${word} is lost`);
  faults.push(...(meeting.faults?.(doc.state) ?? []));
  return { faults, steps };
}
