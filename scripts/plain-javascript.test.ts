/*
 * Tests the .js and .mjs files that git tracks for relative imports whose target does not exist.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, it } from 'vitest';

const files = execFileSync('git', ['ls-files', '*.js', '*.mjs'], { encoding: 'utf8' }).trim().split('\n');

it.each(files)('%s, which no type check reads, imports files that are there', (file) => {
  // Only single-quoted paths that begin with a dot match, so package names are left out.
  const imports = readFileSync(file, 'utf8').matchAll(/(?:from |import\(|import )'(\.[^']*)'/g);
  const paths = [...imports].map(([, path]) => join(dirname(file), path));
  expect(paths.filter((path) => !existsSync(path))).toEqual([]);
});
