// The PDF library's two workers, started with the screen: they are up when the library and the file have come.
import painterUrl from './pdf-painter.ts?worker&url';
import readerUrl from './pdf-worker.ts?worker&url';

const start = (url: string) => new Worker(url, { type: 'module' });

/** Parses the file; serves one document after the other. */
export const reader = start(readerUrl);
/** Draws pages beside the page's own thread, which stays free for the finger. */
export const painter = start(painterUrl);
