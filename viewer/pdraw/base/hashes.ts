// The two hashes of texts. Both are synchronous, which the browser's own SHA-1 is not.
import { str } from './values.ts';

const hex = (word: number) => (word >>> 0).toString(16).padStart(8, '0');

/** A fingerprint of 16 hexadecimal digits: FNV-1a, and a second lane that mixes in positions. Not cryptographic. */
export function sha1ish(value: unknown): string {
  const text = str(value);
  let first = 0x811c9dc5;
  let second = 0x01000193;
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i);
    first = Math.imul(first ^ unit, 0x01000193);
    second = Math.imul(second ^ (unit + i), 0x85ebca77);
  }
  return hex(first) + hex(second);
}

const rotateLeft = (word: number, bits: number) => (word << bits) | (word >>> (32 - bits));

/** The bytes, a one bit, zeros up to a multiple of 64 bytes, and the length in bits at the end. */
function padded(bytes: Uint8Array): DataView {
  const blocks = new Uint8Array(Math.ceil((bytes.length + 9) / 64) * 64);
  blocks.set(bytes);
  blocks[bytes.length] = 0x80;
  const view = new DataView(blocks.buffer);
  view.setBigUint64(blocks.length - 8, BigInt(bytes.length * 8));
  return view;
}

/** A round's logical function plus its constant. */
function mix(round: number, b: number, c: number, d: number): number {
  if (round < 20) return ((b & c) | (~b & d)) + 0x5a827999;
  if (round < 40) return (b ^ c ^ d) + 0x6ed9eba1;
  if (round < 60) return ((b & c) | (b & d) | (c & d)) + 0x8f1bbcdc;
  return (b ^ c ^ d) + 0xca62c1d6;
}

/** SHA-1 (FIPS 180-4) of the text's UTF-8 bytes, as the server computes it. */
export function sha1(value: unknown): string {
  const message = padded(new TextEncoder().encode(str(value)));
  const words = new Int32Array(80);
  let state = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0];
  for (let offset = 0; offset < message.byteLength; offset += 64) {
    let [a, b, c, d, e] = state;
    for (let t = 0; t < 80; t++) {
      words[t] =
        t < 16
          ? message.getInt32(offset + 4 * t)
          : rotateLeft(words[t - 3] ^ words[t - 8] ^ words[t - 14] ^ words[t - 16], 1);
      [a, b, c, d, e] = [(rotateLeft(a, 5) + mix(t, b, c, d) + e + words[t]) | 0, a, rotateLeft(b, 30), c, d];
    }
    state = [a, b, c, d, e].map((word, i) => (word + state[i]) | 0);
  }
  return state.map(hex).join('');
}
