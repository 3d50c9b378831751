// The syntax of PDF: bytes to tokens, tokens to the writer's objects, packed streams to their data. It forgives what
// PDF readers forgive.
import type { PDFContext, PDFDict, PDFName, PDFObject, PDFRawStream } from '@cantoo/pdf-lib';
import type { PdfWriter } from '../../../kit/pdf-writer.ts';

const codes = (characters: string) => new Set([...characters].map((character) => character.charCodeAt(0)));

const SPACE = codes('\0\t\n\f\r ');
const LINE_END = codes('\r\n');
const NUMERIC = codes('0123456789+-.');
const ENDS_NAME = codes('\0\t\n\f\r ()<>[]{}/%');

export const isSpace = (byte: number): boolean => SPACE.has(byte);
export const isInteger = (token: string): boolean => /^\d+$/.test(token);

/** Cuts bytes into tokens. Texts hold one character for each byte. */
export class Tokens {
  readonly bytes: Uint8Array;
  /** Where the next token is looked for. */
  at: number;
  /** What would close the string that the bytes ended in; '' when they did not. */
  unclosed = '';

  constructor(bytes: Uint8Array, at = 0) {
    this.bytes = bytes;
    this.at = at;
  }

  /** The next token as it is written, such as `12`, `/Name`, `(text)`, `<<` or `obj`; '' at the end. */
  next(): string {
    this.skip(isSpace);
    while (this.follows('%')) {
      this.skip((byte) => !LINE_END.has(byte));
      this.skip(isSpace);
    }
    const start = this.at;
    if (start >= this.bytes.length) return '';
    if (this.follows('<<') || this.follows('>>')) this.at += 2;
    else if (this.follows('(')) this.skipLiteralString();
    else if (this.follows('<')) this.skipHexString();
    else {
      const first = this.bytes[this.at++];
      if (this.follows('/', start)) this.skip((byte) => !ENDS_NAME.has(byte));
      else if (NUMERIC.has(first)) this.skip((byte) => NUMERIC.has(byte));
      // Some producers leave out the space between a keyword and a number.
      else if (!ENDS_NAME.has(first)) this.skip((byte) => !ENDS_NAME.has(byte) && !NUMERIC.has(byte));
    }
    return this.text(start, this.at);
  }

  follows(text: string, at = this.at): boolean {
    for (let i = 0; i < text.length; i++) if (this.bytes[at + i] !== text.charCodeAt(i)) return false;
    return true;
  }

  /** Where a text stands next; the end of the bytes when nowhere. */
  find(text: string, from = this.at): number {
    const first = text.charCodeAt(0);
    let at = this.bytes.indexOf(first, from);
    while (at >= 0 && !this.follows(text, at)) at = this.bytes.indexOf(first, at + 1);
    return at < 0 ? this.bytes.length : at;
  }

  text(from: number, to: number): string {
    let text = '';
    const end = Math.min(to, this.bytes.length);
    for (let at = Math.max(0, from); at < end; at++) text += String.fromCharCode(this.bytes[at]);
    return text;
  }

  private skip(test: (byte: number) => boolean): void {
    while (this.at < this.bytes.length && test(this.bytes[this.at])) this.at++;
  }

  /** Parentheses inside it come in pairs or behind a backslash. */
  private skipLiteralString(): void {
    let depth = 0;
    do {
      if (this.follows('\\')) this.at++;
      else if (this.follows('(')) depth++;
      else if (this.follows(')')) depth--;
    } while (++this.at < this.bytes.length && depth > 0);
    this.unclosed = ')'.repeat(depth);
  }

  private skipHexString(): void {
    this.at = this.find('>') + 1;
    if (this.at > this.bytes.length) this.unclosed = '>';
  }
}

/** Tokens that end an array or a dictionary whose closing bracket is missing. */
const ENDS_OBJECT = new Set(['', 'endobj', 'stream', 'startxref']);

/** Reads objects from tokens. References keep the numbers that they have in the file. */
export class Parser extends Tokens {
  private readonly writer: PdfWriter;
  private readonly context: PDFContext;

  constructor(writer: PdfWriter, context: PDFContext, bytes: Uint8Array, at = 0) {
    super(bytes, at);
    this.writer = writer;
    this.context = context;
  }

  /** The next object; the null object for what is none. */
  object(token = this.next()): PDFObject {
    const { PDFHexString, PDFNull, PDFString } = this.writer;
    if (token === '<<') return this.dictionary();
    if (token === '[') return this.context.obj(this.items(']'));
    if (token === 'true' || token === 'false') return this.context.obj(token === 'true');
    if (token[0] === '/') return this.name(token);
    if (token[0] === '<') return PDFHexString.of(token.replace(/[^0-9a-f]/gi, ''));
    if (token[0] === '(') {
      // The writer takes only a backslash with a single line end for a continued line.
      const text = token.slice(1, -1).replace(/\\(?:\r\n|(.))/gs, (escaped, next) => (next ? escaped : ''));
      return this.unclosed ? PDFNull : PDFString.of(text);
    }
    return NUMERIC.has(token.charCodeAt(0)) ? this.numberOrReference(token) : PDFNull;
  }

