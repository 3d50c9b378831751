// Which section takes which part: the fill, the space doors that close what stays free, and the repair.
import type { Swap } from '../../base/layout-details.ts';
import type { F4Constants } from './constants.ts';
import { type F4Part, f4IsIncomer, f4Space } from './parts.ts';
import { type F4RunSection, f4Used } from './sections.ts';

function mayTake(section: F4RunSection, part: F4Part, P: F4Constants): boolean {
  if (section.kind === 'cc' || section.section_no !== part.section_no) return false;
  if (section.kind === 'fs' && part.h < P.fs_min) return false;
  if (part.w && part.w !== section.w) return false;
  if (part.h <= P.fs_min && f4Used(section) + part.h > P.functional) return false;
  if (part.h >= P.tall_from && section.parts.length) return false;
  return Boolean(section.acb) === Boolean(part.acb);
}

/** Puts the part into the section if it may go there, and says whether it did. */
export function f4Insert(section: F4RunSection, part: F4Part, P: F4Constants): boolean {
  if (!mayTake(section, part, P)) return false;
  section.parts.push(part);
  if (part.bc) section.bc = true;
  if (part.apfc) section.apfc = true;
  return true;
}

/** Takes the entries that `wanted` accepts out of the list itself, and answers them. Each is asked once, in order. */
export function takeFrom<T>(list: T[], wanted: (entry: T) => boolean): T[] {
  const taken: T[] = [];
  for (const entry of list.splice(0)) (wanted(entry) ? taken : list).push(entry);
  return taken;
}

/** Each part goes to the first section that takes it and leaves `parts`. Answers those placed. */
export function f4Fill(sections: readonly F4RunSection[], parts: F4Part[], P: F4Constants): F4Part[] {
  return takeFrom(parts, (part) => sections.some((section) => f4Insert(section, part, P)));
}

/** Every set of different space doors that is exactly `free` high; those that begin with small doors come first. */
export function f4Combos(free: number, P: F4Constants): number[][] {
  const setsFrom = (start: number, rest: number): number[][] =>
    P.spaces.slice(start).flatMap((size, offset) => {
      if (size >= rest) return size === rest ? [[size]] : [];
      return setsFrom(start + offset + 1, rest - size).map((set) => [size, ...set]);
    });
  return free > 0 ? setsFrom(0, Math.round(free)) : [];
}

/** The heights of the space doors that close a free height, rising; none when no set is exact. */
export function f4Spaces(free: number, P: F4Constants): number[] {
  return f4Combos(free, P).at(-1) ?? [];
}

/** Closes a section's free height: from the pool of priced doors if there is one, else with automatic doors. */
export function f4Doors(section: F4RunSection, pool: F4Part[] | null | undefined, P: F4Constants): F4Part[] {
  const used = f4Used(section);
  if (used >= P.spaces_skip_from) return [];
  const heights = f4Spaces(P.functional - used, P);
  if (pool) {
    const open = new Set(heights);
    return takeFrom(pool, (door) => open.has(door.h) && f4Insert(section, door, P) && open.delete(door.h));
  }
  return heights
    .reverse()
    .map((h, position) => {
      const door = f4Space(h, section.section_no);
      return { ...door, key: `${door.key}:${section.i}:${position}` };
    })
    .filter((door) => f4Insert(section, door, P));
}

/** The repair gives a compartment of this height to a leftover part of one of the taller heights. */
const YIELDING_H = 200;
const REPAIRED_H = [400, 600];
const MOST_SWAPS = 1000;

/** Makes room for tall leftovers by taking small parts out, which are then offered to the sections again. */
export function f4Repair(sections: readonly F4RunSection[], leftovers: F4Part[], P: F4Constants): Swap[] {
  const swaps: Swap[] = [];
  while (leftovers.length && REPAIRED_H.includes(leftovers[0].h) && swaps.length < MOST_SWAPS) {
    const [tall] = leftovers;
    const small = swapIn(sections, tall, P);
    if (!small) break;
    leftovers.shift();
    leftovers.push(small);
    swaps.push({ in: tall.key, out: small.key });
  }
  f4Fill(sections, leftovers, P);
  return swaps;
}

/** Puts `tall` in the place of a small part, and answers that part. */
function swapIn(sections: readonly F4RunSection[], tall: F4Part, P: F4Constants): F4Part | null {
  for (const section of sections) {
    const used = f4Used(section);
    if (section.kind !== 'comp' || used >= P.functional || used - YIELDING_H + tall.h > P.functional)
      continue;
    const at = section.parts.findIndex((part) => !part.space && !f4IsIncomer(part) && part.h === YIELDING_H);
    if (at < 0) continue;
    const [small] = section.parts.splice(at, 1);
    if (f4Insert(section, tall, P)) return small;
    section.parts.splice(at, 0, small);
  }
  return null;
}
