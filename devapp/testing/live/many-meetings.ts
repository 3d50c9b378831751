// Holds one meeting after another, each with its own chance. `SEED=42` repeats one of them.
import { vi } from 'vitest';
import { type Meeting, meet } from './meeting.ts';

/** The editor breaks on purpose. */
const isExpected = (error: unknown) => error instanceof Error && error.message.endsWith(' broke.');

/** Rejects at the first one where something went wrong, with all that happened there. */
export async function holdMeetings(count: number, meeting: () => Meeting): Promise<void> {
  const only = process.env.SEED;
  const seeds = only ? [Number(only)] : Array.from({ length: count }, (_, seed) => seed);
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