  /** The next object, with its data when it is a stream. `resolve` looks a referenced length up. */
  objectOrStream(resolve: (value?: PDFObject) => PDFObject | undefined = (value) => value): PDFObject {
    const { PDFDict, PDFName, PDFNumber, PDFRawStream } = this.writer;
    const object = this.object();
    const after = this.at;
    if (!(object instanceof PDFDict && this.next().startsWith('stream'))) return object;

    const keywordEnd = this.find('stream', after) + 'stream'.length;
    const start = keywordEnd + /^( *(\r\n|\n|\r))?/.exec(this.text(keywordEnd, keywordEnd + 8))![0].length;
    const length = resolve(object.get(PDFName.Length));
    let end = start + (length instanceof PDFNumber ? length.asNumber() : -1);
    if (end < start || !/^[\0\s]*end(stream|obj)/.test(this.text(end, end + 32))) {
      end = this.find('endstream', start);
      end -= /(\r\n|\n|\r)?$/.exec(this.text(Math.max(start, end - 2), end))![0].length;
    }
    this.at = end;
    return PDFRawStream.of(object, this.bytes.subarray(start, end));
  }

  /** The writer undoes an escape only when its digits are capitals. */
  private name(token: string): PDFName {
    return this.writer.PDFName.of(token.slice(1).replace(/#[0-9a-f]{2}/gi, (code) => code.toUpperCase()));
  }

  private numberOrReference(token: string): PDFObject {
    const after = this.at;
    if (isInteger(token)) {
      const generation = this.next();
      if (isInteger(generation) && this.next() === 'R') return this.writer.PDFRef.of(+token, +generation);
    }
    this.at = after;
    const number = this.context.obj(Number.parseFloat(token.replace(/^[+-]+(?=[+-])/, '')) || 0);
    // The writer would make an integer of a huge real, such as the side of an unbounded box; readers overflow on that.
    return /^-?\d+\.\d*$/.test(token) ? Object.assign(number, { stringValue: token }) : number;
  }

  private items(closing: string): PDFObject[] {
    const items: PDFObject[] = [];
    for (;;) {
      const before = this.at;
      const token = this.next();
      if (token === closing) return items;
      if (ENDS_OBJECT.has(token) || token === '>>') {
        this.at = before;
        return items;
      }
      items.push(this.object(token));
    }
  }

  private dictionary(): PDFDict {
    const dict = this.context.obj({});
    const items = this.items('>>');
    for (let i = 0; i + 1 < items.length; i++) {
      const key = items[i];
      if (key instanceof this.writer.PDFName) dict.set(key, items[++i]);
    }
    return dict;
  }
}

/** A dictionary's entry, looked up when it is a reference; undefined when `dict` is no dictionary. */
export const entry = ({ PDFDict, PDFName }: PdfWriter, dict: unknown, key: string): PDFObject | undefined =>
  dict instanceof PDFDict ? dict.lookup(PDFName.of(key)) : undefined;

/** The items of an array, or a single value as a list of one. */
export function listOf({ PDFArray }: PdfWriter, value: PDFObject | undefined): PDFObject[] {
  if (value instanceof PDFArray) return value.asArray();
  return value ? [value] : [];
}

/** The numbers of a dictionary's entry, be it an array or a single number. */
export const numbersAt = (writer: PdfWriter, dict: PDFDict, key: string): number[] =>
  listOf(writer, entry(writer, dict, key))
    .map((item) => dict.context.lookup(item))
    .flatMap((item) => (item instanceof writer.PDFNumber ? [item.asNumber()] : []));

/** A stream's data. Fails when it is damaged or packed in an unknown way. */
export function unpack(writer: PdfWriter, stream: PDFRawStream): Uint8Array {
  const data = stream.contents.length ? writer.decodePDFRawStream(stream).decode() : stream.contents;
  const last = listOf(writer, entry(writer, stream.dict, 'DecodeParms')).at(-1);
  const options = stream.dict.context.lookup(last);
  if (!(options instanceof writer.PDFDict)) return data;
  const option = (key: string, otherwise: number) => numbersAt(writer, options, key)[0] ?? otherwise;
  const predictor = option('Predictor', 1);
  if (predictor === 1) return data;
  if (predictor < 10) throw new Error(`Unknown predictor ${predictor}`);
  const bits = option('Colors', 1) * option('BitsPerComponent', 8);
  return unpredict(data, Math.ceil((bits * option('Columns', 1)) / 8), Math.ceil(bits / 8));
}

/** Undoes PNG prediction: each row starts with its method and holds differences from neighbouring bytes. */
function unpredict(data: Uint8Array, rowSize: number, pixelSize: number): Uint8Array {
  const out = new Uint8Array(data.length - Math.ceil(data.length / (rowSize + 1)));
  for (let at = 0; at < out.length; at++) {
    const row = Math.floor(at / rowSize);
    const inside = at % rowSize >= pixelSize;
    const left = inside ? out[at - pixelSize] : 0;
    const up = row ? out[at - rowSize] : 0;
    const corner = inside && row ? out[at - rowSize - pixelSize] : 0;
    const distance = (value: number) => Math.abs(left + up - corner - value);
    const nearest = [left, up, corner].reduce((a, b) => (distance(b) < distance(a) ? b : a));
    out[at] = data[at + row + 1] + [0, left, up, (left + up) >> 1, nearest][data[row * (rowSize + 1)]];
  }
  return out;
}
