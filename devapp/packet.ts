// What a page's host sends to the server: one line of JSON, then the byte values as base64 text, one after the other.

export interface Packet {
  /** The value of the first line. */
  head: unknown;
  files: Map<string, Uint8Array>;
}

/** Packs a value and its byte values, each given as the base64 pieces it came in. */
export function packet(head: unknown, files: ReadonlyMap<string, readonly BlobPart[]> = new Map()): Blob {
  const values = [...files].map(([name, pieces]) => ({ name, base64: new Blob([...pieces]) }));
  const sizes = values.map(({ name, base64 }) => [name, base64.size]);
  return new Blob([`${JSON.stringify({ head, sizes })}\n`, ...values.map(({ base64 }) => base64)]);
}

export async function readPacket(request: AsyncIterable<Uint8Array>): Promise<Packet> {
  const parts: Uint8Array[] = [];
  for await (const part of request) parts.push(part);
  const body = Buffer.concat(parts);
  let at = body.indexOf('\n') + 1;
  const { head, sizes } = JSON.parse(body.toString('utf8', 0, at)) as {
    head: unknown;
    sizes: [name: string, letters: number][];
  };
  const files = new Map<string, Uint8Array>();
  for (const [name, letters] of sizes) {
    files.set(name, Buffer.from(body.toString('latin1', at, at + letters), 'base64'));
    at += letters;
  }
  return { head, files };
}
