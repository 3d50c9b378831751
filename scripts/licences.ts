// Writes dist/licences.txt: everything by others that went into the build, with its licence.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, join, relative, resolve } from 'node:path';
import type { Plugin, Rollup } from 'vite';

const root = resolve(import.meta.dirname, '..');

const isLicence = (path: string) => /^(licen[cs]e|ofl|notice)/i.test(basename(path));

/** The texts by what they are for: a package, or a folder of ours with other people's work. */
const found = new Map<string, string[]>();

/** Finds the licence of a file that ships: its package's, or one that lies beside it in our own folders. */
function take(file: string) {
  const path = resolve(root, file.replace(/^\0|\?.*$/g, ''));
  if (!existsSync(path)) return; // a module that the bundler made up
  const home = path.match(/^.*\/node_modules\/(?:@[^/]+\/)?[^/]+/)?.[0];
  const folder = home ?? dirname(path);
  let title = relative(root, folder);
  if (home) {
    const { name, version, license } = JSON.parse(readFileSync(join(home, 'package.json'), 'utf8'));
    title = `${name} ${version} (${license})`;
  }
  if (found.has(title)) return;
  const texts = readdirSync(folder)
    .filter(isLicence)
    .map((name) => readFileSync(join(folder, name), 'utf8'));
  if (home || texts.length > 0) found.set(title, texts);
}

function takeAll(bundle: Rollup.OutputBundle) {
  for (const output of Object.values(bundle)) {
    if (output.type === 'chunk') Object.keys(output.modules).forEach(take);
    else if (isLicence(output.fileName)) found.set(output.fileName, [String(output.source)]);
    else output.originalFileNames.forEach(take);
  }
}

/** For the workers, which are bundled apart: what is in them joins the list. */
export const workerLicences = (): Plugin => ({
  name: 'worker-licences',
  generateBundle: (_options, bundle) => takeAll(bundle),
});

export const licences = (): Plugin => ({
  name: 'licences',
  apply: 'build',
  enforce: 'post',
  generateBundle(_options, bundle) {
    takeAll(bundle);
    const line = '─'.repeat(80);
    const parts = [...found]
      .sort(([a], [b]) => a.localeCompare(b))
      .map(([title, texts]) => [line, title, line, ...texts.map((text) => text.trim())].join('\n\n'));
    this.emitFile({ type: 'asset', fileName: 'licences.txt', source: `${parts.join('\n\n')}\n` });
  },
});
