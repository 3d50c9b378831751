/** The little that writing text with an embedded TrueType font needs: glyph by letter, and advance widths. */
export interface Face {
  bytes: Uint8Array;
  /** Glyph number of a code point; 0 when the font lacks it. */
  glyph(code: number): number;
  /** Advance width of a glyph in thousandths of the text size. */
  width(glyph: number): number;
  box: [number, number, number, number];
  ascent: number;
  descent: number;
}

export function readFace(bytes: Uint8Array): Face {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const tables = new Map<string, number>();
  for (let i = 0; i < view.getUint16(4); i++) {
    const at = 12 + i * 16;
    tables.set(String.fromCharCode(...bytes.subarray(at, at + 4)), view.getUint32(at + 8));
  }
  const head = tables.get('head')!;
  const hhea = tables.get('hhea')!;
  const scale = 1000 / view.getUint16(head + 18);
  const wide = view.getUint16(hhea + 34);
  const hmtx = tables.get('hmtx')!;
  const letters = readLetters(view, tables.get('cmap')!);
  return {
    bytes,
    glyph: (code) => letters.get(code) ?? 0,
    width: (glyph) => Math.round(view.getUint16(hmtx + Math.min(glyph, wide - 1) * 4) * scale),
    box: [36, 38, 40, 42].map((at) => Math.round(view.getInt16(head + at) * scale)) as Face['box'],
    ascent: Math.round(view.getInt16(hhea + 4) * scale),
    descent: Math.round(view.getInt16(hhea + 6) * scale),
  };
}

/** Reads a table of format 4, the usual one for the first 65,536 code points. */
function readLetters(view: DataView, cmap: number): Map<number, number> {
  const letters = new Map<number, number>();
  const at = cmap + view.getUint32(cmap + 8);
  if (view.getUint16(at) !== 4) throw new Error('The font has no letter table of format 4');
  const twice = view.getUint16(at + 6);
  for (let i = 0; i < twice; i += 2) {
    const end = view.getUint16(at + 14 + i);
    const start = view.getUint16(at + 16 + twice + i);
    const delta = view.getUint16(at + 16 + 2 * twice + i);
    const range = at + 16 + 3 * twice + i;
    const offset = view.getUint16(range);
    for (let code = start; code <= end && code < 0xffff; code++) {
      const glyph = offset ? view.getUint16(range + offset + 2 * (code - start)) : code;
      if (glyph) letters.set(code, (glyph + delta) & 0xffff);
    }
  }
  return letters;
}
