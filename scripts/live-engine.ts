// Makes the live editing engine one classic script. It stands apart from the pages, since the app may bring a newer copy.
import { resolve } from 'node:path';
import { build, type Rollup } from 'vite';

export const ENGINE_FOLDER = resolve(import.meta.dirname, '../viewer/codoc');

export async function engineScript(): Promise<string> {
  const [{ output }] = (await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      write: false,
      target: ['chrome100', 'safari16'],
      lib: { entry: resolve(ENGINE_FOLDER, 'main.ts'), formats: ['iife'], name: 'liveEngine' },
    },
  })) as Rollup.RollupOutput[];
  return output[0].code;
}
