// How the PDF library opens a file, on the page and in the worker that makes previews.

/** The address of the library's character maps, fonts and decoders. Only a page knows it. */
export const vendorFolder = (): string => new URL('../vendor/pdf/', document.baseURI).href;

/** Folders in it, by the names that the library has for them. */
const folders = { cMapUrl: 'cmaps', standardFontDataUrl: 'standard_fonts', wasmUrl: 'wasm' };

/** Nothing comes from the network or from the device's own fonts, so that a drawing looks the same everywhere. */
export function pdfSettings(vendor: string) {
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

  return {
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
  };
}
