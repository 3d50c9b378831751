import { existsSync, readdirSync } from 'node:fs';
import { resolve } from 'node:path';
import { defineConfig } from 'vite';
import { devapp } from './devapp/plugin.ts';
import { engineeringTools } from './engineering-tools/plugin.ts';
import { drawingScripts, drawingSharedCode } from './scripts/drawing-scripts.ts';
import { licences, workerLicences } from './scripts/licences.ts';
import { officeVendor } from './scripts/office-vendor.ts';
import { pdfVendor } from './scripts/pdf-vendor.ts';
import { policy } from './scripts/policy.ts';
import { sceneLibrary } from './scripts/scene-library.ts';

const root = import.meta.dirname;

/** Every folder of viewer/ with an index.html is one page of the app. */
function screens(): Record<string, string> {
  const pages: Record<string, string> = {};
  for (const name of readdirSync(resolve(root, 'viewer'))) {
    const html = resolve(root, 'viewer', name, 'index.html');
    if (existsSync(html)) pages[name] = html;
  }
  return pages;
}

/** In this order: a folder's file takes along what its code imports, unless an earlier one has it. */
const SHARED_FOLDERS = ['kit', 'bridge', 'guide', 'wires', 'marks', 'workshop', 'scene'];

const sharedCode = (folder: string) => ({
  name: folder,
  test: new RegExp(`/viewer/${folder}[/.]`),
  minShareCount: 2,
});

export default defineConfig({
  root,
  appType: 'mpa',
  plugins: [
    devapp(),
    engineeringTools(),
    pdfVendor(),
    officeVendor(),
    sceneLibrary(),
    drawingScripts(),
    policy(),
    licences(),
  ],
  base: './',
  cacheDir: `.cache/vite-${process.env.PORT ?? 'build'}`,
  publicDir: false,
  // Found before the first page opens, or that page would load twice.
  optimizeDeps: { entries: ['viewer/*/index.html', 'viewer/office/**/*-worker.ts', 'devapp/index.html'] },
  build: {
    target: ['chrome100', 'safari16'],
    outDir: 'dist',
    emptyOutDir: true,
    assetsInlineLimit: 0,
    modulePreload: false,
    chunkSizeWarningLimit: 2000, // kB: the PDF and 3D libraries, which load on first use
    rollupOptions: {
      input: screens(),
      checks: { pluginTimings: false },
      // The app ships the folder as it is and remembers addresses: names stay the same from build to build.
      output: {
        entryFileNames: 'viewer/js/[name].js',
        chunkFileNames: 'viewer/js/[name].js',
        assetFileNames: 'viewer/assets/[name][extname]',
        // Code of several pages is named after its folder.
        codeSplitting: { groups: [drawingSharedCode, ...SHARED_FOLDERS.map(sharedCode)] },
      },
    },
  },
  worker: {
    format: 'es',
    plugins: () => [workerLicences()],
    rollupOptions: { output: { entryFileNames: 'viewer/js/[name].js' } },
  },
});
