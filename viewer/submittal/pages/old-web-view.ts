/**
 * What the PDF library uses and web views from Chromium 102 and Safari 16 on lack. Imported before the library, on
 * the page and in its worker.
 */
import 'core-js/actual/promise/with-resolvers';
import 'core-js/actual/promise/try';
import 'core-js/actual/iterator';
import 'core-js/actual/map/get-or-insert';
import 'core-js/actual/map/get-or-insert-computed';
import 'core-js/actual/weak-map/get-or-insert-computed';
import 'core-js/actual/typed-array/to-hex';
import 'core-js/actual/typed-array/to-base64';
import 'core-js/actual/typed-array/from-base64';
import 'core-js/actual/array-buffer/transfer-to-fixed-length';
import 'core-js/actual/url/parse';
import 'core-js/actual/set/intersection';
import 'core-js/actual/array/to-spliced';
import 'core-js/actual/math/sum-precise';

function lacking(target: object, name: PropertyKey, value: unknown): void {
  if (!(name in target)) Object.defineProperty(target, name, { value, configurable: true, writable: true });
}

lacking(AbortSignal, 'any', (signals: Iterable<AbortSignal>): AbortSignal => {
  const all = new AbortController();
  for (const signal of signals) {
    const abort = () => all.abort(signal.reason);
    if (signal.aborted) abort();
    else signal.addEventListener('abort', abort, { once: true, signal: all.signal });
  }
  return all.signal;
});

async function bytes(this: Response | Blob): Promise<Uint8Array> {
  return new Uint8Array(await this.arrayBuffer());
}
lacking(Response.prototype, 'bytes', bytes);
lacking(Blob.prototype, 'bytes', bytes);

lacking(ReadableStream.prototype, Symbol.asyncIterator, async function* (this: ReadableStream) {
  const reader = this.getReader();
  let ended = false;
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) {
        ended = true;
        return;
      }
      yield value;
    }
  } finally {
    // A loop left early cancels the stream, as the built-in iterator does.
    if (!ended) await reader.cancel();
    reader.releaseLock();
  }
});
