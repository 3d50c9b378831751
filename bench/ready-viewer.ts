// The viewer that comes with the PDF library, set up as its own examples do and served as it is shipped.
import type { PDFViewer as Viewer } from 'pdfjs-dist/types/web/pdf_viewer.js';

declare global {
  interface Window {
    pdfjsLib: typeof import('pdfjs-dist');
    readyViewer: Viewer;
    /** When the first page was drawn sharply, in ms since the page was asked for. */
    sharpAt?: number;
  }
}

const library = '/node_modules/pdfjs-dist/';
window.pdfjsLib = await import(/* @vite-ignore */ `${library}build/pdf.min.mjs`);
const { EventBus, PDFLinkService, PDFViewer } = await import(
  /* @vite-ignore */ `${library}web/pdf_viewer.mjs`
);
window.pdfjsLib.GlobalWorkerOptions.workerSrc = `${library}build/pdf.worker.min.mjs`;

const eventBus = new EventBus();
const linkService = new PDFLinkService({ eventBus });
const viewer: Viewer = new PDFViewer({
  container: document.querySelector('#viewer'),
  eventBus,
  linkService,
});
window.readyViewer = viewer;
linkService.setViewer(viewer);
eventBus.on('pagesinit', () => {
  viewer.currentScaleValue = 'page-width';
});
eventBus.on('pagerendered', () => {
  window.sharpAt ??= performance.now();
});

const url = new URLSearchParams(location.search).get('doc');
if (url) {
  const pdf = await window.pdfjsLib.getDocument({
    url,
    cMapUrl: `${library}cmaps/`,
    standardFontDataUrl: `${library}standard_fonts/`,
    wasmUrl: `${library}wasm/`,
  }).promise;
  viewer.setDocument(pdf);
  linkService.setDocument(pdf, null);
}
