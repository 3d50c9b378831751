/*
 * Checks how a file job fails when its worker sends no answer, because it overruns or does not
 * load. A stub replaces the global `Worker` and leaves its instance in `worker` once a message is
 * posted, so that a test can fire its events.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { TooLarge } from '../base/archive.ts';
import { OED } from '../base/components.ts';
import { fileJob } from './file-jobs.ts';

/** One that never answers. */
let worker: { terminate: () => void; onerror?: () => void };

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal(
    'Worker',
    class {
      terminate = vi.fn();
      postMessage() {
        worker = this;
      }
    },
  );
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('ends a job that overruns its time', async () => {
  const job = fileJob('readXlsx', new Uint8Array());
  // The timer is already set, since `fileJob` runs up to its first await before it returns.
  vi.advanceTimersByTime(OED.loadMs);
  await expect(job).rejects.toBeInstanceOf(TooLarge);
  expect(worker.terminate).toHaveBeenCalled();
});

it('tells a worker that does not load from a file that cannot be read', async () => {
  const job = fileJob('readXlsx', new Uint8Array());
  worker.onerror!();
  await expect(job).rejects.toThrow('The editor could not be loaded.');
});
