/** The PDF library, set up for these pages. Loaded by itself: it is the largest part of the screen. */
import './polyfills.ts';
import { GlobalWorkerOptions, getDocument, type PDFDocumentLoadingTask, PDFWorker } from 'pdfjs-dist';
import { painter, reader } from './workers.ts';

GlobalWorkerOptions.rendererPorts = [painter];
const worker = PDFWorker.create({ port: reader });

/** Folders beside the pages, by the names that the library has for them. */
const folders = { cMapUrl: 'cmaps', standardFontDataUrl: 'standard_fonts', wasmUrl: 'wasm' };
const vendor = new URL('../vendor/pdf/', document.baseURI).href;

async function vendorFile(path: string): Promise<Uint8Array> {
  const answer = await fetch(vendor + path);
  if (!answer.ok) throw new Error(`${path}: HTTP ${answer.status}`);
  return new Uint8Array(await answer.arrayBuffer());
}

/** Most drawings leave out Helvetica and Arial; the first page would wait for one after the other. */
const early = new Map(
  ['Regular', 'Bold']
    .map((style) => `standard_fonts/LiberationSans-${style}.ttf`)
    .map((path) => [path, vendorFile(path).catch(() => null)]),
);

/** Fetches for the library's worker, which fetches nothing itself. */
class VendorFiles {
  async fetch({ kind, filename }: { kind: keyof typeof folders; filename: string }): Promise<Uint8Array> {
    const path = `${folders[kind]}/${filename}`;
    return (await early.get(path)) ?? vendorFile(path);
  }
}

/**
 * Opens a PDF from its bytes, which stay whole. Nothing comes from the network or from the device's own fonts, so that
 * a drawing looks the same everywhere.
 */
export function openPdf(bytes: Uint8Array): PDFDocumentLoadingTask {
  return getDocument({
    // The library moves the buffer it is given to its worker.
    data: bytes.slice(),
    worker,
    BinaryDataFactory: VendorFiles,
    cMapUrl: `${vendor}cmaps/`,
    cMapPacked: true,
    standardFontDataUrl: `${vendor}standard_fonts/`,
    wasmUrl: `${vendor}wasm/`,
    useSystemFonts: false,
    useWorkerFetch: false,
    disableRange: true,
    disableStream: true,
    disableAutoFetch: true,
  });
}
