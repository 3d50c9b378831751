// The libraries and fonts that the Word / Excel screen loads by address, into its own page and into the editor's frame.
import { readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Plugin, ViteDevServer } from 'vite';
import { ENGINE_FOLDER, engineScript } from './live-engine.ts';

/** Where the screen finds them, under the site's root. */
const PUBLIC = 'viewer/office/vendor/';

const packages = resolve(import.meta.dirname, '../node_modules');
const fonts = resolve(import.meta.dirname, '../viewer/office/fonts');

const EDITOR_PLUGINS =
  'advlist autolink charmap code directionality image insertdatetime link lists nonbreaking pagebreak quickbars searchreplace table visualblocks wordcount';

const EDITOR_FILES = [
  'hugerte.min.js',
  'themes/silver/theme.min.js',
  'models/dom/model.min.js',
  'icons/default/icons.min.js',
  'skins/content/default/content.min.css',
  ...['oxide', 'oxide-dark'].flatMap((skin) => [
    `skins/ui/${skin}/skin.min.css`,
    `skins/ui/${skin}/content.min.css`,
  ]),
  ...EDITOR_PLUGINS.split(' ').map((name) => `plugins/${name}/plugin.min.js`),
];

const ARABIC_MENUS = 'oed/editor/langs/ar.js';

/** Takes the place of the translation's own wording. */
const BETTER_ARABIC = {
  'Find and replace...': 'بحث واستبدال...',
  'Open link in...': 'فتح الارتباط في...',
  Solid: 'متصل',
  'Line height': 'ارتفاع السطر',
  '{0} words': 'الكلمات: {0}',
};

const ENGINE = 'codoc/codoc.js';

/** Every file to serve: its public path below `PUBLIC` and where it lies. */
function vendorFiles(): Map<string, string> {
  return new Map([
    ...EDITOR_FILES.map((path) => [`oed/editor/${path}`, join(packages, 'hugerte', path)] as const),
    [ARABIC_MENUS, join(packages, 'tinymce-i18n/langs6/ar.js')],
    ['oed/jszip.min.js', join(packages, 'jszip/dist/jszip.min.js')],
    ['oed/docx-preview.min.js', join(packages, 'docx-preview/dist/docx-preview.min.js')],
    ...readdirSync(fonts).map((name) => [`fonts/${name}`, join(fonts, name)] as const),
  ]);
}

function contentOf(path: string, file: string): Buffer | string {
  // The translation is written for the editor that ours is a fork of, and calls it by that name.
  if (path === ARABIC_MENUS)
    return `${readFileSync(file, 'utf8').replace(/^\w+/, 'hugerte')}
hugerte.addI18n('ar', ${JSON.stringify(BETTER_ARABIC)});`;
  return readFileSync(file);
}

const TYPES: Record<string, string> = { js: 'text/javascript', css: 'text/css', ttf: 'font/ttf' };

/** The engine while developing: made at the first request and after every change. */
function serveEngine(server: ViteDevServer) {
  let script: Promise<string> | undefined;
  server.watcher.on('all', (_event, path) => {
    if (path.startsWith(ENGINE_FOLDER)) script = undefined;
  });
  server.middlewares.use(`/${PUBLIC}${ENGINE}`, (_request, response, next) => {
    script ??= engineScript();
    script.then(
      (code) => response.setHeader('Content-Type', TYPES.js).end(code),
      (failure) => {
        script = undefined;
        next(failure);
      },
    );
  });
}

/** Serves the files while developing, and copies them under the same names in the build. */
export const officeVendor = (): Plugin => ({
  name: 'office-vendor',
  configureServer(server) {
    serveEngine(server);
    const files = vendorFiles();
    server.middlewares.use(`/${PUBLIC}`, (request, response) => {
      const path = (request.url ?? '').replace(/^\/|\?.*$/g, '');
      const file = files.get(path);
      if (!file) return void response.writeHead(404).end('Not found');
      response.setHeader('Content-Type', TYPES[path.split('.').at(-1)!] ?? 'text/plain');
      response.end(contentOf(path, file));
    });
  },
  async generateBundle() {
    this.emitFile({ type: 'asset', fileName: PUBLIC + ENGINE, source: await engineScript() });
    for (const [path, file] of vendorFiles())
      this.emitFile({
        type: 'asset',
        fileName: PUBLIC + path,
        originalFileName: file,
        source: contentOf(path, file),
      });
  },
});
