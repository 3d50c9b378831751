// Typed events: how the lower folders of a screen tell the upper ones what happened, so that imports point one way.

type Listener = (...args: never[]) => void;

export interface Emitter<Events extends Record<keyof Events, Listener>> {
  /** Calls `listener` at every such event, after those registered before it. */
  on<Name extends keyof Events>(event: Name, listener: Events[Name]): void;
  /** Calls the event's listeners, in order. */
  emit<Name extends keyof Events>(event: Name, ...args: Parameters<Events[Name]>): void;
}

/** The emitter of one screen: `Events` lists its events with their arguments. */
export function createEmitter<Events extends Record<keyof Events, Listener>>(): Emitter<Events> {
  const listeners = new Map<keyof Events, Listener[]>();
  const of = (event: keyof Events) => listeners.get(event) ?? [];
  return {
    on: (event, listener) => void listeners.set(event, [...of(event), listener]),
    emit(event, ...args) {
      for (const listener of of(event)) listener(...args);
    },
  };
}
