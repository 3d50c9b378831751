import type { CallRecord } from '../server/rooms.ts';
import type { Trouble } from '../server/troubles.ts';
import { type Choices, readChoices } from './choices.ts';

/** A screen that was opened; the last of the stack is the one to see. */
export interface OpenScreen {
  id: number;
  /** Folder in viewer/, or the address of a page outside the app. */
  name: string;
  /** What its address says besides the choices. */
  query: Record<string, string | number>;
  /** It told that leaving would lose unsent work. */
  dirty: boolean;
  /** Tells the screen below that the person came back. */
  closed: () => void;
}

/** Everything that the start page shows. */
export interface ShellState {
  choices: Choices;
  stack: OpenScreen[];
  /** A screen put away into a bubble. */
  bubble: Pick<OpenScreen, 'name' | 'query'> | null;
  /** The keyboard is up. */
  keyboard: boolean;
  /** The question whether to lose unsent work is open. */
  leaving: boolean;
  trouble: Trouble | '';
  /** Another app is in front of this one. */
  background: boolean;
  /** Whether the server can convert documents; true until it has said that it cannot. */
  converts: boolean;
  /** The calls of the room, newest first; a repeated question is one row with a count. */
  calls: CallRow[];
}

export interface CallRow extends CallRecord {
  /** How often the same was asked and answered in a row. */
  times: number;
}

let screens = 0;

/** A screen about to open. */
export function openable(name: string, query: OpenScreen['query'], closed = () => {}): OpenScreen {
  return { id: ++screens, name, query, dirty: false, closed };
}

/** What the address and the last visit say. */
export function freshState(search: string): ShellState {
  const { choices, screen, more } = readChoices(search);
  return {
    choices,
    stack: screen ? [openable(screen, more)] : [],
    bubble: null,
    keyboard: false,
    leaving: false,
    trouble: '',
    background: false,
    converts: true,
    calls: [],
  };
}
