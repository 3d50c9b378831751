import { createReadStream, existsSync, readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Plugin } from 'vite';

/** Where the screens find the data of the PDF library, under the site's root. */
const PUBLIC = 'viewer/vendor/pdf/';

const library = resolve(import.meta.dirname, '../../../node_modules/pdfjs-dist');
const ownFonts = resolve(import.meta.dirname, 'fonts');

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
 * Puts the PDF library's character maps, fonts and picture decoders beside the pages: served while
 * developing, copied under the same names by the build.
 */
export function pdfVendor(): Plugin {
  return {
    name: 'pdf-vendor',
    // Named here, or the first page opened while developing loads twice.
    config: () => ({
      optimizeDeps: {
        include: ['pdfjs-dist', 'pdfjs-dist/build/pdf.worker.mjs', 'pdfjs-dist/build/pdf.renderer.mjs'],
      },
    }),
    configureServer(server) {
      const files = vendorFiles();
      server.middlewares.use(`/${PUBLIC}`, (request, response, next) => {
        const file = files.get((request.url ?? '').replace(/^\/|\?.*$/g, ''));
        if (!file || !existsSync(file)) return next();
        response.setHeader(
          'Content-Type',
          file.endsWith('.js')
            ? 'text/javascript'
            : file.endsWith('.wasm')
              ? 'application/wasm'
              : 'application/octet-stream',
        );
        createReadStream(file).pipe(response);
      });
    },
    generateBundle() {
      for (const [path, file] of vendorFiles())
        this.emitFile({ type: 'asset', fileName: PUBLIC + path, source: readFileSync(file) });
    },
  };
}
