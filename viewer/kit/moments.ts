// How lower parts of a screen tell upper ones what happens, so that imports point one way.

type Listener = (...args: never[]) => void;

export interface Moments<Of extends Record<keyof Of, Listener>> {
  /** Calls `listener` at every such moment, after those registered before it. */
  on<M extends keyof Of>(moment: M, listener: Of[M]): void;
  /** Tells everybody who registered, in order. */
  tell<M extends keyof Of>(moment: M, ...args: Parameters<Of[M]>): void;
}

/** The moments of one screen: `Of` lists them with what each one tells. */
export function createMoments<Of extends Record<keyof Of, Listener>>(): Moments<Of> {
  const listeners = new Map<keyof Of, Listener[]>();
  const of = (moment: keyof Of) => listeners.get(moment) ?? [];
  return {
    on: (moment, listener) => void listeners.set(moment, [...of(moment), listener]),
    tell(moment, ...args) {
      for (const listener of of(moment)) listener(...args);
    },
  };
}
