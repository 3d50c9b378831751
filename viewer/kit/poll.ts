// Polling that rests while the page is hidden.

export interface PollRules {
  /** Milliseconds from one question to the next. */
  every: number;
  /** Asks. The next question waits until the promise has settled. */
  ask: () => Promise<unknown>;
  /** True while this is no moment to ask: a finger is down, a save runs. The question is left out, not put off. */
  skip?: () => boolean;
  /** When the page is shown again: ask at once, ask at once if a question fell due meanwhile, or wait for the next. */
  whenShown?: 'ask' | 'ask if due' | 'wait';
}

export interface Poll {
  /** Starts, or starts the interval over: the next question comes a whole interval from now. */
  start(): void;
  stop(): void;
  /** Asks now, hidden or not, unless a question is on its way or `skip` holds. */
  now(): void;
}

/** Asks the app again and again while the page is visible, one question at a time. It does nothing until started. */
export function createPoll({ every, ask, skip, whenShown = 'ask' }: PollRules): Poll {
  let timer: ReturnType<typeof setInterval> | undefined;
  let asking = false;
  let due = false;

  function now() {
    if (asking || skip?.()) return;
    asking = true;
    // A failure is left unhandled on purpose: the bridge writes it to the app's log.
    void (async () => ask())().finally(() => {
      asking = false;
    });
  }

  function tick() {
    if (document.hidden) due = true;
    else now();
  }

  function shown() {
    if (document.hidden) return;
    if (whenShown === 'ask' || (whenShown === 'ask if due' && due)) now();
    due = false;
  }

  function stop() {
    clearInterval(timer);
    timer = undefined;
    due = false;
    document.removeEventListener('visibilitychange', shown);
  }

  return {
    start() {
      stop();
      timer = setInterval(tick, every);
      document.addEventListener('visibilitychange', shown);
    },
    stop,
    now,
  };
}
