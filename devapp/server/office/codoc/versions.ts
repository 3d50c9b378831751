// The versions of a document that the server keeps.
import type { Person } from '../../../../viewer/codoc/service.ts';
import { type LiveDocument, seconds } from './document.ts';

const EVERY_S = 600;
const MOST = 100;

/** Keeps the document as it is now. `why` is "start", "auto", "save", "named" or "restore". */
export function keepVersion(doc: LiveDocument, why: string, { name }: Person, now: number, label = ''): void {
  const { rev, versions } = doc;
  const id = (versions.at(-1)?.id ?? 0) + 1;
  versions.push({ id, why, at: seconds(now), name, label, rev, state: JSON.stringify(doc.state) });
  if (versions.length <= MOST) return;
  versions.splice(
    Math.max(
      0,
      versions.findIndex((version) => version.why === 'auto'),
    ),
    1,
  );
}

/** The automatic version, of a document that changed since the last one. */
export function keepVersionInTime(doc: LiveDocument, now: number): void {
  const last = doc.versions.at(-1);
  const author = doc.ops.at(-1);
  if (last && author && last.rev < doc.rev && seconds(now) - last.at >= EVERY_S)
    keepVersion(doc, 'auto', { eid: author.ue, name: author.un }, now);
}
