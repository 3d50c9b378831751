/*
 * Holds the project's own folders to imports without cycles, and tries the finder on a small
 * made-up project.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { folderCycles } from './folder-cycles.ts';

it("the project's folders import one way", () => {
  // Lists tracked files and new ones that are not ignored. The existence check drops files deleted
  // but still tracked, and the empty piece after the last line break.
  const files = execFileSync('git', ['ls-files', '-co', '--exclude-standard', '*.ts'], { encoding: 'utf8' })
    .split('\n')
    .filter((file) => existsSync(file) && !file.endsWith('.test.ts'));
  expect(folderCycles(new Map(files.map((file) => [file, readFileSync(file, 'utf8')])))).toEqual([]);
});

// The imports of `main.ts` and `state.ts` must not count, and the deeper folder must count as
// `x/b`.
it('finds a cycle through three folders that no file is part of', () => {
  const sources = {
    'x/main.ts': "import './a/one.ts';",
    'x/a/one.ts': "import { b } from '../b/one.ts'; import { S } from '../state.ts';",
    'x/b/deep/two.ts': "import type { C } from '../../c/one.ts';",
    'x/c/two.ts': "await import('../a/two.ts');",
  };
  expect(folderCycles(new Map(Object.entries(sources)))).toEqual(['x/a → x/b → x/c → x/a']);
});
