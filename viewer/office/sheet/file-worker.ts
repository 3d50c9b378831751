// The worker that reads and writes workbook files, so that a large one never holds up the page. It does one job.
import { TooLarge } from '../base/archive.ts';
import { oedCsv, readCsv } from './csv.ts';
import { readXlsx } from './xlsx/read.ts';
import { writeXlsx } from './xlsx/save/write.ts';

const JOBS = { readXlsx, writeXlsx, readCsv, oedCsv };

export type FileJobs = typeof JOBS;
export type JobAnswer = { result: unknown } | { failure: string; tooLarge: boolean };

self.onmessage = async ({ data }: MessageEvent<{ job: keyof FileJobs; input: never[] }>) => {
  const job: (...input: never[]) => unknown = JOBS[data.job];
  try {
    self.postMessage({ result: await job(...data.input) } satisfies JobAnswer);
  } catch (failure) {
    self.postMessage({ failure: String(failure), tooLarge: failure instanceof TooLarge } satisfies JobAnswer);
  }
};
