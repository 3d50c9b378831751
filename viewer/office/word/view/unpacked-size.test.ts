/*
 * Packs parts of equal unpacked size into real archives in memory and checks which of them
 * `checkUnpackedSize` refuses, so the outcome depends on what the parts hold and how many there
 * are.
 */
import JSZip from 'jszip';
import { expect, test } from 'vitest';
import { TooLarge } from '../../base/archive.ts';
import { checkUnpackedSize } from './unpacked-size.ts';

const XML = '<w:t>some words of a long document</w:t>';
/**
 * 77 bytes with six tags, three of them drawn: a part holds about 818,000 tags, below `MOST_TAGS`,
 * but about 409,000 drawn elements.
 */
const PARAGRAPH = '<w:p><w:r><w:t>each line of a very long list of small parts</w:t></w:r></w:p>';

/** Each part holds 10.5 MB of its text, repeated. */
function archive(parts: Record<string, string>): Promise<Uint8Array> {
  const zip = new JSZip();
  for (const [name, text] of Object.entries(parts)) zip.file(name, Buffer.alloc(10_500_000, text));
  return zip.generateAsync({ type: 'uint8array' });
}

// One XML part stays below `MOST_XML_BYTES`, two make 21 MB; `<w:p/>` puts 1.75 million tags into
// one part.
test.each<[string, Record<string, string>, boolean]>([
  ['XML parts count together', { 'word/document.xml': XML, 'word/styles.xml': XML }, true],
  ['whatever they are called', { 'word/document.xml': XML, 'word/media/styles.png': XML }, true],
  ['bare tags count sooner', { 'word/document.xml': '<w:p/>' }, true],
  ['paragraphs count before they are drawn', { 'word/document.xml': PARAGRAPH }, true],
  ['pictures do not count', { 'word/document.xml': XML, 'word/media/a.png': 'P' }, false],
])('%s', async (_, parts, refused) => {
  const failure = await checkUnpackedSize(JSZip, await archive(parts)).catch((failure) => failure);
  expect(failure instanceof TooLarge).toBe(refused);
});
