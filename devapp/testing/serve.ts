import { existsSync } from 'node:fs';
import { createServer } from 'vite';
import type { TestProject } from 'vitest/node';

declare module 'vitest' {
  interface ProvidedContext {
    /** Address of the stand-in that the browser tests run against, without a final slash. */
    address: string;
  }
}

/** Starts the stand-in on a free port. It serves the pages of dist/ as the app ships them, unless SERVE=source. */
export async function startServer(): Promise<{ address: string; close(): Promise<void> }> {
  process.env.SERVE ??= 'dist';
  if (process.env.SERVE === 'dist' && !existsSync('dist')) {
    throw new Error('dist/ is missing: run `npm run build` first.');
  }
  const server = await createServer({
    cacheDir: '.cache/vite-tests',
    logLevel: 'warn',
    server: { port: 0, host: '127.0.0.1', watch: null },
  });
  await server.listen();
  const { port } = server.httpServer!.address() as { port: number };
  return { address: `http://127.0.0.1:${port}`, close: () => server.close() };
}

/**
 * One server for all browser tests. While you write a test, `SERVE=source npx vitest run --project browser
 * viewer/submittal` does without the build.
 */
export default async function serve(project: TestProject) {
  const { address, close } = await startServer();
  project.provide('address', address);
  return close;
}
