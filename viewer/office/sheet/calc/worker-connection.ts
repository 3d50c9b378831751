// The page's side of the worker that computes formulas.
import type { Reply, Request } from './contents.ts';

export interface FormulaWorker {
  /** One request at a time. It is copied at once. Null when the worker failed; a busy one may never answer. */
  ask(request: Request): Promise<Reply | null>;
  end(): void;
}

export function startWorker(): FormulaWorker {
  const worker = new Worker(new URL('./formula-worker.ts', import.meta.url), { type: 'module' });
  return {
    ask: (request) =>
      new Promise((resolve) => {
        worker.onmessage = ({ data }) => resolve(data);
        worker.onerror = worker.onmessageerror = () => resolve(null);
        worker.postMessage(request);
      }),
    end: () => worker.terminate(),
  };
}
