// Decrypts the strings and streams of a file that anybody may read but nobody may change.
import type { PDFDict, PDFName, PDFObject, PDFRawStream, PDFRef } from '@cantoo/pdf-lib';
import type { PdfWriter } from '../../../kit/pdf-writer.ts';
import { entry, listOf } from './syntax.ts';

/** `owner` is the object of the file that the data stands in: each has a key of its own. */
export interface Decryption {
  string(data: Uint8Array, owner: PDFRef): Uint8Array;
  /** The stream's plain data. Its dictionary loses the filter that encrypts. */
  stream(stream: PDFRawStream, owner: PDFRef): Uint8Array;
}

interface Cipher {
  decryptBlock(data: Uint8Array, last: boolean): Uint8Array;
}

/** What is used of the writer's `CipherTransformFactory`. */
interface Ciphers {
  algorithm: number;
  encryptMetadata: boolean;
  encryptionKey: Uint8Array;
  /** From algorithm 4 on: the file's crypt filters, and the names of those for streams and for attached files. */
  cf: PDFDict;
  stmf: PDFName;
  eff: PDFName;
  createCipherTransform(number: number, generation: number): { decryptBytes(data: Uint8Array): Uint8Array };
  buildCipherConstructor(
    filters: PDFDict,
    name: PDFName,
    number: number,
    generation: number,
    key: Uint8Array,
  ): () => Cipher;
}

/**
 * The writer has the ciphers but does not export them. It hands them to its parser when it opens an encrypted file, so
 * it is given one that holds nothing but the encryption dictionary.
 */
async function ciphersFor(writer: PdfWriter, Encrypt: PDFDict, id: PDFObject | undefined): Promise<Ciphers> {
  const { PDFContext, PDFDocument, PDFParser, PDFWriter } = writer;
  const empty = PDFContext.create();
  empty.trailerInfo = { Encrypt: empty.register(Encrypt), ID: empty.obj([id ?? new Uint8Array()]) };
  const bytes = await PDFWriter.forContext(empty, Infinity).serializeToBuffer();

  let ciphers: unknown;
  const newParser = PDFParser.forBytesWithOptions;
  PDFParser.forBytesWithOptions = (...options) => {
    ciphers ??= options[5];
    return newParser(...options);
  };
  try {
    await PDFDocument.load(bytes, { password: '', updateMetadata: false });
  } finally {
    PDFParser.forBytesWithOptions = newParser;
  }
  return ciphers as Ciphers;
}

/** Opens the lock with the empty password, as every reader does. Fails when reading takes another one. */
export async function decryptionOf(
  writer: PdfWriter,
  encrypt: PDFDict,
  id: PDFObject | undefined,
): Promise<Decryption> {
  const { PDFName } = writer;
  const ciphers = await ciphersFor(writer, encrypt, id);
  const IDENTITY = PDFName.of('Identity');

  /** The crypt filter that a stream is encrypted with. */
  function takeFilter(dict: PDFDict): PDFName {
    const [first, ...filters] = listOf(writer, entry(writer, dict, 'Filter'));
    if (first === PDFName.of('Crypt')) {
      const [own, ...options] = listOf(writer, entry(writer, dict, 'DecodeParms'));
      dict.set(PDFName.of('Filter'), dict.context.obj(filters));
      if (options.length) dict.set(PDFName.of('DecodeParms'), dict.context.obj(options));
      else dict.delete(PDFName.of('DecodeParms'));
      const name = entry(writer, own, 'Name');
      return name instanceof PDFName ? name : IDENTITY;
    }
    const type = entry(writer, dict, 'Type');
    if (type === PDFName.of('Metadata') && !ciphers.encryptMetadata) return IDENTITY;
    return type === PDFName.of('EmbeddedFile') ? ciphers.eff : ciphers.stmf;
  }

  const string: Decryption['string'] = (data, { objectNumber, generationNumber }) =>
    ciphers.createCipherTransform(objectNumber, generationNumber).decryptBytes(data);

  return {
    string,
    stream({ dict, contents }, owner) {
      // Before there were crypt filters, strings and streams had the same cipher.
      if (ciphers.algorithm < 4) return string(contents, owner);
      const filter = takeFilter(dict);
      if (filter === IDENTITY) return contents;
      const { objectNumber, generationNumber } = owner;
      const { cf, encryptionKey } = ciphers;
      const newCipher = ciphers.buildCipherConstructor(
        cf,
        filter,
        objectNumber,
        generationNumber,
        encryptionKey,
      );
      return newCipher().decryptBlock(contents, true);
    },
  };
}
