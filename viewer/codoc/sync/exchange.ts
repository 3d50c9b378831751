// One request to the server at a time. None is waited for longer than a colleague's caret may stand still.
import type { SyncResult, Timers } from '../engine.ts';

/** Milliseconds. Each time that an exchange is given up, the next one may take twice as long: the line may just be slow. */
const PATIENCE = 10_000;
const MOST_PATIENCE = 60_000;
/** Characters that a slow phone sends in a millisecond. A picture needs its time. */
const SLOW = 20;

export class Exchange {
  /** The number of the exchange that is waited for; 0 for none. */
  #out = 0;
  #count = 0;
  /** The last one that brought news. */
  #taken = 0;
  #limit: unknown;
  /** Milliseconds of the clock. */
  #until = 0;
  #patience = PATIENCE;

  constructor(
    private readonly timers: Timers,
    /** Gets the answer, or nothing when none came in time, and when it was asked for. */
    private readonly answered: (answer: SyncResult | undefined, asked: number) => void,
  ) {}

  /** Timers stand still while a phone sleeps, so the clock is asked too. */
  get isOut(): boolean {
    return this.#out > 0 && this.timers.now() < this.#until;
  }

  /** At least one was sent. */
  get hasBegun(): boolean {
    return this.#count > 0;
  }

  /**
   * `size` is how many characters are sent. An answer that comes after its exchange was given up still counts, if nothing
   * newer came and it `fits`: on a slow line a large push would else be sent for ever.
   */
  send(request: () => Promise<SyncResult | undefined>, size: number, fits: () => boolean): void {
    const number = ++this.#count;
    const asked = this.timers.now();
    const settle = (answer?: SyncResult) => {
      const late = number !== this.#out;
      if (late && !(answer?.ok && number > this.#taken && fits())) return;
      this.timers.clear(this.#limit);
      this.#out = 0;
      if (answer?.ok) {
        this.#taken = number;
        this.#patience = PATIENCE;
      }
      this.answered(answer, asked);
    };
    const patience = this.#patience + size / SLOW;
    this.timers.clear(this.#limit);
    this.#out = number;
    this.#until = asked + patience;
    this.#limit = this.timers.set(() => {
      this.#patience = Math.min(this.#patience * 2, MOST_PATIENCE);
      settle();
    }, patience);
    request().then(settle, () => settle());
  }
}
