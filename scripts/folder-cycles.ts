// Finds sibling folders that import each other, directly or round several corners. The linter sees only files that do.
import { posix } from 'node:path';

const IMPORT = /(?:from |import\(|import )'(\.[^']*\.ts)'/g;

/** By folder: the sibling folders that it imports. `sources` holds the texts of files by their paths. */
function folderImports(sources: ReadonlyMap<string, string>): Map<string, Set<string>> {
  const imports = new Map<string, Set<string>>();
  for (const [file, text] of sources)
    for (const [, path] of text.matchAll(IMPORT)) {
      const ends = [file, posix.join(posix.dirname(file), path)].map((end) => end.split('/'));
      const fork = ends[0].findIndex((name, depth) => name !== ends[1][depth]);
      // A file beside folders belongs to none of them: `main.ts` stands above them, `state.ts` below.
      if (fork < 0 || ends.some((names) => fork === names.length - 1)) continue;
      const [from, to] = ends.map((names) => names.slice(0, fork + 1).join('/'));
      imports.set(from, (imports.get(from) ?? new Set()).add(to));
    }
  return imports;
}

/** One line for each cycle found, such as "viewer/a → viewer/b → viewer/a". */
export function folderCycles(sources: ReadonlyMap<string, string>): string[] {
  const imports = folderImports(sources);
  const visited = new Set<string>();
  const cycles: string[] = [];

  function visit(folder: string, way: string[]) {
    if (way.includes(folder)) cycles.push([...way.slice(way.indexOf(folder)), folder].join(' → '));
    if (visited.has(folder)) return;
    visited.add(folder);
    for (const next of imports.get(folder) ?? []) visit(next, [...way, folder]);
  }

  for (const folder of imports.keys()) visit(folder, []);
  return cycles;
}
