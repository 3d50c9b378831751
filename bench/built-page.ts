// A page in a folder of bench/ that uses the libraries to compare with, built as for production.
import type { IncomingMessage } from 'node:http';
import type { Page } from 'playwright-core';
import { build, type InlineConfig, preview } from 'vite';
import { installBenchPackages } from './packages.ts';

/** Builds the page and answers the address that it is served at. */
async function serve(folder: string): Promise<string> {
  installBenchPackages();
  const config: InlineConfig = {
    configFile: false,
    root: `bench/${folder}`,
    logLevel: 'error',
    build: {
      outDir: `../../.cache/bench-${folder}`,
      emptyOutDir: true,
      target: 'chrome100',
      reportCompressedSize: false,
    },
    worker: { format: 'es' },
    preview: { host: '127.0.0.1', port: 0 },
  };
  await build(config);
  const server = await preview(config);
  // As the app serves its files: not compressed.
  server.httpServer.prependListener(
    'request',
    (request: IncomingMessage) => delete request.headers['accept-encoding'],
  );
  server.httpServer.unref();
  return server.resolvedUrls!.local[0];
}

/** Answers a function that opens the folder's page. The first call builds it. */
export function builtPage(folder: string): (page: Page, query?: string) => Promise<void> {
  let serving: Promise<string> | undefined;
  return async (page, query = '') => {
    await page.goto(`${await (serving ??= serve(folder))}?${query}`);
  };
}
