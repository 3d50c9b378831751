// What a page's host sends to the server: one line of JSON, then the byte values as base64 text, one after the other.

export interface Packet {
  /** The value of the first line. */
  head: unknown;
  files: Map<string, Uint8Array>;
}

/** Packs a value and its byte values, each given as the base64 pieces it came in. */
export function packet(head: unknown, files: ReadonlyMap<string, readonly string[]> = new Map()): Blob {
  const sizes = [...files].map(([name, pieces]) => [
    name,
    pieces.reduce((sum, piece) => sum + piece.length, 0),
  ]);
  return new Blob([`${JSON.stringify({ head, sizes })}\n`, ...[...files.values()].flat()]);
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
