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

/** Office files with a password are no ZIP archives but compound files that hold this stream. So are old formats, without it. */
export function isEncrypted(bytes: Uint8Array): boolean {
  if (bytes[0] !== 0xd0 || bytes[1] !== 0xcf) return false;
  return new TextDecoder('utf-16le').decode(bytes).includes('EncryptedPackage');
}
