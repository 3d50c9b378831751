// Has a workbook file read or written in a worker. Each job gets a new one, whose memory goes when the job is done.
import { TooLarge } from '../base/archive.ts';
import { OED } from '../base/components.ts';
import { notLoaded } from '../base/scripts.ts';
import type { FileJobs, JobAnswer } from './file-worker.ts';
import workerUrl from './file-worker.ts?worker&url';

/** The input is copied before this returns. Rejects with `TooLarge` also when the job overruns its time. */
export async function fileJob<Name extends keyof FileJobs>(
  job: Name,
  ...input: Parameters<FileJobs[Name]>
): Promise<Awaited<ReturnType<FileJobs[Name]>>> {
  const worker = new Worker(workerUrl, { type: 'module' });
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    const answer = await new Promise<JobAnswer>((resolve, reject) => {
      timer = setTimeout(() => reject(new TooLarge(`${job} took too long`)), OED.loadMs);
      worker.onmessage = ({ data }) => resolve(data);
      worker.onmessageerror = () => reject(new TooLarge(`the answer of ${job} could not be taken`));
      worker.onerror = () => reject(notLoaded());
      worker.postMessage({ job, input });
    });
    if ('failure' in answer) throw answer.tooLarge ? new TooLarge(answer.failure) : new Error(answer.failure);
    return answer.result as Awaited<ReturnType<FileJobs[Name]>>;
  } finally {
    clearTimeout(timer);
    worker.terminate();
  }
}
