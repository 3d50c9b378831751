// Mounts the stand-in on Vite's own server, so that one address serves the pages, the app's server and the start page.
import { existsSync, readFileSync, statSync } from 'node:fs';
import { extname, join } from 'node:path';
import type { Plugin, ViteDevServer } from 'vite';
import { Rooms } from './server/rooms.ts';

const host = '/devapp/host/main.ts';

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.json': 'application/json',
  '.txt': 'text/plain; charset=utf-8',
  '.woff2': 'font/woff2',
};

/** A page is inside the app when its address names a room. */
const inApp = (url: string | undefined) =>
  /^\/viewer\//.test(url ?? '') && new URL(url!, 'http://app').searchParams.has('room');

/** Serves the built pages of dist/ as the app's local origin does. */
function serveBuilt(server: ViteDevServer) {
  const dist = join(server.config.root, 'dist');
  server.middlewares.use((request, response, next) => {
    const { pathname } = new URL(request.url ?? '/', 'http://app');
    if (!/^\/(viewer|engineering-tools)\//.test(pathname)) return next();
    const path = join(dist, decodeURIComponent(pathname), pathname.endsWith('/') ? 'index.html' : '');
    if (!existsSync(path) || !statSync(path).isFile()) {
      // Sources stay within reach for pages that are not built, such as the stand-in's own.
      if (!/(\.html|\/)$/.test(pathname)) return next();
      return void response.writeHead(404).end('Not in dist/');
    }
    response.setHeader('content-type', types[extname(path)] ?? 'application/octet-stream');
    if (!inApp(request.url)) return void response.end(readFileSync(path));
    const page = readFileSync(path, 'utf8');
    response.end(page.replace('<head>', `<head><script type="module" src="${host}"></script>`));
  });
}

/**
 * The stand-in for the native app and its server. With SERVE=dist in the environment the screens and calculators
 * come from the production build.
 */
export function devapp(): Plugin {
  return {
    name: 'devapp',
    apply: 'serve',
    configureServer(server) {
      const rooms = new Rooms((room, call) => server.ws.send('devapp:call', { room, call }));
      server.middlewares.use((request, response, next) => {
        if (!/^\/(app|doc|model|page)\//.test(request.url ?? '')) return next();
        server
          .ssrLoadModule('/devapp/server/main.ts')
          .then((app) => app.serve(rooms, request, response))
          // A page that is closed leaves its questions behind: nobody is there to be told.
          .catch((failure) => response.destroyed || next(failure));
      });
      server.middlewares.use((request, response, next) => {
        // Browsers ask for it by themselves; an app's web view doesn't.
        if (request.url === '/favicon.ico') return void response.writeHead(204).end();
        // The calculators' way back to their hub is index.html of the parent folder.
        request.url = request.url?.replace(/^\/(index\.html)?(?=$|\?)/, '/devapp/index.html');
        next();
      });
      // Rooms keep the drawings and models that they were given, so a new description starts them over.
      server.watcher.on('change', (path) => {
        if (!path.startsWith(join(server.config.root, 'devapp/sample'))) return;
        rooms.forgetAll();
        server.ws.send({ type: 'full-reload' });
      });
      if (process.env.SERVE === 'dist') serveBuilt(server);
    },
    transformIndexHtml(_html, { originalUrl }) {
      if (!inApp(originalUrl)) return [];
      return [{ tag: 'script', attrs: { type: 'module', src: host }, injectTo: 'head-prepend' }];
    },
  };
}
