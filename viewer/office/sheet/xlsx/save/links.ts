// Writes a worksheet's changed links, each with its relationship.
import { cellName, parseRange } from '../../formulas/addresses.ts';
import { keyOf } from '../../model/ranges.ts';
import type { Worksheet } from '../file.ts';
import { keepChildren } from '../move-ranges.ts';
import { appendElement, attr, type Element, relationshipId, removeElement } from '../xml.ts';
import type { ChangedCell } from './changes.ts';
import { placedChild, relationshipType, setRelationshipId, unrelate } from './schema.ts';

/** The "r_c" of the first cell of an element's `ref`. */
export function keyOfRef(element: Element): string {
  // An element whose `ref` cannot be read gets an empty key. That equals no cell's key, so the
  // filters here and in the notes leave such an element alone.
  const range = parseRange(attr(element, 'ref'));
  return range ? keyOf(range.row[0], range.column[0]) : '';
}

export async function writeLinks(worksheet: Worksheet, changes: readonly ChangedCell[]): Promise<void> {
  if (changes.length === 0) return;
  const { file, path, root } = worksheet;
  const list = placedChild(root, 'hyperlinks');
  const changed = new Set(changes.map(({ r, c }) => keyOf(r, c)));
  // Taken before any link is removed, to tell later which relationships this list has given up.
  const before = list.children.map(relationshipId);
  // Each changed cell loses its old link first. Those that still have one get a new element below.
  keepChildren(list, (element) => !changed.has(keyOfRef(element)));

  // A sort moves many links, whose relationships serve again.
  const known = (await file.package.relationships(path)).filter(
    (one) => one.kind === 'hyperlink' && one.external,
  );
  // Keyed by target, so cells with the same link share one relationship, also when the first of
  // them has only just added it.
  const ids = new Map(known.map(({ target, id }) => [target, id]));
  for (const { r, c, link } of changes) {
    if (!link) continue;
    if (!ids.has(link))
      ids.set(
        link,
        await file.package.addRelationship(path, relationshipType(file, 'hyperlink'), link, true),
      );
    setRelationshipId(file, appendElement(list, 'hyperlink', { ref: cellName(r, c) }), ids.get(link)!);
  }

  // Has to wait for the new elements, as a moved link may have taken up its old id again. Only ids
  // that the list held before can go, so other relationships of the sheet stay.
  const used = new Set(list.children.map(relationshipId));
  const unused = new Set(before.filter((id) => !used.has(id)));
  await unrelate(file, worksheet, ({ id }) => unused.has(id));
  // Also takes away a list that was placed above and got no link.
  if (list.children.length === 0) removeElement(list);
}
