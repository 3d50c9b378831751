// A small DOCX can unpack to enough to freeze the page, so it is measured before it is drawn.
import type JSZip from 'jszip';
import { createUnpacker, TooLarge } from '../../base/archive.ts';

const MOST_XML_BYTES = 20_000_000;
/** More than a word processor writes into so many bytes; bare tags take the longest to read. */
const MOST_TAGS = 1_200_000;
/** How much pictures and other parts may grow beyond the file's own size. */
const MOST_GROWTH_BYTES = 100_000_000;

const looksLikeXml = (bytes: Uint8Array) => /^\s*(<|$)/.test(new TextDecoder().decode(bytes.subarray(0, 64)));

function countTags(xml: Uint8Array): number {
  const opening = '<'.charCodeAt(0);
  let count = 0;
  for (let i = 0; i < xml.length; i++) if (xml[i] === opening) count++;
  return count;
}

/** Rejects for a file that is too large to draw, or no archive. A damaged part is left to the renderer. */
export async function checkUnpackedSize(Zip: JSZip, bytes: Uint8Array): Promise<void> {
  const unpackXml = createUnpacker(MOST_XML_BYTES);
  const unpackOther = createUnpacker(bytes.length + MOST_GROWTH_BYTES);
  let tags = 0;
  for (const entry of (await Zip.loadAsync(bytes)).file(/./)) {
    try {
      // The renderer reads a part as XML whatever its name, when a relationship says so.
      if (/\.(xml|rels)$/i.test(entry.name) || looksLikeXml(await unpackOther(entry)))
        tags += countTags(await unpackXml(entry));
    } catch (failure) {
      if (failure instanceof TooLarge) throw failure;
    }
    if (tags > MOST_TAGS) throw new TooLarge(`the archive holds more than ${MOST_TAGS} tags`);
  }
}
