// The open document as a file.
import type { LiveFields } from '../actions.ts';
import { backupName } from '../base/names.ts';
import { sheetBytes } from '../sheet/bytes.ts';
import { liveBase, lossWithoutBase } from '../sheet/live-base.ts';
import { S } from '../state.ts';
import { wordBytes } from '../word/edit/bytes.ts';
import { allSent } from './live.ts';
import { askLosing } from './questions.ts';

/** A file's bytes, and what they hold. */
export interface Taken {
  bytes: Uint8Array;
  /** How many changes the person had made when they were taken. */
  edits: number;
  /** Of a live document's own file. */
  live?: LiveFields;
  /** The person was asked anew whether to keep a copy of the old file. */
  keep?: boolean;
}

/**
 * `own`: the file becomes the document's own. `replaced` is the name of the file that it replaces. Null when the person
 * would not save without what the file loses.
 */
export async function takeBytes(format: string, own: boolean, replaced = ''): Promise<Taken | null> {
  // A cell that is being typed in counts before, not during, the save.
  await S.grid?.commit();
  await liveBase();
  const loss = lossWithoutBase(format);
  const backup = replaced ? { name: backupName(replaced), ticked: true } : undefined;
  const consent = loss ? await askLosing(loss, backup) : {};
  if (!consent) return null;
  const co = own ? S.co : null;
  if (co) {
    await allSent(co);
    await S.grid?.commit();
  }
  // Nothing is waited for until the editor or grid is read, so the file holds just this revision.
  const live = co ? { codoc_id: co.id, client: co.S.client, rev: co.S.rev } : undefined;
  const { edits } = S;
  const bytes = await (S.kind === 'sheet' ? sheetBytes(format, true) : wordBytes(format));
  return { bytes, edits, live, ...consent };
}
