// The DOCX renderer with its settings, and limits on what it makes: a header or a picture is stored once, but can be
// drawn any number of times.
import type * as DocxRenderer from 'docx-preview';

export type Renderer = typeof DocxRenderer;

/** Several times what a document of a thousand pages needs. */
export const MOST_ELEMENTS = 300_000;
/** Of all pictures' data URLs together. */
const MOST_PICTURE_CHARACTERS = 300_000_000;

const NO_PICTURE = 'data:,';

type LoadPicture = (id: string, part?: { path: string }) => Promise<string | null>;

/** Reads each picture once. For one that is not in the file the renderer would ask the app for the address "null". */
function guarded(load: LoadPicture): LoadPicture {
  const pictures = new Map<string, Promise<string | null>>();
  let left = MOST_PICTURE_CHARACTERS;
  return async (id, part) => {
    const key = `${part?.path} ${id}`;
    if (!pictures.has(key))
      pictures.set(
        key,
        load(id, part).catch(() => null),
      );
    const address = (await pictures.get(key)) ?? NO_PICTURE;
    left -= address.length;
    return left < 0 ? NO_PICTURE : address;
  };
}

/** The document's style elements and its pages. */
export async function drawDocument(renderer: Renderer, docx: Uint8Array, reading: boolean): Promise<Node[]> {
  let elements = 0;
  const settings: Partial<DocxRenderer.Options> = {
    className: 'docx',
    inWrapper: true,
    ignoreLastRenderedPageBreak: true,
    breakPages: !reading,
    ignoreWidth: reading,
    ignoreHeight: reading,
    renderAltChunks: false,
    renderComments: false,
    renderChanges: false,
    useBase64URL: true,
    experimental: false,
    h(element) {
      if (++elements > MOST_ELEMENTS) throw new Error('too many elements');
      return renderer.defaultOptions.h(element);
    },
  };
  const parsed = await renderer.parseAsync(docx, settings);
  for (const load of ['loadDocumentImage', 'loadNumberingImage'])
    parsed[load] = guarded(parsed[load].bind(parsed));
  return renderer.renderDocument(parsed, settings);
}
