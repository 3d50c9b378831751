import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { Plugin } from 'vite';

const FOLDER = resolve(import.meta.dirname, '../viewer/pdraw');
const PAGE = resolve(FOLDER, 'index.html');
const LOGO = 'varo-logo-drawing.jpg';

/** The page marks its own scripts `vite-ignore`, or the build would join them into one. */
const SCRIPT = /vite-ignore src="([\w-]+)\.ts"/g;

/**
 * Keeps the scripts of the drawing page apart, each under its own name: they run in order, one may be missing, and the
 * engine loads a missing one by that name.
 */
export const drawingScripts = (): Plugin => ({
  name: 'drawing-scripts',
  apply: 'build',
  buildStart() {
    for (const [, name] of readFileSync(PAGE, 'utf8').matchAll(SCRIPT))
      this.emitFile({ type: 'chunk', id: resolve(FOLDER, `${name}.ts`), fileName: `viewer/js/${name}.js` });
    this.emitFile({
      type: 'asset',
      fileName: `viewer/pdraw/${LOGO}`,
      source: readFileSync(resolve(FOLDER, LOGO)),
    });
  },
  transformIndexHtml: {
    order: 'pre',
    handler: (html) => html.replace(SCRIPT, 'vite-ignore src="../js/$1.js"'),
  },
});

/** What those scripts share is one file, so that the registry of profiles exists once. */
export const drawingSharedCode = {
  name: 'pdraw-shared',
  test: /viewer\/pdraw\/.*\.ts$/,
  minShareCount: 2,
  includeDependenciesRecursively: false,
};
