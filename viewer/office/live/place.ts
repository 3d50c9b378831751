// Where the live document's file lies. It may get its first file, or another one, while this screen shows it.
import type { FolderLiveSource, LiveSaveRecord } from '../../codoc/service.ts';
import { unanswered } from '../../kit/failure.ts';
import { setName } from '../base/document.ts';
import { cdGet } from '../base/live-server.ts';
import { paint } from '../events.ts';
import { differ, knowStamp, stampNow, stampOf } from '../saving/stamps.ts';
import { type LiveDoc, S } from '../state.ts';

/** The document is a file in a project's folder, or lies in none yet. */
export function takePlace(source: FolderLiveSource | null, saved?: LiveSaveRecord | null): void {
  if (!source || !(source.pid > 0)) {
    S.src = { kind: 'new', live: true };
    return;
  }
  const { pid, plabel, dir, rel } = source;
  S.src = {
    kind: 'folder',
    pid,
    plabel,
    dir,
    name: S.name,
    rel: rel || [dir, S.name].filter(Boolean).join('/'),
    live: true,
  };
  const stamp = saved?.stamp ?? source.stamp;
  if (stamp) knowStamp(stamp);
}

/**
 * Somebody saved the document, perhaps into its first folder or under a new name: that is everybody's file from then on.
 * When nobody answers, the next exchange asks again.
 */
export async function followFile(co: LiveDoc, saved: LiveSaveRecord): Promise<void> {
  // A save from before this screen joined is where it was told to be.
  if (saved.at === S.coInit?.info.saved?.at) return;
  co.unplaced = false;
  if (S.src.kind === 'folder') {
    const here = await stampNow();
    if (here === null || (here && !(saved.stamp && differ(here, stampOf(saved.stamp))))) return;
  }
  const answer = await cdGet('open', { id: co.id });
  if (unanswered(answer)) co.unplaced = true;
  const source = answer.ok ? answer.doc.src : null;
  // A later save may have given it yet another.
  if (!source || 'type' in source || co.seenSave !== saved.at) return;
  setName(source.name);
  co.name = source.name;
  takePlace(source, saved);
  paint();
}
