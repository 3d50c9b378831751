// Holds one meeting after another, each with its own chance. `SEED=42` repeats one of them, `MEETINGS=5000` holds so many.
import { vi } from 'vitest';
import { type Meeting, meet } from './meeting.ts';

const { SEED, MEETINGS } = process.env;

/** Milliseconds; 0 for as long as it takes. */
export const MEETINGS_TIME = MEETINGS ? 0 : 300_000;

/** The editor breaks on purpose. */
const isExpected = (error: unknown) => error instanceof Error && error.message.endsWith(' broke.');

/** Rejects at the first one where something went wrong, with all that happened there. */
export async function holdMeetings(usual: number, meeting: () => Meeting): Promise<void> {
  const count = Number(MEETINGS ?? usual);
  const seeds = SEED ? [Number(SEED)] : Array.from({ length: count }, (_, seed) => seed);
  const log = vi.spyOn(console, 'error');
  try {
    for (const seed of seeds) {
      const errors: unknown[] = [];
      log.mockImplementation((_, error) => void errors.push(error));
      const { faults, steps } = await meet(seed, meeting());
      for (const error of errors) if (!isExpected(error)) faults.push(`${(error as Error)?.stack ?? error}`);
      if (faults.length > 0)
        throw new Error([...steps, '', `SEED=${seed} repeats this:`, ...faults.slice(0, 20)].join('\n'));
    }
  } finally {
    log.mockRestore();
  }
}
