import type { Plugin } from 'vite';

/** What a page of the app may load: its own files, and pictures and frames made in memory. */
const POLICY = [
  "default-src 'none'",
  "script-src 'self'",
  "worker-src 'self'",
  "connect-src 'self'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob:",
  "font-src 'self' data:",
  "frame-src 'self' blob:",
  "form-action 'none'",
].join('; ');

/** Puts the content security policy into every page of viewer/, while developing as well as in the build. */
export const policy = (): Plugin => ({
  name: 'policy',
  transformIndexHtml: (_html, { path }) =>
    path.startsWith('/viewer/')
      ? [
          {
            tag: 'meta',
            attrs: { 'http-equiv': 'Content-Security-Policy', content: POLICY },
            injectTo: 'head-prepend',
          },
        ]
      : [],
});
