/** The PDF library, set up for these pages. Loaded by itself: it is the largest part of the screen. */
import './old-web-view.ts';
import { GlobalWorkerOptions, getDocument, type PDFDocumentLoadingTask, PDFWorker } from 'pdfjs-dist';
import { painter, reader } from './workers.ts';

GlobalWorkerOptions.rendererPorts = [painter];
const worker = PDFWorker.create({ port: reader });

const vendor = new URL('../vendor/pdf/', document.baseURI).href;

/**
 * Opens a PDF from its bytes, which stay whole. Nothing comes from the network or from the device's own fonts, so that
 * a drawing looks the same everywhere.
 */
export function openPdf(bytes: Uint8Array): PDFDocumentLoadingTask {
  return getDocument({
    // The library moves the buffer it is given to its worker.
    data: bytes.slice(),
    worker,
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
