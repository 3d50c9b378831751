// The worker that draws pages.
import './worker-fonts.ts';
import './polyfills.ts';
import 'pdfjs-dist/build/pdf.renderer.mjs';
