import './old-web-view.ts';
import 'pdfjs-dist/build/pdf.worker.mjs';
