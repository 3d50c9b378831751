// Writes dist/licences.txt: everything by others that went into the build, with its licence.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, join, resolve } from 'node:path';
import type { Plugin, Rollup } from 'vite';

const root = resolve(import.meta.dirname, '..');

const isLicence = (path: string) => /^(licen[cs]e|ofl|notice)/i.test(basename(path));

/** The texts by what they are for. Texts that differ only in years and spaces are one. */
const found = new Map<string, Map<string, string>>();

function add(title: string, text: string) {
  if (!found.has(title)) found.set(title, new Map());
  found.get(title)!.set(text.replace(/[\d\s,*-]+/g, ''), text.trim());
}

const licencesIn = (folder: string, recursive = false) =>
  readdirSync(folder, { recursive, encoding: 'utf8' })
    .filter(isLicence)
    .map((name) => join(folder, name));

/** Lists a package and tells under which title. */
function takePackage(home: string): string {
  const { name, version, license } = JSON.parse(readFileSync(join(home, 'package.json'), 'utf8'));
  const title = `${name} ${version} (${license})`;
  if (found.has(title)) return title;
  // Work of others inside a package has its licence beside its sources.
  const sources = join(home, 'src');
  const files = [...licencesIn(home), ...(existsSync(sources) ? licencesIn(sources, true) : [])];
  for (const file of files) add(title, readFileSync(file, 'utf8'));
  return title;
}

/** A library that comes as one file tells only in its source map what is in it, and whose notices were cut out. */
function takeInside(map: string, title: string) {
  const { sources, sourcesContent = [] } = JSON.parse(readFileSync(map, 'utf8')) as {
    sources: string[];
    sourcesContent?: string[];
  };
  for (const [i, source] of sources.entries()) {
    const name = source.match(/node_modules\/((?:@[^/]+\/)?[^/]+)/)?.[1];
    if (name) takePackage(join(root, 'node_modules', name));
    else {
      for (const [comment] of (sourcesContent[i] ?? '').matchAll(/\/\*.*?\*\//gs)) {
        if (/copyright/i.test(comment)) add(title, comment);
      }
    }
  }
}

/** Finds the licence of a file that ships: its package's, or one that lies beside it in our own folders. */
function take(file: string) {
  const path = resolve(root, file.replace(/^\0|\?.*$/g, ''));
  if (!existsSync(path)) return; // a module that the bundler made up
  const home = path.match(/^.*\/node_modules\/(?:@[^/]+\/)?[^/]+/)?.[0];
  if (home) {
    const title = takePackage(home);
    if (existsSync(`${path}.map`)) takeInside(`${path}.map`, title);
  } else
    for (const licence of licencesIn(dirname(path))) add(basename(licence), readFileSync(licence, 'utf8'));
}

function takeAll(bundle: Rollup.OutputBundle) {
  for (const output of Object.values(bundle)) {
    if (output.type === 'chunk') Object.keys(output.modules).forEach(take);
    else if (isLicence(output.fileName)) add(output.fileName, String(output.source));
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
      .map(([title, texts]) => [line, title, line, ...texts.values()].join('\n\n'));
    this.emitFile({ type: 'asset', fileName: 'licences.txt', source: `${parts.join('\n\n')}\n` });
  },
});
