// The open document as a file.
import type { LiveFields } from '../actions.ts';
import { sheetBytes } from '../sheet/bytes.ts';
import { S } from '../state.ts';
import { wordBytes } from '../word/edit/bytes.ts';
import { allSent } from './live.ts';

/** A file's bytes, and what they hold. */
export interface Taken {
  bytes: Uint8Array;
  /** How many changes the person had made when they were taken. */
  edits: number;
  /** Of a live document's own file. */
  live?: LiveFields;
}

/** `own`: the file becomes the document's own. `liveLoss` was asked before. */
export async function takeBytes(format: string, own: boolean): Promise<Taken> {
  // A cell that is being typed in counts before, not during, the save.
  await S.grid?.commit();
  const co = own ? S.co : null;
  if (co) {
    await allSent(co);
    await S.grid?.commit();
  }
  // Nothing is waited for until the editor or grid is read, so the file holds just this revision.
  const live = co ? { codoc_id: co.id, client: co.S.client, rev: co.S.rev } : undefined;
  const { edits } = S;
  const bytes = await (S.kind === 'sheet' ? sheetBytes(format) : wordBytes(format));
  return { bytes, edits, live };
}
