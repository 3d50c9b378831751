// Hands a file to the user.
import { b64ToBytes } from '../../kit/base64.ts';

declare global {
  interface Window {
    /** The app's way to save or share a file. Without it the web view downloads. */
    __pdrawDownload?: (bytes: Uint8Array, name?: string, mime?: string) => void;
  }
}

/** A text is base64. */
export function dl(content: Uint8Array | string, name: string, mime?: string): void {
  const bytes = typeof content === 'string' ? b64ToBytes(content) : content;
  if (window.__pdrawDownload) {
    window.__pdrawDownload(bytes, name, mime);
    return;
  }
  const href = URL.createObjectURL(
    new Blob([bytes as BlobPart], { type: mime || 'application/octet-stream' }),
  );
  const link = Object.assign(document.createElement('a'), { href, download: name });
  document.body.append(link);
  link.click();
  setTimeout(() => {
    URL.revokeObjectURL(href);
    link.remove();
  }, 1500);
}
