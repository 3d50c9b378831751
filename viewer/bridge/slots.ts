// Sends large values to the app in pieces.
import type { ByteValue, VaroHost } from './contract.ts';

/** The most base64 text that one host call carries. */
export const PIECE_CHARS = 512 * 1024;
/** A whole number of groups of three, so that only a value's last piece can end in '='. */
export const PIECE_BYTES = (PIECE_CHARS / 4) * 3;

/** Sends one byte value to the app under a slot name; done when its last piece has been handed over. */
export type SlotSender = (slot: string, value: ByteValue) => Promise<void>;

/**
 * Sends byte values in pieces and lets the page breathe between them. The pieces of one value follow each other
 * without a piece of another value in between, whichever calls overlap.
 */
export function slotSender(host: VaroHost): SlotSender {
  let previous: Promise<void> = Promise.resolve();
  return async (slot, value) => {
    const bytes = await bytesOf(value);
    const sent = previous.then(() => sendPieces(host, slot, bytes));
    previous = sent.catch(() => {});
    await sent;
  };
}

async function sendPieces(host: VaroHost, slot: string, bytes: Uint8Array): Promise<void> {
  const size = bytes.length;
  mustBeThere(bytes);
  host.chunkBegin(slot);
  for (let at = 0; at < size; at += PIECE_BYTES) {
    if (at > 0) await breathe();
    mustBeThere(bytes);
    host.chunkAppend(slot, base64(bytes.subarray(at, at + PIECE_BYTES)));
  }
}

/** A buffer that was handed to a worker meanwhile looks empty; its slot would end early without a word. */
function mustBeThere({ buffer }: Uint8Array): void {
  try {
    buffer.slice(0, 0);
  } catch {
    throw new Error('Bytes were taken away before they were sent');
  }
}

async function bytesOf(value: unknown): Promise<Uint8Array> {
  if (value instanceof Uint8Array) return value;
  if (value instanceof ArrayBuffer) return new Uint8Array(value);
  const file = value as { arrayBuffer?: () => Promise<ArrayBuffer> } | null | undefined;
  if (typeof file?.arrayBuffer === 'function') return new Uint8Array(await file.arrayBuffer());
  throw new Error('Not binary');
}

function base64(bytes: Uint8Array): string {
  let text = '';
  // Arguments live on the stack, which a whole piece would overflow.
  for (let at = 0; at < bytes.length; at += 0x1000) {
    text += String.fromCharCode.apply(null, bytes.subarray(at, at + 0x1000) as unknown as number[]);
  }
  return btoa(text);
}

/** Lets taps and paints through. A timer would do, but browsers hold timers back in hidden pages. */
function breathe(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}
