// Makes one self-contained document of every calculator: the build emits it, the dev server assembles it at each request.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { build, type Plugin, runnerImport } from 'vite';

const folder = import.meta.dirname;

/** Names of the calculators; each is the name of its folder and of its document. */
export function calculators(): string[] {
  return readdirSync(folder).filter((name) => existsSync(join(folder, name, 'main.ts')));
}

const ENTRY = join(folder, 'entry.ts');

/** Vite's settings for an entry that exists only as this source; it imports as a file of this folder would. */
const settings = (source: string) => ({
  configFile: false as const,
  root: folder,
  logLevel: 'warn' as const,
  plugins: [
    {
      name: 'entry',
      resolveId: (id: string) => (id === ENTRY ? ENTRY : undefined),
      load: (id: string) => (id === ENTRY ? source : undefined),
    },
  ],
});

/** One classic script of everything that the source imports. */
async function bundle(source: string): Promise<string> {
  const result = await build({
    ...settings(source),
    build: {
      write: false,
      target: ['chrome100', 'safari16'],
      modulePreload: false,
      rollupOptions: { input: ENTRY, output: { format: 'iife' } },
    },
  });
  const [output] = [result].flat();
  if (!('output' in output)) throw new Error('The bundler answered with a watcher');
  return output.output[0].code;
}

type Description = Pick<typeof import('./frame/page.ts'), 'renderPage'> & {
  page: import('./frame/page.ts').CalculatorPage;
};

/** A style sheet with its fonts inside. */
function readStyles(path: string): string {
  return readFileSync(path, 'utf8').replace(/url\(([\w/-]+\.woff2)\)/g, (_, font) => {
    const bytes = readFileSync(join(dirname(path), font));
    return `url(data:font/woff2;base64,${bytes.toString('base64')})`;
  });
}

/** The document of one calculator, from its sources as they are now. */
async function assemble(name: string): Promise<string> {
  const styles = ['frame/styles.css', `${name}/style.css`]
    .map((path) => join(folder, path))
    .filter(existsSync)
    .map(readStyles);
  const [{ module }, calculator, arabic] = await Promise.all([
    runnerImport<Description>(
      ENTRY,
      settings(`export { page } from './${name}/page.ts'; export { renderPage } from './frame/page.ts';`),
    ),
    bundle(`import './${name}/main.ts';`),
    bundle(
      `import { switchToArabic } from './frame/arabic-switch.ts';
      import { labelRowCards } from './frame/row-cards.ts';
      import { keepSymbols } from './frame/symbols.ts';
      import { arabic } from './${name}/arabic.ts';
      switchToArabic(arabic);
      keepSymbols();
      labelRowCards();`,
    ),
  ]);
  return module.renderPage(module.page, styles, [calculator, arabic]);
}

export function engineeringTools(): Plugin {
  return {
    name: 'engineering-tools',
    // Ten documents are most of the build's work: nothing to warn of.
    config: () => ({ build: { rollupOptions: { checks: { bundlerTimings: false } } } }),
    async generateBundle() {
      await Promise.all(
        calculators().map(async (name) => {
          const source = await assemble(name);
          this.emitFile({ type: 'asset', fileName: `engineering-tools/${name}.html`, source });
        }),
      );
    },
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        const name = request.url?.match(/^\/engineering-tools\/([\w-]+)\.html(\?|$)/)?.[1];
        if (!name || !calculators().includes(name)) return next();
        assemble(name).then((document) => {
          response.setHeader('Content-Type', 'text/html; charset=utf-8');
          response.setHeader('Cache-Control', 'no-store');
          response.end(document);
        }, next);
      });
    },
  };
}
