// Bytes as standard base64 text, and back.

/** Arguments live on the stack, which a whole file would overflow. */
const SLICE = 32768;

export function bytesToB64(bytes: Uint8Array): string {
  let letters = '';
  for (let at = 0; at < bytes.length; at += SLICE)
    letters += String.fromCharCode.apply(null, bytes.subarray(at, at + SLICE) as unknown as number[]);
  return btoa(letters);
}

/** Throws when the text is no base64. */
export function b64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const letters = atob(text);
  const bytes = new Uint8Array(letters.length);
  for (let i = 0; i < bytes.length; i++) bytes[i] = letters.charCodeAt(i);
  return bytes;
}
