// Opens a PDF file for changing, and writes it again.
//
// The writer's own way to open a file ignores the cross-reference: it revives deleted objects, guesses where streams
// end, and spoils decrypted strings. So the file is read here as a reader reads it, and only what can be reached from
// its trailer is copied, under new numbers.
import type { PDFContext, PDFDict, PDFObject, PDFRef } from '@cantoo/pdf-lib';
import type { PdfWriter } from '../../../kit/pdf-writer.ts';
import { foundObjects, listedObjects, type Place, readObjectHeader } from './cross-reference.ts';
import { type Decryption, decryptionOf } from './encryption.ts';
import { entry, listOf, numbersAt, Parser, Tokens, unpack } from './syntax.ts';

/** An open file: all of its objects, none of them encrypted. */
export interface PdfFile {
  writer: PdfWriter;
  context: PDFContext;
  catalog: PDFDict;
  /** It kept its objects in object streams, and will again. */
  packed: boolean;
}

/** Objects read or written without a pause: enough to be quick, few enough for the screen to stay alive. */
const PER_TICK = 1000;

/** A copy of a value in which all but arrays and dictionaries is replaced, at any depth. A stream keeps its data. */
function mapped(
  writer: PdfWriter,
  context: PDFContext,
  value: PDFObject,
  replace: (leaf: PDFObject) => PDFObject,
): PDFObject {
  const { PDFArray, PDFDict, PDFRawStream } = writer;
  const inner = (item: PDFObject) => mapped(writer, context, item, replace);
  if (value instanceof PDFArray) return context.obj(value.asArray().map(inner));
  if (value instanceof PDFRawStream) return PDFRawStream.of(inner(value.dict) as PDFDict, value.contents);
  if (!(value instanceof PDFDict)) return replace(value);
  return PDFDict.fromMapWithContext(
    new Map(value.entries().map(([key, item]) => [key, inner(item)])),
    context,
  );
}

/** The objects of a file by the numbers that they have there, read when they are asked for. */
class Source {
  /** Objects need one to belong to. It stays empty: references are followed by `read`. */
  private readonly context: PDFContext;
  private readonly writer: PdfWriter;
  private readonly bytes: Uint8Array;
  private readonly objectStreams = new Map<PDFRef, Map<PDFRef, PDFObject>>();
  private places = new Map<PDFRef, Place>();
  private trailers: PDFDict[] = [];
  private decryption?: Decryption;

  constructor(writer: PdfWriter, bytes: Uint8Array) {
    this.writer = writer;
    this.bytes = bytes;
    this.context = writer.PDFContext.create();
  }

  get packed(): boolean {
    return this.objectStreams.size > 0;
  }

  /** Finds out where the objects lie and how they are encrypted. */
  async open(): Promise<void> {
    const listed = listedObjects(this.writer, this.context, this.bytes);
    const lines = [...(listed?.places ?? [])];
    this.places = new Map(
      lines.filter(([ref, place]) => typeof place !== 'number' || this.parserAt(ref, place)),
    );
    this.trailers = listed?.trailers ?? [];
    if (this.trailers.length && this.places.size === lines.length) {
      await this.unlock();
      if (this.catalog()) return;
      this.places.clear();
    }
    await this.repair();
  }

  /** Searches for the objects that the cross-reference does not lead to. */
  private async repair(): Promise<void> {
    const { objects, trailers } = foundObjects(this.writer, this.context, this.bytes);
    const listed = this.places;
    const direct = objects.map(({ ref, offset }): [PDFRef, Place] => [ref, offset]);
    this.places = new Map([...direct, ...listed]);
    this.trailers.push(...trailers);
    await this.unlock();
    const all = objects.flatMap(({ ref, offset, isObjectStream }): [PDFRef, Place][] =>
      isObjectStream
        ? [[ref, offset], ...[...this.objectsIn(ref).keys()].map((inner): [PDFRef, Place] => [inner, ref])]
        : [[ref, offset]],
    );
    this.places = new Map([...all, ...listed]);
  }

  private async unlock(): Promise<void> {
    this.decryption = undefined;
    const { PDFDict, PDFName } = this.writer;
    // An older trailer may be left over from the time when the file was locked.
    const newest = this.trailers.find((trailer) => trailer.has(PDFName.of('Root')));
    const encrypt = this.direct(newest?.get(PDFName.of('Encrypt')));
    if (!(encrypt instanceof PDFDict)) return;
    const [id] = listOf(this.writer, this.direct(this.trailer('ID')));
    this.decryption = await decryptionOf(this.writer, encrypt, id);
  }

  /** An entry of the newest trailer that has it. */
  trailer(key: string): PDFObject | undefined {
    return this.trailers.map((trailer) => trailer.get(this.writer.PDFName.of(key))).find(Boolean);
  }

  /** The document's catalog, or the reference to it; undefined when no trailer leads to pages. */
  catalog(): PDFObject | undefined {
    const { PDFDict, PDFName } = this.writer;
    const hasPages = (root?: PDFObject) => {
      const catalog = this.read(root);
      return catalog instanceof PDFDict && this.read(catalog.get(PDFName.of('Pages'))) instanceof PDFDict;
    };
    return this.trailers.map((trailer) => trailer.get(PDFName.of('Root'))).find(hasPages);
  }

  /** What a reference leads to, decrypted; undefined when to nothing. Any other value stands for itself. */
  read(ref: PDFObject | undefined): PDFObject | undefined {
    if (!(ref instanceof this.writer.PDFRef)) return ref;
    const place = this.places.get(ref);
    if (place === undefined) return undefined;
    // What lies in an object stream was decrypted with it.
    if (typeof place !== 'number') return this.objectsIn(place).get(ref);
    const object = this.parserAt(ref, place)?.objectOrStream((length) =>
      length === ref ? undefined : this.read(length),
    );
    // The length is written anew.
    if (object instanceof this.writer.PDFRawStream) object.dict.delete(this.writer.PDFName.Length);
    return object && this.decryption ? this.decrypted(object, ref, this.decryption) : object;
  }

