import { createReadStream, readdirSync, readFileSync } from 'node:fs';
import { join, posix, resolve } from 'node:path';
import type { HtmlTagDescriptor, Plugin } from 'vite';

/** Where the screens find the data of the PDF library, under the site's root. */
const PUBLIC = 'viewer/vendor/pdf/';

const library = resolve(import.meta.dirname, '../node_modules/pdfjs-dist');
const workers = resolve(import.meta.dirname, '../viewer/submittal/renderer/workers.ts');
const ownFonts = resolve(import.meta.dirname, '../viewer/submittal/renderer/fonts');

/** The package's Liberation fonts are under the GPL; ours, of the same names, are free to ship. */
const replaced = (name: string) => /liberation/i.test(name);
/** Scripts inside PDFs never run here, and colour profiles need a worker that fetches by itself. */
const unwanted = (name: string) => /quickjs|qcms_bg/i.test(name);

/** Every file to serve: its public path below `PUBLIC` and where it lies. */
function vendorFiles(): Map<string, string> {
  const files = new Map<string, string>();
  for (const folder of ['cmaps', 'standard_fonts', 'wasm'])
    for (const name of readdirSync(join(library, folder)))
      if (!replaced(name) && !unwanted(name)) files.set(`${folder}/${name}`, join(library, folder, name));
  for (const name of readdirSync(ownFonts).filter((name) => /\.(ttf|txt)$/.test(name)))
    files.set(`standard_fonts/${name}`, join(ownFonts, name));
  return files;
}

/**
 * Puts the PDF library's character maps, fonts and picture decoders beside the pages: served while developing, copied
 * under the same names by the build. In a built page the library and its workers are on their way before the screen's
 * own script has come.
 */
export function pdfVendor(): Plugin[] {
  return [developing, building];
}

const developing: Plugin = {
  name: 'pdf-vendor-serve',
  apply: 'serve',
  // Named here, or the first page opened while developing loads twice.
  config: () => ({
    optimizeDeps: {
      include: ['pdfjs-dist', 'pdfjs-dist/build/pdf.worker.mjs', 'pdfjs-dist/build/pdf.renderer.mjs'],
    },
  }),
  configureServer(server) {
    const files = vendorFiles();
    const types: Record<string, string> = { js: 'text/javascript', wasm: 'application/wasm' };
    server.middlewares.use(`/${PUBLIC}`, (request, response, next) => {
      const file = files.get((request.url ?? '').replace(/^\/|\?.*$/g, ''));
      if (!file) return next();
      response.setHeader('Content-Type', types[file.split('.').at(-1)!] ?? 'application/octet-stream');
      createReadStream(file).pipe(response);
    });
  },
};

const building: Plugin = {
  name: 'pdf-vendor-build',
  apply: 'build',
  buildStart() {
    // An entry of its own stays a file of its own.
    this.emitFile({ type: 'chunk', id: workers, name: 'pdf-workers' });
  },
  transformIndexHtml(_html, { bundle, chunk, path }) {
    const address = (file: string) => posix.relative(posix.dirname(path), `/${file}`);
    const tags: HtmlTagDescriptor[] = [];
    for (const file of chunk?.imports ?? []) {
      const part = bundle?.[file];
      if (part?.type === 'chunk' && part.moduleIds.includes(workers))
        tags.push({
          tag: 'script',
          attrs: { type: 'module', async: true, src: address(file) },
          injectTo: 'head',
        });
    }
    for (const file of chunk?.dynamicImports ?? [])
      if (file.endsWith('/pdf.js'))
        tags.push({ tag: 'link', attrs: { rel: 'modulepreload', href: address(file) }, injectTo: 'head' });
    return tags;
  },
  generateBundle() {
    for (const [path, file] of vendorFiles())
      this.emitFile({ type: 'asset', fileName: PUBLIC + path, source: readFileSync(file) });
  },
};
