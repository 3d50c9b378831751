import { type PDFDocument, type PDFRef, PDFString } from '@cantoo/pdf-lib';
import { arabicFace } from './typeset.ts';

/**
 * The letters that a document uses of its embedded font. Each shape gets a code of its own together with the
 * text it stands for, so that what is copied or searched is the text and not the shape. A letter that the font
 * lacks has a code as well: it is drawn as an empty box and still read as itself.
 */
export class Letters {
  private readonly codes = new Map<string, number>();
  readonly used: { glyph: number; text: string }[] = [];

  code(glyph: number, text: string): number {
    const key = `${glyph} ${text}`;
    let code = this.codes.get(key);
    if (code === undefined) {
      this.used.push({ glyph, text });
      code = this.used.length;
      this.codes.set(key, code);
    }
    return code;
  }
}

const hex = (value: number) => value.toString(16).padStart(4, '0');
const utf16 = (text: string) =>
  Array.from({ length: text.length }, (_, i) => hex(text.charCodeAt(i))).join('');

/** Puts the embedded font into the document under the reference that its pages already name. */
export function embedLetters({ context }: PDFDocument, ref: PDFRef, { used }: Letters): void {
  const face = arabicFace;
  const name = 'AAAAAA+NotoSansArabic';
  const file = context.register(context.flateStream(face.bytes, { Length1: face.bytes.length }));
  const descriptor = context.register(
    context.obj({
      Type: 'FontDescriptor',
      FontName: name,
      Flags: 4,
      FontBBox: face.box,
      ItalicAngle: 0,
      Ascent: face.ascent,
      Descent: face.descent,
      CapHeight: 700,
      StemV: 80,
      FontFile2: file,
    }),
  );
  const glyphs = Uint8Array.from([0, 0, ...used.flatMap(({ glyph }) => [glyph >> 8, glyph & 255])]);
  const font = context.register(
    context.obj({
      Type: 'Font',
      Subtype: 'CIDFontType2',
      BaseFont: name,
      CIDSystemInfo: { Registry: PDFString.of('Adobe'), Ordering: PDFString.of('Identity'), Supplement: 0 },
      FontDescriptor: descriptor,
      DW: 1000,
      W: [1, used.map(({ glyph }) => face.width(glyph))],
      CIDToGIDMap: context.register(context.flateStream(glyphs)),
    }),
  );
  context.assign(
    ref,
    context.obj({
      Type: 'Font',
      Subtype: 'Type0',
      BaseFont: name,
      Encoding: 'Identity-H',
      DescendantFonts: [font],
      ToUnicode: context.register(context.flateStream(toUnicode(used.map(({ text }) => text)))),
    }),
  );
}

function toUnicode(texts: readonly string[]): string {
  const blocks: string[] = [];
  for (let i = 0; i < texts.length; i += 100) {
    const rows = texts.slice(i, i + 100).map((text, k) => `<${hex(i + k + 1)}> <${utf16(text)}>`);
    blocks.push(`${rows.length} beginbfchar`, ...rows, 'endbfchar');
  }
  return [
    '/CIDInit /ProcSet findresource begin 12 dict begin begincmap',
    '/CIDSystemInfo << /Registry (Adobe) /Ordering (UCS) /Supplement 0 >> def',
    '/CMapName /Drawings def /CMapType 2 def',
    '1 begincodespacerange <0000> <FFFF> endcodespacerange',
    ...blocks,
    'endcmap CMapName currentdict /CMap defineresource pop end end',
  ].join('\n');
}