  /** A value with the references in it replaced by what they lead to. */
  direct(value: PDFObject | undefined): PDFObject | undefined {
    const { PDFNull, PDFRef } = this.writer;
    const follow = (leaf: PDFObject) =>
      leaf instanceof PDFRef ? (this.direct(this.read(leaf)) ?? PDFNull) : leaf;
    return value && mapped(this.writer, this.context, value, follow);
  }

  private decrypted(object: PDFObject, ref: PDFRef, decryption: Decryption): PDFObject {
    const { writer, context } = this;
    const { PDFHexString, PDFRawStream, PDFString } = writer;
    const signature = entry(writer, object, 'ByteRange') && entry(writer, object, 'Contents');
    // In hex, any byte can stand unescaped. A signature's own bytes are never encrypted.
    const plain = mapped(writer, context, object, (leaf) =>
      (leaf instanceof PDFString || leaf instanceof PDFHexString) && leaf !== signature
        ? PDFHexString.fromBytes(decryption.string(leaf.asBytes(), ref))
        : leaf,
    );
    return plain instanceof PDFRawStream ? PDFRawStream.of(plain.dict, decryption.stream(plain, ref)) : plain;
  }

  /** A parser that stands behind the object's header; null when the object is not there. */
  private parserAt(ref: PDFRef, offset: number): Parser | null {
    const parser = new Parser(this.writer, this.context, this.bytes, offset);
    return readObjectHeader(this.writer, parser) === ref ? parser : null;
  }

  private objectsIn(ref: PDFRef): Map<PDFRef, PDFObject> {
    const { writer, context } = this;
    let objects = this.objectStreams.get(ref);
    if (objects) return objects;
    const stream = this.read(ref);
    if (!(stream instanceof writer.PDFRawStream)) throw new Error(`No object stream at ${ref}`);
    stream.dict.delete(writer.PDFName.of('Extends'));
    const dict = this.direct(stream.dict) as PDFDict;
    const data = unpack(writer, writer.PDFRawStream.of(dict, stream.contents));
    const [[count], [first]] = ['N', 'First'].map((key) => numbersAt(writer, dict, key));
    const index = new Tokens(data.subarray(0, first));
    const members: { number: number; start: number }[] = [];
    for (let number = index.next(); number && members.length < count; number = index.next())
      members.push({ number: Number(number), start: first + Number(index.next()) });
    objects = new Map();
    for (const [i, { number, start }] of members.entries()) {
      // Nothing need stand between one object and the next.
      const end = members[i + 1]?.start > start ? members[i + 1].start : data.length;
      objects.set(writer.PDFRef.of(number), new Parser(writer, context, data.subarray(start, end)).object());
    }
    this.objectStreams.set(ref, objects);
    return objects;
  }
}

/** Opens a copy of the file. Fails when it has no pages, or when reading it takes a password. */
export async function openFile(writer: PdfWriter, bytes: Uint8Array): Promise<PdfFile> {
  const { PDFContext, PDFDict, PDFHeader, PDFNull, PDFRef } = writer;
  // Offsets count from the header, which need not be the first thing in the file.
  const head = /%PDF-(\d)\.(\d)/.exec(new Tokens(bytes).text(0, 1024));
  const source = new Source(writer, bytes.subarray(head?.index));
  await source.open();

  const context = PDFContext.create();
  // Translucent fills came with version 1.4, object streams with 1.5.
  const version = Math.max(head ? Number(head[1] + head[2]) : 17, source.packed ? 15 : 14);
  context.header = PDFHeader.forVersion(Math.floor(version / 10), version % 10);

  const renumbered = new Map<PDFRef, PDFRef>();
  const copy = (value: PDFObject) =>
    mapped(writer, context, value, (leaf) => {
      if (!(leaf instanceof PDFRef)) return leaf;
      if (!renumbered.has(leaf)) renumbered.set(leaf, context.nextRef());
      return renumbered.get(leaf)!;
    });
  const indirect = (value?: PDFObject) =>
    value && (value instanceof PDFRef ? copy(value) : context.register(copy(value)));
  const id = source.direct(source.trailer('ID'));
  context.trailerInfo = {
    Root: indirect(source.catalog()),
    Info: indirect(source.trailer('Info')),
    ID: id && copy(id),
  };
  // The map grows while it is walked, until every reference has been followed.
  for (const [old, ref] of renumbered) {
    context.assign(ref, copy(source.read(old) ?? PDFNull));
    if (ref.objectNumber % PER_TICK === 0) await writer.waitForTick();
  }

  const catalog = context.lookup(context.trailerInfo.Root);
  if (!(catalog instanceof PDFDict)) throw new Error('No pages');
  return { writer, context, catalog, packed: source.packed };
}

/** The file's bytes, modified now. They are never encrypted. */
export function writeFile({ writer, context, packed }: PdfFile): Promise<Uint8Array> {
  const { PDFDict, PDFName, PDFStreamWriter, PDFString, PDFWriter } = writer;
  const { trailerInfo } = context;
  if (!(context.lookup(trailerInfo.Info) instanceof PDFDict))
    trailerInfo.Info = context.register(context.obj({}));
  context.lookup(trailerInfo.Info, PDFDict).set(PDFName.ModDate, PDFString.fromDate(new Date()));
  return (packed ? PDFStreamWriter : PDFWriter).forContext(context, PER_TICK).serializeToBuffer();
}
