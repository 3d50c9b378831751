// A small DOCX can unpack to enough to freeze the page, so it is measured before it is drawn.
import type JSZip from 'jszip';
import { createUnpacker, TooLarge } from '../../base/archive.ts';
import { MOST_ELEMENTS } from './renderer.ts';

const MOST_XML_BYTES = 20_000_000;
/** More than a word processor writes into so many bytes; bare tags take the longest to read. */
const MOST_TAGS = 1_200_000;
/** How much pictures and other parts may grow beyond the file's own size. */
const MOST_GROWTH_BYTES = 100_000_000;

const looksLikeXml = (bytes: Uint8Array) => /^\s*(<|$)/.test(new TextDecoder().decode(bytes.subarray(0, 64)));

const codeOf = (character: string) => character.charCodeAt(0);
const [SLASH, COLON, OPENING, CLOSING] = ['/', ':', '<', '>'].map(codeOf);
/** A paragraph, a run and its text: the renderer makes an element of each. */
const DRAWN = ['p', 'r', 't'].map(codeOf);

const isInName = (byte: number) => byte > SLASH && (byte < COLON || byte > CLOSING);

/** Byte by byte: as a text it would take several times the room. */
function countTags(xml: Uint8Array): { tags: number; drawn: number } {
  let [tags, drawn] = [0, 0];
  for (let i = 0; i < xml.length; i++) {
    if (xml[i] !== OPENING) continue;
    tags++;
    let end = i + 1;
    while (isInName(xml[end])) end++;
    const name = xml[end] === COLON ? end + 1 : i + 1;
    if (DRAWN.includes(xml[name]) && !isInName(xml[name + 1])) drawn++;
  }
  return { tags, drawn };
}

/** Rejects for a file that is too large to draw, or no archive. A damaged part is left to the renderer. */
export async function checkUnpackedSize(Zip: JSZip, bytes: Uint8Array): Promise<void> {
  const unpackXml = createUnpacker(MOST_XML_BYTES);
  const unpackOther = createUnpacker(bytes.length + MOST_GROWTH_BYTES);
  let [tags, drawn] = [0, 0];
  for (const entry of (await Zip.loadAsync(bytes)).file(/./)) {
    try {
      // The renderer reads a part as XML whatever its name, when a relationship says so.
      if (/\.(xml|rels)$/i.test(entry.name) || looksLikeXml(await unpackOther(entry))) {
        const counts = countTags(await unpackXml(entry));
        tags += counts.tags;
        drawn += counts.drawn;
      }
    } catch (failure) {
      if (failure instanceof TooLarge) throw failure;
    }
    if (tags > MOST_TAGS) throw new TooLarge(`the archive holds more than ${MOST_TAGS} tags`);
    // The renderer would find out too, but only after it has stopped the page for seconds.
    if (drawn > MOST_ELEMENTS) throw new TooLarge(`more than ${MOST_ELEMENTS} elements would be drawn`);
  }
}
