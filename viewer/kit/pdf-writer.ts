// The PDF writer is a large library that most visits never need: it is loaded when the first file is written.
import writerUrl from '../../node_modules/@cantoo/pdf-lib/dist/pdf-lib.min.js?url';

export type PdfWriter = typeof import('@cantoo/pdf-lib');

declare global {
  interface Window {
    /** Published by the writer's script. */
    PDFLib?: PdfWriter;
  }
}

let loading: Promise<PdfWriter> | null = null;

/** The PDF writer. One load serves everybody who waits for it; after a failed one the next call loads again. */
export function loadPdfWriter(): Promise<PdfWriter> {
  loading ??= run(writerUrl).catch((failure) => {
    loading = null;
    throw failure;
  });
  return loading;
}

/** A script of the old kind: of a module that failed to load the browser would remember the failure. */
function run(address: string): Promise<PdfWriter> {
  return new Promise((resolve, reject) => {
    const script = document.createElement('script');
    const end = () => {
      script.remove();
      if (window.PDFLib?.PDFDocument) resolve(window.PDFLib);
      else reject(new Error('The PDF writer could not be loaded'));
    };
    script.onload = end;
    script.onerror = end;
    script.src = address;
    document.head.append(script);
  });
}
