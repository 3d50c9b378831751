// The ids of new shapes and the pids of new symbols.
import { str } from '../base/values.ts';
import { tiesOf } from './dimensions.ts';
import type { MovesDocument } from './document.ts';
import { allEntries } from './stored-values.ts';

/** The prefix with one more than the highest number that follows it in any of the names, however long that is. */
function nextName(prefix: string, names: string[]): string {
  let highest = 0n;
  for (const name of names) {
    const digits = name.startsWith(prefix) ? name.slice(prefix.length) : '';
    if (/^\d+$/.test(digits) && BigInt(digits) > highest) highest = BigInt(digits);
  }
  return `${prefix}${highest + 1n}`;
}

export function nextShapeId(moves: MovesDocument): string {
  return nextName(
    's',
    allEntries(moves.shapes).map(({ id }) => str(id)),
  );
}

/** The pid of a new symbol. One that a dimension still names is in use: the dimension would take hold of the new one. */
export function nextAddedPid(moves: MovesDocument, viewName: string): string {
  const pids = allEntries(moves.added).map(({ pid }) => str(pid));
  return nextName(`add:${viewName}:`, pids.concat(allEntries(moves.shapes).flatMap(tiesOf)));
}

/** So many ids or pids, counted up from the first. */
export function namesFrom(first: string, count: number): string[] {
  return Array.from({ length: count }, (_, i) => first.replace(/\d+$/, (n) => String(BigInt(n) + BigInt(i))));
}
