// Saves into project folders, where live documents are concerned: their own saves, and others that would write over them.
import type { LiveSaveRecord, SavedStamp } from '../../../../viewer/codoc/service.ts';
import type { FileStamp, OfficeActions } from '../../../../viewer/office/actions.ts';
import { type Context, type Refusal, refuse } from '../../types.ts';
import { joinPath } from '../store.ts';
import type { LiveDocument } from './document.ts';
import { codocOf } from './room.ts';
import { beginSave, endSave, recordSave } from './saves.ts';
import { opened, sharedFrom, whyNotWritable } from './service.ts';
import { tellOthers } from './windows.ts';

type Ask = OfficeActions['app_save']['ask'];

/** A live document's own save, while nobody else may save it. */
export interface LiveFileSave {
  /** What its file was like when it was last saved; null for a file that is to be new. */
  known: SavedStamp | null;
  /** Tells everybody; the file is the document's from now on. */
  record(stamp: FileStamp): LiveSaveRecord;
  end(): void;
}

/** Nobody may write over a live document's file from outside. `by` is somebody who is in it. */
export const editedLive = (by: string): Refusal & { by: string } => ({
  ...refuse('live', 'This file is being edited live.', 'يجري تحرير هذا الملف مباشرةً الآن.', 409),
  by,
});

function someoneIn({ windows, owner }: LiveDocument, eid: number): string {
  return ([...windows.values()].find((window) => window.eid !== eid) ?? owner).name;
}

/** Null for a save that has nothing to do with a live document. */
export function beginFileSave(ask: Ask, ctx: Context): LiveFileSave | Refusal | null {
  const { pid, dir, name, plabel, client = '', rev = 0 } = ask;
  const { eid, name: myName } = ctx.person;
  const me = { eid, name: myName };
  const service = codocOf(ctx.room);
  const rel = joinPath(dir, name);
  const there = sharedFrom(service, { pid, rel });
  if (!ask.codoc_id) return there ? editedLive(someoneIn(there, eid)) : null;
  const call = opened({ service, me, now: ctx.now() }, ask.codoc_id);
  if ('code' in call) return call;
  const { doc } = call;
  if (there && there !== doc) return editedLive(someoneIn(there, eid));
  const refusal = whyNotWritable(call) ?? beginSave(doc, me, client, ctx.now());
  if (refusal) return refusal;
  const src = doc.src && 'stamp' in doc.src ? doc.src : null;
  return {
    known: there ? (doc.saved?.stamp ?? src?.stamp ?? JSON.parse(ask.stamp || 'null')) : null,
    record(stamp) {
      const file = { pid, plabel, dir, rel, name, route: 'folder', stamp } as const;
      tellOthers(ctx, doc.id);
      return recordSave(doc, me, { rev, stamp, src: file }, ctx.now());
    },
    end: () => endSave(doc, client),
  };
}
