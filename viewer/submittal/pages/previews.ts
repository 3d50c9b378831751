// The previews of a long document, ordered from a worker: made on the page, they would not keep ahead of a fling on a
// slow phone. Until the worker has opened the file, and where it cannot, the scheduler draws them itself.
import readerUrl from '../renderer/pdf-worker.ts?worker&url';
import type { PreviewMessage, PreviewOrder, PreviewSource } from '../renderer/preview-worker.ts';
import workerUrl from '../renderer/preview-worker.ts?worker&url';
import { vendorFolder } from '../renderer/settings.ts';
import { pages, S } from '../state.ts';
import { setPreviewPicture } from './canvases.ts';
import { pageAt } from './column.ts';
import { fileBytes } from './pdf-pages.ts';
import { nextPreview } from './queue.ts';
import { LO_BUDGET_PX, thumbPx } from './sharpness.ts';

/** A shorter document has its previews before the worker is up; of a larger file the phone has no room for a copy. */
const LEAST_PAGES = 40;
const MOST_BYTES = 16_000_000;
/** Orders at a time, so that the worker has work while the page is too busy to give it more. */
const AT_ONCE = 4;
/** A worker that has said nothing for so long is stuck, or was killed for its memory, which raises no event. */
const SILENT_MS = 20_000;

interface Maker {
  worker: Worker;
  state: 'starting' | 'working' | 'ended';
  /** Indexes of all pages that it was asked for, and how many of them it still owes. */
  ordered: Set<number>;
  owed: number;
  /** The timer that gives it up. */
  silence?: number;
  /** Runs when it has ended: what is still missing then is the scheduler's again. */
  onEnd: () => void;
}

/** One for each document, at most. */
let maker: Maker | null = null;

export const workerMakesPreviews = (): boolean => maker?.state === 'working';

/** Starts the worker for the open document, if that is worth it and has not been done. */
export function startPreviews(onEnd: () => void): void {
  if (maker || S.size > MOST_BYTES || pages.length < LEAST_PAGES) return;
  const worker = new Worker(workerUrl, { type: 'module' });
  const own: Maker = { worker, state: 'starting', ordered: new Set(), owed: 0, onEnd };
  maker = own;
  awaitAnswer(own);
  worker.onmessage = ({ data }: MessageEvent<PreviewMessage>) => receive(own, data);
  worker.onerror = (event) => {
    event.preventDefault();
    receive(own, { kind: 'unusable', reason: event.message });
  };
  const addresses = { vendor: vendorFolder(), readerUrl: new URL(readerUrl, location.href).href };
  fileBytes().then(
    (bytes) => worker.postMessage({ bytes, ...addresses } satisfies PreviewSource, [bytes.buffer]),
    ({ message }: Error) => receive(own, { kind: 'unusable', reason: message }),
  );
}

/** The document is closed, or the worker's memory is needed. It starts anew with the next preview that is due. */
export function stopPreviews(): void {
  if (maker) end(maker);
  maker = null;
}

function end(own: Maker): void {
  own.state = 'ended';
  clearTimeout(own.silence);
  own.worker.terminate();
  own.onEnd();
}

function awaitAnswer(own: Maker): void {
  clearTimeout(own.silence);
  own.silence = window.setTimeout(() => receive(own, { kind: 'unusable', reason: 'No answer' }), SILENT_MS);
}

function receive(own: Maker, message: PreviewMessage): void {
  if (own.state === 'ended') return;
  if (message.kind === 'unusable') {
    window.VaroBridge.log(`Preview worker failed: ${message.reason}`);
    end(own);
    return;
  }
  awaitAnswer(own);
  if (message.kind === 'open') own.state = 'working';
  else {
    const page = pages[message.n - 1];
    own.owed--;
    // The scheduler tries that page later: a worker's canvas can do less than a page's.
    if (message.kind === 'failed') window.VaroBridge.log(`Preview p${page.n} failed: ${message.reason}`);
    else if (!page.lo) setPreviewPicture(page, message.url, message.px);
  }
  orderMore(own);
}

function orderMore(own: Maker): void {
  const { worker, ordered } = own;
  // From the last scroll: asking the reading area would lay it out for each picture.
  const at = pageAt(pages, S.lastTop);
  while (own.owed < AT_ONCE) {
    const page = nextPreview(pages, at, S.scrollDir, ordered);
    if (!page) break;
    const order: PreviewOrder = { n: page.n, px: thumbPx(page, pages.length) };
    if (S.loPx + order.px > LO_BUDGET_PX) break;
    ordered.add(page.idx);
    own.owed++;
    worker.postMessage(order);
  }
  if (!own.owed) end(own);
}
