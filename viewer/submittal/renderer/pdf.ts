// The PDF library, set up for this page. Loaded by itself: it is the largest part of the screen.
import './polyfills.ts';
import { GlobalWorkerOptions, getDocument, type PDFDocumentLoadingTask, PDFWorker } from 'pdfjs-dist';
import { pdfSettings, vendorFolder } from './settings.ts';
import { workers } from './workers.ts';

const settings = pdfSettings(vendorFolder());

/**
 * Opens a PDF from its bytes, which stay whole. `readerStarted` comes first. One that is not `shown` leaves the worker
 * that draws to the one that is.
 */
export function openPdf(bytes: Uint8Array, { shown = true } = {}): PDFDocumentLoadingTask {
  const { reader, painter } = workers;
  GlobalWorkerOptions.rendererPorts = shown && painter.port ? [painter.port] : [];
  // The library moves the buffer it is given to its worker.
  return getDocument({ ...settings, data: bytes.slice(), worker: PDFWorker.create({ port: reader.port! }) });
}
