// Saving a live document: one person at a time, and everybody is told.
import type {
  FolderLiveSource,
  LiveSaveRecord,
  Person,
  SavedStamp,
} from '../../../../viewer/codoc/service.ts';
import { type Refusal, refuse } from '../../types.ts';
import { type LiveDocument, seconds } from './document.ts';
import { note } from './log.ts';
import { keepVersion } from './versions.ts';

/** A screen that was closed while it saved holds nobody up for longer. */
const LEASE_MS = 60_000;

/** Whoever else saves now. */
function saverOf({ saving }: LiveDocument, client: string, now: number): string | null {
  return saving && saving.client !== client && saving.until > now ? saving.name : null;
}

/** Null when this window may save now. */
export function beginSave(
  doc: LiveDocument,
  me: Person,
  client: string,
  now: number,
): (Refusal & { by: string }) | null {
  const by = saverOf(doc, client, now);
  if (by !== null)
    return {
      ...refuse(
        'busy',
        `${by} is saving this document right now — try again in a moment.`,
        `${by} يحفظ هذا المستند الآن — حاول مرة أخرى بعد لحظات.`,
        409,
      ),
      by,
    };
  doc.saving = { ...me, client, until: now + LEASE_MS };
  return null;
}

export function endSave(doc: LiveDocument, client: string): void {
  if (doc.saving?.client === client) doc.saving = null;
}

export interface WrittenFile {
  /** The revision that it holds. */
  rev: number;
  stamp?: SavedStamp;
  /** Where it lies, when it is to be the document's file from now on. */
  src?: FolderLiveSource;
}

/** Records a save for everybody. Screens tell saves apart by their second, so no two have the same. */
export function recordSave(
  doc: LiveDocument,
  { eid, name }: Person,
  { rev, stamp, src }: WrittenFile,
  now: number,
): LiveSaveRecord {
  const at = Math.max(seconds(now), (doc.saved?.at ?? 0) + 1);
  doc.saved = { at, eid, name, rev, ...(stamp && { stamp }) };
  if (src) Object.assign(doc, { src, name: src.name });
  const file = doc.src && ('name' in doc.src ? doc.src.name : doc.src.file_name);
  note(doc, { eid, name }, now, { what: 'saved', event: { file: file ?? doc.name } });
  keepVersion(doc, 'save', { eid, name }, now);
  return doc.saved;
}
