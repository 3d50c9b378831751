// The open document as a file.
import { sheetBytes } from '../sheet/bytes.ts';
import { S } from '../state.ts';
import { wordBytes } from '../word/edit/bytes.ts';

export const bytesOf = (format: string): Promise<Uint8Array> =>
  S.kind === 'sheet' ? sheetBytes(format) : wordBytes(format);

/** A file's bytes, and how many changes the person had made when they were taken. */
export interface Taken {
  bytes: Uint8Array;
  edits: number;
}

export async function takeBytes(format: string): Promise<Taken> {
  // A cell that is being typed in counts before, not during, the save.
  await S.grid?.commit();
  const { edits } = S;
  return { bytes: await bytesOf(format), edits };
}
