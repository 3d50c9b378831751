// Where a file's objects lie: as its cross-reference sections list them, or as a search finds them in a damaged file.
import type { PDFContext, PDFDict, PDFRawStream, PDFRef } from '@cantoo/pdf-lib';
import type { PdfWriter } from '../../../kit/pdf-writer.ts';
import { entry, isInteger, numbersAt, Parser, unpack } from './syntax.ts';

/** The offset of an object's "12 0 obj", or the object stream that holds it. */
export type Place = number | PDFRef;

export interface CrossReference {
  places: Map<PDFRef, Place>;
  /** Newest first. */
  trailers: PDFDict[];
}

/** A line of a section; without a place the number is free. */
type Line = [ref: PDFRef, place?: Place];

/** Reads "12 0 obj"; undefined when something else follows. */
export function readObjectHeader({ PDFRef }: PdfWriter, parser: Parser): PDFRef | undefined {
  const [number, generation, keyword] = [parser.next(), parser.next(), parser.next()];
  const found = isInteger(number) && isInteger(generation) && keyword.startsWith('obj');
  return found ? PDFRef.of(+number, +generation) : undefined;
}

/**
 * The objects in force: of each number the newest generation, and none that an update has freed. Null when the sections
 * cannot be read.
 */
export function listedObjects(
  writer: PdfWriter,
  context: PDFContext,
  bytes: Uint8Array,
): CrossReference | null {
  const parser = new Parser(writer, context, bytes, bytes.length);
  while (parser.at > 0 && !parser.follows('startxref')) parser.at--;
  parser.next();

  const sectionAt = (offset: number) => {
    parser.at = offset;
    if (parser.next() === 'xref') return readTable(writer, parser);
    parser.at = offset;
    const stream = readObjectHeader(writer, parser) && parser.objectOrStream();
    if (!(stream instanceof writer.PDFRawStream)) throw new Error('No cross-reference section');
    return { trailer: stream.dict, lines: readStream(writer, stream) };
  };

  const listed: CrossReference = { places: new Map(), trailers: [] };
  const decided = new Set<number>();
  // A set is also walked through what is added meanwhile, and never twice through the same.
  const offsets = new Set([Number(parser.next())]);
  try {
    for (const offset of offsets) {
      const { trailer, lines } = sectionAt(offset);
      // A table may call free what only a stream beside it lists.
      const hidden = numbersAt(writer, trailer, 'XRefStm').flatMap((at) => sectionAt(at).lines);
      for (const [ref, place] of [...lines.filter((line) => line[1]), ...hidden, ...lines]) {
        if (place && !decided.has(ref.objectNumber)) listed.places.set(ref, place);
        decided.add(ref.objectNumber);
      }
      listed.trailers.push(trailer);
      if (trailer.get(writer.PDFName.of('Prev')) instanceof writer.PDFRef) return null;
      for (const previous of numbersAt(writer, trailer, 'Prev')) if (previous) offsets.add(previous);
    }
  } catch {
    return null;
  }
  return listed;
}

function readTable({ PDFDict, PDFRef }: PdfWriter, parser: Parser): { trailer: PDFDict; lines: Line[] } {
  const lines: Line[] = [];
  for (let first = parser.next(); first !== 'trailer'; first = parser.next()) {
    const count = parser.next();
    if (!isInteger(first) || !isInteger(count)) throw new Error('Bad cross-reference table');
    for (let i = 0; i < +count; i++) {
      const [offset, generation, use] = [parser.next(), parser.next(), parser.next()];
      if (use !== 'n' && use !== 'f') throw new Error('Bad cross-reference line');
      lines.push([PDFRef.of(+first + i, +generation), use === 'n' ? +offset : undefined]);
    }
  }
  const trailer = parser.object();
  if (!(trailer instanceof PDFDict)) throw new Error('No trailer');
  return { trailer, lines };
}

function readStream(writer: PdfWriter, stream: PDFRawStream): Line[] {
  const { PDFRef } = writer;
  const data = unpack(writer, stream);
  const widths = numbersAt(writer, stream.dict, 'W');
  if (widths.length !== 3 || !(widths[1] > 0)) throw new Error('Bad cross-reference stream');
  const index = numbersAt(writer, stream.dict, 'Index');
  const ranges = index.length ? index : [0, ...numbersAt(writer, stream.dict, 'Size')];
  let at = 0;
  const field = (width: number) =>
    data.subarray(at, (at += width)).reduce((sum, byte) => sum * 256 + byte, 0);

  const lines: Line[] = [];
  for (let range = 0; range < ranges.length; range += 2)
    for (let i = 0; i < ranges[range + 1]; i++) {
      if (at >= data.length) throw new Error('Short cross-reference stream');
      const number = ranges[range] + i;
      const [kind, where, generation] = widths.map(field);
      if (kind === 1 || !widths[0]) lines.push([PDFRef.of(number, generation), where]);
      else lines.push([PDFRef.of(number), kind === 2 ? PDFRef.of(where) : undefined]);
    }
  return lines;
}

export interface FoundObjects {
  /** In the order of the file, where the later replaces the earlier. */
  objects: { ref: PDFRef; offset: number; isObjectStream: boolean }[];
  /** Newest first. */
  trailers: PDFDict[];
}

/** Searches the whole file for objects and trailers. The data of streams, which may be a PDF too, is passed over. */
export function foundObjects(writer: PdfWriter, context: PDFContext, bytes: Uint8Array): FoundObjects {
  const { PDFDict, PDFName, PDFRawStream, PDFRef } = writer;
  const found: FoundObjects = { objects: [], trailers: [] };
  const parser = new Parser(writer, context, bytes);
  for (let at = 0; at < bytes.length; at++) {
    if (parser.follows('trailer', at)) {
      parser.at = at + 'trailer'.length;
      const trailer = parser.object();
      if (trailer instanceof PDFDict) found.trailers.unshift(trailer);
    }
    const header = parser.follows('obj', at) && /(\d+)\s+(\d+)\s*$/.exec(parser.text(at - 32, at));
    if (!header) continue;
    parser.at = at + 'obj'.length;
    const object = parser.objectOrStream();
    const dict = object instanceof PDFRawStream ? object.dict : undefined;
    const type = entry(writer, dict, 'Type');
    found.objects.push({
      ref: PDFRef.of(+header[1], +header[2]),
      offset: at - header[0].length,
      isObjectStream: type === PDFName.of('ObjStm'),
    });
    if (dict && type === PDFName.of('XRef')) found.trailers.unshift(dict);
    if (dict) at = parser.at;
  }
  return found;
}
