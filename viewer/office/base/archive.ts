// Unpacks the entries of a ZIP archive within a limit. Bytes are counted as they come: the archive's directory can lie.
import type JSZip from 'jszip';

export class TooLarge extends Error {}

/** The library has this method, but its types lack it. */
type Streaming = { internalStream(type: 'uint8array'): JSZip.JSZipStreamHelper<Uint8Array> };

function joined(chunks: readonly Uint8Array[]): Uint8Array {
  const bytes = new Uint8Array(chunks.reduce((sum, chunk) => sum + chunk.length, 0));
  let at = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, at);
    at += chunk.length;
  }
  return bytes;
}

/** A function that unpacks one entry, and rejects with `TooLarge` once all its calls together pass `mostBytes`. */
export function createUnpacker(mostBytes: number): (entry: JSZip.JSZipObject) => Promise<Uint8Array> {
  let left = mostBytes;
  return (entry) =>
    new Promise((resolve, reject) => {
      const chunks: Uint8Array[] = [];
      const stream = (entry as unknown as Streaming).internalStream('uint8array');
      stream.on('data', (chunk) => {
        left -= chunk.length;
        if (left >= 0) return void chunks.push(chunk);
        stream.pause();
        reject(new TooLarge(`the archive holds more than ${mostBytes} bytes`));
      });
      stream.on('error', reject);
      stream.on('end', () => resolve(joined(chunks)));
      stream.resume();
    });
}

const END_RECORD = { signature: 0x06054b50, size: 22, countAt: 10, mostComment: 0xffff };
const ZIP64_LOCATOR = { signature: 0x07064b50, size: 20 };

/**
 * Streaming writers give a small archive the 64-bit end records too. The library reads those only when the usual record
 * refers to them, and else finds no entries: such an archive is answered as a copy in which it does.
 */
export function withZip64Marked(bytes: Uint8Array): Uint8Array {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const last = bytes.length - END_RECORD.size;
  for (let at = last; at >= Math.max(ZIP64_LOCATOR.size, last - END_RECORD.mostComment); at--) {
    if (view.getUint32(at, true) !== END_RECORD.signature) continue;
    if (view.getUint32(at - ZIP64_LOCATOR.size, true) !== ZIP64_LOCATOR.signature) break;
    return new Uint8Array(bytes).fill(0xff, at + END_RECORD.countAt, at + END_RECORD.countAt + 2);
  }
  return bytes;
}

/** Office files with a password are no ZIP archives but compound files that hold this stream. So are old formats, without it. */
export function isEncrypted(bytes: Uint8Array): boolean {
  if (bytes[0] !== 0xd0 || bytes[1] !== 0xcf) return false;
  return new TextDecoder('utf-16le').decode(bytes).includes('EncryptedPackage');
}
