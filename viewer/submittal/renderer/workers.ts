// The PDF library's two workers, started with the screen: they are up when the library and the file have come.
import painterUrl from './pdf-painter.ts?worker&url';
import readerUrl from './pdf-worker.ts?worker&url';

/** A worker that has said nothing for so long will not start any more. */
const START_MS = 20_000;

interface Started {
  /** Null once it is known that the worker does not start. */
  port: Worker | null;
  /** Settles when it has started or failed to. */
  settled: Promise<void>;
}

function start(url: string): Started {
  const started: Started = { port: null, settled: Promise.resolve() };
  started.settled = new Promise<unknown>((up, failed) => {
    const port = new Worker(url, { type: 'module' });
    started.port = port;
    port.addEventListener('message', up, { once: true });
    port.addEventListener('error', failed, { once: true });
    setTimeout(failed, START_MS);
  }).then(
    () => {},
    () => {
      started.port?.terminate();
      started.port = null;
    },
  );
  return started;
}

export const workers = {
  /** Parses the file; serves one document after the other. */
  reader: start(readerUrl),
  /** Draws pages beside the page's own thread, which stays free for the finger. Without it the page draws them. */
  painter: start(painterUrl),
};

/** Waits for the worker that parses, and fails when it does not start. Workers that failed before are started anew. */
export async function readerStarted(): Promise<void> {
  if (!workers.reader.port) {
    workers.reader = start(readerUrl);
    if (!workers.painter.port) workers.painter = start(painterUrl);
  }
  const { reader } = workers;
  await reader.settled;
  if (!reader.port) throw new Error('The PDF worker did not start');
}
