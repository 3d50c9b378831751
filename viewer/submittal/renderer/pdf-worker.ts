// The worker that parses the file.
import './polyfills.ts';
import 'pdfjs-dist/build/pdf.worker.mjs';
