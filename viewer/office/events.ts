// What happens on the screen, told by the folder that knows to those above it. `main.ts` registers the listeners.
import { createEmitter } from '../kit/events.ts';

interface Events {
  /** Something changed that the head, the bar or a strip shows. */
  changed: () => void;
  /** Save was asked for by its shortcut inside an editor. */
  saveKey: () => void;
}

export const { on, emit } = createEmitter<Events>();

/** Has the head, the bar and the strips painted anew. */
export const paint = (): void => emit('changed');
