// Which parts a search finds, in which order. Pure.
import type { ModelPart } from '../../scene/record.ts';

/** Tags as people count: -Q2 before -Q10. */
const inOrder = new Intl.Collator(undefined, { numeric: true });

/** People leave out the sign that every tag begins with. */
const bare = (tag: string) => tag.replace(/^-/, '');

/** The parts that a search finds, the likeliest first; with `pns` also by their part numbers. */
export function findParts(parts: readonly ModelPart[], search: string, pns: boolean): ModelPart[] {
  const wanted = search.trim().toLowerCase();
  if (!wanted) return [];
  const rank = (tag: string) => {
    const found = bare(tag.toLowerCase());
    if (!found) return 3;
    return found === bare(wanted) ? 0 : found.startsWith(bare(wanted)) ? 1 : 2;
  };
  return parts
    .filter(({ meshes, tag, dt, desc, type, pns: numbers }) => {
      const texts = [tag, dt, desc, type, ...(pns ? numbers : [])];
      return meshes.length > 0 && texts.some((text) => text.toLowerCase().includes(wanted));
    })
    .map((part) => ({ part, rank: rank(part.tag) }))
    .sort((a, b) => a.rank - b.rank || inOrder.compare(bare(a.part.tag), bare(b.part.tag)))
    .map(({ part }) => part);
}
