import { createCipheriv, createHash } from 'node:crypto';
import type { PDFDocument } from '@cantoo/pdf-lib';

/**
 * Locks a document against changes: AES with 128 bits, an owner's password and an empty one for readers. The
 * PDF library could do it too, but with random numbers, and the sample must have the same bytes after every
 * start: people's drafts are kept by them. Steps and names are those of ISO 32000, 7.6.3.
 */
export function lock({ context }: PDFDocument): void {
  const id = md5(bytes('drawing set'));
  const owner = ownerEntry(bytes('owner'));
  const key = again(50, md5(PADDING, owner, new Uint8Array(Int32Array.of(RIGHTS).buffer), id));
  context.trailerInfo.ID = context.obj([id, id]);
  context.trailerInfo.Encrypt = context.register(
    context.obj({
      Filter: 'Standard',
      V: 4,
      R: 4,
      Length: 128,
      P: RIGHTS,
      O: owner,
      U: Buffer.concat([rounds(key, md5(PADDING, id)), new Uint8Array(16)]),
      CF: { StdCF: { AuthEvent: 'DocOpen', CFM: 'AESV2', Length: 16 } },
      StmF: 'StdCF',
      StrF: 'StdCF',
    }),
  );
  const cipher = {
    getEncryptFn: (object: number, generation: number) => (content: Uint8Array) => {
      const numbers = [object, object >> 8, object >> 16, generation, generation >> 8].map((b) => b & 255);
      const own = md5(key, Uint8Array.from(numbers), bytes('sAlT'));
      const start = md5(own);
      const aes = createCipheriv('aes-128-cbc', own, start);
      return Uint8Array.from(Buffer.concat([start, aes.update(content), aes.final()]));
    },
  };
  context.security = cipher as unknown as NonNullable<typeof context.security>;
}

/** Reading, printing and copying only; the unused bits are set. */
const RIGHTS = 0xfffff0c0 | 0b1010_0001_0100 | 0;

const PADDING = Uint8Array.from(
  Buffer.from('28bf4e5e4e758a4164004e56fffa01082e2e00b6d0683e802f0ca9fe6453697a', 'hex'),
);

const bytes = (text: string) => new TextEncoder().encode(text);

function md5(...parts: Uint8Array[]): Uint8Array {
  const hash = createHash('md5');
  for (const part of parts) hash.update(part);
  return Uint8Array.from(hash.digest());
}

const again = (times: number, value: Uint8Array): Uint8Array =>
  times ? again(times - 1, md5(value)) : value;

const ownerEntry = (password: Uint8Array) =>
  rounds(again(50, md5(Uint8Array.from([...password, ...PADDING]).subarray(0, 32))), PADDING);

/** Twenty times over with RC4, each time with another key. */
function rounds(key: Uint8Array, content: Uint8Array): Uint8Array {
  let out = content;
  for (let i = 0; i < 20; i++)
    out = rc4(
      key.map((b) => b ^ i),
      out,
    );
  return out;
}

function rc4(key: Uint8Array, content: Uint8Array): Uint8Array {
  const box = Uint8Array.from({ length: 256 }, (_, i) => i);
  const swap = (i: number, j: number) => {
    [box[i], box[j]] = [box[j]!, box[i]!];
  };
  for (let i = 0, j = 0; i < 256; i++) {
    j = (j + box[i]! + key[i % key.length]!) & 255;
    swap(i, j);
  }
  let i = 0;
  let j = 0;
  return content.map((byte) => {
    i = (i + 1) & 255;
    j = (j + box[i]!) & 255;
    swap(i, j);
    return byte ^ box[(box[i]! + box[j]!) & 255]!;
  });
}
