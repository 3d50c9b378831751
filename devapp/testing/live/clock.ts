// A clock that the test moves on: what is planned runs in its order, and between two steps all promises settle.
import type { Timers } from '../../../viewer/codoc/engine.ts';

interface Planned {
  at: number;
  work: () => void;
}

export class Clock implements Timers {
  #now = Date.UTC(2026, 4, 8, 9);
  /** Ascending by time; what was planned first comes first. */
  #planned: Planned[] = [];

  now = (): number => this.#now;

  set = (work: () => void, ms: number): Planned => {
    const planned = { at: this.#now + Math.max(0, ms), work };
    let place = this.#planned.length;
    while (place > 0 && this.#planned[place - 1]!.at > planned.at) place--;
    this.#planned.splice(place, 0, planned);
    return planned;
  };

  clear = (timer: unknown): void => {
    const place = this.#planned.indexOf(timer as Planned);
    if (place >= 0) this.#planned.splice(place, 1);
  };

  wait = (ms: number): Promise<void> => new Promise((go) => this.set(go, ms));

  async run(ms: number): Promise<void> {
    const end = this.#now + ms;
    for (;;) {
      await new Promise(setImmediate);
      const next = this.#planned[0];
      if (!next || next.at > end) break;
      this.#planned.shift();
      this.#now = next.at;
      next.work();
    }
    this.#now = end;
  }
}
