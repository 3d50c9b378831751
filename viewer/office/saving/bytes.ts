// The open document as a file.
import type { LiveFields } from '../actions.ts';
import { sheetBytes } from '../sheet/bytes.ts';
import { S } from '../state.ts';
import { wordBytes } from '../word/edit/bytes.ts';
import { allSent } from './live.ts';

export const bytesOf = (format: string): Promise<Uint8Array> =>
  S.kind === 'sheet' ? sheetBytes(format) : wordBytes(format);

/** A file's bytes, and what they hold. */
export interface Taken {
  bytes: Uint8Array;
  /** How many changes the person had made when they were taken. */
  edits: number;
  /** Of a live document's own file. */
  live?: LiveFields;
}

/** `own`: the file becomes the document's own. */
export async function takeBytes(format: string, own: boolean): Promise<Taken> {
  // A cell that is being typed in counts before, not during, the save.
  await S.grid?.commit();
  const { co } = S;
  // What others change from here on is not in the file, so the revision is that of this moment.
  const live = own && co ? { codoc_id: co.id, client: co.S.client, rev: await allSent(co) } : undefined;
  const { edits } = S;
  return { bytes: await bytesOf(format), edits, live };
}
