// Somebody in a live document: a session on a screen, the hands that work there, and a phone's line to the server.
import type { SessionOptions, SyncResult } from '../../../viewer/codoc/engine.ts';
import type { Pushed, SheetOp, SheetState, WordOp, WordState } from '../../../viewer/codoc/records.ts';
import type { Person, SyncRequest } from '../../../viewer/codoc/service.ts';
import { Session } from '../../../viewer/codoc/sync/session.ts';
import type { Chance } from './chance.ts';
import type { Clock } from './clock.ts';
import { type Ask, Line } from './network.ts';
import { type Words, wordsIn } from './words.ts';

export type State = WordState | SheetState;

/** What somebody has on the screen, and what the person does there. */
export interface Screen {
  adapter: SessionOptions['adapter'];
  /** Before the session starts. */
  open(session: Session): void;
  /** Makes one change at random, and tells which. Null when it could not be made. */
  act(): string | null;
  /** All that can be read there. */
  text(): string;
  /** Ends what is still being typed. */
  commit?(): void;
  /** By name, what people change as a whole: the blocks of a letter, the cells of a workbook. */
  units(): Map<string, string>;
  /** The name of the unit that an op changes; empty when that cannot be told. */
  unitOf(op: WordOp | SheetOp): string;
  /** What it shows otherwise than the state has it. */
  differences(state: State): string[];
  /** One of the next changes to the editor fails. */
  breakPainting(): void;
}

export interface Hands {
  chance: Chance;
  word(): string;
  /** Something was typed in one go. It begins with a fresh word. */
  typed(sentence: string): void;
  undo(redo: boolean): boolean;
  later(ms: number, work: () => void): void;
  /** A text is this person's from now on, whoever wrote it. */
  copied(text: string): void;
  /** What happens by itself, without the person. */
  wait(ms: number, work: () => void): void;
}

/** What a person takes part in. */
export interface Place {
  id: number;
  rev: number;
  state: State;
  /** Now and then somebody types what the server never takes. */
  hasSpoilt: boolean;
  chance: Chance;
  clock: Clock;
  words: Words;
  ask: Ask;
  note(what: string): void;
  /** Something went wrong. */
  fault(what: string): void;
}

export class Participant {
  readonly line: Line;
  readonly session: Session;
  readonly screen: Screen;
  /** The units that this person changed, and the words that went with that. */
  readonly #changed = new Set<string>();
  readonly #removed = new Set<string>();
  /** Words that the document did not have until this person sent them, whoever typed them. */
  readonly #brought = new Set<string>();
  /** Milliseconds by which the phone's clock is wrong. */
  skew = 0;

  constructor(
    readonly me: Person,
    private readonly place: Place,
    makeScreen: (hands: Hands) => Screen,
  ) {
    const { id, rev, state, chance, clock, words, ask } = place;
    const { name } = me;
    this.line = new Line(clock, chance, ask, (what) => place.note(`${name}: ${what}`));
    this.screen = makeScreen({
      chance,
      word: () => words.fresh(name) + (place.hasSpoilt && chance.happens(0.015) ? ' unreadable' : ''),
      typed: (sentence) => words.typed(sentence),
      undo: (redo) => this.session.undo(redo),
      copied: this.#copied,
      wait: (ms, work) => clock.set(work, ms),
      later: (ms, work) =>
        clock.set(() => {
          this.acts(() => {
            work();
            return 'goes on';
          });
        }, ms),
    });
    this.session = new Session({
      kind: state.k,
      id,
      client: `c${name}`,
      rev,
      state,
      me,
      adapter: this.screen.adapter,
      request: this.#request,
      timers: { set: clock.set, clear: clock.clear, now: () => clock.now() + this.skew },
      on: {
        notkept(entries) {
          const entry = entries.at(-1);
          if (!entry) return;
          place.note(`${name}: not kept, ${JSON.stringify(entry)}`);
          words.notKept(name, entry.text);
        },
        status: (status) => place.note(`${name}: ${status}`),
      },
    });
    this.screen.open(this.session);
    this.session.start();
  }

  /** Lets the person do something, and sees what comes and goes by that. */
  acts(work: () => string | null): void {
    const { me, place, screen } = this;
    const before = screen.text();
    const units = screen.units();
    const what = work();
    const after = screen.text();
    place.words.changed(me.name, before, after);
    const now = screen.units();
    for (const name of new Set([...units.keys(), ...now.keys()]))
      if (now.get(name) !== units.get(name)) this.#changed.add(name);
    const left = wordsIn(after);
    const removed = [...wordsIn(before)].filter((word) => !left.has(word) && !this.#removed.has(word));
    for (const word of removed) this.#removed.add(word);
    // A pasted paragraph is this person's, whoever wrote its words.
    if (what?.startsWith('copy')) this.#copied(what);
    if (removed.length > 0 && (what === 'undo' || what === 'redo')) {
      const shared = wordsIn(JSON.stringify(this.session.base));
      for (const word of removed)
        if (shared.has(word) && !this.#brought.has(word) && place.words.isOthers(word, me.name))
          place.fault(`${me.name}'s ${what} took out ${word}, which somebody else typed`);
    }
    if (what === null) return;
    place.note(`${me.name}: ${what}`);
    this.session.changed();
  }

  readonly #copied = (text: string): void => {
    for (const word of wordsIn(text)) this.#brought.add(word);
  };

  /** As a save does first: then the server has, or has refused, all that was typed until now. */
  flush = async (): Promise<void> => {
    const { me, place, session, screen } = this;
    this.acts(() => {
      screen.commit?.();
      return null;
    });
    const owed = place.words.lost();
    try {
      const rev = await session.flush();
      place.note(`${me.name}: all is sent, revision ${rev}`);
    } catch {
      return;
    }
    const still = new Set(place.words.lost());
    for (const word of owed)
      if (still.has(word) && word.endsWith(` of ${me.name}`)) place.fault(`Flushed without the word ${word}`);
  };

  #request = (path: string, body: SyncRequest): Promise<SyncResult | undefined> => {
    if (body.ops.length > 2) {
      const shared = wordsIn(JSON.stringify(this.session.base));
      for (const word of wordsIn(body.ops)) if (!shared.has(word)) this.#brought.add(word);
    }
    for (const op of JSON.parse(body.ops) as Pushed<WordOp | SheetOp>[]) {
      // A refused split changes the new paragraph once more.
      if (op.o === 'ins') this.#changed.add(op.id);
      const unit = this.screen.unitOf(op);
      if (unit && !this.#changed.has(unit))
        this.place.fault(`${this.me.name} sends ${JSON.stringify(op)}, but did not change that`);
    }
    return this.line.request(path, body);
  };
}
