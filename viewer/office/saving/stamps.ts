// The size and time of the document's file in its folder: they tell whether somebody else has changed it.
import type { FileStamp } from '../actions.ts';
import { call } from '../base/app.ts';
import { C, S } from '../state.ts';

export const stampOf = ({ size, modified }: Partial<FileStamp>): FileStamp => ({
  size: Number(size) || 0,
  modified: String(modified ?? ''),
});

export const differ = (a: FileStamp, b: FileStamp): boolean => a.size !== b.size || a.modified !== b.modified;

/**
 * The stamp of the document's folder file now: null when it is gone or this person may not look into folders, undefined
 * when nobody could tell.
 */
export async function stampNow(): Promise<FileStamp | null | undefined> {
  if (!C.canBrowse || S.src.kind !== 'folder') return null;
  const { pid, dir, name } = S.src;
  const answer = await call('stamp', { pid, dir, name });
  if (!answer.ok) return undefined;
  return answer.gone ? null : stampOf(answer);
}

/** The document's file was like this when it was last read or written. */
export function knowStamp(stamp: Partial<FileStamp>): void {
  Object.assign(S, { stamp: stampOf(stamp), sent: null });
}

async function askStamp(): Promise<void> {
  const { src } = S;
  const stamp = await stampNow();
  // Every save makes a new `src`: an answer asked for before it is out of date.
  if (stamp && S.src === src) knowStamp(stamp);
}

/**
 * Takes the stamp that the app gave, else asks for it in the background. `sent` is the size of a file that was just
 * written: until its stamp is known, that is all there is to compare.
 */
export function takeStamp(given: Partial<FileStamp> | undefined, sent: number | null = null): void {
  Object.assign(S, { stamp: null, sent });
  if (given?.size || given?.modified) knowStamp(given);
  else void askStamp();
}

/** Nobody knows whether a file of this size was written. When it lies there now, it is this screen's own. */
export async function doubtWritten(sent: number): Promise<void> {
  const { src } = S;
  S.sent = sent;
  const stamp = await stampNow();
  if (stamp?.size === S.sent && S.src === src) S.stamp = stamp;
}

/**
 * When somebody else has changed the document's file since this screen last knew it. Not `sure`: nobody can tell whether
 * that is so.
 */
export async function changedMeanwhile(): Promise<{ changedAt?: string; sure: boolean }> {
  const now = await stampNow();
  if (now === undefined) return { sure: false };
  if (!now || (S.stamp && !differ(now, S.stamp))) return { sure: true };
  if (now.size === S.sent || (!S.stamp && S.sent === null)) return { sure: false };
  return { changedAt: now.modified, sure: true };
}
