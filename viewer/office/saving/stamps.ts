// The size and time of the document's file in its folder: they tell whether somebody else has changed it.
import type { FileStamp } from '../actions.ts';
import { call } from '../base/app.ts';
import { C, S } from '../state.ts';

export const stampOf = ({ size, modified }: Partial<FileStamp>): FileStamp => ({
  size: Number(size) || 0,
  modified: String(modified ?? ''),
});

export const differ = (a: FileStamp, b: FileStamp): boolean => a.size !== b.size || a.modified !== b.modified;

/** The stamp of the document's folder file now; null when it cannot be read or the file is gone. */
export async function stampNow(): Promise<FileStamp | null> {
  if (!C.canBrowse || S.src.kind !== 'folder') return null;
  const { pid, dir, name } = S.src;
  const answer = await call('stamp', { pid, dir, name });
  return answer.ok && !answer.gone ? stampOf(answer) : null;
}

/** Takes the stamp that the app gave, else asks for it in the background. */
export async function takeStamp(given: Partial<FileStamp> | undefined): Promise<void> {
  const { src } = S;
  const stamp = given?.size || given?.modified ? stampOf(given) : await stampNow();
  // Every save makes a new `src`: an answer asked for before it is out of date.
  if (stamp && S.src === src) S.stamp = stamp;
}
