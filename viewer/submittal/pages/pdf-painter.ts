import './worker-fonts.ts';
import './old-web-view.ts';
import 'pdfjs-dist/build/pdf.renderer.mjs';
